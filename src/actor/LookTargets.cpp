/*
 * Picks the point that a player looks at by trying kinds of target in a fixed order and returning
 * at the first that yields one. For each kind but the way ahead, a remembered target carries over
 * from call to call, and is checked again before it is used. A kind that comes after the
 * successful one isn't searched in that call, so its remembered target may be out of date until
 * its turn comes.
 */
#include "actor/LookTargets.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "core/game/Layers.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"

namespace Qel {
namespace {

using Reason = Actor::LookAtReason;

constexpr float ChestHeight = 0.5f;
constexpr size_t WayPointCorner = 2;

bool IsWithin(const AimTarget& target, const Vec3& from, float distance) {
  return SquaredLength(target.GetOwnerPosition() - from) <= distance * distance;
}

bool IsInSight(const Vec3& from, const Vec3& to) {
  return !Physics::Linecast(from, to, {LayerMask::Of(Game::LayerDefault, Game::LayerCharacterObstacle), Side::Client});
}

// The gaze never drops below the looker's own head height.
Vec3 PointOn(const PlayerShared& target, const PlayerShared& looker) {
  // With the looker's head 1.6 above its position and a crouching target's at 1.0, the gaze goes
  // to 1.6 above the target's position.
  const float ownHeight = looker.HeadPosition().y - looker.GetOwnerPosition().y;
  const Vec3 level = target.GetOwnerPosition() + Axis::Up * ownHeight;
  return target.HeadPosition().y >= level.y ? target.HeadPosition() : level;
}

}  // namespace

void LookTargets::Fields(FieldVisitor& f) {
  f("lookAtTargetLastAutoAimTargetCheckDistanceLoosenes", autoAimLooseness);
  f("lookAtTargetDyingFriendCheckDistance", dyingFriendReach.checkDistance);
  f("lookAtTargetDyingFriendCheckDistanceLoosenes", dyingFriendReach.looseness);
  f("lookAtTargetNearestEnemyCheckDistance", enemyReach.checkDistance);
  f("lookAtTargetNearestEnemyCheckDistanceLoosenes", enemyReach.looseness);
  f("lookAtTargetNearestTreasureChestCheckDistance", treasureChestReach.checkDistance);
  f("lookAtTargetNearestTreasureChestCheckDistanceLoosenes", treasureChestReach.looseness);
  f("lookAtIKNeedRayCheck", lookAtIKNeedRayCheck);
}

// The nearest candidate that suits replaces the remembered one. Returns whether one is remembered afterwards.
template <class Target, class List, class Suits>
bool LookTargets::Follow(Ref<Target>& remembered, const List& candidates, const Vec3& from, Reach reach,
                         Suits suits) const {
  // Starts at the squared limit and shrinks with each pick, so the nearest wins and one exactly at
  // the limit isn't picked.
  float best = reach.checkDistance * reach.checkDistance;
  for (const auto& candidate : candidates) {
    if (!candidate || !suits(*candidate)) continue;
    const Vec3 position = candidate->GetOwnerPosition();
    const float squared = SquaredLength(position - from);
    // The distance is compared first, so a ray is cast only for a candidate that would win.
    if (squared >= best || (lookAtIKNeedRayCheck && !IsInSight(from, position))) continue;
    best = squared;
    remembered = candidate;
  }
  // The target may have changed state or moved since it was picked, so both are tested again. With
  // a reach of 15 and 3, an enemy picked at 14 is kept up to 18 unless another suits within 15. No
  // ray is cast here: a kept target may pass behind a wall.
  if (remembered && suits(*remembered) && IsWithin(*remembered, from, reach.checkDistance + reach.looseness))
    return true;
  remembered = nullptr;
  return false;
}

void LookTargets::FollowAutoAim(const PlayerShared& looker) {
  if (looker.cockpit && looker.GetState() == PlayerStateId::Aim) {
    // Outside the aim state, or when the auto-aim target is empty or no player, the earlier target
    // stays, so the gaze outlasts the aiming.
    if (auto* target = dynamic_cast<PlayerShared*>(looker.cockpit->autoAimTarget.Get()))
      lookAtTargetLastAutoAimTarget = target;
  }
  if (!lookAtTargetLastAutoAimTarget) return;
  const Ref<Weapon> weapon = looker.status.CurrentWeapon();
  // A weapon with a range of 20 keeps the target up to 23 by default; without a weapon only the
  // looseness counts.
  const float reach = (weapon ? weapon->Range() : 0) + autoAimLooseness;
  if (lookAtTargetLastAutoAimTarget->IsKnockOut() ||
      !IsWithin(*lookAtTargetLastAutoAimTarget, looker.GetOwnerPosition(), reach))
    lookAtTargetLastAutoAimTarget = nullptr;
}

LookTargets::Choice LookTargets::GetLookTarget(const PlayerShared& looker) {
  FollowAutoAim(looker);
  if (lookAtTargetLastAutoAimTarget)
    return {Reason::LastAutoAimTarget, PointOn(*lookAtTargetLastAutoAimTarget, looker)};

  const BattleClient& client = *looker.battle->battleClient;
  const Vec3 from = looker.GetOwnerPosition();
  // The looker is ruled out by address, since it shares its own team. For enemies the team test
  // does that already.
  const auto isDyingFriend = [&](const PlayerShared& other) {
    return other.GetState() == PlayerStateId::Dying && other.teamId == looker.teamId && &other != &looker;
  };
  if (Follow(lookAtTargetDyingFriend, client.players, from, dyingFriendReach, isDyingFriend)) {
    return {Reason::NearestDyingFriend, PointOn(*lookAtTargetDyingFriend, looker)};
  }
  const auto isEnemy = [&](const PlayerShared& other) { return !other.IsKnockOut() && other.teamId != looker.teamId; };
  if (Follow(lookAtTargetNearestEnemy, client.players, from, enemyReach, isEnemy))
    return {Reason::NearestEnemy, PointOn(*lookAtTargetNearestEnemy, looker)};

  const auto holdsGold = [](const TreasureChestShared& chest) {
    // This relies on the order of the enumerators: a state placed before EmitGold counts as still
    // holding gold.
    return chest.GetState() < TreasureChestState::EmitGold;
  };
  if (Follow(lookAtTargetNearestTreasureChest, client.treasureChests, from, treasureChestReach, holdsGold)) {
    return {Reason::NearestTreasureChest,
            lookAtTargetNearestTreasureChest->GetOwnerPosition() + Axis::Up * ChestHeight};
  }
  // Needs at least three corners. Only the corner's x and z are used; the looker's own head height
  // keeps the gaze level.
  if (looker.cockpit && looker.cockpit->missionPathCorners.size() > WayPointCorner) {
    const Vec3 corner = looker.cockpit->missionPathCorners[WayPointCorner];
    return {Reason::WayPoint, {corner.x, looker.HeadPosition().y, corner.z}};
  }
  return {};
}

}  // namespace Qel
