/*
 * Turns the damage a player has taken during a dash into the speed of a looping warning. The rate
 * is eased towards its target each frame, so the warning also fades out after the dash.
 */
#include "battle/pad/DashDamageEffectController.h"

#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "core/helpers/FrameBlend.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"

namespace Qel {

const Registered<DashDamageEffectController> registered;

void DashDamageEffectController::Fields(FieldVisitor& f) {
  f("animEffect", animEffect);
  f("curveDamageRateToAnimSpeed", curveDamageRateToAnimSpeed);
  f("transitionInterpolation", transitionInterpolation);
}

void DashDamageEffectController::FrameStep() {
  constexpr float SlowestSpeed = 1e-3f;
  if (!player || !animEffect) return;
  const float limit = player->CharacterSettings().dashDownDamageHpRate * float(player->status.maxHp.Value());
  if (!player->IsDashActionState()) {
    targetDamageRate = 0;
  } else if (limit > 0) {
    // With a limit of 200, damage of 50 gives 0.25. A limit of 0 would divide by zero, so the
    // target then stays as it was.
    targetDamageRate = Clamp01(float(player->States().dash.accumulatedDamage) / limit);
  }
  currentDamageRate = Lerp(currentDamageRate, targetDamageRate, FrameBlend(transitionInterpolation));

  animEffect->speed = curveDamageRateToAnimSpeed.Evaluate(currentDamageRate);
  const bool shouldPlay = std::abs(animEffect->speed) >= SlowestSpeed;
  // Starts or stops only on a change, so a running timeline isn't restarted each frame.
  if (shouldPlay == animEffect->IsPlaying()) return;
  shouldPlay ? animEffect->PlayInit() : animEffect->StopInit();
}

}  // namespace Qel
