/*
 * Reads rotation constraints into records that name their nodes and sources, and writes such
 * records back to a skeleton. Existing constraints are reused, and sources are looked up again by
 * name.
 */
#include "character/setups/ConstraintSetup.h"

namespace Qel {

void ConstraintsSerializationData::RotationConstraintSourceData::Fields(FieldVisitor& f) {
  f("sourceTransformName", sourceTransformName);
  f("weight", weight);
}

void ConstraintsSerializationData::RotationConstraintData::Fields(FieldVisitor& f) {
  f("name", name);
  f("settings", settings);
  f("sources", sources);
}

void ConstraintsSerializationData::Fields(FieldVisitor& f) { f("rotationConstraints", rotationConstraints); }

ConstraintsSerializationData ConstraintsSerializationData::CreateFrom(const SceneObject& model) {
  ConstraintsSerializationData setup;
  for (const Ref<RotationConstraint>& constraint : model.GetAllInChildren<RotationConstraint>(Inactive::Include)) {
    RotationConstraintData record{NodeName(constraint), *constraint};
    for (const auto& [bone, weight] : constraint->sources) record.sources.push_back({NodeName(bone), weight});
    // Overwrites the earlier record in place, so the later values take the earlier position in the
    // list.
    if (RotationConstraintData* earlier = setup.rotationConstraints.AddUnlessPresent(record)) *earlier = record;
  }
  return setup;
}

void ConstraintsSerializationData::RemoveNotExistingAndAddOrReplaceAllTo(const NodesByName& nodes) const {
  // A constraint on an inactive node survives this, even without a record.
  nodes.RemoveNotExisting<RotationConstraint>(rotationConstraints, Inactive::Skip);
  for (const RotationConstraintData& record : rotationConstraints) {
    RotationConstraint& constraint = *nodes.At(record.name).GetOrAdd<RotationConstraint>();
    static_cast<RotationConstraintSettings&>(constraint) = record.settings;
    // A reused constraint still has its old sources, which would otherwise pile up.
    constraint.sources.clear();
    // A source whose node isn't found stays as a null entry with its weight.
    for (const auto& [name, weight] : record.sources) constraint.sources.push_back({nodes.Find(name), weight});
  }
}

}  // namespace Qel
