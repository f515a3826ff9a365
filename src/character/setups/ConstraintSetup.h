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

  // Of two nodes with one name, the later one counts.
  static ConstraintsSerializationData CreateFrom(const SceneObject& model);
  void MergeFrom(const ConstraintsSerializationData& source) {
    rotationConstraints.MergeFrom(source.rotationConstraints);
  }
  // The skeleton's active nodes then carry exactly these constraints. Throws std::out_of_range if it lacks a node.
  void ApplyTo(const NodesByName& nodes) const;
  void Fields(FieldVisitor& f);

  NamedRecords<RotationConstraintData> rotationConstraints;
};

}  // namespace Qel
