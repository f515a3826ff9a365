#pragma once

#include <algorithm>
#include <ctime>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

namespace Qel {

inline double Milliseconds(clockid_t clock) {
  timespec now{};
  clock_gettime(clock, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

// The thread's CPU time, which is blind to the moments in which another process had the core.
inline double ThreadMilliseconds() { return Milliseconds(CLOCK_THREAD_CPUTIME_ID); }

// Counts the median, the 99th percentile and the maximum of what each frame took.
inline void ReportFrames(benchmark::State& state, const std::string& name, std::vector<double> frames) {
  if (frames.empty()) return;
  std::ranges::sort(frames);
  state.counters[name + "_median"] = frames[frames.size() / 2];
  state.counters[name + "_p99"] = frames[frames.size() * 99 / 100];
  state.counters[name + "_max"] = frames.back();
}

}  // namespace Qel
