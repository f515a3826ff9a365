/*
 * Ties two bodies together with a Bullet constraint, which BeforeStep creates as soon as both
 * exist and Release removes before either leaves, so that it can be created anew later.
 */
#include "engine/physics/detail/Link.h"

#include "engine/physics/detail/PhysicsWorld.h"

namespace Qel::Detail {

Link::Link(Joint& joint, PhysicsWorld& world) : joint(joint), world(world) { world.Add(*this); }

Link::~Link() {
  Release();
  world.Remove(*this);
}

void Link::BeforeStep() {
  if (constraint) return;
  Body* own = Body::Of(joint.object->Get<Rigidbody>().Get());
  Body* connected = Body::Of(joint.connectedBody.Get());
  if (!own || !connected || own == connected) return;

  if (!socket) {
    // Measured only once: a constraint that is recreated keeps the first attachment, not wherever
    // the bodies have drifted to since.
    socket = connected->Pose().ToLocal(own->Pose());
    socket->rotation = joint.restRotation.value_or(socket->rotation);
  }
  // The second of three Euler angles can't exceed 90 degrees.
  const Vec3 room = joint.maxAngles - joint.minAngles;
  // The middle axis gets the smaller room: with 30 degrees for y and 120 for z, the order is XYZ.
  constraint = std::make_unique<btGeneric6DofSpring2Constraint>(connected->ForBullet(), own->ForBullet(),
                                                                connected->ToMassSpace(*socket), own->ToMassSpace({}),
                                                                room.y <= room.z ? RO_XYZ : RO_XZY);
  // Bullet measures its angles from the second body to the first.
  constraint->setAngularLowerLimit(ToBullet(-glm::radians(joint.maxAngles)));
  // Negating swaps the ends: a range from -20 to 45 degrees becomes -45 to 20.
  constraint->setAngularUpperLimit(ToBullet(-glm::radians(joint.minAngles)));
  // The flag also makes Bullet list the constraint with both bodies, and ReleaseLinksOf counts on
  // that list.
  world.dynamics.ForBullet().addConstraint(constraint.get(), /*disableCollisionsBetweenLinkedBodies=*/true);
}

void Link::ReleaseFrom(Body& body) {
  if (!constraint) return;
  if (&constraint->getRigidBodyA() == &body.ForBullet() || &constraint->getRigidBodyB() == &body.ForBullet()) Release();
}

void Link::Release() {
  if (!constraint) return;
  constraint->getRigidBodyA().activate();
  constraint->getRigidBodyB().activate();
  world.dynamics.ForBullet().removeConstraint(constraint.get());
  constraint.reset();
}

}  // namespace Qel::Detail
