#include "home/lobby/HomeStage.h"

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "shell/GameManager.h"

namespace Qel::HomeStage {
namespace {

constexpr int LobbyCameraPriority = 100;  // above every camera that a battle leaves raised
constexpr const char* SceneName = "home_02_00";
// The first gang in its first costume, which is all that an account can own so far.
constexpr const char* FigurePath = "Actors/Figures/Bomber";

Ref<SceneObject> RootNamed(const Scene& scene, std::string_view name) {
  for (const Ref<SceneObject>& root : scene.Roots()) {
    if (root->name == name) return root;
  }
  throw std::runtime_error(fmt::format("{} has no {}", scene.Describe(), name));
}

// The game's camera carries the player's quality settings, so it takes the place of the scene's.
void TakeOverView(Ref<SceneObject> marker) {
  const Camera& original = *marker->Get<Camera>();
  VirtualCamera& camera = *GameManager::I()->VirtualCameraNamed("HomeLobby");
  camera.object->SetPose(marker->Position(), marker->Rotation());
  camera.lens = {original.fieldOfView, original.nearClip, original.farClip};
  camera.SetPriority(LobbyCameraPriority);
  DestroyNow(marker);
}

}  // namespace

Task<> Load() {
  const auto loadingFigure = ResourceManager::I()->GetOrLoadAsset<Template>(FigurePath, "prefab");
  const Ref<Scene> scene = co_await StageAssets::LoadSceneAsync(SceneName, SceneMode::Single);
  TakeOverView(RootNamed(*scene, "Main Camera"));
  const AssetRef<Template> figure = co_await loadingFigure;
  if (figure) Instantiate(figure, RootNamed(*scene, "Player"));
}

}  // namespace Qel::HomeStage
