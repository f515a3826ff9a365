/*
 * Measures a second of simulation, sixty frames, for crowds of 60, 120 and 240 walkers in the
 * town. ASecondOfBodies loads the stage, sets up targets and walkers, and lets RunASecond steer
 * them and run the frames. After the loop it counts the aiming and looking solvers with weight
 * above zero, which tells whether the walkers were really doing the work that is meant to be
 * measured.
 */
#include "benchmarks/support/Allocations.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/physics/Colliders.h"
#include "engine/rig/AimIK.h"
#include "engine/rig/LookAtIK.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"
#include "examples/walk/Town.h"
#include "examples/walk/Walker.h"

namespace Qel {
namespace {

constexpr int FramesInASecond = 60;
constexpr int Abreast = 4;
constexpr float StreetLength = 160;

Ref<SceneObject> Place(const std::string& path, const Vec3& position, Ref<SceneObject> parent = nullptr) {
  return Instantiate(BuiltinAssets::I()->LoadNow<Template>(path), position, {}, parent);
}

// As a server has it: nothing to see, and hit boxes on its bones.
Ref<Walker> AddWalker(const Vec3& position) {
  const Ref<SceneObject> holder = SceneObject::Create("Holder");
  holder->SetActive(false);  // until the walker has its figure
  const Ref<SceneObject> walker = Place("Walk/Walker.prefab", position, holder);
  Place("Actors/Common/Body.prefab", position, walker);
  for (const char* bone : {"Character1_Head", "Character1_Spine"}) {
    // The bones belong to the body, so it has to be placed before they are looked up. As children
    // of the bones, the hit boxes follow the animation.
    const Ref<SceneObject> hitBox = SceneObject::Create("HitBox", walker->FindDeepChild(bone));
    hitBox->SetLayer(Game::LayerPlayerHit);
    hitBox->Add<SphereCollider>()->SetTrigger(true);
  }
  holder->SetActive(true);
  return walker->Get<Walker>();
}

void RunASecond(const std::vector<Ref<Walker>>& walkers) {
  constexpr float DegreesASecond = 80;
  for (int frame = 0; frame < FramesInASecond; ++frame) {
    for (size_t i = 0; i < walkers.size(); ++i) {
      // Each walker runs a second ahead of the one before it, which is 80 degrees: at time 2
      // walker 3 faces 400, that is 40 degrees. A full circle takes 4.5 seconds.
      const float yaw = static_cast<float>(Time::Now() + static_cast<double>(i)) * DegreesASecond;
      walkers[i]->wantedVelocity = AngleAxis(yaw, Axis::Up) * Axis::Forward * Walker::WalkSpeed;
    }
    Frame::Run(1.0 / FramesInASecond);
  }
}

template <class Solver>
double CountAtWork() {
  return static_cast<double>(
      std::ranges::count_if(FindObjectsOfType<Solver>(), [](auto each) { return each->weight > 0; }));
}

// They run in circles along the street, over its kerbs and into its cars and each other. Every second one aims.
void ASecondOfBodies(benchmark::State& state) {
  Frame::Shutdown();
  Time::UseSteppedClock({});
  Town::LoadStage();
  // One target every 6 units, from 0 to 156, makes 27.
  for (float z = 0; z < StreetLength; z += 6) Place("Walk/Target.prefab", Town::Origin + Vec3(0, 2.5f, z));
  std::vector<Ref<Walker>> walkers;
  const int count = static_cast<int>(state.range());
  for (int i = 0; i < count; ++i) {
    // Walkers stand four abreast at -3, -1, 1 and 3, spread along the whole street: of 60, walker
    // 30 starts at 75. StreetLength is a float and comes first, so i / count is not cut to an
    // integer.
    walkers.push_back(AddWalker(Town::Origin + Vec3(i % Abreast * 2 - 3, 0, StreetLength * i / count - 5)));
    walkers.back()->wantsToAim = i % 2 == 0;
  }
  // An untimed second gets the walkers moving and their solvers going before anything is counted.
  RunASecond(walkers);
  {
    const AllocationCounter counter(state);
    for (auto _ : state) RunASecond(walkers);
  }
  // Has to come before Frame::Shutdown, while the solvers can still be found.
  state.counters["aiming"] = CountAtWork<AimIK>();
  state.counters["looking"] = CountAtWork<LookAtIK>();
  Frame::Shutdown();
}
BENCHMARK(ASecondOfBodies)->Arg(60)->Arg(120)->Arg(240)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
