#include <benchmark/benchmark.h>

#include "engine/animation/Animator.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Rigidbody.h"
#include "engine/rig/AimIK.h"
#include "engine/rig/FootIK.h"
#include "engine/rig/LookAtIK.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

constexpr int FramesASecond = 60;
constexpr float Speed = 2.2f;
constexpr float DegreesASecond = 90;
constexpr int BodiesInARow = 16;
constexpr float Spacing = 5;

enum class Work { Animation, AndIK, AndPhysics, AndSprings };

// Runs round a circle, on its capsule.
struct Runner : Component {
  void FixedStep() override {
    heading = AngleAxis(DegreesASecond * Time::Delta(), Axis::Up) * heading;
    body->MoveRotation(heading);
    body->velocity = heading * Vec3(0, body->velocity.y, Speed);
  }

  Ref<Rigidbody> body;
  Quat heading;
};

void AddPhysics(SceneObject& figure) {
  constexpr int BodyLayer = 10;
  figure.SetLayer(BodyLayer);
  Instantiate(Template::FromJson(Json::Parse(R"({"layer": 10, "components": {
      "CapsuleCollider": {"radius": 0.3, "height": 1.7, "center": [0, 0.85, 0]}}})"),
                                 "capsule", {}),
              &figure);
  const Ref<Rigidbody> body = figure.Add<Rigidbody>();
  body->frozenRotation = {true, true, true};
  figure.Add<Runner>()->body = body;
}

// All blend several clips and look about; every other one strafes and aims.
void AddFigure(int number, Work work, Ref<SceneObject> slope) {
  const auto original = BuiltinAssets::I()->LoadNow<Template>(work == Work::AndSprings ? "Actors/Figures/Bomber.prefab"
                                                                                       : "Actors/Common/Body.prefab");
  const Vec3 place = slope->Rotation() * Vec3(number % BodiesInARow, 0, number / BodiesInARow) * Spacing;
  const Ref<SceneObject> figure = Instantiate(original, place, {});
  const bool aims = number % 2 == 1;
  Animator& animator = *figure->Get<Animator>();
  animator.Play(aims ? "aiming" : "walk");
  animator.SetInteger("int_lower_blend_type", aims ? 2 : 0);
  animator.SetFloat("blend_move_front", Speed);
  animator.SetFloat("blend_move_side", 0.5f);
  animator.SetFloat("blend_move_turn", DegreesASecond);

  const bool solves = work >= Work::AndIK;
  figure->Get<FootIK>()->weight = solves;
  figure->Get<LookAtIK>()->weight = solves;
  figure->Get<AimIK>()->weight = solves && aims;
  figure->Get<LookAtIK>()->target = figure->Get<AimIK>()->target = slope;
  if (work >= Work::AndPhysics) AddPhysics(*figure);
}

// The ground slopes, so that the feet always have to be solved.
template <Work work>
void OneSimulatedSecond(benchmark::State& state) {
  Frame::Shutdown();
  BuiltinAssets::I()->Mount(QEL_SERVED_CONTENT);
  const Ref<SceneObject> slope = SceneObject::Create("Slope");
  slope->SetPose({0, -0.5f, 0}, FromEuler({0, 0, 5}));
  slope->SetLocalScale({400, 1, 400});
  slope->Add<BoxCollider>();
  for (int number = 0; number < state.range(0); ++number) AddFigure(number, work, slope);
  const auto runASecond = [] {
    for (int frame = 0; frame < FramesASecond; ++frame) Frame::Run(1.0 / FramesASecond);
  };
  runASecond();
  for (auto _ : state) runASecond();
  Frame::Shutdown();
}
BENCHMARK(OneSimulatedSecond<Work::Animation>)->Arg(60)->Unit(benchmark::kMillisecond);
BENCHMARK(OneSimulatedSecond<Work::AndIK>)->Arg(60)->Unit(benchmark::kMillisecond);
BENCHMARK(OneSimulatedSecond<Work::AndPhysics>)->Arg(60)->Arg(120)->Arg(240)->Unit(benchmark::kMillisecond);
BENCHMARK(OneSimulatedSecond<Work::AndSprings>)->Arg(60)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
