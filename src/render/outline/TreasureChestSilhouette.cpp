/*
 * Registered placements pass from components through the manager's list to the render feature.
 * RegisterDrawInstancedMesh adds its key and matrix there, and removes them by the same pair, so a
 * moved object has to be removed before it is added again. For the main camera, the feature reads
 * the list after the transparents, drops what is too far or out of view, and draws each entry in
 * three passes.
 */
#include "render/outline/TreasureChestSilhouette.h"

#include "engine/render/CameraFrame.h"
#include "engine/scene/Scene.h"
#include "render/outline/OutlineController.h"

namespace Qel {
namespace {

// These values are the pass indices given to DrawMesh, so their order has to match the material's
// shader.
enum SilhouettePass : size_t { Mark, Line, Unmark };
// The line is the marked shape, drawn once more towards each corner of the screen.
constexpr size_t LineCopies = 4;

const Registered<DrawInstancedMeshManager, RegisterDrawInstancedMesh, TreasureChestSilhouette> registered;

}  // namespace

void DrawInstancedMeshManager::OnStart() {
  Scenes::I()->activeChanged.Add(this, [this](Scene&) { drawMeshDataDict.clear(); });
}

auto DrawInstancedMeshManager::DrawMeshDataDict() -> std::span<const Entry> {
  return I() ? I()->drawMeshDataDict : std::span<const Entry>();
}

void DrawInstancedMeshManager::AddDrawMeshData(const MeshData& key, const Mat4& matrix) {
  if (!key.mesh || !key.material || !I()) return;
  std::vector<Entry>& entries = I()->drawMeshDataDict;
  auto entry = std::ranges::find(entries, key, &Entry::key);
  if (entry == entries.end()) entry = entries.insert(entry, {key, {}});
  // An equal matrix under the same key is stored once, which stops a placement from being drawn
  // twice.
  if (std::ranges::count(entry->matrices, matrix) == 0) entry->matrices.push_back(matrix);
}

void DrawInstancedMeshManager::RemoveDrawMeshData(const MeshData& key, const Mat4& matrix) {
  if (!IsValid()) return;
  for (Entry& entry : I()->drawMeshDataDict) {
    if (entry.key == key) std::erase(entry.matrices, matrix);
  }
}

void RegisterDrawInstancedMesh::Fields(FieldVisitor& f) {
  f("mesh", mesh);
  f("material", material);
  f("useBattleParamSettings", useBattleParamSettings);
  f("cullingDistance", cullingDistance);
}

void RegisterDrawInstancedMesh::OnEnable() {
  // The key and matrix are kept as registered, so OnDisable can still find the entry after the
  // fields or the object have changed.
  key = {mesh.Get(), material.Get(), cullingDistance, useBattleParamSettings};
  matrix = object->LocalToWorld();
  if (!isHidden) DrawInstancedMeshManager::AddDrawMeshData(key, matrix);
}

void RegisterDrawInstancedMesh::SetHidden(bool hidden) {
  isHidden = hidden;
  if (!IsActiveAndEnabled()) return;
  // OnEnable reads the flag set above: hiding removes the placement and adds nothing, showing adds
  // it again.
  OnDisable();
  OnEnable();
}

void RegisterDrawInstancedMesh::LateStep() {
  if (object->LocalToWorld() == matrix) return;
  OnDisable();
  OnEnable();
}

void TreasureChestSilhouette::AddRenderPasses(CameraFrame& frame) {
  if (&frame.camera != Camera::Main().Get() || DrawInstancedMeshManager::DrawMeshDataDict().empty()) return;
  frame.Enqueue(RenderEvent::AfterTransparents, [this](CameraFrame& drawn) { Execute(drawn); });
}

void TreasureChestSilhouette::Execute(CameraFrame& frame) {
  const OutlineRules& rules = *OutlineRules::I();
  const Frustum seen = Frustum::Of(frame.projection * frame.view);
  for (const auto& [key, matrices] : DrawInstancedMeshManager::DrawMeshDataDict()) {
    if (!key.mesh || !key.material) continue;
    tempMatrixList.clear();
    for (const Mat4& matrix : matrices) {
      // Column 3 of the matrix is the position. With a cullingDistance of 200, a placement exactly
      // 200 away is dropped.
      const bool isNear =
          key.useBattleParamSettings || glm::distance(Vec3(matrix[3]), frame.position) < key.cullingDistance;
      if (isNear && seen.Touches(Sphere::Around(key.mesh->LocalBounds(), matrix))) tempMatrixList.push_back(matrix);
    }
    ruleLook.Set("_SilhouetteColor", rules.treasureChestColor);
    // The first three parts stay the material's own, and only w comes from the rules.
    ruleLook.Set("_SilhouetteParam", Vec4(Vec3(key.material->GetVector("_SilhouetteParam")), rules.treasureChestScale));
    lineMatrices.clear();
    // Copies of one placement lie together: A and B become A, A, A, A, B, B, B, B.
    for (const Mat4& matrix : tempMatrixList) lineMatrices.insert(lineMatrices.end(), LineCopies, matrix);
    for (const SilhouettePass pass : {Mark, Line, Unmark}) {
      frame.commands.DrawMesh(*key.mesh, key.mesh->SubMeshCount() - 1, *key.material, pass,
                              pass == Line ? lineMatrices : tempMatrixList,
                              key.useBattleParamSettings ? &ruleLook : nullptr);
    }
  }
}

}  // namespace Qel
