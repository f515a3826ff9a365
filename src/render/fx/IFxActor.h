#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "render/fx/FxBone.h"

namespace Qel {

// For one kind of actor, overrides the bones on which the effects with this key are played.
struct UniqueEffectInfo {
  void Fields(auto& f) {
    f("key", key);
    f("fxBones", fxBones);
    f("availableOptions", availableOptions);
  }

  std::string key;
  std::vector<Game::FxBone> fxBones;
  std::vector<std::string> availableOptions;
};

// What an effect definition needs of the actor that it is played on.
class IFxActor {
 public:
  virtual SceneObject& Root() = 0;
  // Several bones may share a name. The list is empty until the model is loaded.
  virtual RecycledVector<Ref<SceneObject>> GetBonesByName(std::string_view name) = 0;
  // At half the actor's height; may be empty.
  virtual Ref<SceneObject> GetDummyHipBone() = 0;
  // Moves an effect from the dummy hip to this bone as soon as the bone exists.
  virtual void AddFxToBone(SceneObject& effect, const std::string& boneName, Game::FxBone::AttachType attachType) = 0;

  virtual float GetCharacterHeight() const = 0;
  virtual float EffectScale() const = 0;
  virtual const IFxPlayer* FxPlayer() const = 0;  // may be null
  virtual std::span<const UniqueEffectInfo> UniqueEffectInfos() const = 0;

 protected:
  ~IFxActor() = default;
};

}  // namespace Qel
