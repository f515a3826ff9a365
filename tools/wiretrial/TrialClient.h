#pragma once

#include "battle/protocol/link/ClientLink.h"
#include "engine/object/Own.h"
#include "tools/wiretrial/TestWorld.h"
#include "tools/wiretrial/Trial.h"

namespace Qel {

// A client's role in a trial: it compares each snapshot that it rebuilds with a test world of its own. The trial
// owns it.
class TrialClient {
 public:
  explicit TrialClient(TrialRole role);

  Packet::ClientLink& Link() { return *link; }
  const TrialReport& Report() const { return report; }

  void Join();
  void Receive();

 private:
  void OnDiff(const Packet::WorldSnapshotDiff& diff);
  ParticipantType Participant() const;

  Own<Packet::ClientLink> link;
  Packet::SnapshotReceiver unacknowledged{TrialHistorySize};
  TestWorld world;
  TrialReport report;
};

}  // namespace Qel
