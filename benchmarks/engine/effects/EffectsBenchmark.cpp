/*
 * Measures whole frames with a hundred particle systems or a hundred moving trails, on a device
 * that counts instead of drawing. Each benchmark calls SetStage, builds its scene and leaves the
 * rest to MeasureFrames, which settles the scene before it measures.
 */
#include "benchmarks/support/Allocations.h"
#include "engine/effects/ParticleRenderer.h"
#include "engine/effects/TrailRenderer.h"
#include "engine/frame/Frame.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"

namespace Qel {
namespace {

constexpr double FrameSeconds = 1.0 / 60;
// At 1/60 of a second each, these are ten seconds of effect time, in which births and deaths of
// particles and the lengths of trails can level out.
constexpr int SettlingFrames = 600;

void SetStage() {
  Frame::Shutdown();
  Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
  SceneObject::Create("Camera")->Add<Camera>()->object->SetPosition({0, 0, -20});
}

void MeasureFrames(benchmark::State& state) {
  for (int i = 0; i < SettlingFrames; ++i) Frame::Run(FrameSeconds);
  const AllocationCounter allocations(state);
  for (auto _ : state) Frame::Run(FrameSeconds);
}

void FrameOf100SystemsOf100Particles(benchmark::State& state) {
  SetStage();
  const AssetRef<Material> material = Material::OfShader("Effect");
  for (int i = 0; i < 100; ++i) {
    const Ref<ParticleSystem> system = SceneObject::Create("Smoke")->Add<ParticleSystem>();
    system->rate = 100;
    system->speed = {1, 2};
    system->spin = {-90, 90};
    system->gravity = 0.1f;
    // Size rises from 0 to full at a fifth of the life and falls back to 0 at its end, so a live
    // particle's size keeps changing.
    system->sizeOverLife = Curve::Through({{0, 0}, {0.2f, 1}, {1, 0}});
    system->colorOverLife = {{{0, Color()}, {1, Color().WithAlpha(0)}}};
    system->object->Add<ParticleRenderer>()->materials = {material};
  }
  MeasureFrames(state);
}
BENCHMARK(FrameOf100SystemsOf100Particles)->Unit(benchmark::kMicrosecond);

void FrameOf100TrailsOf60Points(benchmark::State& state) {
  SetStage();
  const AssetRef<Material> material = Material::OfShader("Effect");
  const Ref<SceneObject> wheel = SceneObject::Create("Wheel");
  for (int i = 0; i < 100; ++i) {
    const Ref<TrailRenderer> trail = SceneObject::Create("Trail", wheel)->Add<TrailRenderer>();
    trail->object->SetLocalPosition({5, 0, i * 0.1f});
    trail->materials = {material};
  }
  // The pass has to outlive MeasureFrames, and so it is a named local. Three degrees a frame make
  // a full turn in 120 frames, which keeps the trails, 5 units off the axis, drawing circles.
  const FramePass turning(FrameStage::Simulation, "Wheel",
                          [&] { wheel->SetRotation(wheel->Rotation() * FromEuler({0, 0, 3})); });
  MeasureFrames(state);
}
BENCHMARK(FrameOf100TrailsOf60Points)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Qel
