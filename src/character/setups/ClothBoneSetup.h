#pragma once

#include "character/cloth_bone/ClothBoneProxies.h"
#include "character/setups/NamedRecords.h"

namespace Qel {

// The cloth bones of part models with their groups and colliders, by the names of their nodes. A name that occurs
// twice with different values logs a warning, and the first one is kept.
struct ClothBoneSerializationData {
  struct StretchConstraintData {
    void Fields(FieldVisitor& f);

    std::string bone0;
    std::string bone1;
    float stiffness = 1;
    int phase = 0;
  };
  struct GroupData {
    void Fields(FieldVisitor& f);

    std::string name;
    ClothBoneGroupSettings settings;
    std::vector<std::string> bones;
    std::vector<std::string> capsuleColliders;
    std::vector<StretchConstraintData> stretchConstraints;
  };

  static ClothBoneSerializationData CreateFrom(const SceneObject& model);
  void MergeFrom(const ClothBoneSerializationData& source);
  // Replaces the skeleton's set-up by this one, with the current pose as the rest pose. Throws std::out_of_range if
  // it lacks the node of a record.
  void RemoveNotExistingAndAddOrReplaceAllTo(const NodesByName& nodes) const;
  void Fields(FieldVisitor& f);

  NamedRecords<GroupData> groups;
  NamedRecords<NamedSettings<ClothBoneSettings>> bones;
  NamedRecords<NamedSettings<ClothBoneCapsule>> capsuleColliders;
};

}  // namespace Qel
