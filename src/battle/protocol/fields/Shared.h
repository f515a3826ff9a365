#pragma once

#include <utility>

#include "battle/protocol/fields/Maybe.h"
#include "battle/protocol/fields/Pool.h"

namespace Qel::Packet {

// Like Maybe, for a record that is large or holds lists. It behaves as a value, but copies share one pooled record
// until one of them is edited. So the snapshots of all frames and viewers hold an unchanged record once, and a delta
// passes over it by comparing two pointers. Main thread only.
template <class Record>
class Shared {
 public:
  Shared() = default;
  // It delegates so that the node goes back if the copy throws.
  Shared(const Record& record) : Shared() {
    node = Pool<Record>::Rent();
    node->record = record;
  }
  Shared(const Shared& other) : node(other.node) {
    if (node) ++node->users;
  }
  Shared(Shared&& other) noexcept : node(std::exchange(other.node, nullptr)) {}
  Shared& operator=(Shared other) noexcept {
    std::swap(node, other.node);
    return *this;
  }
  ~Shared() {
    if (node) Pool<Record>::Release(node);
  }

  explicit operator bool() const { return node; }
  const Record& operator*() const {
    if (!node) ThrowAbsent(typeid(Record));
    return node->record;
  }
  const Record* operator->() const { return &**this; }
  // All zero when absent.
  const Record& OrDefault() const { return node ? node->record : Pool<Record>::Default; }

  // Makes it present and this handle's alone. Don't write through the result after the handle has been copied.
  Record& Edit() {
    if (!node || node->users > 1) *this = Shared(OrDefault());
    return node->record;
  }

  // Lets `fill` write a cleared record and takes it, unless it equals the present one, which then stays shared.
  // This is how an object makes its record for each snapshot: `return sync.Refill([&](ItemSync& item) { ... });`
  template <class Fill>
  const Shared& Refill(Fill&& fill) {
    Shared fresh;
    fill(fresh.Edit());
    if (fresh != *this) *this = std::move(fresh);
    return *this;
  }

  // Whether the two are copies of each other, which says that they are equal without a look at the record.
  bool IsCopyOf(const Shared& other) const { return node == other.node; }
  bool operator==(const Shared& other) const {
    return IsCopyOf(other) || (node && other.node && node->record == other.node->record);
  }

 private:
  typename Pool<Record>::Node* node = nullptr;
};

}  // namespace Qel::Packet
