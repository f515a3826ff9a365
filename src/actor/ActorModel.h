#pragma once

#include "actor/Actor.h"
#include "engine/scene/Template.h"

namespace Qel {

struct CharacterCombineContext;

// What an actor's last combine has made and loaded. Only the actor's own files include this.
struct Actor::Model {
  std::shared_ptr<CharacterCombineContext> combineResult;
  std::vector<AssetRef<Template>> weaponAssets;
  // Shown in place of the model until a combine succeeds. After a failure it stays, so that the player can be seen.
  RecycledVector<Ref<SceneObject>> loadingEffects;
};

}  // namespace Qel
