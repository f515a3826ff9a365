#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// The name, parent and local pose of one node of a part model.
struct BoneData {
  static BoneData Of(const SceneObject& node);
  void Fields(FieldVisitor& f);
  // Creates a node with this name and local pose, on its parent's layer.
  Ref<SceneObject> CreateBelow(SceneObject& parent) const;

  std::string name;
  std::string parentName;  // empty for a root
  Vec3 localPosition;
  Quat localRotation;
  Vec3 localScale{1, 1, 1};
};

// The bones and other nodes of one material slot of a part.
struct SkinningDescriptor {
  std::vector<BoneData> skinnedBones;  // in its renderer's order
  std::vector<BoneData> nonSkinnedBones;
};

// A component anywhere in a part model. The nodes that it names are not merged, unless they are skinned.
class BoneCombineMask : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  std::vector<std::string> exceptBoneNames;
};

// The bone list of a combined mesh.
struct CombinedBones {
  std::vector<Ref<SceneObject>> bones;
  std::vector<std::vector<int>> boneIndexMappings;  // for each descriptor, the indices of its skinned bones in `bones`
};

namespace MeshSkinningUtility {

// Throws std::invalid_argument if a bone is missing.
SkinningDescriptor CreateSkinningDescriptor(std::span<const Ref<SceneObject>> skinnedBones,
                                            std::span<const Ref<SceneObject>> nonSkinnedBones);
// Merges the nodes of the parts into a skeleton by name: it reuses those that are there and creates the others. The
// list begins with the skeleton's active nodes. Throws std::invalid_argument, before anything is changed, for a
// descriptor without bones and for a name that two nodes of the skeleton have.
CombinedBones CombineBones(std::span<const SkinningDescriptor> descriptors, SceneObject& targetRootBone);

// Returns `root` and the nodes below it, depth first. It works on templates too.
std::vector<Ref<SceneObject>> NodesOf(SceneObject& root, Inactive inactive);

}  // namespace MeshSkinningUtility
}  // namespace Qel
