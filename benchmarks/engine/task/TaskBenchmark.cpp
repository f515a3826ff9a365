/*
 * Measures a frame that wakes 100,000 endless tasks, which await the next frame either directly or
 * through a new OneFrame task each time. The difference between the two is the price of a nested
 * task. As the tasks never finish, they are started with Ignore and left to Frame::Shutdown.
 */
#include "benchmarks/support/Allocations.h"
#include "engine/frame/Frame.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

Task<> OneFrame() { co_await NextFrame(); }

Task<> WaitDirectly() {
  for (;;) co_await NextFrame();
}

Task<> WaitThroughANewTask() {
  for (;;) co_await OneFrame();
}

void FrameOf100000Tasks(benchmark::State& state, Task<> (*start)()) {
  constexpr double FrameSeconds = 1.0 / 60;
  for (int i = 0; i < 100'000; ++i) start().Ignore();
  Frame::Run(FrameSeconds);
  {
    const AllocationCounter allocations(state);
    for (auto _ : state) Frame::Run(FrameSeconds);
  }
  Frame::Shutdown();
}
BENCHMARK_CAPTURE(FrameOf100000Tasks, WaitDirectly, &WaitDirectly)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FrameOf100000Tasks, WaitThroughANewTask, &WaitThroughANewTask)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
