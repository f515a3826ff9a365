#pragma once

#include "tools/crowd/WireClient.h"

namespace Qel {

// The fuzzer of a running battle server. It sends well-formed messages of every type with any values, in its own name
// and in the others', whether it was admitted or not. Most are updates of its own player, which reach deepest.
class HostileClient final : public WireClient {
 public:
  HostileClient(uint16_t port, Packet::JoinRequest request, uint64_t seed);

 private:
  void Act(float deltaTime) override;
  void SendWildUpdates();
  void SendAnyMessage();

  // Gives a field, or every field of a record, a value that is likely to be at some limit.
  template <class Field>
  void Scramble(Field& field);
  float WildFloat();
  int64_t WildInteger();
  bool Chance(float share) { return random.Value() < share; }

  Packet::KeyInput key;  // it is held for some frames, since a weapon needs time to fire
};

}  // namespace Qel
