#include <chrono>
#include <ctime>

#include <benchmark/benchmark.h>

#include "benchmarks/battle/WatchedMatch.h"
#include "engine/gpu/Gpu.h"

namespace Qel {
namespace {

constexpr int MeasuredSeconds = 50;

double Milliseconds(clockid_t clock) {
  timespec now{};
  clock_gettime(clock, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

// One figure of every frame.
class Series {
 public:
  void Add(double value) { values.push_back(value); }

  void Report(benchmark::State& state, const std::string& name) {
    std::ranges::sort(values);
    state.counters[name + "_median"] = values[values.size() / 2];
    state.counters[name + "_p99"] = values[values.size() * 99 / 100];
    state.counters[name + "_max"] = values.back();
  }

 private:
  std::vector<double> values;
};

// A match from the end of its opening, at a quality level from 1 to 5. `frame_ms` is the time on the clock, which
// means something on an idle machine only; `main_ms` and `cpu_ms` are the CPU time of the main thread and of all.
void FrameRate(benchmark::State& state) {
  const auto level = static_cast<Config::Quality::Level>(state.range(0) - 1);
  const int goal = level == Config::Quality::Level::Lv1 ? 60 : 30;
  WatchedMatch match(level);
  Series frame, mainThread, allThreads, drawCalls, triangles;
  for (auto _ : state) {
    for (int left = MeasuredSeconds * goal; left > 0; --left) {
      match.FollowTheFight();
      const double clockStart = Milliseconds(CLOCK_MONOTONIC);
      const double mainStart = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
      const double allStart = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
      match.RunFrames(1, 1.0 / goal);
      frame.Add(Milliseconds(CLOCK_MONOTONIC) - clockStart);
      mainThread.Add(Milliseconds(CLOCK_THREAD_CPUTIME_ID) - mainStart);
      allThreads.Add(Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - allStart);
      drawCalls.Add(Gpu::I()->Commands().FrameStatistics().drawCalls);
      triangles.Add(static_cast<double>(Gpu::I()->Commands().FrameStatistics().triangles));
    }
  }
  if (!WatchedMatch::IsPlaying()) return state.SkipWithError("the match has not begun");
  frame.Report(state, "frame_ms");
  mainThread.Report(state, "main_ms");
  allThreads.Report(state, "cpu_ms");
  drawCalls.Report(state, "draw_calls");
  triangles.Report(state, "triangles");
}
BENCHMARK(FrameRate)->ArgName("level")->DenseRange(1, 5)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Qel
