// A player as a target, and what it can see.

#include "actor/Actor.h"
#include "battle/attack/ShotRay.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Vectors.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {

// Answers where a fighter can be aimed at and whether it sees a given point or target. Sight first
// tries what a mark or an effect gives away, then the special case of a chest, and last the plain
// test of angle and free line. Positions come from the rigidbody, while head and aim points follow
// the model's head collider where there is one. The actor and the settings must therefore be set
// before these are asked.
constexpr float CrouchHeadHeight = 1.2f;
constexpr int32_t LastAttackTargetFrames = 150;

// A weapon that aims at a region also finds what a mark gives away, through any wall.
bool IsGivenAway(const PlayerShared& viewer, const AimTarget& target) {
  using Id = Game::Skill::Id;
  // The strongest marking effect serves as a distance around the viewer.
  const float markingRange = viewer.statusEffects.Strongest(Id::Marking);
  const bool isMarked = IsDistanceLess(viewer.GetOwnerPosition(), target.GetOwnerPosition(), markingRange);
  const Battle::StatusEffectList* effects = target.StatusEffects();
  // A target without a list of effects can be given away by distance alone. For the others stealth
  // comes first and cancels mark, paint and discovery alike.
  if (!effects) return isMarked;
  return !effects->Has(Id::Stealth) &&
         (isMarked || effects->Has(Id::Paint) || effects->HasDiscoveredBy(viewer.GetObjectId()));
}

// A chest's own model is an obstacle, and its hit collider lies just around that.
bool IsChestInSight(const PlayerShared& viewer, const TreasureChestShared& chest) {
  const Vec3 head = viewer.HeadPosition();
  const RaycastHit obstacle = Physics::Linecast(head, chest.GetAimTargetPosition(), {ObstacleLayers, *viewer.object});
  // A line that ends at the chest's own model counts as free; without this a chest would hide
  // itself.
  return !obstacle || obstacle.collider->object->IsBelow(*chest.object);
}

// While a gang action is charged or carried out, its data replaces that of the weapon in hand;
// without a gang action the weapon still counts.
const WeaponData* AimingWeaponData(const PlayerShared& player) {
  const bool usesAction =
      player.GetState() == PlayerStateId::GangActionCharging || player.GetState() == PlayerStateId::GangAction;
  const Ref<Weapon> weapon =
      usesAction && player.status.gangAction ? player.status.gangAction.Get() : player.status.CurrentWeapon();
  return weapon ? &weapon->Data() : nullptr;
}

}  // namespace

bool PlayerShared::IsValidAimTarget() const {
  if (IsKnockOut()) return false;
  // The greeting check concerns only what the cockpit shows, so the server skips it.
  return IsServerObject() || !battle->cockpit || !battle->cockpit->IsGreetingInvisiblePlayerAndGreeting(*this);
}

float PlayerShared::GetOwnerHPRate() const {
  // Guards the division while no maximum is set. The cast keeps the fraction: 30 of 120 gives
  // 0.25, not 0.
  return status.maxHp.Value() > 0 ? status.hp.Value() / float(status.maxHp.Value()) : 0;
}

Vec3 PlayerShared::GetOwnerPosition() const { return rigidbody->Position(); }
Quat PlayerShared::GetOwnerRotation() const { return rigidbody->Rotation(); }
Vec3 PlayerShared::CenterPositionOffset() const { return Axis::Up * (CharacterSettings().height / 2); }

Vec3 PlayerShared::GetAimTargetOffset() const {
  const bool isDown = state == State::Knockdown || state == State::Dying;
  if (!isDown && !flag.isCrouch.Value()) return Axis::Up * CharacterSettings().targetMarkHeight;
  if (!actor->headHitColliderTransform) return Axis::Up * (isDown ? 0.3f : 0.5f);
  // Follows the animated head, so the aim point sinks with the pose. A head 0.4 above the ground
  // gives 0.3 when down; one at 1.0 gives 0.65 when crouching.
  const float headHeight = actor->headHitColliderTransform->Position().y - GetOwnerPosition().y;
  return Axis::Up * (headHeight * (isDown ? 0.75f : 0.65f));
}

Vec3 PlayerShared::HeadPosition() const {
  // A crouching head has a fixed height, whatever the clip does with the model.
  if (flag.isCrouch.Value()) return object->Position() + Axis::Up * CrouchHeadHeight;
  return actor->headHitColliderTransform ? actor->headHitColliderTransform->Position() : GetAimTargetPosition();
}

bool PlayerShared::IsTargetInsight(const Vec3& position, float sightAngle, LayerMask obstacles) const {
  // Half the opening lies on either side: with 90 degrees a point up to 45 off the forward
  // direction passes. The angle is taken from the body's position, the line below from the head.
  if (Angle(GetOwnerRotation() * Axis::Forward, position - GetOwnerPosition()) > sightAngle / 2) return false;
  return !Physics::Linecast(HeadPosition(), position, {obstacles, *object});
}

bool PlayerShared::IsTargetInsight(const Vec3& position, float sightAngle) const {
  return IsTargetInsight(position, sightAngle, ObstacleLayers);
}

bool PlayerShared::IsTargetInsight(const AimTarget& target, float sightAngle) const {
  const Ref<Weapon> weapon = status.CurrentWeapon();
  // Has to come first, as it skips both the angle and the obstacles.
  if (weapon && weapon->Data().aimType == WeaponData::AimType::Region && IsGivenAway(*this, target)) return true;
  if (const auto* chest = dynamic_cast<const TreasureChestShared*>(&target)) return IsChestInSight(*this, *chest);
  return IsTargetInsight(target.GetAimTargetPosition(), sightAngle);
}

Ref<AimTarget> PlayerShared::LastAttackTarget() const {
  // The limit is inclusive: a target set in frame 100 is returned up to frame 250 and is null from
  // 251 on.
  return localTimeCount - lastAttackFrame <= LastAttackTargetFrames ? lastAttackTarget : nullptr;
}

void PlayerShared::SetLastAttackTarget(Ref<AimTarget> target) {
  lastAttackTarget = target;
  lastAttackFrame = localTimeCount;
}

float PlayerShared::AimingCameraSpeedRate() const {
  const WeaponData* data = AimingWeaponData(*this);
  // With nothing in hand the rate is 1, which leaves a speed multiplied by it unchanged.
  return data ? data->aimingCameraSpeedRate : 1;
}

float PlayerShared::AimingGyroSpeedRate() const {
  const WeaponData* data = AimingWeaponData(*this);
  return data ? data->aimingGyroSpeedRate : 1;
}

}  // namespace Qel
