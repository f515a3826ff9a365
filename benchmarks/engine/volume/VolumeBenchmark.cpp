/*
 * Measures post-processing from two sides. FrameOf8VolumesWith10Effects uses a counting device, so
 * it shows the cost of blending volumes and issuing the passes without any pixels. Pixels starts
 * the engine offscreen and reads the picture back, so the shading counts as well, for one effect
 * at a time. Both turn on the camera's post-processing, without which the profiles would have
 * nothing to act on.
 */
#include "benchmarks/support/Allocations.h"
#include "engine/app/Application.h"
#include "engine/frame/Frame.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/volume/Volume.h"

namespace Qel {
namespace {

constexpr double FrameSeconds = 1.0 / 60;

constexpr std::string_view Everything = R"({
  "Bloom": {"intensity": 1}, "BlurVolume": {"blurIteration": 2}, "DepthOfField": {"mode": "Bokeh"},
  "ColorAdjustments": {"contrast": 9}, "SplitToning": {}, "ShadowsMidtonesHighlights": {}, "LiftGammaGain": {},
  "ColorCurves": {"master": [[0, 0], [1, 1]]}, "Vignette": {"intensity": 1}, "FilmGrain": {"intensity": 1}})";

// On a device that only counts.
void FrameOf8VolumesWith10Effects(benchmark::State& state) {
  Frame::Shutdown();
  Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
  SceneObject::Create("Camera")->Add<Camera>()->postProcessing = true;
  FieldReader reader("benchmark");
  for (int i = 0; i < 8; ++i) {
    const Ref<Volume> volume = SceneObject::Create("Volume")->Add<Volume>();
    // Each volume parses a profile of its own, so eight separate sets of ten effects are there to
    // be blended.
    volume->sharedProfile = VolumeProfile::FromJson(Json::Parse(Everything), reader);
    // At half weight a volume does not simply replace what lies below it.
    volume->weight = 0.5f;
  }
  Frame::Run(FrameSeconds);
  const AllocationCounter allocations(state);
  for (auto _ : state) Frame::Run(FrameSeconds);
}
BENCHMARK(FrameOf8VolumesWith10Effects)->Unit(benchmark::kMicrosecond);

// Real pixels of an empty picture, in the time of all threads: "nothing" is what the others are to be set against.
void Pixels(benchmark::State& state, std::string_view profile) {
  Frame::Shutdown();
  // Set before Startup, so that the engine comes up without a window.
  Application::I()->presentation = Presentation::Offscreen;
  Frame::Startup();
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  camera->postProcessing = true;
  FieldReader reader("benchmark");
  camera->object->Add<Volume>()->sharedProfile = VolumeProfile::FromJson(Json::Parse(profile), reader);
  const auto draw = [&camera] {
    // One degree a frame keeps the view changing, which gives motion blur a movement to work with.
    camera->object->SetRotation(camera->object->Rotation() * FromEuler({0, 1, 0}));
    Frame::Run(FrameSeconds);
    // Reading the pixels needs the finished picture, so a pass cannot end while its drawing is
    // still under way.
    benchmark::DoNotOptimize(Gpu::I()->ScreenTarget().ReadPixels());
  };
  draw();  // these two compile the shaders
  draw();
  for (auto _ : state) draw();
}
// The first argument becomes part of the benchmark's name, as in Pixels/blur.
#define PIXELS(name, profile) \
  BENCHMARK_CAPTURE(Pixels, name, profile)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)
PIXELS(nothing, "{}");
PIXELS(blur, R"({"BlurVolume": {"downsample": 2, "blurSize": 6, "blurIteration": 2}})");
PIXELS(vignette, R"({"Vignette": {"intensity": 0.4}})");
PIXELS(colours, R"({"ColorAdjustments": {"saturation": 20}})");
PIXELS(bloom, R"({"Bloom": {"intensity": 1}})");
PIXELS(depthOfField, R"({"DepthOfField": {"mode": "Gaussian"}})");
PIXELS(motionBlur, R"({"MotionBlur": {"intensity": 1}})");

}  // namespace
}  // namespace Qel
