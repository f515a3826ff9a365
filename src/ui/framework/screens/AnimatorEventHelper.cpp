/*
 * Starts an animator's state through Motions, and then waits for the length of the first clip with
 * the same name. Without an animator or such a clip the length is 0, so the task completes without
 * waiting.
 */
#include "ui/framework/screens/AnimatorEventHelper.h"

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {

const Registered<AnimatorEventHelper> registered;

Task<> AnimatorEventHelper::PlayAsAsync(std::string stateName) {
  if (stateName.empty()) co_return;
  Motions::PlayState(*object, stateName);
  co_await Motions::Wait(AnimationLength(stateName));
}

float AnimatorEventHelper::AnimationLength(std::string_view clipName) const {
  const Ref<Animator> animator = object->Get<Animator>();
  if (!animator) return 0;
  for (const AssetRef<AnimationClip>& clip : animator->Clips()) {
    if (clip && clip->name == clipName) return clip->length;
  }
  return 0;
}

}  // namespace Qel
