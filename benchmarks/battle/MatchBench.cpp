#include "benchmarks/support/Allocations.h"
#include "benchmarks/support/FrameTimes.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

constexpr int32_t TwelveTeamsOfThree = 101;
constexpr float BusRunSeconds = 20;
constexpr int MeasuredFrames = 60 * 60;

// The whole game in an offline match, when the players have left the buses.
class RunningMatch : public BattleTest {
 public:
  RunningMatch() {
    StartBattle({.rule = Battle::Rule::TeamSurvival, .stageId = TwelveTeamsOfThree});
    Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    RunUntil(&IsPlaying, 60);
    RunFor(BusRunSeconds, 30);
  }

  static bool IsPlaying() { return Rule().TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase; }

  using BattleTest::RunFrames;

 private:
  void TestBody() override {}
};

// The main thread's frame in the first minute of the fight: both roles, 35 bots, the HUD, and drawing up to a device
// that only counts.
void MatchFrame(benchmark::State& state) {
  RunningMatch match;
  if (!RunningMatch::IsPlaying()) return state.SkipWithError("the match has not begun");
  std::vector<double> frames;
  frames.reserve(MeasuredFrames);
  double drawCalls = 0;
  double triangles = 0;
  {
    const AllocationCounter allocations(state);
    for (auto _ : state) {
      const double start = ThreadMilliseconds();
      match.RunFrames();
      frames.push_back(ThreadMilliseconds() - start);
      drawCalls += Gpu::I()->Commands().FrameStatistics().drawCalls;
      triangles += static_cast<double>(Gpu::I()->Commands().FrameStatistics().triangles);
    }
  }
  ReportFrames(state, "main_ms", std::move(frames));
  state.counters["draw_calls"] = benchmark::Counter(drawCalls, benchmark::Counter::kAvgIterations);
  state.counters["triangles"] = benchmark::Counter(triangles, benchmark::Counter::kAvgIterations);
}
BENCHMARK(MatchFrame)->Iterations(MeasuredFrames)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
