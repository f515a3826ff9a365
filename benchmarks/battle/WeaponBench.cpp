#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerClient.h"
#include "benchmarks/support/Allocations.h"
#include "engine/render/Camera.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

// One gang in the trial, with a dummy in front of its weapon that never falls.
class FiringRange : public BattleTest {
 public:
  explicit FiringRange(Game::CharacterId gang) {
    constexpr Vec3 Start{8, 0, -30};
    StartTrial(gang);
    Place(Start);
    dummy = AddDummy(Start + Vec3(0, 0, 4));
    Server().onAttack.Add(listener.Get(), [this] { ++shots; });
  }

  // Holds the trigger and lets go, since some weapons fire only then.
  void FireBurst() {
    Keys().boolAiming = Keys().bool3DTouch = true;
    RunUntil([this] { return AimAtDummy(), false; }, 2, 30);
    Keys().boolAiming = Keys().bool3DTouch = false;
    RunFor(1, 30);
  }
  void Rest() { RunFor(3, 30); }

  int shots = 0;

 private:
  void TestBody() override {}

  void AimAtDummy() {
    dummy->Heal(float(dummy->status.maxHp.Value()));
    Cockpit& cockpit = *TheBattle().cockpit;
    const SceneObject& camera = *cockpit.camera->object;
    const Vec3 wanted = ToEuler(LookRotation(dummy->GetAimTargetPosition() - camera.Position()));
    const Vec3 present = ToEuler(camera.Rotation());
    cockpit.lookPointEulerAngles += 0.3f * Vec2(DeltaAngle(present.x, wanted.x), DeltaAngle(present.y, wanted.y));
  }

  Ref<PlayerServer> dummy;
};

// The whole game's allocations for each shot that hits, once the pools are warm, beyond those of a player at rest.
void WeaponShot(benchmark::State& state) {
  FiringRange range(Game::CharacterId{int32_t(state.range())});
  for (int i = 0; i < 4; ++i) range.FireBurst();
  const auto allocationsOf = [&range](void (FiringRange::*play)()) {
    const size_t before = AllocationCount();
    (range.*play)();
    return double(AllocationCount() - before);
  };

  range.shots = 0;
  double firing = 0;
  for (auto _ : state) firing += allocationsOf(&FiringRange::FireBurst);
  range.Rest();
  const double resting = allocationsOf(&FiringRange::Rest) * double(state.iterations());
  state.counters["shots"] = range.shots;
  state.counters["allocations_per_shot"] = (firing - resting) / range.shots;
}
BENCHMARK(WeaponShot)->DenseRange(1, 12)->Arg(501)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
