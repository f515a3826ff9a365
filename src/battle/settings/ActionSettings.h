#pragma once

#include <string>
#include <vector>

#include "battle/protocol/values/PlayerStateId.h"
#include "battle/settings/KitTypes.h"
#include "engine/base/Curve.h"
#include "engine/object/Asset.h"
#include "render/cameras/CameraOverride.h"

namespace Qel {

class FieldVisitor;

// How one gang or enemy moves and what it fights with. Each has one, beside its actor.
struct ActionSettings : Asset {
  // The movement of one state. Speeds are metres or degrees a second.
  struct Action {
    void Fields(FieldVisitor& f);
    PlayerStateId state = PlayerStateId::Invalid;
    std::string camera;  // the name of a preset in the camera settings
    Vec3 force;          // the push on entering the state
    float accel = 0;
    float brake = 0;
    float maxSpeed = 0;
    float minSpeed = 0;
    float rotateSpeed = 0;
    bool useFootIK = false;
    bool isCanAddSpeed = true;
  };

  struct Character {
    void Fields(FieldVisitor& f);
    int32_t hp = 1;
    int32_t stamina = 0;  // the gang action's gauge
    int32_t attack = 0;
    float damageStopPoint = 0;  // one hit never takes the life below this share
    float autoHeal = 0;         // a second; the rate is a share of the maximum on top
    float autoHealRate = 0;
    float autoHealStartTime = 0;
    float autoHealStartTimeInCover = 0;
    float autoStaminaRepair = 0;
    float autoStaminaRepairRate = 0;
    float autoStaminaRepairStartTime = 0;
    float autoGoldDropRateDecrease = 0;
    float autoGoldDropRateDecreaseStartTime = 0;
    float gangSkillpowerPerGold = 0;
    float gangSkillpowerPerGoldNum = 0;  // for each pile
    float gangSkillpowerOnDestroyATM = 0;
    float gangSkillpowerOnDestroyGreatATM = 0;
    float colliderRadius = 0.3f;
    float height = 1.7f;
    float weight = 60;
    float targetMarkHeight = 1;
    float enemySearchRange = 0;
    std::string idleLoopSePath;  // a hum that only its own player hears
    std::string cameraAdjustTypeName;
    Vec3 lookPointOffset;
    float aimIKYawAdjustIfLocalPlayer = 0;
    float aimIKPitchAdjustIfLocalPlayer = 0;
    float aimIKPitchAdjustIfLocalPlayerNearDistanceThreshold = 0;
    float aimIKPitchAdjustIfLocalPlayerNearDistanceMaxDegree = 0;
    float headshotDamageRate = 1;
    float frontAttackHitThreshold = 1;  // the cosine beyond which a hit counts as one from the front
    float frontAttackDamageRate = 1;
    float backAttackHitThreshold = 1;
    float backAttackDamageRate = 1;
    float legStrikeDamageRate = 1;
    float dashDownDamageHpRate = 1;  // this share of the life, lost while dashing, knocks the player down
    Curve curveGoldAmountToMoveSpeedRate = Curve::Constant(1);
  };

  struct Weapons {
    void Fields(FieldVisitor& f);
    std::vector<WeaponType> types;
    WeaponType gangAction = WeaponType::None;
    WeaponType meleeAttack = WeaponType::None;
  };

  struct SpecialSkill {
    void Fields(FieldVisitor& f);
    GangSkillType type = GangSkillType::None;
  };

  struct Ability {
    void Fields(FieldVisitor& f);
    GangAbilityType type = GangAbilityType::None;
    float rate = 0;
    float duration = -1;
  };

  struct Walk {
    void Fields(FieldVisitor& f);
    float walkMotionSpeed = 1;
    float aimingWalkMotionSpeed = 1;
    float crouchWalkMotionSpeed = 1;
  };

  struct Dash {
    void Fields(FieldVisitor& f);
    float dashMotionSpeed = 1;
    float rotateAccel = 0;
    float rotateSpeedMax = 0;
  };

  struct Dodge {
    void Fields(FieldVisitor& f);
    float dodgeMotionSpeed = 1;
    float dodgeMoveTime = 0;
    float dodgeAttackAcceptTime = 0;      // from here on, aiming ends the dodge
    float continuousDodgeAcceptTime = 0;  // from here on, another dodge may follow
    float continuousBreakTime = 0;        // a later dodge begins a new chain
    Curve curveContinuousDodgeForceRate = Curve::Constant(1);
    float dodgeIncreaseAttackRate = 0;
    float dodgeIncreaseAttackTime = 0;
  };

  // Factors on the present action while the player crouches.
  struct Crouch {
    void Fields(FieldVisitor& f);
    float accelRate = 1;
    float brakeRate = 1;
    float maxSpeedRate = 1;
    float minSpeedRate = 1;
    float rotateSpeedRate = 1;
  };

  // A state's own camera, if it has one.
  struct StateCamera {
    void Fields(FieldVisitor& f);
    bool isOverrideCamera = false;
    CameraOverride camera;
  };

  void Fields(FieldVisitor& f);

  // A state that has no entry gets one in which nothing moves.
  const Action& GetActionByState(PlayerStateId state) const;

  Character character;
  Weapons weapon;
  SpecialSkill specialSkill;
  Ability ability;
  std::vector<Action> actions;
  std::vector<Action> ownActions;  // these replace the shared actions of the same states
  Walk walk;
  Dash dash;
  Dodge dodge;
  Crouch crouch;
  StateCamera aim;
  StateCamera gangActionCharging;
  StateCamera gangAction;
  StateCamera emotion;
};

}  // namespace Qel
