/*
 * Finds what a weapon points at, in two separate ways that both start from an AimView.
 * ReticleTargets lists what lies under the reticle, by ray or by region, and answers from that
 * list until the next Search. AutoAim gathers candidates around the reticle, weighs them by cost
 * and holds one across frames: Start sets a primary target, and Step keeps, replaces or releases
 * what is held. Weapon ranges are measured from the player, so searches that begin at the camera
 * add cameraDistance.
 */
#include "battle/hud/aim/Aiming.h"

#include "battle/attack/ShotRay.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/PlayerShared.h"
#include "battle/weapons/Weapon.h"
#include "core/game/Layers.h"
#include "core/geometry/FrustumPlane.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"

namespace Qel {
namespace {

using AimType = WeaponData::AimType;

constexpr float SniperMinDistance = 2;

constexpr LayerMask TargetLayers = LayerMask::Of(Game::LayerPlayer, Game::LayerPlayerHit, Game::LayerObjectClient);

QueryFilter Bodies() { return {TargetLayers, Side::Client}; }
QueryFilter BodiesAndWalls() { return {TargetLayers | ShotStopLayers, Side::Client}; }

bool IsWall(const Collider& collider) {
  return collider.object->Layer() == Game::LayerDefault || collider.object->Layer() == Game::LayerWeaponObstacle;
}

AutoAim::Kind KindOf(const Ref<AimTarget>& target, const PlayerShared& viewer) {
  using enum AutoAim::Kind;
  if (const Ref<PlayerShared> player = target.As<PlayerShared>()) {
    return player->IsEnemy() ? Enemy : player->TeamId() == viewer.TeamId() ? TeamMate : Player;
  }
  if (const Ref<TreasureChestShared> chest = target.As<TreasureChestShared>()) {
    return chest->IsGreatTreasureChest() ? Bank : TreasureChest;
  }
  return Drone;
}

// Keeps the first of equal costs. The negated comparison passes over a NaN cost too. The pointer
// leads into the candidate list and goes stale when that is refilled.
template <class CostOf>
const AutoAim::Candidate* Cheapest(const std::vector<AutoAim::Candidate>& candidates, const AutoAim::Filter& filter,
                                   const CostOf& costOf) {
  const AutoAim::Candidate* best = nullptr;
  float bestCost = std::numeric_limits<float>::max();
  for (const AutoAim::Candidate& candidate : candidates) {
    if (!candidate.aimTarget || !filter.Includes(candidate.kind) || !(costOf(candidate) < bestCost)) continue;
    best = &candidate;
    bestCost = costOf(candidate);
  }
  return best;
}

}  // namespace

Vec2 AimView::OffsetOf(const Vec3& point) const {
  return (Vec2(camera.WorldToScreen(point)) - screenPoint) * unitsPerPixel;
}

float AimView::DistanceTo(const AimTarget& target) const {
  return glm::distance(player.CenterPosition(), target.GetAimTargetPosition());
}

// A null target is not seen, which lets AutoAim::Step ask about targets it may not hold.
bool AimView::Sees(const Ref<AimTarget>& target) const { return target && player.IsTargetInsight(*target, 360); }

Ref<AimTarget> AimView::TargetOf(const Collider& collider) const {
  const Ref<AimTarget> target = collider.object->GetInParents<AimTarget>();
  return target && target->GetObjectId() != player.GetObjectId() && target->IsValidAimTarget() ? target : nullptr;
}

void ReticleTargets::Clear() { targets.clear(); }

void ReticleTargets::Search(const AimView& view) {
  Clear();
  const AimType aimType = view.weapon.Data().aimType;
  // A thrown weapon searches nothing, so its list stays empty and Nearest gives null.
  if (aimType == AimType::Region) {
    SearchRegion(view);
  } else if (aimType != AimType::Throw) {
    SearchAlongRay(view);
  }
}

void ReticleTargets::SearchAlongRay(const AimView& view) {
  const float range = view.weapon.Range();
  // With the camera 4 away and a range of 20, the ray runs 24.5. A target's range is checked
  // below, from the player.
  const float length = view.cameraDistance + range + 0.5f;
  const Vec3 forward = view.player.GetOwnerRotation() * Axis::Forward;
  for (const RaycastHit& hit : Physics::RaycastAll(view.ray, length, BodiesAndWalls(), hitBuffer)) {
    // Drops what lies behind the player's centre, such as a wall between the camera and his back.
    if (glm::dot(hit.point - view.player.CenterPosition(), forward) < 0) continue;
    const bool isWall = IsWall(*hit.collider);
    const Ref<AimTarget> target = isWall ? nullptr : view.TargetOf(*hit.collider);
    // Walls skip the range and sight tests, since they have to win over targets behind them.
    if (!isWall && (!target || view.DistanceTo(*target) > range || !view.Sees(target))) continue;
    targets.push_back({hit.collider, target, hit.distance, hit.point});
  }
}

void ReticleTargets::SearchRegion(const AimView& view) {
  const WeaponData& data = view.weapon.Data();
  if (data.aimRegionHeight <= 0) return;
  const Quat rotation = LookRotation(view.ray.direction);
  FrustumPlane region;
  region.InitByHeightBaseScreenRate(view.camera, data.aimRegionWidth / data.aimRegionHeight,
                                    data.aimRegionHeight / RegionScreenHeight,
                                    view.cameraDistance + view.weapon.Range());
  region.ApplyTransform(view.ray.origin, rotation);

  // A rough box comes first, as wide as the region's far end and starting level with the subject,
  // which leaves out what is nearer the camera. The planes then narrow it.
  const OrientedBox box{view.ray.At(view.cameraDistance + region.Length() / 2),
                        Vec3(region.SizeFar(), region.Length()) / 2.0f, rotation};
  for (const Ref<Collider>& collider : Physics::OverlapBox(box, Bodies(), colliderBuffer)) {
    const Ref<AimTarget> target = view.TargetOf(*collider);
    if (!target || !region.Planes().Touches(collider->WorldBounds())) continue;
    // A chest is large: its side may be within reach while its middle is not.
    const float distance = view.DistanceTo(*target);
    if (distance > view.weapon.Range() && !target.As<TreasureChestShared>()) continue;
    if (!view.Sees(target)) continue;
    targets.push_back({collider, target, distance, target->GetAimTargetPosition()});
  }
}

const ReticleTarget* ReticleTargets::Nearest() const {
  // Distances compare only within one search: from the camera for a ray, from the player for a
  // region. The pointer is good until the next Search or Clear.
  return targets.empty() ? nullptr : &*std::ranges::min_element(targets, {}, &ReticleTarget::distance);
}

// With a wall at 6 and an enemy at 9, the nearest is the wall, which has no target, so the result
// is null.
Ref<AimTarget> ReticleTargets::AttackTarget() const {
  const ReticleTarget* nearest = Nearest();
  return nearest ? nearest->aimTarget : nullptr;
}

// Lower is better, and a higher rate makes a kind more attractive. With priority costs of 1 and
// 0.1, an offset of 50 and a distance of 10 give 50 + 100 = 150, which a rate of 2 halves to 75.
float AutoAim::Cost(const InputSettings::Reticle& tuning, Kind kind, float uiDistance, float distance) {
  // Indexed by Kind, so the order has to follow that enum.
  const std::array rates{tuning.autoAimPlayerPriorityRate,        tuning.autoAimSameTeamPlayerPriorityRate,
                         tuning.autoAimEnemyPriorityRate,         tuning.autoAimDronePriorityRate,
                         tuning.autoAimTreasureChestPriorityRate, tuning.autoAimBankPriorityRate};
  return (uiDistance * tuning.autoAimUIDistancePriorityCost +
          distance * 100 * tuning.autoAimWorldDistancePriorityCost) /
         rates[static_cast<size_t>(kind)];
}

bool AutoAim::Filter::Includes(Kind kind) const {
  switch (kind) {
    case Kind::Player:
    case Kind::TeamMate: return includePlayer;
    case Kind::Enemy: return includeEnemy;
    case Kind::Drone: return includeDrone;
    case Kind::TreasureChest:
    case Kind::Bank: return includeTreasureChest;
  }
  return false;
}

void AutoAim::Clear() {
  primaryAutoAimTarget = currentAutoAimTarget = nullptr;
  candidates.clear();
}

std::span<const Ref<Collider>> AutoAim::FindAutoAimCandidatesByBoxOverlap(const AimView& view) {
  const InputSettings::Reticle& tuning = InputSettings::Current().reticle;
  const float reach = view.weapon.AutoAimCheckRange() + view.cameraDistance;
  const auto pointAt = [&](float x) { return view.camera.ScreenToRay({x, view.screenPoint.y}).At(reach); };
  const float viewWidth = glm::distance(pointAt(0), pointAt(float(view.camera.PixelSize().x)));
  // Keeps the box no wider than the view at its far end: an extent of 10 becomes 6 where the view
  // is 12 wide.
  const float extent = std::min(tuning.autoAimOverlapBoxExtentXY, viewWidth / 2);
  const OrientedBox box{view.ray.At(reach / 2), {extent, extent, reach / 2}, LookRotation(view.ray.direction)};
  return Physics::OverlapBox(box, Bodies(), colliderBuffer);
}

void AutoAim::UpdateAutoAimCandidates(const AimView& view, float enterRadius) {
  candidates.clear();
  for (const Ref<Collider>& collider : FindAutoAimCandidatesByBoxOverlap(view)) {
    const Ref<AimTarget> target = view.TargetOf(*collider);
    if (!target || !target->IsValidAutoAimTarget()) continue;
    // A target with several colliders turns up once for each, but is weighed once.
    if (std::ranges::count(candidates, target, &Candidate::aimTarget) > 0) continue;
    const Vec3 position = target->GetAimTargetPosition();
    // A point behind the camera projects to a misleading offset. The target already held is spared
    // this test, but still has to pass the radius and the sight test.
    const bool isBehind = view.camera.WorldToScreen(position).z < 0 && target != currentAutoAimTarget;
    const float uiDistance = glm::length(view.OffsetOf(position));
    // The sight test comes last, as it casts a ray.
    if (isBehind || uiDistance > enterRadius || !view.Sees(target)) continue;
    const float distance = view.DistanceTo(*target);
    candidates.push_back({target, KindOf(target, view.player), uiDistance, distance, distance <= view.weapon.Range()});
  }
}

const AutoAim::Candidate* AutoAim::GetHighestPriorityAutoAimTarget(const Filter& filter) const {
  return Cheapest(candidates, filter, [](const Candidate& candidate) {
    return Cost(InputSettings::Current().reticle, candidate.kind, candidate.uiDistance, candidate.distance);
  });
}

const AutoAim::Candidate* AutoAim::GetNearestAutoAimTarget(const Filter& filter) const {
  return Cheapest(candidates, filter, [](const Candidate& candidate) { return candidate.distance; });
}

Ref<AimTarget> AutoAim::Choose(const AimView& view, float enterRadius) {
  UpdateAutoAimCandidates(view, enterRadius);
  const Candidate* best = GetHighestPriorityAutoAimTarget({});
  return best ? best->aimTarget : nullptr;
}

// A null first target leaves the choice to Step. The minimum time guards the primary target only
// against ReleaseByDistance.
void AutoAim::Start(const AimView& view, Ref<AimTarget> first, float minimumTime) {
  if (view.weapon.Data().aimType == AimType::Throw) return;
  primaryAutoAimTarget = first;
  primaryAutoAimTimer = minimumTime;
}

Ref<AimTarget> AutoAim::Step(const AimView& view, const Mode& mode, float deltaTime) {
  const AimType aimType = view.weapon.Data().aimType;
  if (aimType == AimType::Throw || !(mode.isAllowAutoAim || mode.isAllowStartingAutoAim)) {
    Clear();
    return nullptr;
  }
  // Asked before anything is chosen, so the caller hears of the loss once: Clear empties the slot,
  // and a new target can come only on a later step.
  if (currentAutoAimTarget && !currentAutoAimTarget->IsValidAutoAimTarget()) {
    const Ref<AimTarget> lost = currentAutoAimTarget;
    Clear();
    return lost;
  }
  const Ref<AimTarget> best = Choose(view, InputSettings::Current().reticle.autoAimEnterRadius);
  // Losing sight ends the primary target at once, whatever its timer says.
  if (!view.Sees(primaryAutoAimTarget)) primaryAutoAimTarget = nullptr;

  if (primaryAutoAimTarget || !mode.isAllowAutoAim) {
    currentAutoAimTarget = primaryAutoAimTarget;
  } else {
    if (!view.Sees(currentAutoAimTarget)) currentAutoAimTarget = nullptr;
    // A held target stays even if a better one appears, unless the camera is being turned.
    if (best && (!currentAutoAimTarget || mode.isCameraControlling)) currentAutoAimTarget = best;
  }

  if (currentAutoAimTarget && aimType == AimType::SniperRifle &&
      glm::distance(currentAutoAimTarget->GetAimTargetPosition(), view.player.GetOwnerPosition()) <=
          SniperMinDistance) {
    // Only the held target is dropped. A primary one stays, and is held again on a later step once
    // it is far enough away.
    currentAutoAimTarget = nullptr;
  }
  if (currentAutoAimTarget) ReleaseByDistance(view, deltaTime);
  return nullptr;
}

void AutoAim::ReleaseByDistance(const AimView& view, float deltaTime) {
  const InputSettings::Reticle& tuning = InputSettings::Current().reticle;
  const Vec3 position = currentAutoAimTarget->GetAimTargetPosition();
  const float uiDistance = glm::length(view.OffsetOf(position));
  if (primaryAutoAimTarget) {
    primaryAutoAimTimer -= deltaTime;
    // Once the time is up, the primary target goes when it is close to the reticle or far from it:
    // with radii of 20 and 200, an offset of 100 keeps it, while 10 or 250 ends it. It is still
    // held for this step, and may go on as an ordinary target.
    const bool isOver =
        uiDistance < tuning.firstAutoAimInsideExitRadius || uiDistance > tuning.firstAutoAimOutsideExitRadius;
    if (primaryAutoAimTimer <= 0 && isOver) primaryAutoAimTarget = nullptr;
  } else if (uiDistance > tuning.GetAutoAimExitRadius(glm::distance(view.camera.object->Position(), position)) &&
             view.DistanceTo(*currentAutoAimTarget) > std::abs(tuning.autoAimNotExitTargetDistance)) {
    // Both tests must hold: with an exit radius of 150 and a kept distance of 5, an offset of 200
    // releases a target 8 away but keeps one 4 away.
    currentAutoAimTarget = nullptr;
  }
}

}  // namespace Qel
