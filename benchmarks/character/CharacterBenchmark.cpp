/*
 * Measures what a crowd of 36 dressed characters costs: putting them together, animating and
 * drawing them, and also dressing a single one over and over. A Stage sets up the engine, AddBody
 * places a bare body, and Assemble combines a costume's parts into one mesh for it, as a task that
 * Finish drives frame by frame. AssembleAll does so for the whole crowd, one after the other. A
 * Stage has to exist before any of this and outlive what is loaded under it.
 */
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <malloc.h>

#include "benchmarks/support/Allocations.h"
#include "benchmarks/support/FrameTimes.h"
#include "character/ActorPartsLinkKari.h"
#include "character/combine/AnimatorSnapshot.h"
#include "character/combine/CharacterCustomizationUtility.h"
#include "character/combine/MeshSimplificationUtility.h"
#include "core/game/Character.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/render/Lighting.h"

namespace Qel {
namespace {

constexpr int CharacterCount = 36;
constexpr int CharactersInARow = 6;
constexpr double FrameSeconds = 1.0 / 60;
constexpr float RemoteQuality = 0.5f;

// Counted puts a CountingDevice in place of the graphics device, Real renders offscreen.
enum class Drawing { Counted, Real };

// A fresh engine with the served content, a sun, and a camera that sees all characters.
struct Stage {
  // The engine of the benchmark before is shut down first. For real drawing, the presentation and
  // the screen's size are in place before Startup runs.
  explicit Stage(Drawing drawing) {
    Frame::Shutdown();
    Time::UseSteppedClock({});
    if (drawing == Drawing::Real) {
      Application::I()->presentation = Presentation::Offscreen;
      Screen::I()->Reshape({540, 960}, {0, 0, 540, 960});
      Frame::Startup();
    } else {
      Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    }
    BuiltinAssets::I()->Mount(QEL_SERVED_CONTENT);
    SceneObject::Create("Sun")->Add<Light>()->object->SetRotation(FromEuler({50, 30, 0}));
    SceneObject::Create("Camera")->Add<Camera>()->object->SetPose({4, 4, -14}, FromEuler({10, 0, 0}));
  }
  ~Stage() { Frame::Shutdown(); }
};

Ref<SkinnedMeshRenderer> AddBody(int number) {
  // Number 8 stands in column 8 % 6 = 2 and row 8 / 6 = 1, so at (3, 0, 1.5).
  const Vec3 place = Vec3(number % CharactersInARow, 0, number / CharactersInARow) * 1.5f;
  const Ref<SceneObject> body =
      Instantiate(BuiltinAssets::I()->LoadNow<Template>("Actors/Common/Body.prefab"), place, {});
  body->Get<Animator>()->Play("walk");
  body->Get<Animator>()->SetFloat("blend_move_front", 3);
  return body->Add<SkinnedMeshRenderer>();
}

// The default costumes of the gangs that bots wear.
std::vector<std::vector<AssetRef<Template>>> LoadCostumes() {
  using enum Game::PartsKind;
  std::vector<std::vector<AssetRef<Template>>> costumes;
  for (const Game::CharacterId id : Game::Character::AvailableRandomCharacterIdTable) {
    std::vector<AssetRef<Template>>& parts = costumes.emplace_back();
    for (const Game::PartsKind kind : {Head, Eye, Top, Bottom, Face}) {
      parts.push_back(BuiltinAssets::I()->LoadNow<Template>(
          Game::Character{.characterId = id}.GetCurrentPartPath(kind) + ".prefab"));
    }
  }
  return costumes;
}

// The parameters are taken by value because the coroutine lives on after the call returns. Below
// full quality the mesh gets two weights for a vertex instead of four, no blend shapes, and a
// simplification that writes back into the same mesh. The animator is bound again last, when the
// mesh is final.
Task<> Assemble(Ref<SkinnedMeshRenderer> renderer, std::vector<AssetRef<Template>> parts, float quality) {
  CharacterCombineRequest request{.skinWeightCount = quality < 1 ? 2 : 4,
                                  .combineBlendShapes = quality >= 1,
                                  .rootBone = renderer->object->FindChild("Character1_Reference"),
                                  .targetRenderer = renderer};
  std::ranges::transform(parts, std::back_inserter(request.bodyPrefabs), &ActorPartsLinkKari::ModelOf);
  const auto context = co_await CharacterCustomizationUtility::CombineAsync(std::move(request));
  if (quality < 1)
    co_await MeshSimplificationUtility::SimplifyAsync(context->combinedMesh, quality, context->combinedMesh, true);
  AnimatorUtility::Rebind(*renderer->object->Get<Animator>());
}

// Returns the main thread's time in the longest of the frames that it took.
double Finish(const Task<>& task) {
  // Time counts only on this thread, so work that a task hands to others doesn't show. A task that
  // is already done gives 0.
  double longest = 0;
  while (!task.IsDone()) {
    const double start = ThreadMilliseconds();
    Frame::Run(FrameSeconds);
    longest = std::max(longest, ThreadMilliseconds() - start);
  }
  task.Result();
  return longest;
}

// Returns the longest frame. That leaves out the first, the local player at full quality, during which the engine
// starts.
double AssembleAll(std::vector<Ref<SkinnedMeshRenderer>>& renderers) {
  const auto costumes = LoadCostumes();
  Finish(Assemble(renderers.emplace_back(AddBody(0)), costumes[0], 1));
  double longest = 0;
  // Each character is finished before the next starts, so the last one's frames also carry the 35
  // before it. The costumes come round again when there are fewer of them than characters.
  for (int number = 1; number < CharacterCount; ++number) {
    const Task<> task =
        Assemble(renderers.emplace_back(AddBody(number)), costumes[number % costumes.size()], RemoteQuality);
    longest = std::max(longest, Finish(task));
  }
  return longest;
}

// The longest frame includes the animation of those that stand already.
void Assemble36(benchmark::State& state) {
  for (auto _ : state) {
    const Stage stage(Drawing::Counted);
    std::vector<Ref<SkinnedMeshRenderer>> renderers;
    state.counters["longestFrameMs"] = AssembleAll(renderers);
    for (const auto& [name, mesh] : {std::pair("local", renderers[0]->mesh), std::pair("remote", renderers[4]->mesh)}) {
      state.counters[fmt::format("{}KB", name)] = static_cast<double>(mesh->Packed()->ByteCount()) / 1024;
      state.counters[fmt::format("{}Triangles", name)] = static_cast<double>(mesh->Packed()->IndexCount()) / 3;
    }
  }
}
BENCHMARK(Assemble36)->Iterations(1)->Unit(benchmark::kMillisecond);

// Every character is in view, with its hair and cloth swinging. The CPU time is the main thread's.
template <Drawing drawing>
void FrameOf36(benchmark::State& state) {
  // Declared first and so destroyed last: the renderers go before the engine shuts down.
  const Stage stage(drawing);
  std::vector<Ref<SkinnedMeshRenderer>> renderers;
  AssembleAll(renderers);
  // These frames run before the allocation counter starts, so what they allocate stays out of the
  // result.
  for (int frame = 0; frame < 3; ++frame) Frame::Run(FrameSeconds);
  state.counters["drawCalls"] = Gpu::I()->Commands().FrameStatistics().drawCalls;
  const AllocationCounter allocations(state);
  for (auto _ : state) Frame::Run(FrameSeconds);
}
BENCHMARK(FrameOf36<Drawing::Counted>)->Iterations(300)->Unit(benchmark::kMillisecond);
BENCHMARK(FrameOf36<Drawing::Real>)->Iterations(30)->Unit(benchmark::kMillisecond);

void Recombine100Times(benchmark::State& state) {
  const Stage stage(Drawing::Counted);
  const auto costumes = LoadCostumes();
  const Ref<SkinnedMeshRenderer> renderer = AddBody(0);
  // It is the same body and the same costume each time, so a level heap means that nothing of the
  // former mesh stays behind. The reading is the number of bytes that malloc has handed out and
  // not got back.
  const auto recombine = [&] {
    Finish(Assemble(renderer, costumes.back(), RemoteQuality));
    Frame::Run(FrameSeconds);
    return static_cast<double>(mallinfo2().uordblks);
  };
  const double first = recombine();
  // The counter is overwritten each time, so it ends as the growth from the first round to the
  // last: 102400 bytes more give 100 KB.
  for (auto _ : state) state.counters["growthKB"] = (recombine() - first) / 1024;
}
BENCHMARK(Recombine100Times)->Iterations(100)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
