#pragma once

#include <utility>
#include <vector>

namespace Qel {

// A stack of spare objects. Handle is a type that can be empty: a Ref, an Own or a smart pointer.
template <class Handle>
class SimpleObjectPool {
 public:
  explicit SimpleObjectPool(size_t initialCapacity) { objects.reserve(initialCapacity); }

  // The last pushed of those that still exist; empty if there is none.
  Handle Pop() {
    while (!objects.empty()) {
      Handle object = std::move(objects.back());
      objects.pop_back();
      if (object) return object;
    }
    return {};
  }
  void Push(Handle object) { objects.push_back(std::move(object)); }

 private:
  std::vector<Handle> objects;
};

}  // namespace Qel
