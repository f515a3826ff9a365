#pragma once

#include "benchmarks/support/FrameTimes.h"
#include "engine/gpu/Gpu.h"

namespace Qel {

// Measures frames that the real driver draws. When it ends, it reports the median, the 99th percentile and the maximum
// of each figure. `frame_ms` is the time on the clock, which means something on an idle machine only; `main_ms` and
// `cpu_ms` are the CPU time of the main thread and of all.
class DrawnFrames {
 public:
  explicit DrawnFrames(benchmark::State& state) : state(state) {}
  ~DrawnFrames() {
    for (Figure& figure : figures) ReportFrames(state, figure.name, std::move(figure.values));
  }

  template <class Run>
  void Measure(Run runFrame) {
    const std::vector<double> before = Clocks();
    runFrame();
    const std::vector<double> after = Clocks();
    for (size_t i = 0; i < after.size(); ++i) figures[i].values.push_back(after[i] - before[i]);
    const auto& drawn = Gpu::I()->Commands().FrameStatistics();
    figures[3].values.push_back(drawn.drawCalls);
    figures[4].values.push_back(static_cast<double>(drawn.triangles));
  }

 private:
  struct Figure {
    std::string name;
    std::vector<double> values;
  };

  static std::vector<double> Clocks() {
    return {Milliseconds(CLOCK_MONOTONIC), ThreadMilliseconds(), Milliseconds(CLOCK_PROCESS_CPUTIME_ID)};
  }

  benchmark::State& state;
  std::vector<Figure> figures{{"frame_ms", {}}, {"main_ms", {}}, {"cpu_ms", {}}, {"draw_calls", {}}, {"triangles", {}}};
};

}  // namespace Qel
