#pragma once

#include "battle/ai/EnemySettings.h"
#include "battle/attack/AimTarget.h"
#include "battle/attack/DamageQueue.h"
#include "battle/protocol/values/DroneState.h"
#include "battle/status/StatusEffectList.h"
#include "core/StepOrder.h"
#include "engine/object/Event.h"

namespace Qel {

class Rigidbody;
class StateBattle;
struct AutomaticFirearmData;

// The numbers of one kind of drone. Each has one, beside its model.
struct DroneActionSettings : Asset {
  void Fields(FieldVisitor& f);

  int32_t hp = 1;  // these three at level 1
  int32_t attack = 0;
  int32_t defense = 0;
  float attackGoldDropRate = 0;
  float attackAngle = 0;  // it fires when it faces its aim within so many degrees
  float height = 0;
  float targetMarkHeight = 0;
  float accel = 0;  // metres a second, each second
  float brake = 0;
  float maxSpeed = 0;
  float minSpeed = 0;
  float rotateSpeed = 0;  // the share of a turn that a second covers

  // A file may hold these, but nothing reads them.
  float revolverHpRate = 0;
  float revolverAttackRate = 0;
  float revolverDefenseRate = 0;
  float levelUpStatusIncreaseRate = 0;
  float colliderRadius = 0;
  float weight = 0;
};

// A gun drone of the stage, as all of the battle sees it. DroneServer decides, and DroneClient shows. It lives as long
// as the battle: a broken one waits for its return.
class DroneShared : public AimTarget {
 public:
  using State = DroneState;
  static constexpr int StepOrder = StepPlace::Bullets;

  State GetState() const { return state; }
  bool IsBroken() const { return state == State::Broken; }
  // Whether it is whole, and the fight is on.
  bool IsAliveInPlayingPhase() const;

  bool IsValidAimTarget() const override { return !IsBroken(); }
  std::string_view GetOwnerName() const override { return enemyData->typeName; }
  float GetOwnerHPRate() const override { return maxHp > 0 ? float(hp) / float(maxHp) : 0; }
  int32_t TeamId() const override { return teamId; }
  const Battle::StatusEffectList* StatusEffects() const override { return &statusEffects; }
  Vec3 GetOwnerPosition() const override;
  Vec3 GetAimTargetOffset() const override { return Axis::Up * actionSettings->targetMarkHeight; }
  Vec3 CenterPosition() const override { return GetOwnerPosition() + Axis::Up * (actionSettings->height / 2); }

  Ref<StateBattle> battle;
  int32_t enemyTypeIndex = 0;
  const EnemySettings::Enemy* enemyData = nullptr;
  AssetRef<DroneActionSettings> actionSettings;
  const AutomaticFirearmData* weaponData = nullptr;

  int32_t teamId = -1;
  int32_t hp = 0;
  int32_t maxHp = 0;
  int32_t gold = 0;  // what it drops when it breaks
  Battle::StatusEffectList statusEffects;

  Event<> onAttack;  // it has fired
  // It was hit; without an attack, its life has changed in another way.
  Event<const AttackParam*> onDamage;

 protected:
  // The kind's resources are loaded.
  void SetKind(StateBattle& owner, int32_t typeIndex);
  // Where the next shot starts. Its two barrels take turns.
  Vec3 NextMuzzlePosition();

  State state = State::Invalid;
  DamageQueue attackParamBuffer;

 private:
  bool isRightFire = false;
};

}  // namespace Qel
