#pragma once

#include "character/combine/MeshSkinningUtility.h"
#include "character/setups/NamedRecords.h"
#include "engine/rig/SpringBone.h"

namespace Qel {

// The spring bones of part models with their managers, pivots and colliders, by the names of their nodes.
struct SpringBoneSerializationData {
  struct SpringManagerData {
    void Fields(FieldVisitor& f);

    std::string name;
    SpringManagerSettings settings;
    std::string rootTransform;
    std::vector<std::string> bones;
  };
  struct SpringBoneData {
    void Fields(FieldVisitor& f);

    std::string name;
    SpringBoneSettings settings;
    std::string pivotNode;
    std::vector<std::string> lengthLimitTargets;
    std::vector<std::string> colliders;
  };
  // A collider, whose node is created if the skeleton lacks it. Each shape uses the sizes that it has.
  struct SpringColliderData : BoneData {
    void Fields(FieldVisitor& f);

    float radius = 0;
    float width = 0;
    float height = 0;
  };

  static SpringBoneSerializationData CreateFrom(const SceneObject& model);
  // Two managers of one name become one, with the bones of both.
  void MergeFrom(const SpringBoneSerializationData& source);
  // Replaces the skeleton's set-up by this one. Throws if the skeleton lacks the node of a bone or a manager, or the
  // parent of a collider or a pivot.
  void RemoveNotExistingAndAddOrReplaceAllTo(NodesByName& nodes) const;
  void Fields(FieldVisitor& f);

  NamedRecords<SpringManagerData> managers;
  NamedRecords<SpringBoneData> bones;
  NamedRecords<BoneData> pivots;
  NamedRecords<SpringColliderData> capsuleColliders;
  NamedRecords<SpringColliderData> sphereColliders;
  NamedRecords<SpringColliderData> panelColliders;
};

}  // namespace Qel
