/*
 * Keeps the velocities, pushes and pending moves that game code sets until Detail::Body takes them
 * over in a fixed step. The Body exists from OnEnable to OnDisable, and without it the setters act
 * on the object alone. They move the object before they tell the Body, which notes the object's
 * new pose and so doesn't take the change for a teleport from outside.
 */
#include "engine/physics/Rigidbody.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/detail/PhysicsWorld.h"

namespace Qel {
namespace {

const Registered<Rigidbody> registered;

}  // namespace

Rigidbody::Rigidbody() = default;
Rigidbody::~Rigidbody() = default;

void Rigidbody::Frozen::Fields(FieldVisitor& f) {
  f("x", x);
  f("y", y);
  f("z", z);
}

void Rigidbody::Fields(FieldVisitor& f) {
  f("mass", mass);
  f("drag", drag);
  f("angularDrag", angularDrag);
  f("useGravity", useGravity);
  f("isKinematic", isKinematic);
  f("isContinuous", isContinuous);
  f("interpolate", interpolate);
  f("frozenPosition", frozenPosition);
  f("frozenRotation", frozenRotation);
}

void Rigidbody::OnEnable() {
  body = std::make_unique<Detail::Body>(*this, *Detail::PhysicsWorld::I());
  object->ForEachInChildren<Collider>(Inactive::Skip, [](Collider& collider) { collider.Invalidate(); });
}

void Rigidbody::OnDisable() {
  body.reset();
  // Enabled again, it starts at rest, without pushes or moves from before.
  velocity = angularVelocity = {};
  linearPush = angularPush = {};
  nextPosition.reset();
  nextRotation.reset();
}

void Rigidbody::OnHierarchyChanged() { Detail::PhysicsWorld::I()->ReorderBodies(); }

RigidPose Rigidbody::Pose() const {
  if (!body) return {object->Position(), object->Rotation()};
  // A direct move of the object thus counts at once, not just from the next step.
  body->AdoptObjectPose();
  return body->Pose();
}

void Rigidbody::SetPosition(const Vec3& position) {
  nextPosition.reset();
  object->SetPosition(position);
  if (body) body->Place(position);
}

void Rigidbody::SetRotation(const Quat& rotation) {
  nextRotation.reset();
  object->SetRotation(rotation);
  if (body) body->Turn(rotation);
}

void Rigidbody::CorrectPosition(const Vec3& position) {
  // Measured from the body, not from its lagging object: with the body at 10 and the object at
  // 9.8, a correction to 10.1 puts the object at 9.9.
  const Vec3 offset = position - Position();
  if (nextPosition) nextPosition = position;
  object->SetPosition(object->Position() + offset);
  if (body) body->Shift(offset);
}

void Rigidbody::CorrectRotation(const Quat& rotation) {
  const Quat turn = rotation * glm::conjugate(Rotation());
  if (nextRotation) nextRotation = rotation;
  object->SetRotation(glm::normalize(turn * object->Rotation()));
  if (body) body->TurnBy(turn);
}

// Forces are turned into a step's worth of impulse here. A force of 50 in a step of 0.02 s adds 1,
// which a body of mass 2 later turns into a velocity of 0.5.
void Rigidbody::Push::Add(const Vec3& amount, ForceMode mode) {
  const bool lastsAStep = mode == ForceMode::Force || mode == ForceMode::Acceleration;
  const bool mindsMass = mode == ForceMode::Force || mode == ForceMode::Impulse;
  (mindsMass ? impulse : velocityChange) += lastsAStep ? amount * Time::FixedDelta() : amount;
}

void Rigidbody::AddForce(const Vec3& force, ForceMode mode) { linearPush.Add(force, mode); }

void Rigidbody::AddTorque(const Vec3& torque, ForceMode mode) { angularPush.Add(torque, mode); }

void Rigidbody::Sleep() {
  velocity = angularVelocity = {};
  if (body) body->Sleep();
}

bool Rigidbody::IsSleeping() const { return body && body->IsSleeping(); }

}  // namespace Qel
