/*
 * Finds the pairs of fixtures that overlap or touch, and tells the listeners on both sides.
 * Trigger pairs come from overlap tests made here, contact pairs from the manifolds in Bullet's
 * dispatcher. ReportStep sorts them into `found`, compares that with `known` to choose Enter, Stay
 * or Exit, and then swaps the two. Each search ends before the first listener is called, because
 * listeners may add and remove fixtures.
 */
#include "engine/physics/detail/Touches.h"

#include "engine/physics/detail/PhysicsWorld.h"

namespace Qel::Detail {
namespace {

constexpr float ContactDistance = 0.02f;

// A listener that throws is reported and doesn't keep the next ones from being called.
template <class Listener, class Call>
void ForEachListener(const SceneObject& object, Call call) {
  const ComponentIndex& listeners = ComponentIndex::Of<Listener>();
  object.ForEach<Component>([&](Component& component) {
    void* const listener = listeners.Convert(component);
    if (!listener || !component.IsActiveAndEnabled()) return;
    try {
      call(*static_cast<Listener*>(listener));
    } catch (...) {
      ComponentClass::ReportFailure(component);
    }
  });
}

}  // namespace

void Touches::AddTrigger(Fixture& trigger) { triggers.push_back(&trigger); }

void Touches::RemoveTrigger(Fixture& trigger) { std::erase(triggers, &trigger); }

// Of two triggers, the newer one tests the pair. Two that haven't moved since the last step overlap if they did then.
void Touches::FindOverlaps(const Fixture& trigger) {
  world.trees.ForEachWithin(trigger.bounds, trigger.metLayers, [&](const Fixture& other) {
    // Also leaves out the trigger itself.
    if (other.isTrigger && other.serial >= trigger.serial) return;
    // The boxes are apart if they are so on a single axis: centres 3 apart with extents of 1 and
    // 1.5 leave 3 - 1 = 2, which is more than 1.5.
    const Vec3 apart = glm::abs(trigger.bounds.center - other.bounds.center) - trigger.bounds.extents;
    if (!trigger.CollidesWith(other) || glm::any(glm::greaterThan(apart, other.bounds.extents))) return;
    const Touch touch{std::minmax(trigger.serial, other.serial), true};
    const bool areAtRest = std::max(trigger.placedAfter, other.placedAfter) < reportedSteps;
    if (areAtRest ? std::binary_search(known.begin(), known.end(), touch) : Overlaps(trigger.Placed(), other.Placed()))
      found.push_back(touch);
  });
}

void Touches::FindContacts() {
  contacts.clear();
  btDispatcher& dispatcher = *world.dynamics.ForBullet().getDispatcher();
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    Touch touch{.firstContact = contacts.size()};
    for (int j = 0; j < manifold.getNumContacts(); ++j) {
      const btManifoldPoint& point = manifold.getContactPoint(j);
      // Bullet's manifolds also hold points whose surfaces haven't met yet.
      if (point.getDistance() > ContactDistance) continue;
      // The part ids are read as the serials of the two fixtures.
      touch.serials = std::minmax(point.m_partId0, point.m_partId1);
      // Bullet's normal points towards its first body. Here it has to point towards the lower
      // serial, which Report tells first.
      const float towardsFirst = point.m_partId0 < point.m_partId1 ? 1 : -1;
      contacts.push_back({FromBullet(point.m_positionWorldOnB), FromBullet(point.m_normalWorldOnB) * towardsFirst});
    }
    touch.contactCount = contacts.size() - touch.firstContact;
    if (touch.contactCount > 0) found.push_back(touch);
  }
}

void Touches::ReportStep() {
  found.clear();
  for (const Fixture* trigger : triggers) FindOverlaps(*trigger);
  newestTested = world.LastSerial();
  // Comes after the overlap tests, which need the count that belongs to `known`.
  ++reportedSteps;
  FindContacts();
  std::sort(found.begin(), found.end());

  for (const Touch& touch : known) {
    // The contacts of the step before have been overwritten by now, so an Exit carries none.
    if (!std::binary_search(found.begin(), found.end(), touch)) Report({touch.serials, touch.isTrigger}, Phase::Exit);
  }
  auto before = known.begin();
  for (const Touch& touch : found) {
    // Both lists are sorted, so `before` only moves forward. If 1-2 and 1-4 were known and 1-3 and
    // 1-4 are found, then 1-2 exits, 1-3 enters and 1-4 stays.
    before = std::find_if(before, known.end(), [&](const Touch& other) { return !(other < touch); });
    Report(touch, before != known.end() && !(touch < *before) ? Phase::Stay : Phase::Enter);
  }
  known.swap(found);
}

void Touches::ReportNewTriggers() {
  if (newestTested == world.LastSerial()) return;
  world.RefreshFixtures();
  found.clear();
  for (const Fixture* trigger : triggers) {
    // Older triggers aren't tested against newer fixtures here. Those pairs wait for the next
    // step.
    if (trigger->serial > newestTested) FindOverlaps(*trigger);
  }
  // Set before the listeners run, so that a fixture which they add still counts as new next time.
  newestTested = world.LastSerial();
  std::sort(found.begin(), found.end());

  for (const Touch& touch : found) Report(touch, Phase::Enter);
  // Without this, the next step would report Enter again. The sort restores the order that the
  // binary searches need.
  known.insert(known.end(), found.begin(), found.end());
  std::sort(known.begin(), known.end());
}

void Touches::Report(const Touch& touch, Phase phase) {
  Tell(touch.serials.first, touch.serials.second, touch, phase);
  for (size_t i = 0; i < touch.contactCount; ++i) {
    // The normals were stored for the first fixture, and the second sees them reversed. They
    // needn't be turned back, since a touch is reported once and the next step collects its
    // contacts anew.
    Vec3& normal = contacts[touch.firstContact + i].normal;
    normal = -normal;
  }
  Tell(touch.serials.second, touch.serials.first, touch, phase);
}

void Touches::Tell(int ownSerial, int otherSerial, const Touch& touch, Phase phase) const {
  static constexpr std::array TriggerCalls{&ITriggerListener::OnTriggerEnter, &ITriggerListener::OnTriggerStay,
                                           &ITriggerListener::OnTriggerExit};
  static constexpr std::array CollisionCalls{&ICollisionListener::OnCollisionEnter,
                                             &ICollisionListener::OnCollisionStay,
                                             &ICollisionListener::OnCollisionExit};
  const Fixture* own = world.FindFixture(ownSerial);
  const Fixture* other = world.FindFixture(otherSerial);
  // If either has gone, the other isn't told, not even of an Exit.
  if (!own || !other) return;

  // What a listener destroys stays in memory until the frame's end.
  const Collision collision{*own->collider, *other->collider,
                            std::span(contacts).subspan(touch.firstContact, touch.contactCount)};
  const SceneObject* ownObject = collision.own.object.Get();
  const SceneObject* bodyObject = own->body ? own->body->rigidbody.object.Get() : nullptr;
  const size_t call = static_cast<size_t>(phase);
  // A collider on its body's own object is told once. Each object is checked only when its turn
  // comes, because the first one's listeners may have destroyed the second.
  for (const SceneObject* object : {ownObject, bodyObject == ownObject ? nullptr : bodyObject}) {
    if (!object || !object->IsAlive()) continue;
    if (touch.isTrigger) {
      ForEachListener<ITriggerListener>(*object, [&](auto& each) { (each.*TriggerCalls[call])(collision.other); });
    } else {
      ForEachListener<ICollisionListener>(*object, [&](auto& each) { (each.*CollisionCalls[call])(collision); });
    }
  }
}

}  // namespace Qel::Detail
