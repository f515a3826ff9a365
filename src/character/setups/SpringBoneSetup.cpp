/*
 * Moves spring bones, with their managers, pivots and colliders, from part models to a combined
 * skeleton through records keyed by node name. Reading turns references into names, merging joins
 * the records of several models, and applying turns the names back into references. Colliders and
 * pivots may bring nodes that the skeleton lacks, so they are applied first and their new nodes
 * join the lookup. Bones then find them by name, and managers find the bones.
 */
#include "character/setups/SpringBoneSetup.h"

namespace Qel {
namespace {

using Setup = SpringBoneSerializationData;

// Between a collider and its record, in either direction.
void CopySizes(const auto& from, auto& to) {
  // Each size is copied only if both types have it, which is decided at compile time. A size that
  // a collider lacks keeps its 0 in the record.
  if constexpr (requires { to.radius = from.radius; }) to.radius = from.radius;
  if constexpr (requires { to.width = from.width; }) to.width = from.width;
  if constexpr (requires { to.height = from.height; }) to.height = from.height;
}

template <class T, class Record>
void ReadPlaced(const SceneObject& model, NamedRecords<Record>& records) {
  for (const Ref<T>& component : model.GetAllInChildren<T>(Inactive::Include)) {
    Record record{BoneData::Of(*component->object)};
    CopySizes(*component, record);
    records.AddUnlessPresent(record);
  }
}

// An existing node keeps its position.
template <class T, class Record>
void AddOrReplacePlacedTo(const NamedRecords<Record>& records, NodesByName& nodes) {
  nodes.RemoveNotExisting<T>(records);
  for (const Record& record : records) {
    if (!nodes.Find(record.name)) {
      // A parent that is itself new must have been created by an earlier record. If A and B are
      // both missing and B hangs below A, A has to come first.
      const Ref<SceneObject> parent = nodes.Find(record.parentName);
      if (!parent) throw std::runtime_error("Parent bone is not found : " + record.parentName);
      // Without adding the new node to the lookup, the At call below would throw.
      nodes.Add(*record.CreateBelow(*parent));
    }
    CopySizes(record, *nodes.At(record.name).template GetOrAdd<T>());
  }
}

void AddOrReplaceBoneTo(const Setup::SpringBoneData& record, const NodesByName& nodes) {
  SpringBone& bone = *nodes.At(record.name).GetOrAdd<SpringBone>();
  static_cast<SpringBoneSettings&>(bone) = record.settings;
  // If the pivot isn't found, the bone keeps the one it has.
  if (const Ref<SceneObject> pivot = nodes.Find(record.pivotNode)) bone.pivotNode = pivot;
  bone.colliders.clear();
  // One list of names serves all three shapes, and each call takes the nodes that have its shape.
  // The result is therefore grouped by shape: a sphere s followed by a capsule c in the record
  // becomes c, s.
  nodes.AppendComponents<SpringCapsuleCollider>(record.colliders, bone.colliders);
  nodes.AppendComponents<SpringPanelCollider>(record.colliders, bone.colliders);
  nodes.AppendComponents<SpringSphereCollider>(record.colliders, bone.colliders);
  bone.lengthLimitTargets.clear();
  for (const std::string& name : record.lengthLimitTargets) {
    if (const Ref<SceneObject> target = nodes.Find(name)) bone.lengthLimitTargets.push_back(target);
  }
}

void AddManagerTo(const Setup::SpringManagerData& record, const NodesByName& nodes) {
  SpringManager& manager = *nodes.At(record.name).Add<SpringManager>();
  static_cast<SpringManagerSettings&>(manager) = record.settings;
  // Becomes null if the record has no root or the skeleton lacks that node.
  manager.rootTransform = nodes.Find(record.rootTransform);
  nodes.AppendComponents<SpringBone>(record.bones, manager.bones);
  // Called once the root and the bones are set.
  manager.FindBones();
}

}  // namespace

void Setup::SpringManagerData::Fields(FieldVisitor& f) {
  f("name", name);
  f("settings", settings);
  f("rootTransform", rootTransform);
  f("bones", bones);
}

void Setup::SpringBoneData::Fields(FieldVisitor& f) {
  f("name", name);
  f("settings", settings);
  f("pivotNode", pivotNode);
  f("lengthLimitTargets", lengthLimitTargets);
  f("colliders", colliders);
}

void Setup::SpringColliderData::Fields(FieldVisitor& f) {
  BoneData::Fields(f);
  f("radius", radius);
  f("width", width);
  f("height", height);
}

void Setup::Fields(FieldVisitor& f) {
  f("managers", managers);
  f("bones", bones);
  f("pivots", pivots);
  f("capsuleColliders", capsuleColliders);
  f("sphereColliders", sphereColliders);
  f("panelColliders", panelColliders);
}

Setup Setup::CreateFrom(const SceneObject& model) {
  Setup setup;
  for (const Ref<SpringManager>& manager : model.GetAllInChildren<SpringManager>(Inactive::Include)) {
    setup.managers.AddUnlessPresent(
        {NodeName(manager), *manager, NodeName(manager->rootTransform), NodeNames(manager->OwnBones())});
  }
  for (const Ref<SpringBone>& bone : model.GetAllInChildren<SpringBone>(Inactive::Include)) {
    // NodeNames leaves out null targets and colliders, so these lists can be shorter than the
    // component's.
    setup.bones.AddUnlessPresent({NodeName(bone), *bone, NodeName(bone->pivotNode), NodeNames(bone->lengthLimitTargets),
                                  NodeNames(bone->colliders)});
  }
  ReadPlaced<SpringBonePivot>(model, setup.pivots);
  ReadPlaced<SpringCapsuleCollider>(model, setup.capsuleColliders);
  ReadPlaced<SpringSphereCollider>(model, setup.sphereColliders);
  ReadPlaced<SpringPanelCollider>(model, setup.panelColliders);
  return setup;
}

void Setup::MergeFrom(const Setup& source) {
  // Only the bones are united; the settings and the root of the first manager stay. For example,
  // {a, b} merged with {b, c} gives {a, b, c}.
  managers.MergeFrom(source.managers, [](SpringManagerData& kept, const SpringManagerData& other) {
    for (const std::string& bone : other.bones) {
      if (std::ranges::count(kept.bones, bone) == 0) kept.bones.push_back(bone);
    }
  });
  bones.MergeFrom(source.bones);
  pivots.MergeFrom(source.pivots);
  capsuleColliders.MergeFrom(source.capsuleColliders);
  sphereColliders.MergeFrom(source.sphereColliders);
  panelColliders.MergeFrom(source.panelColliders);
}

// `nodes` is not const because created nodes are added to it, which lets the later steps find
// them.
void Setup::RemoveNotExistingAndAddOrReplaceAllTo(NodesByName& nodes) const {
  nodes.RemoveAll<SpringManager>();
  nodes.RemoveNotExisting<SpringBone>(bones);
  AddOrReplacePlacedTo<SpringCapsuleCollider>(capsuleColliders, nodes);
  AddOrReplacePlacedTo<SpringSphereCollider>(sphereColliders, nodes);
  AddOrReplacePlacedTo<SpringPanelCollider>(panelColliders, nodes);
  AddOrReplacePlacedTo<SpringBonePivot>(pivots, nodes);
  for (const SpringBoneData& bone : bones) AddOrReplaceBoneTo(bone, nodes);
  for (const SpringManagerData& manager : managers) AddManagerTo(manager, nodes);
}

}  // namespace Qel
