/*
 * Ties a Detail::Link in the physics world to the joint's enabled state: OnEnable makes a new one,
 * and OnDisable destroys it, so settings are taken afresh each time.
 */
#include "engine/physics/Joint.h"

#include "engine/fields/Fields.h"
#include "engine/physics/detail/PhysicsWorld.h"

namespace Qel {
namespace {

const Registered<Joint> registered;

}  // namespace

Joint::Joint() = default;
Joint::~Joint() = default;

void Joint::Fields(FieldVisitor& f) {
  f("connectedBody", connectedBody);
  f("minAngles", minAngles);
  f("maxAngles", maxAngles);
  f("restRotation", restRotation);
}

void Joint::OnEnable() { link = std::make_unique<Detail::Link>(*this, *Detail::PhysicsWorld::I()); }

void Joint::OnDisable() { link.reset(); }

}  // namespace Qel
