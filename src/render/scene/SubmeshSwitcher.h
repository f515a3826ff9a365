#pragma once

#include <deque>
#include <vector>

#include "engine/gpu/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class PlayableDirector;

// Hides single sub-meshes of the mesh that its object draws. It changes the shared mesh, so every renderer of that mesh
// is affected.
class SubmeshSwitcher : public Component {
 public:
  enum class Force { No, Yes };

  void Fields(FieldVisitor& f) override;

  // Records the current sub-meshes; a second call needs Force::Yes. If there are no switches, it adds one per sub-mesh.
  void Init(Force force = Force::No);
  void UpdateSubmeshes();
  // Shows every sub-mesh that has a switch.
  void Restore();

  std::deque<bool> switches;  // by sub-mesh: true shows it. Those beyond the last switch stay as they are

 private:
  void OnEnable() override;
  size_t SwitchedCount() const;

  AssetRef<Mesh> mesh;
  std::vector<IndexRange> originalDescriptors;
  bool initialized = false;
};

// Applies a set of switches to a SubmeshSwitcher while it is enabled, so a timeline can switch by activating it.
class SubmeshSwitchController : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  Ref<SubmeshSwitcher> submeshSwitch;  // empty: the last one in the scenes whose object is drawn
  std::deque<bool> switchValues;
  Ref<PlayableDirector> director;  // for the author; it is not read

 private:
  void OnEnable() override;
  void OnDisable() override;

  bool isSwitchReserved = false;  // applied in LateStep, after the previous controller has restored the mesh
};

}  // namespace Qel
