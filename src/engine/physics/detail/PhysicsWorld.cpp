/*
 * Drives physics through the frame and keeps the register of fixtures, bodies and links. Step
 * takes over what the game has moved, refreshes the solids, simulates and moves the objects;
 * ReportContacts then refreshes the triggers too and reports touches. AfterFixedSteps finally
 * shows the bodies at their place between two steps. Fixtures wait in one of two queues, so that
 * triggers needn't be refreshed for a step.
 */
#include "engine/physics/detail/PhysicsWorld.h"

#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"

namespace Qel::Detail {
namespace {

constexpr int BeforeTheWaits = -100;

const FramePass stepping(FrameStage::Physics, "Physics", PassOf(&PhysicsWorld::Step));
const FramePass reporting(FrameStage::Contacts, "Physics", PassOf(&PhysicsWorld::ReportContacts));
const FramePass settling(FrameStage::Waits, "Physics", PassOf(&PhysicsWorld::AfterFixedSteps), BeforeTheWaits);

int DepthOf(const Body* body) {
  int depth = 0;
  for (Ref<SceneObject> above = body->rigidbody.object->Parent(); above; above = above->Parent()) ++depth;
  return depth;
}

}  // namespace

int PhysicsWorld::Add(Fixture& fixture) {
  fixtures[++lastSerial] = &fixture;
  return lastSerial;
}

void PhysicsWorld::Remove(Fixture& fixture) {
  fixtures.erase(fixture.serial);
  if (fixture.queue) std::erase(*fixture.queue, &fixture);
}

// Null once the fixture is gone, which a contact point that still carries its serial couldn't tell
// from a pointer.
const Fixture* PhysicsWorld::FindFixture(int serial) const {
  const auto found = fixtures.find(serial);
  return found == fixtures.end() ? nullptr : found->second;
}

void PhysicsWorld::RefreshLater(Fixture& fixture) {
  // One that has just become a trigger would still stop a ray.
  const bool blocksNobody = fixture.collider->IsTrigger() && (fixture.isTrigger || !fixture.solid);
  std::vector<Fixture*>& queue = blocksNobody ? staleTriggers : staleSolids;
  if (fixture.queue == &queue) return;
  if (fixture.queue) std::erase(*fixture.queue, &fixture);
  fixture.queue = &queue;
  queue.push_back(&fixture);
}

void PhysicsWorld::Refresh(std::vector<Fixture*>& stale) {
  // Nothing that Refresh calls may add to this list or erase from it, as that would invalidate the
  // loop.
  for (Fixture* fixture : stale) {
    fixture->queue = nullptr;
    fixture->Refresh();
  }
  stale.clear();
}

void PhysicsWorld::RefreshSolids() {
  Refresh(staleSolids);
  trees.Balance();
}

void PhysicsWorld::RefreshFixtures() {
  // Triggers go first, so that the balancing at the end of RefreshSolids covers their trees too.
  Refresh(staleTriggers);
  RefreshSolids();
}

void PhysicsWorld::Add(Body& body) {
  bodies.push_back(&body);
  ReorderBodies();
}

void PhysicsWorld::ReleaseLinksOf(Body& body) {
  if (body.ForBullet().getNumConstraintRefs() == 0) return;
  for (Link* link : links) link->ReleaseFrom(body);
}

void PhysicsWorld::AdoptObjectPoses() {
  // Sorts parents before their descendants: a root has depth 0, its child 1. Bodies of equal depth
  // keep their order.
  if (!std::exchange(areBodiesOrdered, true) && !std::ranges::is_sorted(bodies, {}, &DepthOf)) {
    std::ranges::stable_sort(bodies, {}, &DepthOf);
  }
  for (Body* body : bodies) body->AdoptObjectPose();
}

void PhysicsWorld::Step() {
  AdoptObjectPoses();
  RefreshSolids();
  if (bodies.empty()) return;

  const float seconds = Time::FixedDelta();
  for (Body* body : bodies) body->BeforeStep(seconds);
  for (Link* link : links) link->BeforeStep();
  // With 0 substeps Bullet takes one step of exactly this length and doesn't divide up time
  // itself.
  dynamics.ForBullet().stepSimulation(seconds, 0);
  for (Body* body : bodies) body->AfterStep();
  // A loop of its own, so that all bodies have their results before the first object moves.
  for (Body* body : bodies) body->Show(1);
}

void PhysicsWorld::ReportContacts() {
  RefreshFixtures();
  touches.ReportStep();
}

void PhysicsWorld::AfterFixedSteps() {
  touches.ReportNewTriggers();
  // Otherwise Show could overwrite moves that the game has made since the last step.
  AdoptObjectPoses();
  for (Body* body : bodies) body->Show(Time::FixedFraction());
}

}  // namespace Qel::Detail
