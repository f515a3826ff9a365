/*
 * Merges the nodes of several part models into one skeleton by name. The parts' nodes are first
 * captured as plain data, so the merge needs only names and local poses. It checks all
 * descriptors, adds the skinned bones, adds the other nodes, and sets the parents last, when each
 * node that a parent name can refer to exists. The mappings that it returns translate a part's
 * bone indices into indices of the shared list.
 */
#include "character/combine/MeshSkinningUtility.h"

#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<BoneCombineMask> registered;

// The starting node is taken even if it is inactive itself. With Skip, an inactive child is left
// out together with everything below it.
void CollectNodes(SceneObject& node, Inactive inactive, std::vector<Ref<SceneObject>>& nodes) {
  nodes.emplace_back(&node);
  for (SceneObject& child : node.Children()) {
    if (inactive == Inactive::Include || child.IsActiveSelf()) CollectNodes(child, inactive, nodes);
  }
}

std::vector<BoneData> Capture(std::span<const Ref<SceneObject>> nodes) {
  std::vector<BoneData> bones;
  bones.reserve(nodes.size());
  for (const Ref<SceneObject>& node : nodes) {
    if (!node) throw std::invalid_argument("a part names a bone that its skeleton lacks");
    bones.push_back(BoneData::Of(*node));
  }
  return bones;
}

// A skeleton while the nodes of the parts are merged into it.
class SkeletonMerge {
 public:
  // Inactive nodes are not found by name, so a part bone with such a name gets a new node.
  explicit SkeletonMerge(SceneObject& root) : root(root), bones(MeshSkinningUtility::NodesOf(root, Inactive::Skip)) {
    for (int index = 0; const Ref<SceneObject>& bone : bones) {
      // The index advances even when the name is taken, so it stays in step with `bones`. For
      // nodes A, B, B, C, the name C gets 3, and B keeps 1, its first node, and becomes ambiguous.
      const auto [entry, isNew] = nodes.try_emplace(bone->name, Node{bone.Get(), index++});
      entry->second.isAmbiguous = !isNew;
    }
  }

  // Effects attached to the skeleton may have duplicate names. That is only an error if a part uses such a name.
  void Check(std::span<const BoneData> wanted) const {
    // Changes nothing, so it can run for all parts before the first node is created.
    if (wanted.empty()) throw std::invalid_argument("a part has no bones, or no node Character1_Reference");
    for (const BoneData& bone : wanted) {
      const auto found = nodes.find(bone.name);
      if (found != nodes.end() && found->second.isAmbiguous) {
        throw std::invalid_argument(fmt::format("two nodes of {} are named {}", root.Path(), bone.name));
      }
    }
  }

  // Returns its index in the bone list.
  int AddSkinned(const BoneData& bone) {
    // A negative index means that the node is not in the bone list yet. If the list has 50
    // entries, a new bone gets 50, and a later part that names the same bone gets 50 too, so both
    // parts follow one node.
    Node& node = Add(bone);
    if (node.index < 0) {
      node.index = static_cast<int>(bones.size());
      bones.emplace_back(node.object);
    }
    return node.index;
  }

  // The node exists in the skeleton afterwards, but takes no place in the bone list.
  void AddNonSkinned(const BoneData& bone) { Add(bone); }

  // A new node whose parent is unknown stays below the root, so that it is destroyed with the actor.
  void Reparent(const BoneData& bone) {
    const auto found = nodes.find(bone.parentName);
    if (found == nodes.end()) return;
    // The bone must have been added before, or at() throws. It may also be a node that the
    // skeleton had from the start, which then moves to the parent that the part names.
    SceneObject& child = *nodes.at(bone.name).object;
    SceneObject& parent = *found->second.object;
    if (child.Parent().Get() == &parent) return;
    // Setting this parent would close a loop in the hierarchy, so the node stays where it is.
    if (parent.IsBelow(child))
      return Log::Warning("{} can't be a child of {}, which is below it", child.name, parent.name);
    // The captured pose is relative to the parent in the part, so the local values must survive
    // the move, not the world pose.
    child.SetParent(&parent, Keep::LocalPose);
  }

  // Leaves the list empty, so this has to be the last call.
  std::vector<Ref<SceneObject>> TakeBones() { return std::move(bones); }

 private:
  struct Node {
    SceneObject* object = nullptr;
    // -1 while the node is not in `bones`.
    int index = -1;
    bool isAmbiguous = false;
  };

  Node& Add(const BoneData& bone) {
    Node& node = nodes[bone.name];
    // A node that is there keeps its own pose; the part's pose counts only for a new one. New
    // nodes start directly below the root, because their parent may not exist yet.
    if (!node.object) node.object = bone.CreateBelow(root).Get();
    return node;
  }

  SceneObject& root;
  std::vector<Ref<SceneObject>> bones;
  // The keys are views of the names in the scene nodes and in the descriptors, so both must
  // outlive the merge and keep their names during it.
  std::unordered_map<std::string_view, Node> nodes;
};

}  // namespace

BoneData BoneData::Of(const SceneObject& node) {
  return {node.name, node.Parent() ? node.Parent()->name : "", node.LocalPosition(), node.LocalRotation(),
          node.LocalScale()};
}

void BoneData::Fields(FieldVisitor& f) {
  f("name", name);
  f("parentName", parentName);
  f("localPosition", localPosition);
  f("localRotation", localRotation);
  f("localScale", localScale);
}

Ref<SceneObject> BoneData::CreateBelow(SceneObject& parent) const {
  const Ref<SceneObject> node = SceneObject::Create(name, &parent);
  node->SetLayer(parent.Layer());
  node->SetLocalPose(localPosition, localRotation);
  node->SetLocalScale(localScale);
  return node;
}

void BoneCombineMask::Fields(FieldVisitor& f) { f("exceptBoneNames", exceptBoneNames); }

std::vector<Ref<SceneObject>> MeshSkinningUtility::NodesOf(SceneObject& root, Inactive inactive) {
  std::vector<Ref<SceneObject>> nodes;
  CollectNodes(root, inactive, nodes);
  return nodes;
}

SkinningDescriptor MeshSkinningUtility::CreateSkinningDescriptor(std::span<const Ref<SceneObject>> skinnedBones,
                                                                 std::span<const Ref<SceneObject>> nonSkinnedBones) {
  return {Capture(skinnedBones), Capture(nonSkinnedBones)};
}

CombinedBones MeshSkinningUtility::CombineBones(std::span<const SkinningDescriptor> descriptors,
                                                SceneObject& targetRootBone) {
  SkeletonMerge merge(targetRootBone);
  // All descriptors are checked before the first node is added, so that a bad part leaves the
  // skeleton untouched.
  for (const SkinningDescriptor& descriptor : descriptors) {
    merge.Check(descriptor.skinnedBones);
    merge.Check(descriptor.nonSkinnedBones);
  }

  CombinedBones combined;
  for (const SkinningDescriptor& descriptor : descriptors) {
    std::vector<int>& mapping = combined.boneIndexMappings.emplace_back();
    // Entry k of the mapping belongs to the k-th skinned bone. Bones 0, 1, 2 of a part may become
    // 7, 50, 12.
    for (const BoneData& bone : descriptor.skinnedBones) mapping.push_back(merge.AddSkinned(bone));
  }
  for (const SkinningDescriptor& descriptor : descriptors) {
    for (const BoneData& bone : descriptor.nonSkinnedBones) merge.AddNonSkinned(bone);
  }
  // Where parts disagree about a parent, the last usable one wins: later descriptors override
  // earlier ones, and the non-skinned lists override the skinned ones.
  for (const auto list : {&SkinningDescriptor::skinnedBones, &SkinningDescriptor::nonSkinnedBones}) {
    for (const SkinningDescriptor& descriptor : descriptors) {
      for (const BoneData& bone : descriptor.*list) merge.Reparent(bone);
    }
  }
  combined.bones = merge.TakeBones();
  return combined;
}

}  // namespace Qel
