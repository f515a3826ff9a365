#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "battle/attack/AttackShape.h"
#include "battle/cockpit/AttackCameraEffect.h"
#include "battle/protocol/values/AttackKinds.h"
#include "engine/base/Curve.h"
#include "engine/object/Asset.h"
#include "render/fx/Fx.h"

namespace Qel {

class AssetFolder;

// The tuning that every weapon has. Each kind derives its record from this one, and each record is a file of its own
// in content/served/default/Weapon/Records/.
struct WeaponData : Asset {
  // Chooses the reticle, and whether the weapon reloads and overheats.
  enum class AimType { Shoot, Throw, SniperRifle, Region };
  // Whether cards act on its attacks.
  enum class EnchantType { None, All };

  void Fields(FieldVisitor& f);

  bool requireReload = false;
  EnchantType enchantType = EnchantType::None;
  AttackCameraEffect attackCameraEffect;
  bool useAimIK = false;
  AimType aimType = AimType::Shoot;
  float aimRegionWidth = 0;  // in pixels of a screen that is 1080 high
  float aimRegionHeight = 0;
  float aimingCameraSpeedRate = 1;
  float aimingGyroSpeedRate = 1;
  bool useHitStop = false;
  float selfHitStopTime = 0;
  float selfHitStopSpeed = 0;
  float enemyHitStopTime = 0;
  float enemyHitStopSpeed = 0;
  bool useReloadEffect = false;
  Game::Fx reloadEffect;
  std::string hitSePath;  // when it hits a player; the common sound if it is empty
};

// A gang action costs stamina: a share of the maximum, and an amount on top.
struct GangActionData : WeaponData {
  void Fields(FieldVisitor& f);

  float costShieldRate = 0;
  float costShieldValue = 0;
};

// How hard one hit is. Its fields stand among those of the record that has it.
struct HitData {
  void Fields(FieldVisitor& f);
  // The same, for the records that store the flat power as `basicAttack`.
  void BasicAttackFields(FieldVisitor& f);

  int32_t attackBasicValue = 0;
  float attackRate = 0;    // times the owner's attack, on top of the basic value
  float goldDropRate = 0;  // times the owner's robbery power
  Curve curveDistanceToDamageRate;
  AttackReaction damageReaction = AttackReaction::Normal;
  Vec3 force;

 private:
  void CommonFields(FieldVisitor& f);
};

// One cut of a blade. Each kind of blade derives its own record from it.
struct CutData {
  void Fields(FieldVisitor& f);

  HitData hit;
  float hitInterval = 0;
  float duration = 0;          // of the hit's volume
  float enemyHitStopTime = 0;  // in place of the weapon's
  float enemyHitStopSpeed = 0;
};

// All records of weapons, by the names of their files.
class WeaponSettings : public Asset {
 public:
  // Throws std::out_of_range if there is no such record, or it is no T.
  template <class T>
  static const T& Record(std::string_view name) {
    const T* record = dynamic_cast<const T*>(Find(name));
    if (!record) ThrowMissingRecord(name);
    return *record;
  }

  void Fields(FieldVisitor& f);

 private:
  static const Asset* Find(std::string_view name);
  [[noreturn]] static void ThrowMissingRecord(std::string_view name);

  AssetRef<AssetFolder> records;
};

}  // namespace Qel
