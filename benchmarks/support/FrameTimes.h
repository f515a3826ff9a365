#pragma once

#include <algorithm>
#include <ctime>
#include <vector>

#include <benchmark/benchmark.h>

namespace Qel {

// Times frames by the thread's CPU time, which is blind to the moments in which another process had the core.
// When it ends, it reports their median, 99th percentile and worst as counters.
class FrameTimes {
 public:
  FrameTimes(benchmark::State& state, size_t frames) : state(state) { milliseconds.reserve(frames); }
  ~FrameTimes() {
    if (milliseconds.empty()) return;
    std::ranges::sort(milliseconds);
    state.counters["median_ms"] = milliseconds[milliseconds.size() / 2];
    state.counters["p99_ms"] = milliseconds[milliseconds.size() * 99 / 100];
    state.counters["worst_ms"] = milliseconds.back();
  }

  template <class Run>
  void Measure(Run runFrame) {
    const double start = ThreadMilliseconds();
    runFrame();
    milliseconds.push_back(ThreadMilliseconds() - start);
  }

 private:
  static double ThreadMilliseconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
  }

  benchmark::State& state;
  std::vector<double> milliseconds;
};

}  // namespace Qel
