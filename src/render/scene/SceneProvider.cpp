/*
 * Implements both sources of block scenes: one hands each call on to StageAssets, the other looks
 * the scene up among the built-in assets, loads its template and instantiates that through Scenes.
 */
#include "render/scene/SceneProvider.h"

#include "assets/Assets.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/assets/Settings.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

const RegisteredSettings<ManagedAssetsSceneProvider> registeredManaged;
const RegisteredSettings<SceneManagerSceneProvider> registeredBuiltin;

}  // namespace

Task<Ref<Scene>> ManagedAssetsSceneProvider::LoadSceneAsync(std::string sceneName) {
  return StageAssets::LoadSceneAsync(std::move(sceneName), SceneMode::Additive);
}

Task<> ManagedAssetsSceneProvider::UnloadSceneAsync(Ref<Scene> scene) { return StageAssets::UnloadScene(scene); }

Task<Ref<Scene>> SceneManagerSceneProvider::LoadSceneAsync(std::string sceneName) {
  const auto path = BuiltinAssets::I()->Resolve("Scenes/" + sceneName + ".scene");
  // Thrown inside a coroutine, so the failure reaches the caller through the returned task, as a
  // failed load would.
  if (!path) throw std::runtime_error("Can't get scene " + sceneName + ".");
  const AssetRef<Template> content = co_await BuiltinAssets::I()->Load<Template>(*path);
  co_return Scenes::I()->Load(*content, SceneMode::Additive);
}

Task<> SceneManagerSceneProvider::UnloadSceneAsync(Ref<Scene> scene) { co_return Scenes::I()->Unload(scene); }

}  // namespace Qel
