// Takes pictures of a stage's files, without packing them, and tells how many triangles each picture has.
//   scripts/example stage --headless --into pictures Trial/Looks.prefab 0,2,-36,8,0 20,30,-50,30,340
//
// An argument is a scene or template to load, which "@x,y,z,yaw" may follow, or a view: x,y,z,pitch,yaw.

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/display/Capture.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

Option into("into", "FOLDER", "where the pictures go");

void Load(const std::string& argument) {
  const size_t at = argument.find('@');
  Vec3 position;
  float yaw = 0;
  if (at != argument.npos) std::sscanf(&argument[at], "@%f,%f,%f,%f", &position.x, &position.y, &position.z, &yaw);
  const auto original = BuiltinAssets::I()->LoadNow<Template>(argument.substr(0, at));
  const Ref<SceneObject> root =
      Instantiate(original, original->Root().LocalPosition() + position, FromEuler({0, yaw, 0}));
  if (!argument.ends_with(".scene")) return;
  for (SceneObject& child : root->Children()) child.SetActive(true);  // the scenes of blocks start switched off
}

Task<> TakePictures() {
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  camera->fieldOfView = 64;
  int number = 0;
  for (const std::string& argument : Application::I()->arguments) {
    Vec3 position, angles;
    if (std::sscanf(argument.c_str(), "%f,%f,%f,%f,%f", &position.x, &position.y, &position.z, &angles.x, &angles.y) <
        5) {
      Load(argument);
      continue;
    }
    camera->object->SetPose(position, FromEuler(angles));
    co_await NextFrame();
    co_await NextFrame();
    const CommandBuffer::Statistics cost = Gpu::I()->Commands().FrameStatistics();
    Log::Info("{}: {} draw calls, {} triangles", argument, cost.drawCalls, cost.triangles);
    co_await SaveScreenPicture(fmt::format("{}/{:02}.png", into.Text("."), ++number));
  }
}

Task<> Run() {
  const Finally quit([] { Application::I()->Quit(); });
  co_await TakePictures();
}

}  // namespace
}  // namespace Qel

int main(int argc, char** argv) {
  using namespace Qel;
  return Application::Main(argc, argv, "stage", [] {
    for (const char* group : {"default", "stage"}) {
      BuiltinAssets::I()->Mount(std::filesystem::path(QEL_CONTENT_FOLDER) / "served" / group);
    }
    Run().Ignore();
  });
}
