/*
 * Gathers the colliders that physics reports inside a volume and turns them into hits at the frame
 * step, nearest first. A use begins with Take, which clears the options and switches the colliders
 * off, so the caller has to set a shape and a duration afterwards. Physics events lead to OnTouch,
 * which filters by target, shape and sight and fills `touches`; FrameStep drops what is gone,
 * sorts the rest and lets DeliverHits call the targets. `hits` remembers who was struck and when,
 * and `useCount` tells one use of the pooled object from the next.
 */
#include "battle/attack/AttackServer.h"

#include "battle/attack/IAttackTarget.h"
#include "battle/attack/ShotRay.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/CollisionChecker.h"
#include "core/helpers/Vectors.h"
#include "core/pools/InstancePool.h"
#include "core/pools/Rentable.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

namespace Qel {

namespace {
const Registered<AttackServer> registered;
}

Ref<AttackServer> AttackServer::Take(InstancePool& pool, const StateBattle& battle, const Vec3& position,
                                     const Quat& rotation, AttackParam attack) {
  const Ref<AttackServer> volume =
      pool.Take(battle.attackServerPrefab->Root(), position, rotation)->Get<AttackServer>();
  // The attack has to be in place before UseShape, which overwrites its `from` and `to` with the
  // volume's position.
  volume->attackParam = std::move(attack);
  volume->hitInterval = 0;
  volume->isHitOnlyNearestOne = false;
  volume->isHitOnlyVisibleOne = false;
  volume->onHitCallback = nullptr;
  volume->UseShape(AttackShape::None, position, position);
  volume->SetDuration(0);
  return volume;
}

void AttackServer::Fields(FieldVisitor& f) {
  f("capsuleCollider", capsuleCollider);
  f("coneCollider", coneCollider);
  f("boxCollider", boxCollider);
}

void AttackServer::OnCreate() {
  // Checkers on inactive objects are included, since this is the one place that subscribes to
  // them.
  for (const Ref<CollisionChecker>& checker : object->GetAllInChildren<CollisionChecker>(Inactive::Include)) {
    checker->onTriggerEnter.Add(this, &AttackServer::OnTouch);
    // Staying counts like entering, so a collider that was refused at first, being hidden or
    // beside the fan, can still be taken later.
    checker->onTriggerStay.Add(this, &AttackServer::OnTouch);
    checker->onTriggerExit.Add(this, [this](Collider& other) {
      const auto touch = std::ranges::find(touches, Ref<Collider>(&other), &Touch::collider);
      // Only marked here; FrameStep removes it after the hits are delivered.
      if (touch != touches.end()) touch->hasLeft = true;
    });
  }
}

void AttackServer::OnEnable() {
  touches.clear();
  hits.clear();
  hitProcessed = false;
  // A new count lets DeliverHits, and whoever keeps the volume, see that an earlier use is over.
  ++useCount;
}

void AttackServer::SetDuration(float seconds) {
  PooledObject& pooled = *object->Get<PooledObject>();
  // Zero also restores automatically; only a negative time switches that off.
  pooled.autoRestore = seconds >= 0;
  pooled.duration = seconds;
}

void AttackServer::End() { object->Get<PooledObject>()->RestoreToPool(); }

// --- Shapes ---

void AttackServer::UseShape(AttackShape next, const Vec3& from, const Vec3& to) {
  using enum AttackShape;
  // Set first, as the lines below and later SetRadius and SetHeight choose their collider by it.
  shape = next;
  angle = 360;
  // The capsule also serves as the sphere, and the box as the bounds of a fan or a circle skill.
  // None switches all three off.
  capsuleCollider->SetEnabled(shape == Capsule_Z || shape == Sphere);
  coneCollider->SetEnabled(shape == Cone_Z);
  boxCollider->SetEnabled(shape == Box || shape == Fan || shape == CircleSkill);
  attackParam.from = from;
  attackParam.to = to;
}

void AttackServer::SetShapeCapsuleZ(const Vec3& emitPosition, const Quat& attackRotation, float range, float radius) {
  UseShape(AttackShape::Capsule_Z, emitPosition, emitPosition + attackRotation * Vec3(0, 0, range));
  SetRadius(radius);
  SetHeight(range);
}

void AttackServer::SetShapeConeZ(const Vec3& emitPosition, const Quat& attackRotation, float range, float radius) {
  UseShape(AttackShape::Cone_Z, emitPosition, emitPosition + attackRotation * Vec3(0, 0, range));
  SetRadius(radius);
  SetHeight(range);
}

void AttackServer::SetShapeSphere(const Vec3& emitPosition, float radius) {
  UseShape(AttackShape::Sphere, emitPosition, emitPosition);
  SetRadius(radius);
  // The capsule may still have the length and the offset centre of an earlier forward shape.
  capsuleCollider->SetHeight(0);
  capsuleCollider->SetCenter({});
}

void AttackServer::SetShapeBox(const Vec3& emitPosition, const Quat& attackRotation, const Vec3& size,
                               BoxCenter center) {
  UseShape(AttackShape::Box, emitPosition, emitPosition + attackRotation * Vec3(0, 0, size.z));
  boxCollider->SetSize(size);
  // With a range of 10, Ahead puts the centre at 5, so the box spans 0 to 10; AtPosition spans -5
  // to 5.
  boxCollider->SetCenter({0, 0, center == BoxCenter::Ahead ? size.z / 2 : 0});
}

void AttackServer::SetShapeFan(const Vec3& emitPosition, float height, float radius, float opening) {
  UseShape(AttackShape::Fan, emitPosition, emitPosition);
  boxCollider->SetSize({2 * radius, height, 2 * radius});
  boxCollider->SetCenter({});
  // After UseShape, which resets the angle to 360.
  angle = opening;
}

void AttackServer::SetShapeCylinder(const Vec3& emitPosition, float radius, float height) {
  SetShapeFan(emitPosition, height, radius, 360);
}

void AttackServer::SetShapeCylinderForCircleSkill(const Vec3& emitPosition, float radius) {
  UseShape(AttackShape::CircleSkill, emitPosition, emitPosition);
  // With the centre raised by 1.5, a height of 7 reaches from 2 below the position to 5 above it.
  boxCollider->SetSize({2 * radius, 7, 2 * radius});
  boxCollider->SetCenter({0, 1.5f, 0});
}

void AttackServer::SetShape(AttackShape next, const Vec3& emitPosition, const Quat& attackRotation, float range,
                            float radius, float opening) {
  using enum AttackShape;
  switch (next) {
    case Capsule_Z: return SetShapeCapsuleZ(emitPosition, attackRotation, range, radius);
    case Cone_Z: return SetShapeConeZ(emitPosition, attackRotation, range, radius);
    case Sphere: return SetShapeSphere(emitPosition, radius);
    case Box: return SetShapeBox(emitPosition, attackRotation, {radius, opening, range}, BoxCenter::Ahead);
    case Fan: return SetShapeFan(emitPosition, range, radius, opening);
    // Both leave the volume's present shape untouched.
    case CircleSkill:
    case None: return;
  }
}

float AttackServer::Radius() const {
  if (shape == AttackShape::Cone_Z) return coneCollider->Radius();
  // For a fan or a circle skill the box is twice the radius wide, so half its width gives the
  // radius back.
  return boxCollider->IsEnabled() ? boxCollider->Size().x / 2 : capsuleCollider->Radius();
}

void AttackServer::SetRadius(float radius) {
  if (shape == AttackShape::Cone_Z) return coneCollider->SetRadius(radius);
  if (!boxCollider->IsEnabled()) return capsuleCollider->SetRadius(radius);
  const Vec3 size = boxCollider->Size();
  // A true box keeps its length; the round shapes need a square base.
  boxCollider->SetSize({2 * radius, size.y, shape == AttackShape::Box ? size.z : 2 * radius});
}

// Changes the collider alone: the attack's `to` stays where the shape put it. A box grows about
// its centre, while a capsule or cone of length 10 gets its centre at 5, so that it still starts
// at the volume.
void AttackServer::SetHeight(float height) {
  if (boxCollider->IsEnabled()) return boxCollider->SetSize({boxCollider->Size().x, height, boxCollider->Size().z});
  AxialCollider& collider =
      shape == AttackShape::Cone_Z ? static_cast<AxialCollider&>(*coneCollider) : *capsuleCollider;
  collider.SetHeight(height);
  if (shape != AttackShape::Sphere) collider.SetCenter({0, 0, height / 2});
}

// With `from` at z 0, `to` at z 10 and a distance of 1, the start moves to z -1. An attack that
// spreads from a point has no direction, so its start stays.
Vec3 AttackServer::SetFromBackward(float distance) { return attackParam.from -= attackParam.Direction() * distance; }

// --- Hits ---

void AttackServer::OnTouch(Collider& other) {
  // A volume for the nearest target is used up after its first hit, unless an interval lets it
  // strike again.
  if (isHitOnlyNearestOne && hitProcessed && hitInterval <= 0) return;
  const bool isCircleSkill = shape == AttackShape::CircleSkill;
  const auto nearestPoint = [&] { return other.ClosestPoint(object->Position()); };
  // The collider of a fan is the box around it.
  const auto isBesideFan = [&] {
    return (shape == AttackShape::Fan || isCircleSkill) && !IsInsideFanArea(nearestPoint());
  };
  if (const auto known = std::ranges::find(touches, Ref<Collider>(&other), &Touch::collider); known != touches.end()) {
    // A collider that comes back before the frame step loses its mark again, and one that slips
    // beside the fan gets it. Sight isn't tested again for a known collider.
    known->hasLeft = isBesideFan();
    return;
  }
  const Ref<IAttackTarget> target = other.object->GetInParents<IAttackTarget>();
  if (!target || !target->IsAttackHitEnable() || isBesideFan()) return;
  // The ray cast comes last, so it is spent only on new colliders that passed the other tests. A
  // circle skill needs sight whatever the option says.
  if ((isHitOnlyVisibleOne || isCircleSkill) && !IsVisible(*target, nearestPoint())) return;
  touches.push_back({&other, target});
}

bool AttackServer::IsInsideFanArea(const Vec3& point) const {
  const Vec3 offset = point - object->Position();
  if (SquaredLength(offset) > Radius() * Radius()) return false;
  // The angle is measured on the ground plane, half to each side: an opening of 90 accepts up to
  // 45 degrees left or right of forward.
  return angle >= 360 || Angle(Vec3(offset.x, 0, offset.z), object->Forward()) <= angle / 2;
}

// The ray is no longer than the radius. A shot is thin and long, and is cut short by a ray of its own instead.
// It may end on the target's own surface, as a chest is an obstacle too.
bool AttackServer::IsVisible(const IAttackTarget& target, const Vec3& point) const {
  const Vec3 way = point - attackParam.from;
  const float length = std::min(Radius(), glm::length(way));
  const RaycastHit hit = Physics::Raycast({attackParam.from, Normalized(way)}, length, {ObstacleLayers, *object});
  return !hit || hit.collider->object->GetInParents<IAttackTarget>().Get() == &target;
}

void AttackServer::FrameStep() {
  // Must come first, as the distances below go through each collider.
  std::erase_if(touches, [](const Touch& touch) {
    return !touch.target || !touch.collider || !touch.collider->IsActiveAndEnabled();
  });
  if (touches.empty() || (isHitOnlyNearestOne && hitProcessed && hitInterval <= 0)) return;

  for (Touch& touch : touches) {
    // Measured anew at each step, since volume and targets may have moved.
    touch.sqrDistance = SqrDistance(object->Position(), touch.collider->ClosestPoint(object->Position()));
  }
  std::ranges::sort(touches, {}, &Touch::sqrDistance);
  DeliverHits();
  std::erase_if(touches, [](const Touch& touch) { return touch.hasLeft; });
}

bool AttackServer::ClaimHit(const Ref<IAttackTarget>& target) {
  const auto known = std::ranges::find(hits, target, &HitInfo::target);
  if (known == hits.end()) {
    hits.push_back({target, Time::Now()});
    return true;
  }
  // With an interval of 0.5 and a hit at 10.0, a try at 10.3 is refused and one at 10.5 passes and
  // restarts the wait from there.
  if (hitInterval <= 0 || Time::Now() - known->lastHitTime < hitInterval) return false;
  known->lastHitTime = Time::Now();
  return true;
}

void AttackServer::DeliverHits() {
  // Kept to notice below whether a callback has put the volume to a new use.
  const uint32_t use = useCount;
  const auto colliders = ListPool<Ref<Collider>>::Rent();
  // By index, as a callback may end the volume and take it anew.
  for (size_t i = 0; i < touches.size(); ++i) {
    const Ref<IAttackTarget> target = touches[i].target;
    // ClaimHit stands last because it records the hit: a target that refuses for now stays free to
    // be hit later. It also keeps a target with several colliders from being struck once for each.
    if (!target || !target->IsAttackHitEnable() || !target->IsAllowHitAttack(*this) || !ClaimHit(target)) continue;

    colliders->clear();
    for (const Touch& touch : touches) {
      if (touch.target == target) colliders->push_back(touch.collider);
    }
    // Set before the calls below; if one of them starts a new use, setting it afterwards would
    // mark that use as having hit.
    hitProcessed = true;
    target->OnAttackedHit(*this, *colliders);
    if (const auto callback = onHitCallback) callback(*this, *target);  // a copy: it may reuse the volume
    // After a new use, `touches` belongs to another attack, so the loop must not go on.
    if (isHitOnlyNearestOne || use != useCount || !IsActiveAndEnabled()) return;
  }
}

}  // namespace Qel
