/*
 * Hides sub-meshes by writing empty index ranges into the mesh, and shows them by writing the
 * recorded ranges back. The ranges must be recorded before the first one is emptied, because the
 * record is what they are restored from. A switcher applies its switches when it is enabled. A
 * controller only reserves its change then, and hands its values over in its next LateStep.
 */
#include "render/scene/SubmeshSwitcher.h"

#include "engine/fields/Fields.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Search.h"
#include "engine/timeline/PlayableDirector.h"

namespace Qel {

// A vector of bool has no elements that a field could point at.
template <>
struct FieldKind<std::deque<bool>> : ListKind<std::deque<bool>> {};

const Registered<SubmeshSwitcher, SubmeshSwitchController> registered;

void SubmeshSwitcher::Fields(FieldVisitor& f) { f("switches", switches); }

void SubmeshSwitcher::OnEnable() {
  Init();
  UpdateSubmeshes();
}

void SubmeshSwitcher::Init(Force force) {
  // Recording again after a sub-mesh was hidden would take its empty range for the original.
  if (initialized && force == Force::No) return;
  const Ref<MeshRenderer> renderer = object->Get<MeshRenderer>();
  // `initialized` stays false here, so a later call tries again.
  if (!renderer || !renderer->mesh) return;
  mesh = renderer->mesh;
  if (switches.empty()) switches.assign(mesh->SubMeshCount(), true);
  originalDescriptors.clear();
  for (size_t i = 0; i < mesh->SubMeshCount(); ++i) originalDescriptors.push_back(mesh->SubMesh(i));
  initialized = true;
}

size_t SubmeshSwitcher::SwitchedCount() const {
  // With 2 switches and 5 sub-meshes this is 2, so sub-meshes 2 to 4 are left alone. It is 0 until
  // Init has found a mesh.
  return mesh ? std::min({switches.size(), originalDescriptors.size(), mesh->SubMeshCount()}) : 0;
}

void SubmeshSwitcher::UpdateSubmeshes() {
  for (size_t i = 0; i < SwitchedCount(); ++i) mesh->SetSubMesh(i, switches[i] ? originalDescriptors[i] : IndexRange{});
}

void SubmeshSwitcher::Restore() {
  for (size_t i = 0; i < SwitchedCount(); ++i) mesh->SetSubMesh(i, originalDescriptors[i]);
}

void SubmeshSwitchController::Fields(FieldVisitor& f) {
  f("submeshSwitch", submeshSwitch);
  f("switchValues", switchValues);
  f("director", director);
}

void SubmeshSwitchController::OnEnable() {
  if (!submeshSwitch) {
    for (const Ref<SubmeshSwitcher>& switcher : FindObjectsOfType<SubmeshSwitcher>()) {
      const Ref<Renderer> renderer = switcher->object->Get<Renderer>();
      if (renderer && renderer->IsActiveAndEnabled()) submeshSwitch = switcher;
    }
  }
  isSwitchReserved = bool(submeshSwitch);
}

void SubmeshSwitchController::LateStep() {
  // The exchange clears the reservation, so the values are applied once per enabling.
  if (!std::exchange(isSwitchReserved, false) || !submeshSwitch) return;
  submeshSwitch->switches = switchValues;
  // Records the ranges if the switcher hasn't done so yet. Init fills only an empty list, so the
  // values set above stay.
  submeshSwitch->Init();
  submeshSwitch->UpdateSubmeshes();
}

void SubmeshSwitchController::OnDisable() {
  if (submeshSwitch) submeshSwitch->Restore();
}

}  // namespace Qel
