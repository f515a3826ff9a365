/*
 * Mirrors a Rigidbody into a Bullet body before a step and brings the result back after it.
 * BeforeStep rebuilds the Bullet body if needed, then hands over moves, pose and velocities;
 * AfterStep reads them back, and Show writes the pose to the object. `pose` is the simulated pose,
 * `previous` the one before the step, `shown` the object's pose as last seen here, and `passed`
 * the last one shared with Bullet, to which Recover returns. LeaveWorld doubles as the request for
 * a rebuild, since the next BeforeStep enters again.
 */
#include "engine/physics/detail/Body.h"

#include "engine/base/Log.h"
#include "engine/physics/detail/PhysicsWorld.h"

namespace Qel::Detail {
namespace {

constexpr float LightestMass = 1e-4f;
constexpr float RestingSpeed = 0.1f;
constexpr float RestingSpin = 0.3f;
constexpr float SlightMove = 1e-3f;
constexpr float HarmlessOverlap = 0.03f;  // a continuous body may sink in this far in one step

Vec3 FreeAxes(const Rigidbody::Frozen& frozen) { return {!frozen.x, !frozen.y, !frozen.z}; }

RigidPose PoseOf(const SceneObject& object) { return {object.Position(), object.Rotation()}; }

bool IsNear(const RigidPose& a, const RigidPose& b) {
  // The vector part's length is the sine of half the angle, so the limit allows a turn of about
  // 0.002 radians.
  const Quat turn = glm::conjugate(a.rotation) * b.rotation;
  return glm::distance(a.position, b.position) < SlightMove && glm::length(Vec3(turn.x, turn.y, turn.z)) < SlightMove;
}

}  // namespace

Body::Body(Rigidbody& rigidbody, PhysicsWorld& world) : rigidbody(rigidbody), world(world) {
  pose = previous = shown = PoseOf(*rigidbody.object);
  if (IsValid(pose)) passed = pose;
  bullet.setSleepingThresholds(RestingSpeed, RestingSpin);
  // PassVelocities sets the gravity itself. Without this flag Bullet would overwrite it when the
  // body is added.
  bullet.setFlags(BT_DISABLE_WORLD_GRAVITY);
  world.Add(*this);
}

Body::~Body() {
  LeaveWorld();
  for (Fixture* fixture : fixtures) fixture->LoseBody();
  world.Remove(*this);
}

void Body::Attach(Fixture& fixture) {
  fixtures.push_back(&fixture);
  // The compound holds solid fixtures alone, so a trigger needs no rebuild.
  if (!fixture.isTrigger) LeaveWorld();
}

void Body::Detach(Fixture& fixture) {
  std::erase(fixtures, &fixture);
  // `parts` and the compound point to the fixture, so they must be emptied now and not at the next
  // step.
  if (!fixture.isTrigger) LeaveWorld();
}

// --- Pose ---

void Body::Place(const Vec3& position) {
  // Setting `previous` too keeps Show from sliding the object across a teleport.
  pose.position = previous.position = position;
  shown.position = rigidbody.object->Position();
  wasPlaced = true;
}

void Body::Turn(const Quat& rotation) {
  pose.rotation = previous.rotation = rotation;
  shown.rotation = rigidbody.object->Rotation();
  wasPlaced = true;
}

void Body::Shift(const Vec3& offset) {
  // Place overwrites `previous`, so its shifted value is put back. From 1 and 2, an offset of 0.1
  // gives 1.1 and 2.1, and the interpolation runs on.
  const Vec3 before = previous.position + offset;
  Place(pose.position + offset);
  previous.position = before;
}

void Body::TurnBy(const Quat& turn) {
  const Quat before = glm::normalize(turn * previous.rotation);
  Turn(glm::normalize(turn * pose.rotation));
  previous.rotation = before;
}

void Body::AdoptObjectPose() {
  const RigidPose present = PoseOf(*rigidbody.object);
  // An exact comparison works because `shown` was read back from the object, so a difference means
  // that something else moved it.
  if (present.position != shown.position) Place(present.position);
  if (present.rotation != shown.rotation) Turn(present.rotation);
}

void Body::Show(float fraction) {
  if (configuration.isKinematic && !objectLags) return;  // so that it follows its parent
  // At rest both poses are equal, and the flag clears after the object has been put at its final
  // pose.
  objectLags = rigidbody.interpolate && previous != pose;
  SceneObject& object = *rigidbody.object;
  if (objectLags && fraction < 1) {
    object.SetPose(Lerp(previous.position, pose.position, fraction), Lerp(previous.rotation, pose.rotation, fraction));
  } else if (PoseOf(object) != pose) {
    object.SetPose(pose.position, pose.rotation);
  }
  shown = PoseOf(object);
}

btTransform Body::ToMassSpace(const RigidPose& local) const {
  return ToBullet({local.position - centerOfMass, local.rotation});
}

// --- Bullet's body ---

Body::Configuration Body::WantedConfiguration() const {
  // NaN fails the comparison and gives the lightest mass as well. As a part of the configuration
  // it would differ from itself and force a rebuild at every step.
  const float mass = rigidbody.mass > LightestMass ? rigidbody.mass : LightestMass;
  return {mass, rigidbody.isKinematic, rigidbody.frozenPosition, rigidbody.frozenRotation};
}

void Body::LeaveWorld() {
  if (!IsInWorld()) return;
  // The links go first, as they refer to a body that is in the world.
  world.ReleaseLinksOf(*this);
  world.dynamics.RemoveBody(bullet);
  while (compound.getNumChildShapes() > 0) compound.removeChildShapeByIndex(0);
  parts.clear();
}

void Body::EnterWorld() {
  configuration = WantedConfiguration();
  // This order matters: the inertia needs the gathered shapes and the configuration, and the pose
  // of the mass needs the centre that GatherParts finds.
  GatherParts();
  SetInertia();
  bullet.setCollisionFlags(configuration.isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0);
  bullet.setLinearFactor(ToBullet(FreeAxes(configuration.frozenPosition)));
  bullet.setAngularFactor(ToBullet(FreeAxes(configuration.frozenRotation)));
  bullet.setCenterOfMassTransform(MassPose());
  // Bullet derives a kinematic body's velocity from the distance between this transform and the
  // present one, so they start equal.
  bullet.setInterpolationWorldTransform(MassPose());
  bullet.forceActivationState(ACTIVE_TAG);
  bullet.setDeactivationTime(0);

  LayerMask layers, metLayers;
  Side side = parts.empty() ? Side::Both : parts[0].fixture->side;
  for (const Part& part : parts) {
    layers = layers | LayerMask::Of(part.fixture->layer);
    metLayers = metLayers | part.fixture->metLayers;
    // Parts of different sides make the whole body count as Side::Both.
    if (part.fixture->side != side) side = Side::Both;
  }
  world.dynamics.AddBody(bullet, layers, metLayers, side);
}

void Body::GatherParts() {
  Vec3 sum;
  for (const Fixture* fixture : fixtures) {
    if (fixture->isTrigger || fixture->metLayers == LayerMask{}) continue;
    if (!fixture->solid->ForBullet().isConvex()) {
      Log::Warning("{}: triangles can't be a part of a body", fixture->collider->Describe());
      continue;
    }
    // Fixture poses go with the object, which may lag behind `pose`, so they are measured from
    // `shown`.
    parts.push_back({fixture, shown.ToLocal(fixture->pose)});
    sum += shown.ToLocal(fixture->bounds.center);
  }
  // A plain mean of the bounds' centres: parts at 0 and 1 give 0.5, whatever their sizes. The
  // children are added afterwards because they are placed relative to it.
  centerOfMass = parts.empty() ? Vec3() : sum / static_cast<float>(parts.size());
  for (const Part& part : parts) compound.addChildShape(ToMassSpace(part.pose), &part.fixture->solid->ForBullet());
  compound.recalculateLocalAabb();
}

void Body::SetInertia() {
  constexpr float OfASmallBall = 0.1f;
  // Without parts there is no shape to compute from, so a mass of 2 gets 0.2 about each axis and
  // can still turn.
  btVector3 inertia = ToBullet(Vec3(configuration.mass * OfASmallBall));
  if (!parts.empty()) compound.calculateLocalInertia(configuration.mass, inertia);
  // With Bullet's angular factor alone, the contact solver would still assume that the body can rotate.
  const bool turns = !configuration.isKinematic && configuration.frozenRotation != Rigidbody::Frozen::All();
  // Bullet takes zero mass or inertia as immovable.
  bullet.setMassProps(configuration.isKinematic ? 0 : configuration.mass, turns ? inertia : btVector3(0, 0, 0));
}

void Body::FollowParts() {
  for (int i = 0; Part & part : parts) {
    const RigidPose present = shown.ToLocal(part.fixture->pose);
    // Colliders may move relative to their body. The tolerance keeps rounding errors from waking
    // it. The index fits because GatherParts fills `parts` and the compound in the same order.
    if (!IsNear(present, part.pose)) {
      part.pose = present;
      compound.updateChildTransform(i, ToMassSpace(present));
      bullet.activate(true);
    }
    ++i;
  }
}

void Body::Sleep() { wantsSleep = true; }

// --- The step ---

void Body::BeforeStep(float seconds) {
  // Taken before the pending moves, so that Show can interpolate over them.
  previous = pose;
  if (!IsValid(pose)) Recover();
  if (WantedConfiguration() != configuration) LeaveWorld();
  if (!IsInWorld()) EnterWorld();
  FollowParts();
  TakePendingMoves();
  PassPose();
  PassVelocities(seconds);
  // Comes last, because passing the pose or the velocities may wake the body.
  if (std::exchange(wantsSleep, false)) bullet.forceActivationState(ISLAND_SLEEPING);
}

void Body::TakePendingMoves() {
  // So that a kinematic body gets no velocity from the move.
  if (wasPlaced) bullet.setInterpolationWorldTransform(MassPose());
  wasPlaced = false;
  // Makes Show write the pose even for a kinematic body, which it otherwise leaves to its parent.
  objectLags = objectLags || rigidbody.nextPosition || rigidbody.nextRotation;
  pose.position = std::exchange(rigidbody.nextPosition, {}).value_or(pose.position);
  if (rigidbody.nextRotation) pose.rotation = glm::normalize(*std::exchange(rigidbody.nextRotation, {}));
  if (!IsValid(pose)) Recover();
}

void Body::PassPose() {
  // An unchanged pose isn't passed, so a sleeping body stays asleep.
  if (std::exchange(passed, pose) == pose) return;
  bullet.setWorldTransform(MassPose());
  // PassVelocities reads the inverse inertia in world axes, which depends on the new rotation.
  bullet.updateInertiaTensor();
  bullet.activate(true);
}

void Body::PassVelocities(float seconds) {
  // Pushes are taken even from a kinematic body, so that they don't pile up and burst out when it
  // becomes dynamic.
  const Rigidbody::Push linear = std::exchange(rigidbody.linearPush, {});
  const Rigidbody::Push angular = std::exchange(rigidbody.angularPush, {});
  if (configuration.isKinematic) return;

  Vec3 velocity = rigidbody.velocity + linear.velocityChange + linear.impulse / configuration.mass;
  Vec3 spin = rigidbody.angularVelocity + angular.velocityChange +
              FromBullet(bullet.getInvInertiaTensorWorld() * ToBullet(angular.impulse));
  if (!IsValid(velocity) || !IsValid(spin)) {
    Recover();
    velocity = spin = {};
  }
  const btVector3 gravity = ToBullet(rigidbody.useGravity ? world.gravity : Vec3());
  if (velocity != FromBullet(bullet.getLinearVelocity()) || spin != FromBullet(bullet.getAngularVelocity()) ||
      gravity != bullet.getGravity()) {
    bullet.activate();
  }
  bullet.setGravity(gravity);
  // Drag 0.5 in a step of 0.02 s keeps 0.99 of the velocity. Drag 60 would give -0.2, and the
  // clamp stops the body instead of reversing it.
  bullet.setLinearVelocity(
      ToBullet(velocity * FreeAxes(configuration.frozenPosition) * Clamp01(1 - rigidbody.drag * seconds)));
  bullet.setAngularVelocity(
      ToBullet(spin * FreeAxes(configuration.frozenRotation) * Clamp01(1 - rigidbody.angularDrag * seconds)));
}

void Body::AfterStep() {
  const bool hasMoved = !configuration.isKinematic && bullet.isActive();
  rigidbody.velocity = hasMoved ? FromBullet(bullet.getLinearVelocity()) : Vec3();
  rigidbody.angularVelocity = hasMoved ? FromBullet(bullet.getAngularVelocity()) : Vec3();
  if (!hasMoved) return;

  const btTransform& massPose = bullet.getWorldTransform();
  // With all axes frozen the rotation is kept as it is, without rounding from the trip through
  // Bullet.
  if (configuration.frozenRotation != Rigidbody::Frozen::All()) pose.rotation = FromBullet(massPose.getRotation());
  // Undoes the offset of the mass with the new rotation, which must therefore be set first.
  pose.position = FromBullet(massPose.getOrigin()) - pose.rotation * centerOfMass;
  if (!IsValid(pose)) {
    Recover();
    // After Recover, `pose` equals `passed`, so PassPose would leave Bullet at the bad transform.
    // Entering again replaces it.
    return LeaveWorld();
  }
  if (rigidbody.isContinuous) StopAtFirstImpact();
  // Must follow StopAtFirstImpact, which needs the pose at the step's start.
  passed = pose;
}

// Bullet's own sweep doesn't support compound shapes. The body keeps its velocity; the next step's contact resolves it.
void Body::StopAtFirstImpact() {
  const Vec3 way = pose.position - passed.position;
  const float length = glm::length(way);
  if (length <= HarmlessOverlap) return;

  const Ray course{{}, way / length};
  float reach = length;
  for (const Part& part : parts) {
    // The cast holds because GatherParts admits convex shapes alone. The part is swept with its
    // rotation from the start of the step.
    const Convex moving{static_cast<const btConvexShape&>(part.fixture->solid->ForBullet()),
                        {passed.ToWorld(part.pose.position), passed.rotation * part.pose.rotation}};
    const Bounds bounds = BoundsOf(moving);
    const auto stopAt = [&](const Fixture& other) {
      const bool isDynamic = other.body && !other.body->rigidbody.isKinematic;
      if (other.isTrigger || isDynamic || !part.fixture->CollidesWith(other)) return;
      const std::optional<Impact> impact = Sweep(moving, course.direction, reach, other.Placed(), AtStart::Skip);
      // The product is how deep the full way would sink in along the normal. With a length of 1
      // and an impact at 0.6, head-on gives 0.4 and stops the body; a graze with a dot product of
      // -0.05 gives 0.02 and passes.
      if (impact && (impact->distance - length) * glm::dot(impact->normal, course.direction) > HarmlessOverlap) {
        // Stops slightly past the impact so that the next step finds a contact. The shorter reach
        // also holds for the remaining parts.
        reach = std::min(reach, impact->distance + SlightMove);
      }
    };
    world.trees.ForEachAlong({bounds.center, course.direction}, bounds.extents, reach, part.fixture->metLayers, stopAt);
  }
  if (reach == length) return;
  pose.position = passed.position + course.At(reach);
  // Needed here, because AfterStep then marks this pose as passed and PassPose won't send it.
  bullet.setWorldTransform(MassPose());
}

void Body::Recover() {
  if (!std::exchange(hasWarned, true)) {
    Log::Warning("{}: it was sent to infinity, and stays at its last good place", rigidbody.Describe());
  }
  // `previous` is reset too, so that Show doesn't interpolate from a bad pose.
  pose = previous = passed;
  objectLags = true;
  rigidbody.velocity = rigidbody.angularVelocity = {};
  bullet.setInterpolationWorldTransform(MassPose());
}

}  // namespace Qel::Detail
