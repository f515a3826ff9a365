/*
 * Measures the processor's share of rendering a frame: objects in view, objects out of view, and
 * skinned figures. Each benchmark calls SetStage, fills the scene and passes it to MeasureFrames,
 * which reports the draw calls and triangles beside the time. Those counters show whether a scene
 * was really drawn or culled.
 */
#include "benchmarks/support/Allocations.h"
#include "engine/base/Random.h"
#include "engine/frame/Frame.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/render/Lighting.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {
namespace {

constexpr double FrameSeconds = 1.0 / 60;

// A camera and a sun with shadows, on a device that only counts.
void SetStage() {
  Frame::Shutdown();
  Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
  SceneObject::Create("Camera")->Add<Camera>();
  SceneObject::Create("Sun")->Add<Light>()->object->SetRotation(FromEuler({50, 30, 0}));
}

// Of three meshes and ten materials, mixed by chance.
void Scatter(int count, float nearest) {
  const std::array meshes{Mesh::Placeholder(), Mesh::Placeholder(), Mesh::Placeholder()};
  std::array<AssetRef<Material>, 10> materials;
  for (AssetRef<Material>& material : materials) material = Material::OfShader("Toon");
  // The fixed seed gives both object benchmarks the same mix and the same layout, moved only in
  // depth.
  Random random(1);
  for (int i = 0; i < count; ++i) {
    const Ref<MeshRenderer> renderer = SceneObject::Create("Thing")->Add<MeshRenderer>();
    // This relies on the integer Range leaving out its upper end; an index of 3 would lie past the
    // array.
    renderer->mesh = meshes[random.Range(0, int{meshes.size()})];
    renderer->materials = {materials[random.Range(0, int{materials.size()})]};
    // The things fill a band 20 units deep that starts at nearest: 10 puts them at 10 to 30,
    // before the camera, and -300 puts them at -300 to -280, behind it.
    renderer->object->SetPosition(
        {random.Range(-3.0f, 3.0f), random.Range(-5.0f, 5.0f), nearest + random.Range(0.0f, 20.0f)});
  }
}

void MeasureFrames(benchmark::State& state) {
  // What is done only for a new scene falls into this frame, ahead of the counter and the clock.
  Frame::Run(FrameSeconds);
  {
    const AllocationCounter allocations(state);
    for (auto _ : state) Frame::Run(FrameSeconds);
  }
  // Set after the counter's scope has closed, since adding entries to this map allocates.
  state.counters["draw calls"] = Gpu::I()->Commands().FrameStatistics().drawCalls;
  state.counters["triangles"] = static_cast<double>(Gpu::I()->Commands().FrameStatistics().triangles);
}

void FrameOf2000ObjectsInView(benchmark::State& state) {
  SetStage();
  Scatter(2000, 10);
  MeasureFrames(state);
}
BENCHMARK(FrameOf2000ObjectsInView)->Unit(benchmark::kMicrosecond);

void FrameOf2000ObjectsOutOfView(benchmark::State& state) {
  SetStage();
  Scatter(2000, -300);
  MeasureFrames(state);
}
BENCHMARK(FrameOf2000ObjectsOutOfView)->Unit(benchmark::kMicrosecond);

void FrameOf12FiguresOf5000Vertices(benchmark::State& state) {
  constexpr uint16_t BoneCount = 60;
  SetStage();
  MeshData data = Mesh::Placeholder()->Data();
  data.colors.clear();
  // Only the vertex data grows; the triangles stay the placeholder's, so the load is in the
  // skinning and not in the drawing.
  data.positions.resize(5000);
  data.normals.resize(5000);
  data.bindPoses.resize(BoneCount);
  // Every vertex hangs half on bone 0 and half on one of the sixty in turn: vertex 61 takes bones
  // 1 and 0. The weights add up to 1.
  for (uint16_t i = 0; i < 5000; ++i) data.skin.push_back({{uint16_t(i % BoneCount), 0}, {0.5f, 0.5f}});
  const AssetRef<Mesh> mesh = MakeAsset<Mesh>(std::move(data));
  for (int i = 0; i < 12; ++i) {
    // The twelve share one mesh, but each gets sixty bones of its own, one for each bind pose,
    // which makes 720 bone objects.
    const auto figure = SceneObject::Create("Figure")->Add<SkinnedMeshRenderer>();
    figure->object->SetPosition({0, 0, 5 + i});
    figure->mesh = mesh;
    figure->materials = {Material::OfShader("Toon")};
    while (figure->bones.size() < BoneCount) figure->bones.push_back(SceneObject::Create("Bone", figure->object));
  }
  MeasureFrames(state);
}
BENCHMARK(FrameOf12FiguresOf5000Vertices)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Qel
