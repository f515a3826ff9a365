#include "render/outline/TreasureChestSilhouette.h"

#include "engine/render/CameraFrame.h"
#include "engine/scene/Search.h"
#include "render/outline/OutlineController.h"

namespace Qel {
namespace {

constexpr size_t PassCount = 3;

const Registered<RegisterDrawInstancedMesh, TreasureChestSilhouette> registered;

}  // namespace

void RegisterDrawInstancedMesh::Fields(FieldVisitor& f) {
  f("mesh", mesh);
  f("material", material);
  f("useBattleParamSettings", useBattleParamSettings);
  f("cullingDistance", cullingDistance);
}

void TreasureChestSilhouette::AddRenderPasses(CameraFrame& frame) {
  if (&frame.camera != Camera::Main().Get()) return;
  frame.Enqueue(RenderEvent::AfterTransparents, [this](CameraFrame& drawn) { Draw(drawn); });
}

void TreasureChestSilhouette::Collect(const CameraFrame& frame) {
  std::erase_if(batches, [](const Batch& batch) { return !batch.mesh || !batch.material; });
  for (Batch& batch : batches) batch.matrices.clear();
  const Frustum seen = Frustum::Of(frame.projection * frame.view);
  ForEachEnabled<RegisterDrawInstancedMesh>([&](RegisterDrawInstancedMesh& entry) {
    if (!entry.mesh || !entry.material) return;
    const bool usesRules = entry.useBattleParamSettings;
    if (!usesRules && glm::distance(entry.object->Position(), frame.position) >= entry.cullingDistance) return;
    if (!seen.Touches(Sphere::Around(entry.mesh->LocalBounds(), entry.object->LocalToWorld()))) return;
    auto batch = std::ranges::find_if(batches, [&](const Batch& each) {
      return each.mesh.Get() == entry.mesh.Get() && each.material.Get() == entry.material.Get() &&
             each.usesRules == usesRules;
    });
    if (batch == batches.end()) batch = batches.insert(batch, {entry.mesh.Get(), entry.material.Get(), usesRules, {}});
    batch->matrices.push_back(entry.object->LocalToWorld());
  });
}

void TreasureChestSilhouette::Draw(CameraFrame& frame) {
  Collect(frame);
  const OutlineRules& rules = *OutlineRules::I();
  for (const Batch& batch : batches) {
    ruleLook.Set("_SilhouetteColor", rules.treasureChestColor);
    ruleLook.Set("_SilhouetteParam", Vec4(batch.mesh->LocalBounds().center, rules.treasureChestScale));
    for (size_t pass = 0; pass < PassCount; ++pass) {
      frame.commands.DrawMesh(*batch.mesh, batch.mesh->SubMeshCount() - 1, *batch.material, pass, batch.matrices,
                              batch.usesRules ? &ruleLook : nullptr);
    }
  }
}

}  // namespace Qel
