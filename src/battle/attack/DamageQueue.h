#pragma once

#include <vector>

#include "battle/attack/AttackParam.h"
#include "engine/base/Finally.h"

namespace Qel {

namespace Packet {
struct Damage;
}

// The hits that wait for their target's next step. The server's targets resolve them, the clients' show them.
class DamageQueue {
 public:
  void Add(const AttackParam& attack) { attacks.push_back(attack); }
  void Add(const Packet::Damage& damage);
  bool IsEmpty() const { return attacks.empty(); }
  void Clear() { attacks.clear(); }

  // Calls `handle(AttackParam&)` for each hit in order, also for those that it adds, and keeps what it changes.
  template <class Handle>
  void ForEach(Handle handle) {
    for (size_t i = 0; i < attacks.size(); ++i) {
      AttackParam attack = std::move(attacks[i]);
      handle(attack);
      attacks[i] = std::move(attack);
    }
  }

  // The same, and then forgets them all, even if one fails.
  template <class Handle>
  void Drain(Handle handle) {
    const Finally clear([this] { Clear(); });
    ForEach(handle);
  }

  // What the clients are told.
  void ToPacket(Packet::Damage& damage, int32_t objectId) const;

 private:
  std::vector<AttackParam> attacks;
};

}  // namespace Qel
