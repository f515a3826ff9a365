/*
 * Carries cloth bones, their capsule colliders and their groups from part models to a combined
 * skeleton by way of records keyed by node name. Each model is read into records, the records of
 * several models are merged with the first of each name winning, and the result is written to the
 * skeleton's nodes. Groups refer to bones and colliders by name, so they are rebuilt last, when
 * those components exist. Clashes and names that can't be resolved are mostly logged, not thrown.
 */
#include "character/setups/ClothBoneSetup.h"

#include "engine/base/Log.h"

namespace Qel {
namespace {

using Setup = ClothBoneSerializationData;

template <class Record>
void AddOrWarn(NamedRecords<Record>& records, const Record& record, std::string_view kind) {
  // A non-null result is the record that already holds the name, so the new one was dropped. This
  // warns even if both are equal.
  if (records.AddUnlessPresent(record)) Log::Warning("{} {} is duplicated.", kind, record.name);
}

template <class T, class Settings>
void Read(const SceneObject& model, NamedRecords<NamedSettings<Settings>>& records, std::string_view kind) {
  for (const Ref<T>& component : model.GetAllInChildren<T>(Inactive::Include)) {
    AddOrWarn(records, {NodeName(component), *component}, kind);
  }
}

template <class T, class Settings>
void Apply(const NamedRecords<NamedSettings<Settings>>& records, const NodesByName& nodes) {
  nodes.RemoveNotExisting<T>(records);
  // Assigning through the settings base overwrites only that part, so a component that was already
  // there keeps its other state.
  for (const auto& [name, settings] : records)
    static_cast<Settings&>(*nodes.At(name).template GetOrAdd<T>()) = settings;
}

void WarnUnlessSame(bool isSame, std::string_view kind, std::string_view name) {
  if (!isSame) Log::Warning("{} has different parameters. ({})", kind, name);
}

// The result can be shorter than `names`. A name without a node is logged and skipped, while a
// node that merely lacks a T is skipped silently.
template <class T>
std::vector<Ref<T>> Members(std::span<const std::string> names, const NodesByName& nodes, std::string_view kind) {
  for (const std::string& name : names) {
    if (!nodes.Find(name)) Log::Warning("{} {} is not exists.", kind, name);
  }
  std::vector<Ref<T>> members;
  nodes.AppendComponents<T>(names, members);
  return members;
}

void AddGroupTo(const Setup::GroupData& record, const NodesByName& nodes) {
  // Add can be used instead of GetOrAdd because the caller has already destroyed every old group.
  ClothBoneGroupProxy& group = *nodes.At(record.name).Add<ClothBoneGroupProxy>();
  static_cast<ClothBoneGroupSettings&>(group) = record.settings;
  group.bones = Members<ClothBoneProxy>(record.bones, nodes, "Bone");
  group.capsuleColliders = Members<ClothBoneCapsuleColliderProxy>(record.capsuleColliders, nodes, "CapsuleCollider");
  for (const auto& [name0, name1, stiffness, phase] : record.stretchConstraints) {
    const auto bone0 = nodes.ComponentOf<ClothBoneProxy>(name0);
    const auto bone1 = nodes.ComponentOf<ClothBoneProxy>(name1);
    // A constraint needs both ends. If one is missing, only this constraint is dropped and the
    // group keeps the others.
    if (bone0 && bone1) {
      group.stretchConstraints.push_back({bone0, bone1, stiffness, phase});
    } else {
      Log::Warning("Bone {} or {} for stretch constraint {} is not exists.", name0, name1, record.name);
    }
  }
  // Must stay after the lists are filled, as it is the group's last step here.
  if (group.IsActiveAndEnabled()) group.ReInitialize();
}

}  // namespace

void Setup::StretchConstraintData::Fields(FieldVisitor& f) {
  f("bone0", bone0);
  f("bone1", bone1);
  f("stiffness", stiffness);
  f("phase", phase);
}

void Setup::GroupData::Fields(FieldVisitor& f) {
  f("name", name);
  f("settings", settings);
  f("bones", bones);
  f("capsuleColliders", capsuleColliders);
  f("stretchConstraints", stretchConstraints);
}

void Setup::Fields(FieldVisitor& f) {
  f("groups", groups);
  f("bones", bones);
  f("capsuleColliders", capsuleColliders);
}

Setup Setup::CreateFrom(const SceneObject& model) {
  Setup setup;
  Read<ClothBoneProxy>(model, setup.bones, "Bone");
  Read<ClothBoneCapsuleColliderProxy>(model, setup.capsuleColliders, "Capsule collider");
  for (const Ref<ClothBoneGroupProxy>& group : model.GetAllInChildren<ClothBoneGroupProxy>(Inactive::Include)) {
    GroupData record{NodeName(group), *group, NodeNames(group->bones), NodeNames(group->capsuleColliders)};
    for (const ClothBoneStretchConstraintProxy& each : group->stretchConstraints) {
      // Unlike the lists above, a null end is kept as an empty name. Find returns null for that,
      // so the constraint is dropped with a warning when it is applied.
      record.stretchConstraints.push_back({NodeName(each.bone0), NodeName(each.bone1), each.stiffness, each.phase});
    }
    AddOrWarn(setup.groups, record, "Group");
  }
  return setup;
}

// A group's constraints and a bone's acceleration weight are not compared.
void Setup::MergeFrom(const Setup& source) {
  // Clashing groups are compared but not united. The lists are compared in order, so {a, b}
  // against {b, a} also warns.
  groups.MergeFrom(source.groups, [](const GroupData& kept, const GroupData& other) {
    WarnUnlessSame(
        kept.settings == other.settings && kept.bones == other.bones && kept.capsuleColliders == other.capsuleColliders,
        "Groups", kept.name);
  });
  // `other` is taken by value so that its weight can be overwritten before comparing. With weights
  // 0.5 and 0.8 and all else equal, nothing is logged and 0.5 stays.
  bones.MergeFrom(source.bones, [](const auto& kept, auto other) {
    other.settings.additionalAccelerationWeight = kept.settings.additionalAccelerationWeight;
    WarnUnlessSame(kept.settings == other.settings, "Bones", kept.name);
  });
  capsuleColliders.MergeFrom(source.capsuleColliders, [](const auto& kept, const auto& other) {
    WarnUnlessSame(kept.settings == other.settings, "Capsule colliders", kept.name);
  });
}

void Setup::RemoveNotExistingAndAddOrReplaceAllTo(const NodesByName& nodes) const {
  nodes.RemoveAll<ClothBoneGroupProxy>();
  Apply<ClothBoneProxy>(bones, nodes);
  Apply<ClothBoneCapsuleColliderProxy>(capsuleColliders, nodes);
  for (const GroupData& group : groups) AddGroupTo(group, nodes);
}

}  // namespace Qel
