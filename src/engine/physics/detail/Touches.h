#pragma once

#include "engine/physics/ContactListeners.h"
#include "engine/physics/detail/Fixture.h"

namespace Qel::Detail {

// Which fixtures overlap or touch. It compares each step's pairs with those before, and tells the listeners. Pairs
// name fixtures by serial, so a listener may remove any. The world owns it.
class Touches {
 public:
  explicit Touches(PhysicsWorld& world) : world(world) {}

  void AddTrigger(Fixture& trigger);
  void RemoveTrigger(Fixture& trigger);

  void ReportStep();
  int ReportedSteps() const { return reportedSteps; }
  // Tells what new triggers have entered, so that one which lives for a frame without a fixed step misses nothing.
  void ReportNewTriggers();

 private:
  enum class Phase { Enter, Stay, Exit };
  struct Touch {
    std::pair<int, int> serials;  // the lower first
    bool isTrigger = false;
    size_t firstContact = 0;  // in the step's list
    size_t contactCount = 0;

    bool operator<(const Touch& other) const {
      return std::tie(serials, isTrigger) < std::tie(other.serials, other.isTrigger);
    }
  };

  void FindOverlaps(const Fixture& trigger);
  void FindContacts();
  void Report(const Touch& touch, Phase phase);
  void Tell(int ownSerial, int otherSerial, const Touch& touch, Phase phase) const;

  PhysicsWorld& world;
  std::vector<Fixture*> triggers;
  int reportedSteps = 0;
  int newestTested = 0;      // the serial of the last trigger that a test has seen
  std::vector<Touch> known;  // sorted
  std::vector<Touch> found;
  std::vector<ContactPoint> contacts;  // of what was found, as the one who is being told sees them
};

}  // namespace Qel::Detail
