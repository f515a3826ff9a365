#pragma once

#include <cstdint>

namespace Qel::Packet {

// Frees the records that wait in the pools. Those in use are untouched.
void ClearPools();
void RegisterPool(void (*clear)());

// The released records of one type, for Shared. They are cleared, but their lists keep their memory: that is why a
// running battle allocates nothing. Main thread only.
template <class Record>
class Pool {
 public:
  struct Node {
    union {
      uint32_t users;
      Node* next;  // while it waits here
    };
    Record record{};
  };

  static inline const Record Default{};

  static Node* Rent() {
    if (!waiting) [[unlikely]]
      Grow();
    Node* node = waiting;
    waiting = node->next;
    node->users = 1;
    return node;
  }

  // Not inlined, so that dropping a handle stays a decrement and a jump.
  [[gnu::noinline]] static void Return(Node* node) {
    node->record = Default;
    node->next = waiting;
    waiting = node;
  }

 private:
  static void Grow() {
    [[maybe_unused]] static const bool registered = (RegisterPool(&Clear), true);
    waiting = new Node{.next = nullptr};
  }

  static void Clear() {
    while (waiting) delete Rent();
  }

  static inline Node* waiting = nullptr;
};

}  // namespace Qel::Packet
