// What the renderer can do, on one street corner. The scene is content/Gallery/Gallery.scene.
//   scripts/example gallery
//   scripts/example gallery --headless --stepped --seconds 5 --capture pictures

#include "engine/app/Application.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/storage/Folders.h"

int main(int argc, char** argv) {
  using namespace Qel;
  return Application::Main(argc, argv, "gallery", [] {
    BuiltinAssets::I()->Mount(QEL_SERVED_CONTENT);
    BuiltinAssets::I()->Mount(Folders::Program() / "gallery-content");
    Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Gallery/Gallery.scene"));
  });
}
