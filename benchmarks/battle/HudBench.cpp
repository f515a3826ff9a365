#include "battle/cockpit/Cockpit.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "battle/player/roles/PlayerClient.h"
#include "benchmarks/support/Allocations.h"
#include "benchmarks/support/FrameTimes.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/BattleTest.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

// The trial, drawn up to a device that only counts.
class HudTrial : public BattleTest {
 public:
  struct Cost {
    double milliseconds = 0;
    double drawCalls = 0;
    double widgets = 0;
  };

  HudTrial() {
    StartTrial();
    Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    RunFor(1);
  }

  // The local player aims at eleven rivals, and holds fire.
  void AimAtACrowd() {
    AccountManager::I()->config.input.isAutoAttack = AccountManager::I()->config.input.isAutoAttackAlways = false;
    for (int index = 0; index < 11; ++index) {
      const Vec3 offset(float(index % 4) * 1.2f - 1.5f, 0, 7 + float(index / 4) * 1.5f);
      rivals.push_back(
          TheBattle().battleClient->GetPlayer(AddDummy(Local().GetOwnerPosition() + offset)->GetObjectId()));
    }
    Keys().boolAiming = true;
    RunFor(1);
  }

  // The mean of a second's frames, in every other one of which a rival is hit.
  Cost RunSecond() {
    constexpr int Frames = 60;
    Cost cost;
    for (int frame = 0; frame < Frames; ++frame) {
      const double start = ThreadMilliseconds();
      if (frame % 2 == 0 && Canvas().IsActiveSelf()) HitNextRival();
      RunFrames();
      cost.milliseconds += (ThreadMilliseconds() - start) / Frames;
      cost.drawCalls += double(Gpu::I()->Commands().FrameStatistics().drawCalls) / Frames;
    }
    cost.widgets = double(std::ranges::count_if(Canvas().GetAllInChildren<FollowTransform3DTo2D>(),
                                                [](const auto& follower) { return follower->IsVisible(); }));
    return cost;
  }

  // The cockpit steps the floating widgets, so it rests with the canvas.
  static void ShowHud(bool isShown) {
    Canvas().SetActive(isShown);
    TheBattle().cockpit->SetEnabled(isShown);
  }

  // How many frames are drawn until one shows the answer to this event, that one included.
  int FramesUntil(const FingerEvent& event, const std::function<bool()>& hasChanged) {
    Input::I()->Feed(event);
    int frames = 0;
    for (; frames < 60 && !hasChanged(); ++frames) RunFrames();
    return frames;
  }

  static SceneObject& Canvas() { return *UIManager::Place(UI::Canvas::Battle).parent; }
  using BattleTest::Local;
  using BattleTest::RunFor;

 private:
  void TestBody() override {}

  void HitNextRival() {
    const AttackParam attack{.ownerObjectId = Local().GetObjectId(), .hitNum = 1, .finalPower = 40 + int(hits % 30)};
    PlayerClient& rival = *rivals[hits++ % rivals.size()];
    rival.onDamageFromEnemy(rival, &attack);
    TheBattle().cockpit->ShowDamageNumbers(rival, attack, attack.finalPower);
  }

  std::vector<Ref<PlayerClient>> rivals;
  size_t hits = 0;
};

// What the whole HUD adds to a frame: seconds with it and without it take turns.
void HudFrame(benchmark::State& state) {
  HudTrial trial;
  trial.AimAtACrowd();
  std::vector<double> added;
  for (auto _ : state) {
    HudTrial::ShowHud(false);
    trial.RunSecond();
    const HudTrial::Cost without = trial.RunSecond();
    HudTrial::ShowHud(true);
    trial.RunSecond();
    const HudTrial::Cost with = trial.RunSecond();
    added.push_back(with.milliseconds - without.milliseconds);
    state.counters["hud_draw_calls"] = with.drawCalls - without.drawCalls;
    state.counters["widgets"] = with.widgets;
  }
  if (HudTrial::Local().GetState() != PlayerStateId::Aim) return state.SkipWithError("the player does not aim");
  std::ranges::sort(added);
  state.counters["hud_ms"] = added[added.size() / 2];
}
BENCHMARK(HudFrame)->Iterations(9)->Unit(benchmark::kMillisecond);

// Frames from a touch to the first picture that answers it.
void HudTouchToPicture(benchmark::State& state) {
  HudTrial trial;
  const Camera& camera = *GameManager::I()->mainCamera;
  const auto at = [&](float x, float y) { return Vec2(camera.PixelSize()) * Vec2(x, y); };
  const SceneObject& marker = *HudTrial::Canvas().FindDeepChild("Begin");
  for (auto _ : state) {
    Input::I()->Feed(FingerEvent{1, TouchPhase::Began, at(0.5f, 0.6f)});
    trial.RunFor(0.5f);
    const Vec3 forward = camera.object->Forward();
    state.counters["camera_frames"] = trial.FramesUntil({1, TouchPhase::Moved, at(0.6f, 0.6f)}, [&] {
      return glm::distance(camera.object->Forward(), forward) > 0.01f;
    });
    state.counters["press_frames"] =
        trial.FramesUntil({0, TouchPhase::Began, at(0.3f, 0.15f)}, [&] { return marker.IsActive(); });
    state.counters["walk_frames"] = trial.FramesUntil(
        {0, TouchPhase::Moved, at(0.3f, 0.25f)}, [] { return HudTrial::Local().GetState() == PlayerStateId::Walk; });
  }
}
BENCHMARK(HudTouchToPicture)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
