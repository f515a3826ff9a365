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
void* operator new(size_t size) {
  // A count lost to another thread now and then is cheaper than a locked add in every measured allocation.
  allocations.store(Qel::AllocationCount() + 1, std::memory_order_relaxed);
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
#endif

BENCHMARK_MAIN();
