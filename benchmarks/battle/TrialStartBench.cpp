/*
 * Measures in real time how long a trial battle takes to start from the lobby once the caches are
 * warm. The constructor plays one trial and leaves it; each iteration then walks in a new one and
 * returns to the lobby with the timer paused, so that the next starts from the same place.
 */
#include <chrono>
#include <thread>

#include <benchmark/benchmark.h>

#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "home/lobby/StateHomeOnline.h"
#include "tests/game/BattleTest.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

// The lobby's door, after one trial has filled the caches.
class WarmLobby : public BattleTest {
 public:
  WarmLobby() {
    StartTrial();
    Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    LeaveBattle();
  }

  void WalkInATrial() {
    GameManager::I()->currentGameState.As<StateHomeOnline>()->GoTrialBattle();
    RunInRealTime([] { return IsIn<StateBattle>() && TheBattle().IsReady(); });
    HoldWalk(Axis::Forward);
    RunInRealTime(
        [] { return Local().GetState() == PlayerStateId::Walk && !UIManager::I()->uiTransitionFade->IsOpen(); });
  }

  using BattleTest::LeaveBattle;

 private:
  void RunInRealTime(const std::function<bool()>& isDone) {
    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;
    // Each frame advances the game by the real length of the one before. If a frame takes 50 ms
    // and that is longer than FrameSeconds, the sleep returns at once and the next step is 0.05,
    // so the fades keep up with the clock.
    for (Seconds lastFrame(FrameSeconds); !isDone();) {
      const Clock::time_point start = Clock::now();
      RunFrames(1, lastFrame.count());
      std::this_thread::sleep_until(start + Seconds(FrameSeconds));
      lastFrame = Clock::now() - start;
    }
  }

  void TestBody() override {}
};

// From the door's button until the player walks and the screen is clear, both fades included.
void TrialStart(benchmark::State& state) {
  WarmLobby lobby;
  for (auto _ : state) {
    lobby.WalkInATrial();
    state.PauseTiming();
    lobby.LeaveBattle();
    state.ResumeTiming();
  }
}
BENCHMARK(TrialStart)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
