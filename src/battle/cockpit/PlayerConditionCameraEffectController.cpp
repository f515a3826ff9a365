/*
 * Turns the viewed player's health into effects at the edges of the screen. Each frame FrameStep
 * derives target rates for damage and repair, eases the current rates towards them and passes the
 * results to the volume and the three overlays. Without a player, or while a reason to disable it
 * is set, the targets are zero, so damage and repair fade out instead of vanishing.
 */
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

// Easing by a share of the distance never quite arrives. The snap lets a rate reach exactly 0, at
// which the overlays can be deactivated.
constexpr float SnapDistance = 1.0f / 256;

}  // namespace

float PlayerConditionCameraEffectController::Lerp(float from, float to, float share, float snapDistance) {
  return std::abs(from - to) < snapDistance ? to : Qel::Lerp(from, to, share);
}

void PlayerConditionCameraEffectController::Fields(FieldVisitor& f) {
  f("prefabFx", objectFx.prefab);
  f("deathPrefabFx", objectDeathFx.prefab);
  f("repairPrefabFx", objectRepairFx.prefab);
  f("postProcessVolume", postProcessVolume);
  f("curveDamageRateToWeight", curveDamageRateToWeight);
  f("curveDamageRateToDeathWeight", curveDamageRateToDeathWeight);
  f("transitionInterpolation", transitionInterpolation);
}

void PlayerConditionCameraEffectController::FrameStep() {
  const bool isOn = player && !UI::Any(disableFlag);
  const bool isHealing = isOn && !player->IsKnockOut() && player->IsWhileHealing();
  // Healing sets the damage target to 0, so the repair effect replaces the damage effect.
  // Otherwise a life of 30% gives a target of 0.7.
  targetDamageRate = isOn && !isHealing ? 1 - Clamp01(player->GetOwnerHPRate()) : 0;
  targetRepairRate = isHealing ? 1 : 0;
  const float share = FrameBlend(transitionInterpolation);
  currentDamageRate = Lerp(currentDamageRate, targetDamageRate, share, SnapDistance);
  currentRepairRate = Lerp(currentRepairRate, targetRepairRate, share, SnapDistance);

  const float weight = curveDamageRateToWeight.Evaluate(currentDamageRate);
  if (postProcessVolume) {
    postProcessVolume->SetEnabled(weight > 0);
    postProcessVolume->weight = weight;
  }
  objectFx.Show(weight);
  // The condition uses the target, so the death overlay goes as soon as life returns. Its strength
  // uses the eased rate, so it grows gradually.
  objectDeathFx.Show(targetDamageRate >= 1 ? curveDamageRateToDeathWeight.Evaluate(currentDamageRate) : 0);
  objectRepairFx.Show(currentRepairRate);
}

void PlayerConditionCameraEffectController::Overlay::Show(float alpha) {
  // The instance is made at the first visible strength, so an overlay that is never needed costs
  // no object.
  if (!instance && prefab && alpha > 0) {
    instance = Instantiate(prefab, UIManager::Place(UI::Canvas::Battle).parent)->Get<CanvasGroup>();
    // As the first sibling it is drawn behind the other views of the canvas.
    instance->object->SetSiblingIndex(0);
  }
  if (!instance) return;
  instance->object->SetActive(alpha > 0);
  instance->SetAlpha(alpha);
}

}  // namespace Qel
