/*
 * Loads the records of a drone's kind, tells whether the drone counts in the fight, and places its
 * shots; SetKind has to run before anything reads battle, enemyData or actionSettings, because it
 * fills them in.
 */
#include "battle/drones/DroneShared.h"

#include "assets/ResourceManager.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {
const RegisteredSettings<DroneActionSettings> droneActionSettingsClass;
}

void DroneActionSettings::Fields(FieldVisitor& f) {
  f("hp", hp);
  f("attack", attack);
  f("defense", defense);
  f("attackGoldDropRate", attackGoldDropRate);
  f("revolverHpRate", revolverHpRate);
  f("revolverAttackRate", revolverAttackRate);
  f("revolverDefenseRate", revolverDefenseRate);
  f("levelUpStatusIncreaseRate", levelUpStatusIncreaseRate);
  f("colliderRadius", colliderRadius);
  f("weight", weight);
  f("attackAngle", attackAngle);
  f("height", height);
  f("targetMarkHeight", targetMarkHeight);
  f("accel", accel);
  f("brake", brake);
  f("maxSpeed", maxSpeed);
  f("minSpeed", minSpeed);
  f("rotateSpeed", rotateSpeed);
}

void DroneShared::SetKind(StateBattle& owner, int32_t typeIndex) {
  battle = &owner;
  enemyTypeIndex = typeIndex;
  enemyData = &EnemySettings::Current().GetEnemyById(typeIndex);
  actionSettings = ResourceManager::I()->RequireAsset<DroneActionSettings>(enemyData->actionSettingsPath);
  weaponData = &WeaponSettings::Record<AutomaticFirearmData>("droneGun");
}

// A drone whose state is still Invalid is turned away before battle is read. A Trial has its own
// test: there the drone counts whenever players have control, whatever the phase.
bool DroneShared::IsAliveInPlayingPhase() const {
  if (state == State::Invalid || IsBroken() || !battle->rule) return false;
  return battle->rule->TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase ||
         (battle->regulation.rule == Battle::Rule::Trial && battle->rule->CanPlayerControl());
}

Vec3 DroneShared::GetOwnerPosition() const { return object->Position(); }

// Each call switches barrels, so call it once per shot. isRightFire starts false, so the first
// shot leaves at x = 0.375 and the next at x = -0.375, both turned with the drone.
Vec3 DroneShared::NextMuzzlePosition() {
  const float side = std::exchange(isRightFire, !isRightFire) ? -1 : 1;
  return object->Position() + object->Rotation() * Vec3(0.375f * side, 0.75f, 0.8f);
}

}  // namespace Qel
