#include "battle/cockpit/PlayerConditionCameraEffectController.h"

#include "battle/player/PlayerShared.h"
#include "core/helpers/FrameBlend.h"
#include "engine/fields/Fields.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/volume/Volume.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<PlayerConditionCameraEffectController> registered;

// Eases towards `target`, and reaches it exactly.
float Approach(float value, float target, float share) {
  return std::abs(value - target) < 1.0f / 256 ? target : Lerp(value, target, FrameBlend(share));
}

}  // namespace

void PlayerConditionCameraEffectController::Fields(FieldVisitor& f) {
  f("prefabFx", damage.prefab);
  f("deathPrefabFx", death.prefab);
  f("repairPrefabFx", repair.prefab);
  f("postProcessVolume", postProcessVolume);
  f("curveDamageRateToWeight", curveDamageRateToWeight);
  f("curveDamageRateToDeathWeight", curveDamageRateToDeathWeight);
  f("transitionInterpolation", transitionInterpolation);
}

void PlayerConditionCameraEffectController::FrameStep() {
  const bool isOn = player && !UI::Any(disableFlag);
  const bool isHealing = isOn && !player->IsKnockOut() && player->IsWhileHealing();
  const float damageRate = isOn && !isHealing ? 1 - Clamp01(player->GetOwnerHPRate()) : 0;
  currentDamageRate = Approach(currentDamageRate, damageRate, transitionInterpolation);
  currentRepairRate = Approach(currentRepairRate, isHealing ? 1 : 0, transitionInterpolation);

  const float weight = curveDamageRateToWeight.Evaluate(currentDamageRate);
  if (postProcessVolume) {
    postProcessVolume->SetEnabled(weight > 0);
    postProcessVolume->weight = weight;
  }
  damage.Show(weight);
  death.Show(curveDamageRateToDeathWeight.Evaluate(currentDamageRate));
  repair.Show(currentRepairRate);
}

void PlayerConditionCameraEffectController::Overlay::Show(float alpha) {
  if (!instance && prefab && alpha > 0) {
    instance = Instantiate(prefab, UIManager::Place(UI::Canvas::Battle).parent)->Get<CanvasGroup>();
    instance->object->SetSiblingIndex(0);
  }
  if (!instance) return;
  instance->object->SetActive(alpha > 0);
  instance->SetAlpha(alpha);
}

}  // namespace Qel
