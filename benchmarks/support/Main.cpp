#include <atomic>
#include <cstdlib>
#include <new>

#include "benchmarks/support/Allocations.h"

namespace {
std::atomic<size_t> allocations;
}

size_t Qel::AllocationCount() { return allocations.load(std::memory_order_relaxed); }

// The sanitizer brings its own `new`; that build only proves that the benchmarks still compile.
#if !__has_feature(address_sanitizer)
static void* Counted(void* memory) {
  // A count lost to another thread now and then is cheaper than a locked add in every measured allocation.
  allocations.store(Qel::AllocationCount() + 1, std::memory_order_relaxed);
  if (!memory) throw std::bad_alloc();
  return memory;
}
void* operator new(size_t size) { return Counted(std::malloc(size)); }
void* operator new(size_t size, std::align_val_t alignment) {
  return Counted(std::aligned_alloc(static_cast<size_t>(alignment), size));
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
#endif

BENCHMARK_MAIN();
