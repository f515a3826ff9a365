#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// A node of a part model, as far as the merge needs it.
struct BoneData {
  static BoneData Of(const SceneObject& node);
  void Fields(FieldVisitor& f);
  // A new node of this name and local pose, on its parent's layer.
  Ref<SceneObject> CreateBelow(SceneObject& parent) const;

  std::string name;
  std::string parentName;  // empty for a root
  Vec3 localPosition;
  Quat localRotation;
  Vec3 localScale{1, 1, 1};
};

// The nodes that one material slot of a part brings.
struct SkinningDescriptor {
  std::vector<BoneData> skinnedBones;  // in its renderer's order
  std::vector<BoneData> nonSkinnedBones;
};

// Stands anywhere in a part model, and keeps some of the nodes that are not skinned out of the merge.
class BoneCombineMask : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  std::vector<std::string> exceptBoneNames;
};

// The bone list of a combined mesh.
struct CombinedBones {
  std::vector<Ref<SceneObject>> bones;
  std::vector<std::vector<int>> boneIndexMappings;  // by descriptor: where each of its skinned bones is in the list
};

namespace MeshSkinningUtility {

// Throws std::invalid_argument if a bone is missing.
SkinningDescriptor CreateSkinningDescriptor(std::span<const Ref<SceneObject>> skinnedBones,
                                            std::span<const Ref<SceneObject>> nonSkinnedBones);
// Merges the nodes of the parts into a skeleton by name: it reuses those that are there and creates the others. The
// list begins with the skeleton's active nodes. Throws std::invalid_argument, before anything is changed, for a
// descriptor without bones and for a name that two nodes of the skeleton have.
CombinedBones CombineBones(std::span<const SkinningDescriptor> descriptors, SceneObject& targetRootBone);

// `root` and the nodes below it, depth first. It works on templates too.
std::vector<Ref<SceneObject>> NodesOf(SceneObject& root, Inactive inactive);

}  // namespace MeshSkinningUtility
}  // namespace Qel
