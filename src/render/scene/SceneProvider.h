#pragma once

#include <string>

#include "engine/object/Asset.h"
#include "engine/scene/Scene.h"

namespace Qel {

class FieldVisitor;

// Where the scenes of a stage's blocks come from. Each scene is loaded additively.
class SceneProvider : public Asset {
 public:
  void Fields(FieldVisitor&) {}

  virtual Task<Ref<Scene>> LoadSceneAsync(std::string sceneName) = 0;
  virtual Task<> UnloadSceneAsync(Ref<Scene> scene) = 0;
};

// Takes them from the served stage assets.
class ManagedAssetsSceneProvider : public SceneProvider {
 public:
  Task<Ref<Scene>> LoadSceneAsync(std::string sceneName) override;
  Task<> UnloadSceneAsync(Ref<Scene> scene) override;
};

// Takes them from the built-in folder "Scenes". The load fails if that has no scene of the name.
class SceneManagerSceneProvider : public SceneProvider {
 public:
  Task<Ref<Scene>> LoadSceneAsync(std::string sceneName) override;
  Task<> UnloadSceneAsync(Ref<Scene> scene) override;
};

}  // namespace Qel
