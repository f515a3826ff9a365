#pragma once

#include <cstdint>

#include "engine/base/Recycled.h"

namespace Qel::Packet {

// Frees the records that wait in the pools. Those in use are untouched.
void ClearPools();
// `clear` tells whether it freed any.
void RegisterPool(bool (*clear)());

// The released records of one type, for Shared. They wait as they were left, since the next user overwrites them
// anyway, and their lists keep their memory: that is why a running battle allocates nothing. Main thread only.
template <class Record>
class Pool {
 public:
  struct Node : RecycledObject {
    Node* next = nullptr;  // counts only while it waits here
    uint32_t users = 0;
    Record record{};
  };

  static inline const Record Default{};

  // For one user, who must assign the record.
  static Node* Rent() {
    if (!waiting) [[unlikely]]
      Grow();
    Node* node = waiting;
    waiting = node->next;
    node->users = 1;
    return node;
  }

  // Takes the node back from its last user. Which records of a snapshot are at their last is anybody's guess, so
  // this is written to need no branch.
  static void Release(Node* node) {
    Node* const first = waiting;
    node->next = first;
    waiting = __builtin_unpredictable(--node->users == 0) ? node : first;
  }

 private:
  static void Grow() {
    [[maybe_unused]] static const bool registered = (RegisterPool(&Clear), true);
    waiting = new Node;
  }

  static bool Clear() {
    const bool hadAny = waiting;
    while (waiting) delete Rent();
    return hadAny;
  }

  static inline Node* waiting = nullptr;
};

}  // namespace Qel::Packet
