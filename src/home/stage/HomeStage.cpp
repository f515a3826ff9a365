#include "home/stage/HomeStage.h"

#include "assets/Assets.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/render/Camera.h"
#include "shell/GameManager.h"

namespace Qel::HomeStage {
namespace {

constexpr int CameraPriority = 100;  // above every camera that a battle leaves raised
constexpr const char* SceneName = "home_02_00";

constexpr float TeamDistance = 0.8f;  // that the team's camera is further away

Ref<VirtualCamera> OwnCamera() { return GameManager::I()->VirtualCameraNamed("Home"); }
Ref<VirtualCamera> TeamCamera() { return GameManager::I()->VirtualCameraNamed("HomeLobby"); }

// The game's camera has the player's quality settings, so it replaces the scene's camera.
void TakeOverView(Ref<SceneObject> marker) {
  const Camera& original = *marker->Get<Camera>();
  const Vec3 position = marker->Position();
  OwnCamera()->object->SetPose(position, marker->Rotation());
  TeamCamera()->object->SetPose(position - marker->Forward() * TeamDistance, marker->Rotation());
  OwnCamera()->lens = TeamCamera()->lens = {original.fieldOfView, original.nearClip, original.farClip};
  OwnCamera()->SetPriority(CameraPriority);
  DestroyNow(marker);
}

}  // namespace

void ShowTeam(bool isTeam) {
  // The player's own camera always has CameraPriority. Of cameras with equal priority, the one raised last is shown.
  if (const Ref<VirtualCamera> camera = TeamCamera()) camera->SetPriority(isTeam ? CameraPriority : 0);
}

Task<Ref<Scene>> Load() {
  const Ref<Scene> scene = co_await StageAssets::LoadSceneAsync(SceneName, SceneMode::Single);
  for (const Ref<SceneObject>& root : scene->Roots()) {
    if (root->name == "Main Camera") TakeOverView(root);
  }
  co_return scene;
}

}  // namespace Qel::HomeStage
