/*
 * Detaches an effect from its victim, sends it flying to the thief and reports how long it lasts.
 */
#include "battle/attack/StealEffect.h"

#include "actor/Actor.h"
#include "battle/player/PlayerShared.h"
#include "render/effects/DestroyTimer.h"
#include "render/movers/FxCurveMove.h"

namespace Qel {

float SendStealEffect(SceneObject& effect, const PlayerShared& thief) {
  const Ref<FxCurveMoveGroup> group = effect.Get<FxCurveMoveGroup>();
  if (!group) return 0;
  const Ref<SceneObject> chest = thief.actor->GetBoneByName("Character1_Spine2");
  effect.SetParent(nullptr);
  // Without that bone it flies to the thief's own object.
  group->toTarget = chest ? chest : thief.object;
  group->Play();
  const Ref<DestroyTimer> timer = effect.Get<DestroyTimer>();
  // A destroy timer takes precedence over the move's duration.
  return timer ? timer->duration : group->duration;
}

}  // namespace Qel
