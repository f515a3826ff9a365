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

// A lamp post or a trunk. It hides nobody from the camera.
bool IsPole(const Collider& collider) {
  constexpr float MostWidth = 0.7f;
  const Vec3 size = collider.WorldBounds().Size();
  return IsWall(collider) && std::max(size.x, size.z) < MostWidth;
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

bool IsTeamMate(const Ref<AimTarget>& target, const PlayerShared& viewer) {
  return KindOf(target, viewer) == AutoAim::Kind::TeamMate;
}

bool IsRival(const Ref<AimTarget>& target, const PlayerShared& viewer) {
  const AutoAim::Kind kind = KindOf(target, viewer);
  return kind == AutoAim::Kind::Player || kind == AutoAim::Kind::Enemy;
}

// A little below the top: the centre lies halfway between that and the ground.
Vec3 TopOf(const TreasureChestShared& chest) {
  constexpr float BelowEdge = 0.2f;
  return 2.0f * chest.CenterPosition() - chest.GetOwnerPosition() - Axis::Up * BelowEdge;
}

// A truck behind a car can be hit above its roof.
bool SeesTopOf(const TreasureChestShared& chest, const PlayerShared& viewer) {
  const RaycastHit obstacle = Physics::Linecast(viewer.HeadPosition(), TopOf(chest), {ObstacleLayers, *viewer.object});
  return !obstacle || obstacle.collider->object->IsBelow(*chest.object);
}

// Whether that point lies before the viewed player, in the direction in which the reticle looks.
bool IsAhead(const AimView& view, const Vec3& point) {
  return glm::dot(point - view.player.CenterPosition(), view.ray.direction) > 0;
}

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

float AimView::OffsetRate(const Vec3& point) const {
  constexpr float ArmsLengthRate = 0.4f;
  const InputSettings::Reticle& tuning = InputSettings::Current().reticle;
  const float size =
      tuning.autoAimExitRadiusRateByTargetDistance.Evaluate(glm::distance(camera.object->Position(), point));
  const float distance = glm::distance(player.CenterPosition(), point);
  // The pull grows gradually on the last steps towards a target.
  const float beyondArmsLength = distance / std::max(tuning.autoAimNotExitTargetDistance, 0.01f) - 1;
  return (IsAhead(*this, point) ? Lerp(ArmsLengthRate, 1.0f, beyondArmsLength) : 1) / std::max(size, 0.01f);
}

float AimView::DistanceTo(const AimTarget& target) const {
  return glm::distance(player.CenterPosition(), target.GetAimTargetPosition());
}

bool AimView::Sees(const Ref<AimTarget>& target) const { return target && player.IsTargetInsight(*target, 360); }

bool AimView::CameraSees(const Vec3& point) const {
  const Vec3 way = point - ray.origin;
  std::array<RaycastHit, 16> buffer;
  const auto hits =
      Physics::RaycastAll({ray.origin, Normalized(way)}, glm::length(way), {ShotStopLayers, Side::Client}, buffer);
  return std::ranges::all_of(hits, [](const RaycastHit& hit) { return IsPole(*hit.collider); });
}

bool AimView::IsTeamMateBefore(const Vec3& point) const {
  constexpr float ShotRadius = 0.25f;
  const Vec3 from = player.CenterPosition();
  std::array<RaycastHit, 32> buffer;
  const auto hits = Physics::SphereCastAll({from, Normalized(point - from)}, ShotRadius, glm::distance(from, point),
                                           Bodies(), buffer);
  return std::ranges::any_of(hits, [this](const RaycastHit& hit) {
    const Ref<AimTarget> target = TargetOf(*hit.collider);
    return target && IsTeamMate(target, player);
  });
}

bool AimView::IsCovered(const Ref<TreasureChestClient>& chest) const {
  constexpr float Tolerance = 1.5f;
  constexpr float Farthest = 30;  // a mark further away only shows the way
  if (!chest || !chest->IsValidAimTarget()) return false;
  const auto isUnderReticle = [this](const Vec3& point) {
    const float ahead = glm::dot(point - ray.origin, ray.direction);
    return ahead > cameraDistance && ahead < Farthest && glm::distance(ray.At(ahead), point) < Tolerance;
  };
  const bool isMeant = isUnderReticle(chest->GetAimTargetPosition()) ||
                       isUnderReticle(chest->GetOwnerPosition() + chest->GetBadgeOffset());
  return isMeant && !Sees(chest) && !SeesTopOf(*chest, player);
}

std::optional<Vec3> AimView::PointToShootAt(const Ref<AimTarget>& target, const Vec3& point) const {
  if (player.IsTargetInsight(point, 360)) return point;
  const Ref<TreasureChestShared> chest = target.As<TreasureChestShared>();
  if (chest && SeesTopOf(*chest, player)) return Vec3(point.x, TopOf(*chest).y, point.z);
  return Sees(target) ? std::optional(point) : std::nullopt;
}

Ref<AimTarget> AimView::TargetOf(const Collider& collider) const {
  const Ref<AimTarget> target = collider.object->GetInParents<AimTarget>();
  return target && target->GetObjectId() != player.GetObjectId() && target->IsValidAimTarget() ? target : nullptr;
}

float AimView::MetresBeyondRange() const {
  constexpr float FarthestSight = 80;
  constexpr float Tolerance = 0.5f;  // from the ray, to the sides
  const float range = weapon.Range();
  const OrientedBox box{
      ray.At(FarthestSight / 2), {Tolerance, Tolerance, FarthestSight / 2}, LookRotation(ray.direction)};
  std::array<Ref<Collider>, 32> buffer;
  float nearest = std::numeric_limits<float>::infinity();
  for (const Ref<Collider>& collider : Physics::OverlapBox(box, Bodies(), buffer)) {
    const Ref<AimTarget> target = TargetOf(*collider);
    if (!target || IsTeamMate(target, player)) continue;
    const Vec3 position = target->GetAimTargetPosition();
    const float distance = DistanceTo(*target);
    if (distance < nearest && IsAhead(*this, position) && CameraSees(position)) nearest = distance;
  }
  return range > 0 && std::isfinite(nearest) ? std::max(nearest - range, 0.0f) : 0;
}

std::optional<ReticleTarget> FindRivalToThrowAt(const AimView& view, float radius) {
  std::array<RaycastHit, 32> buffer;
  const float length = view.cameraDistance + view.weapon.Range();
  for (const RaycastHit& hit : Physics::SphereCastAll(view.ray, radius, length, Bodies(), buffer)) {
    const Ref<AimTarget> target = view.TargetOf(*hit.collider);
    if (!target || target->TeamId() == view.player.TeamId() || !IsAhead(view, hit.point)) continue;
    if (view.Sees(target)) return ReticleTarget{hit.collider, target, hit.distance, hit.point};
  }
  return std::nullopt;
}

void ReticleTargets::Clear() {
  targets.clear();
  coveredDistance = std::numeric_limits<float>::infinity();
  isCoveredTeamMate = isTeamMateInTheWay = false;
}

void ReticleTargets::Search(const AimView& view) {
  Clear();
  const AimType aimType = view.weapon.Data().aimType;
  if (aimType == AimType::Region) {
    SearchRegion(view);
  } else if (aimType != AimType::Throw) {
    SearchAlongRay(view);
  }
  const ReticleTarget* nearest = nullptr;
  for (const ReticleTarget& target : targets) {
    const bool isOpponent = target.aimTarget && !target.isTeamMate;
    if (isOpponent && (!nearest || target.distance < nearest->distance)) nearest = &target;
  }
  isTeamMateInTheWay = nearest && view.IsTeamMateBefore(nearest->position);
}

void ReticleTargets::SearchAlongRay(const AimView& view) {
  const float range = view.weapon.Range();
  const float length = view.cameraDistance + range + 0.5f;
  const Vec3 forward = view.player.GetOwnerRotation() * Axis::Forward;
  for (const RaycastHit& hit : Physics::RaycastAll(view.ray, length, BodiesAndWalls(), hitBuffer)) {
    if (IsPole(*hit.collider) || glm::dot(hit.point - view.player.CenterPosition(), forward) < 0) continue;
    Ref<AimTarget> target;
    Vec3 position = hit.point;
    if (!IsWall(*hit.collider)) {
      target = view.TargetOf(*hit.collider);
      if (!target || view.DistanceTo(*target) > range) continue;
      const std::optional<Vec3> point = view.PointToShootAt(target, hit.point);
      if (!point) {
        if (hit.distance < coveredDistance) {
          coveredDistance = hit.distance;
          isCoveredTeamMate = IsTeamMate(target, view.player);
        }
        continue;
      }
      position = *point;
    }
    targets.push_back({hit.collider, target, hit.distance, position, target && IsTeamMate(target, view.player)});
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

  const OrientedBox box{view.ray.At(view.cameraDistance + region.Length() / 2),
                        Vec3(region.SizeFar(), region.Length()) / 2.0f, rotation};
  for (const Ref<Collider>& collider : Physics::OverlapBox(box, Bodies(), colliderBuffer)) {
    const Ref<AimTarget> target = view.TargetOf(*collider);
    if (!target || !region.Planes().Touches(collider->WorldBounds())) continue;
    // A chest is large: its side may be within reach while its middle is not.
    const float distance = view.DistanceTo(*target);
    if (distance > view.weapon.Range() && !target.As<TreasureChestShared>()) continue;
    if (!view.Sees(target)) continue;
    targets.push_back({collider, target, distance, target->GetAimTargetPosition(), IsTeamMate(target, view.player)});
  }
}

const ReticleTarget* ReticleTargets::Nearest() const {
  return targets.empty() ? nullptr : &*std::ranges::min_element(targets, {}, &ReticleTarget::distance);
}

Ref<AimTarget> ReticleTargets::AttackTarget() const {
  const ReticleTarget* nearest = Nearest();
  return nearest && !nearest->isTeamMate && !isTeamMateInTheWay ? nearest->aimTarget : nullptr;
}

bool ReticleTargets::IsCovered() const {
  if (isTeamMateInTheWay) return true;
  const ReticleTarget* nearest = Nearest();
  return !isCoveredTeamMate && coveredDistance < (nearest ? nearest->distance : std::numeric_limits<float>::infinity());
}

float AutoAim::Cost(const InputSettings::Reticle& tuning, Kind kind, float uiDistance, float distance) {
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

// Nobody means to go on shooting a drone or a safe while a rival stands closer.
bool AutoAim::IsRivalBesideThing(const Ref<AimTarget>& best, const PlayerShared& viewer) const {
  return IsRival(best, viewer) && !IsRival(currentAutoAimTarget, viewer);
}

void AutoAim::Clear() {
  primaryAutoAimTarget = currentAutoAimTarget = nullptr;
  candidates.clear();
  isRivalCovered = false;
}

std::span<const Ref<Collider>> AutoAim::FindAutoAimCandidatesByBoxOverlap(const AimView& view) {
  const InputSettings::Reticle& tuning = InputSettings::Current().reticle;
  const float reach = view.weapon.AutoAimCheckRange() + view.cameraDistance;
  const auto pointAt = [&](float x) { return view.camera.ScreenToRay({x, view.screenPoint.y}).At(reach); };
  const float viewWidth = glm::distance(pointAt(0), pointAt(float(view.camera.PixelSize().x)));
  const float extent = std::min(tuning.autoAimOverlapBoxExtentXY, viewWidth / 2);
  const OrientedBox box{view.ray.At(reach / 2), {extent, extent, reach / 2}, LookRotation(view.ray.direction)};
  return Physics::OverlapBox(box, Bodies(), colliderBuffer);
}

void AutoAim::UpdateAutoAimCandidates(const AimView& view, std::optional<float> enterRadius) {
  candidates.clear();
  isRivalCovered = false;
  for (const Ref<Collider>& collider : FindAutoAimCandidatesByBoxOverlap(view)) {
    const Ref<AimTarget> target = view.TargetOf(*collider);
    if (!target || !target->IsValidAutoAimTarget()) continue;
    if (std::ranges::count(candidates, target, &Candidate::aimTarget) > 0) continue;
    const Vec3 position = target->GetAimTargetPosition();
    const bool isBehind = view.camera.WorldToScreen(position).z < 0 && target != currentAutoAimTarget;
    const float uiDistance = glm::length(view.OffsetOf(position)) * view.OffsetRate(position);
    if (enterRadius && (isBehind || uiDistance > *enterRadius)) continue;
    const float distance = view.DistanceTo(*target);
    // The sight test comes last, as it casts a ray.
    if (!view.Sees(target)) {
      const bool isMeant = distance <= view.weapon.Range() && IsRival(target, view.player);
      isRivalCovered = isRivalCovered || (isMeant && view.CameraSees(position));
      continue;
    }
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
  if (currentAutoAimTarget && !currentAutoAimTarget->IsValidAutoAimTarget()) {
    const Ref<AimTarget> lost = currentAutoAimTarget;
    Clear();
    return lost;
  }
  const Ref<AimTarget> best = Choose(view, InputSettings::Current().reticle.autoAimEnterRadius);
  if (!view.Sees(primaryAutoAimTarget)) primaryAutoAimTarget = nullptr;

  if (primaryAutoAimTarget || !mode.isAllowAutoAim) {
    currentAutoAimTarget = primaryAutoAimTarget;
  } else {
    if (!view.Sees(currentAutoAimTarget)) currentAutoAimTarget = nullptr;
    if (best && (!currentAutoAimTarget || mode.isCameraControlling || IsRivalBesideThing(best, view.player))) {
      currentAutoAimTarget = best;
    }
  }

  if (currentAutoAimTarget && aimType == AimType::SniperRifle &&
      glm::distance(currentAutoAimTarget->GetAimTargetPosition(), view.player.GetOwnerPosition()) <=
          SniperMinDistance) {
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
    const bool isOver =
        uiDistance < tuning.firstAutoAimInsideExitRadius || uiDistance > tuning.firstAutoAimOutsideExitRadius;
    if (primaryAutoAimTimer <= 0 && isOver) primaryAutoAimTarget = nullptr;
  } else if (uiDistance > tuning.GetAutoAimExitRadius(glm::distance(view.camera.object->Position(), position)) &&
             view.DistanceTo(*currentAutoAimTarget) > std::abs(tuning.autoAimNotExitTargetDistance)) {
    currentAutoAimTarget = nullptr;
  }
}

}  // namespace Qel
