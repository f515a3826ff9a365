#pragma once

#include <cstddef>

#include <benchmark/benchmark.h>

namespace Qel {

// How often `new` has been called in this process so far.
size_t AllocationCount();

// Reports the allocations of one iteration as the counter "allocations". Make it right before the measured loop.
class AllocationCounter {
 public:
  explicit AllocationCounter(benchmark::State& state) : state(state) {}
  ~AllocationCounter() {
    const auto count = static_cast<double>(AllocationCount() - before);
    state.counters["allocations"] = benchmark::Counter(count, benchmark::Counter::kAvgIterations);
  }

 private:
  benchmark::State& state;
  const size_t before = AllocationCount();
};

}  // namespace Qel
