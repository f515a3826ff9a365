/*
 * Applies changes to bones and records each with the local value before and after it, so that Undo
 * can restore the animated pose.
 */
#include "engine/rig/PoseEdits.h"

#include "engine/frame/Frame.h"

namespace Qel {
namespace {

constexpr int BeforeAnimators = -1;

const FramePass pass(FrameStage::Animation, "Undo pose edits", PassOf(&PoseEdits::Undo), BeforeAnimators);

}  // namespace

void PoseEdits::SetRotation(SceneObject& bone, const Quat& rotation) {
  if (!std::isfinite(rotation.w)) return;
  const Quat before = bone.LocalRotation();
  bone.SetRotation(rotation);
  // The value is read back from the bone because Undo compares for exact equality.
  rotations.push_back({&bone, before, bone.LocalRotation()});
}

void PoseEdits::Move(SceneObject& bone, const Vec3& way) {
  if (!IsFinite(way)) return;
  const Vec3 before = bone.LocalPosition();
  bone.SetPosition(bone.Position() + way);
  positions.push_back({&bone, before, bone.LocalPosition()});
}

void PoseEdits::Undo() {
  // Newest first: after edits from A to B and B to C, each step finds the value it expects and
  // ends at A. Oldest first would stop at B.
  for (; !rotations.empty(); rotations.pop_back()) {
    const auto& [bone, before, after] = rotations.back();
    if (bone && bone->LocalRotation() == after) bone->SetLocalRotation(before);
  }
  for (; !positions.empty(); positions.pop_back()) {
    const auto& [bone, before, after] = positions.back();
    if (bone && bone->LocalPosition() == after) bone->SetLocalPosition(before);
  }
}

}  // namespace Qel
