/*
 * Runs the aiming phase of a held action: the start resets the charge, each update advances it and
 * then lets the subclass aim, and the end clears the indicator. The charge itself counts wherever
 * these functions are called, while the camera and the indicator are touched only where
 * SteeringCockpit finds a cockpit. The range helpers turn a distance into a share of a span and
 * back, and the share travels in the keys.
 */
#include "battle/kits/common/ChargedAction.h"

#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/KitTools.h"
#include "battle/player/PlayerShared.h"
#include "engine/fields/Fields.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

void ChargedActionData::Fields(FieldVisitor& f) {
  GangActionData::Fields(f);
  f("requiredChargeTime", requiredChargeTime);
  f("startCameraAngle", startCameraAngle);
}

FxFieldArea* ChargedAction::Indicator() const {
  const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
  return cockpit ? cockpit->fxFieldArea.Get() : nullptr;
}

void ChargedAction::StartAimState() {
  const auto& data = RecordOf<ChargedActionData>(*this);
  chargeLevel = {.max = 1};
  chargeTime = {.max = data.requiredChargeTime};
  const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
  if (cockpit && data.startCameraAngle) cockpit->SetLookPointPitch(*data.startCameraAngle);
  if (FxFieldArea* area = Indicator()) {
    area->HideAll();
    area->DisableLine();
    area->SetLocalPosition(FxFieldArea::HomePosition);
    BeginPreview(*area);
  }
}

void ChargedAction::UpdateAimIntel(KeyInput& key, float deltaTime) {
  chargeTime.value = std::min(chargeTime.value + deltaTime, chargeTime.max);
  // The level stays put until the time is full, so IsCharged turns true in one step and not
  // gradually.
  if (chargeTime.FillAmount() >= 1) chargeLevel.value = chargeLevel.max;
  UpdateAim(key);

  if (FxFieldArea* area = Indicator()) {
    area->SetEnable(IsCharged(), UI::DisableFlag::Weapon, FxFieldArea::Category::GangAction);
    if (IsCharged()) UpdatePreview(*area);
  }
}

void ChargedAction::EndAimState() {
  if (FxFieldArea* area = Indicator()) {
    area->DisableLine();
    area->SetVisibleMarker(false);
    area->SetEnable(false, UI::DisableFlag::Weapon, FxFieldArea::Category::GangAction);
  }
}

float ChargedAction::UpdateRangeByCamera(const CockpitBattle& cockpit, float minDistance, float maxDistance) const {
  // The camera stands behind the player, so its ray must reach further.
  const std::optional<Vec3> ground = cockpit.CameraGroundHit(maxDistance * 1.5f);
  // With limits of 5 and 15, a hit 10 away gives 0.5. A ray that meets no ground counts as the
  // full range.
  return ground ? InverseLerp(minDistance, maxDistance, glm::distance(*ground, owner->GetOwnerPosition())) : 1;
}

float ChargedAction::UpdateRange(KeyInput& key, float minDistance, float maxDistance) {
  if (const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner)) {
    SetAttackRotation({UpdateRangeByCamera(*cockpit, minDistance, maxDistance), ToEuler(owner->GetOwnerRotation()).y});
  } else if (owner->IsBot() && owner->attackTarget) {
    const float distance = glm::distance(owner->attackTarget->GetOwnerPosition(), owner->GetOwnerPosition());
    // The share goes into the key at hand, which the return below reads, and into the owner's own
    // stored key.
    key.attackRotationX = owner->localTempKey.attackRotationX = InverseLerp(minDistance, maxDistance, distance);
  }
  return ChosenDistance(key, minDistance, maxDistance);
}

float ChargedAction::ChosenDistance(const KeyInput& key, float minDistance, float maxDistance) {
  // The finite check comes first because clamping can't be relied on to remove a NaN. With limits
  // of 4 and 12, a share of 0.25 gives 6, while 3 and NaN both give 12.
  return Lerp(minDistance, maxDistance, std::isfinite(key.attackRotationX) ? Clamp01(key.attackRotationX) : 1);
}

}  // namespace Qel
