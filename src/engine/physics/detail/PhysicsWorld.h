#pragma once

#include <unordered_map>

#include "engine/base/Recycled.h"
#include "engine/object/Service.h"
#include "engine/physics/detail/Dynamics.h"
#include "engine/physics/detail/Link.h"
#include "engine/physics/detail/Touches.h"

namespace Qel::Detail {

// The one world of all scenes and both sides, and its part of the frame. Fixtures, bodies and links enter and leave
// it by themselves.
class PhysicsWorld : public Service<PhysicsWorld> {
 public:
  // Returns its serial.
  int Add(Fixture& fixture);
  void Remove(Fixture& fixture);
  // Null if it has gone.
  const Fixture* FindFixture(int serial) const;
  int LastSerial() const { return lastSerial; }
  void RefreshLater(Fixture& fixture);
  // Enough for whoever ignores triggers. Most of these are hit boxes, which move all the time and are seldom looked at.
  void RefreshSolids();
  void RefreshFixtures();

  void Add(Body& body);
  void Remove(Body& body) { std::erase(bodies, &body); }
  void ReorderBodies() { areBodiesOrdered = false; }

  void Add(Link& link) { links.push_back(&link); }
  void Remove(Link& link) { std::erase(links, &link); }
  void ReleaseLinksOf(Body& body);

  void Step();
  void ReportContacts();
  void AfterFixedSteps();

  Vec3 gravity{0, -9.81f, 0};
  ColliderTrees trees;
  Dynamics dynamics;
  Touches touches{*this};

 private:
  static void Refresh(std::vector<Fixture*>& stale);
  void AdoptObjectPoses();

  std::unordered_map<int, Fixture*, std::hash<int>, std::equal_to<>, RecyclingAllocator<std::pair<const int, Fixture*>>>
      fixtures;
  std::vector<Fixture*> staleSolids;
  std::vector<Fixture*> staleTriggers;
  int lastSerial = 0;
  std::vector<Body*> bodies;  // parents before their children, whose objects they would move again
  bool areBodiesOrdered = true;
  std::vector<Link*> links;
};

}  // namespace Qel::Detail
