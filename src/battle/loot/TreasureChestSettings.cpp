/*
 * Ties the chest settings to their field names and finds the entry for one kind. The visitor goes
 * from the list of entries down into each entry's effects and sounds through their own Fields
 * methods. Each name is the key of its value, so renaming one here means renaming it in the
 * settings data as well.
 */
#include "battle/loot/TreasureChestSettings.h"

#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {
const RegisteredSettings<TreasureChestSettings> treasureChestSettingsClass;
}

// Searches from the front, so the first of two entries for one kind wins. The result refers into
// datas and is valid only while the asset lives and that list stays unchanged.
const TreasureChestSettings::Data& TreasureChestSettings::Of(TreasureChestType type) const {
  const auto found = std::ranges::find(datas, type, &Data::typeId);
  if (found == datas.end()) throw std::out_of_range(fmt::format("there is no chest of the kind {}", int(type)));
  return *found;
}

void TreasureChestSettings::DamageEffect::Fields(FieldVisitor& f) {
  f("fx", fx);
  f("triggerHpRate", triggerHpRate);
  f("releaseHpRate", releaseHpRate);
  f("useHpAnimation", useHpAnimation);
  f("hpAnimationMaxTimeRate", hpAnimationMaxTimeRate);
}

void TreasureChestSettings::RemainingHpPhaseSe::Fields(FieldVisitor& f) {
  f("triggerHpRate", triggerHpRate);
  f("sePath", sePath);
}

void TreasureChestSettings::Data::Fields(FieldVisitor& f) {
  f("typeId", typeId);
  f("fxPath", fxPath);
  f("colliderType", colliderType);
  f("colliderSize", colliderSize);
  f("colliderRadius", colliderRadius);
  f("colliderHeight", colliderHeight);
  f("colliderDirection", colliderDirection);
  f("aimTargetOffset", aimTargetOffset);
  f("badgePosition", badgePosition);
  f("isValidAutoAimTarget", isValidAutoAimTarget);
  f("disableMainFxOnUnlock", disableMainFxOnUnlock);
  f("disableAllOnUnlock", disableAllOnUnlock);
  f("maxBrokenRatio", maxBrokenRatio);
  f("damageFx", damageFx);
  f("seDistance", seDistance);
  f("remainingHpPhaseSe", remainingHpPhaseSe);
}

void TreasureChestSettings::Fields(FieldVisitor& f) { f("datas", datas); }

}  // namespace Qel
