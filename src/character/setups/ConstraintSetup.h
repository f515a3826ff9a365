#pragma once

#include "character/setups/NamedRecords.h"
#include "engine/rig/RotationConstraint.h"

namespace Qel {

// The rotation constraints of part models, by the names of their nodes.
struct ConstraintsSerializationData {
  struct RotationConstraintSourceData {
    void Fields(FieldVisitor& f);

    std::string sourceTransformName;  // empty for a source without a node
    float weight = 1;
  };
  struct RotationConstraintData {
    void Fields(FieldVisitor& f);

    std::string name;
    RotationConstraintSettings settings;
    std::vector<RotationConstraintSourceData> sources;
  };

  // If two nodes share a name, the later one is kept.
  static ConstraintsSerializationData CreateFrom(const SceneObject& model);
  void MergeFrom(const ConstraintsSerializationData& source) {
    rotationConstraints.MergeFrom(source.rotationConstraints);
  }
  // Replaces the constraints on the skeleton's active nodes by these. Throws std::out_of_range if a node is missing.
  void RemoveNotExistingAndAddOrReplaceAllTo(const NodesByName& nodes) const;
  void Fields(FieldVisitor& f);

  NamedRecords<RotationConstraintData> rotationConstraints;
};

}  // namespace Qel
