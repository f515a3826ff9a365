#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "core/StaticReferenceUtility.h"

namespace Qel {

// The base class of a record that is needed many times a frame, and so is pooled. T has a public `void
// DisposeInternal()`, which resets it but keeps the capacity of its lists. Main thread only.
//
//   Rented<HitInfo> hit = HitInfo::Rent();  // goes back with its handle, or at `hit.reset()`
template <class T>
class Rentable {
 public:
  struct Return {
    void operator()(T* record) const {
      record->DisposeInternal();
      Spares().emplace_back(record);
    }
  };

  // Returns the most recently returned record, or a new one.
  static std::unique_ptr<T, Return> Rent() {
    auto& spares = Spares();
    if (spares.empty()) return std::unique_ptr<T, Return>(new T);
    std::unique_ptr<T, Return> record(spares.back().release());
    spares.pop_back();
    return record;
  }

  // Frees the spare ones. StaticReferenceUtility::ClearAll does so for every T.
  static void ClearPool() { std::exchange(Spares(), {}); }

 private:
  static std::vector<std::unique_ptr<T>>& Spares() {
    static const StaticReferenceUtility::Clearer clearer(StaticReferenceUtility::Place::Rentables, &ClearPool);
    static auto* const spares = new std::vector<std::unique_ptr<T>>;  // outlives the handles in other statics
    return *spares;
  }
};

template <class T>
using Rented = std::unique_ptr<T, typename Rentable<T>::Return>;

// A pool of empty lists that keep their capacity: `const auto targets = ListPool<Ref<Player>>::Rent();`
template <class T>
struct ListPool : std::vector<T>, Rentable<ListPool<T>> {
  void DisposeInternal() { this->clear(); }
};

}  // namespace Qel
