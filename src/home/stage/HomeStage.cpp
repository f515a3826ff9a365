#include "home/stage/HomeStage.h"

#include "assets/Assets.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/render/Camera.h"
#include "shell/GameManager.h"

namespace Qel::HomeStage {
namespace {

constexpr int CameraPriority = 100;  // above every camera that a battle leaves raised
constexpr const char* SceneName = "home_02_00";

// The game's camera has the player's quality settings, so it replaces the scene's camera.
void TakeOverView(Ref<SceneObject> marker) {
  const Camera& original = *marker->Get<Camera>();
  VirtualCamera& camera = *GameManager::I()->VirtualCameraNamed(CameraName);
  camera.object->SetPose(marker->Position(), marker->Rotation());
  camera.lens = {original.fieldOfView, original.nearClip, original.farClip};
  camera.SetPriority(CameraPriority);
  DestroyNow(marker);
}

}  // namespace

Task<Ref<Scene>> Load() {
  const Ref<Scene> scene = co_await StageAssets::LoadSceneAsync(SceneName, SceneMode::Single);
  for (const Ref<SceneObject>& root : scene->Roots()) {
    if (root->name == "Main Camera") TakeOverView(root);
  }
  co_return scene;
}

}  // namespace Qel::HomeStage
