/*
 * Finds weapon records by name and names the fields of each kind of record to the visitor. The
 * Fields methods follow how the records are built: a gang action visits its base first, and a cut
 * visits its hit among its own fields.
 */
#include "battle/weapons/WeaponData.h"

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {
const ServedSettings<WeaponSettings> servedWeaponSettings("Weapon/WeaponSettings");
}

// Goes through the folder in order and returns the first match. A miss gives null, which
// WeaponSettings::Record turns into the exception.
const Asset* WeaponSettings::Find(std::string_view name) {
  for (const AssetRef<Asset>& record : GameManager::I()->Settings<WeaponSettings>()->records->assets) {
    if (record->Name() == name) return record.Get();
  }
  return nullptr;
}

// Record also ends here when the name exists but the type is wrong, hence "fitting".
void WeaponSettings::ThrowMissingRecord(std::string_view name) {
  throw std::out_of_range(fmt::format("there is no fitting weapon record \"{}\"", name));
}

void WeaponSettings::Fields(FieldVisitor& f) { f("records", records); }

void WeaponData::Fields(FieldVisitor& f) {
  f("requireReload", requireReload);
  f("enchantType", enchantType);
  f("attackCameraEffect", attackCameraEffect);
  f("useAimIK", useAimIK);
  f("aimType", aimType);
  f("aimRegionWidth", aimRegionWidth);
  f("aimRegionHeight", aimRegionHeight);
  f("aimingCameraSpeedRate", aimingCameraSpeedRate);
  f("aimingGyroSpeedRate", aimingGyroSpeedRate);
  f("useHitStop", useHitStop);
  f("selfHitStopTime", selfHitStopTime);
  f("selfHitStopSpeed", selfHitStopSpeed);
  f("enemyHitStopTime", enemyHitStopTime);
  f("enemyHitStopSpeed", enemyHitStopSpeed);
  f("useReloadEffect", useReloadEffect);
  f("reloadEffect", reloadEffect);
  f("hitSePath", hitSePath);
}

void GangActionData::Fields(FieldVisitor& f) {
  // Without this call the common tuning of a gang action would keep its defaults.
  WeaponData::Fields(f);
  f("costShieldRate", costShieldRate);
  f("costShieldValue", costShieldValue);
}

void HitData::Fields(FieldVisitor& f) {
  f("attackBasicValue", attackBasicValue);
  CommonFields(f);
}

void HitData::BasicAttackFields(FieldVisitor& f) {
  // Only the key differs from Fields; the value lands in the same member.
  f("basicAttack", attackBasicValue);
  CommonFields(f);
}

void CutData::Fields(FieldVisitor& f) {
  // Calling the hit directly, not through a named field, keeps its keys on the same level as the
  // cut's.
  hit.Fields(f);
  f("hitInterval", hitInterval);
  f("duration", duration);
  // Weapon::TakeCut puts these two over the values that the weapon's record gave the attack.
  f("enemyHitStopTime", enemyHitStopTime);
  f("enemyHitStopSpeed", enemyHitStopSpeed);
}

void HitData::CommonFields(FieldVisitor& f) {
  f("attackRate", attackRate);
  f("goldDropRate", goldDropRate);
  f("curveDistanceToDamageRate", curveDistanceToDamageRate);
  f("damageReaction", damageReaction);
  f("force", force);
}

}  // namespace Qel
