// The kit, and every dialog and window of the screens' framework, on the game's first scene:
//   scripts/example screens [--script examples/screens/tour.script]

#include "engine/app/Application.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

int main(int argc, char** argv) {
  using namespace Qel;
  return Application::Main(argc, argv, "jyrn-screens", [] {
    BuiltinAssets::I()->Mount(QEL_EXAMPLE_FOLDER "/content");
    Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Showcase/Showcase.scene"));
  });
}
