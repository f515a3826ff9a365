#pragma once

#include <cstddef>
#include <vector>

namespace Qel {

void* TakeRecycled(size_t bytes);
void Recycle(void* memory, size_t bytes);

// Keeps the memory that it gets back, and gives it out again. Main thread only.
template <class T>
struct RecyclingAllocator {
  using value_type = T;

  RecyclingAllocator() = default;
  template <class Other>
  RecyclingAllocator(const RecyclingAllocator<Other>&) {}

  T* allocate(size_t count) { return static_cast<T*>(TakeRecycled(count * sizeof(T))); }
  void deallocate(T* memory, size_t count) { Recycle(memory, count * sizeof(T)); }
  bool operator==(const RecyclingAllocator&) const = default;
};

// A base class for objects that are made and deleted in many frames.
struct RecycledObject {
  static void* operator new(size_t bytes) { return TakeRecycled(bytes); }
  static void operator delete(void* memory, size_t bytes) { Recycle(memory, bytes); }
};

// For a short list that is made anew in many frames: it goes to the heap only in the first of them.
template <class T>
using RecycledVector = std::vector<T, RecyclingAllocator<T>>;

}  // namespace Qel
