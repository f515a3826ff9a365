// Every control of the interface toolkit on one screen, with a list of 100,000 rows.
//   scripts/example controls [--screen 960x540] [--script examples/controls/tour.script]

#include "engine/app/Application.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/gpu/Gpu.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/storage/Folders.h"

int main(int argc, char** argv) {
  using namespace Qel;
  return Application::Main(argc, argv, "controls", [] {
    BuiltinAssets::I()->Mount(Folders::Program() / "controls-content");
    Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Controls/Controls.scene"));
    Application::I()->quitting.Add(Application::I().Get(), [] {
      if (Gpu::IsReady())
        Log::Info("the last frame took {} draw calls", Gpu::I()->Commands().FrameStatistics().drawCalls);
    });
  });
}
