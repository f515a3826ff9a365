/*
 * Stores the local pose and derives the world pose from it on demand. A setter that changes
 * something marks the object and all below it as stale, and the next read recomputes what it
 * needs, ancestors first. World setters convert into the parent's space and then use the local
 * setters.
 */
#include <glm/gtc/matrix_inverse.hpp>

#include "engine/scene/SceneObject.h"

namespace Qel {

void SceneObject::SetLocalPosition(const Vec3& position) {
  if (std::exchange(localPosition, position) != position) MarkMoved();
}

void SceneObject::SetLocalRotation(const Quat& rotation) {
  if (std::exchange(localRotation, rotation) != rotation) MarkMoved();
}

void SceneObject::SetLocalScale(const Vec3& scale) {
  if (std::exchange(localScale, scale) != scale) MarkMoved();
}

void SceneObject::SetLocalPose(const Vec3& position, const Quat& rotation) {
  SetLocalPosition(position);
  SetLocalRotation(rotation);
}

Mat4 SceneObject::WorldToLocal() const {
  // An object with zero scale has no inverse: map everything to its origin instead of NaN.
  const bool isFlat = glm::determinant(Mat3(LocalToWorld())) == 0;
  // LocalToWorld() above has refreshed the matrix, so the field can be read directly.
  return isFlat ? Compose({}, {}, {}) : glm::affineInverse(localToWorld);
}

Vec3 SceneObject::WorldScale() const {
  if (!parent) return localScale;
  // Undoing the world rotation leaves the scale on the diagonal.
  const Mat3 unturned = glm::mat3_cast(glm::conjugate(Rotation())) * Mat3(LocalToWorld());
  return {unturned[0][0], unturned[1][1], unturned[2][2]};
}

void SceneObject::SetPosition(const Vec3& position) {
  SetLocalPosition(parent ? parent->PointToLocal(position) : position);
}

void SceneObject::SetRotation(const Quat& rotation) {
  // The conjugate is the inverse of a unit rotation: under a parent turned by 90 degrees, a world
  // turn of 120 about the same axis becomes 30. Normalizing stops rounding errors from adding up.
  SetLocalRotation(parent ? glm::normalize(glm::conjugate(parent->Rotation()) * rotation) : rotation);
}

void SceneObject::SetPose(const Vec3& position, const Quat& rotation) {
  SetPosition(position);
  SetRotation(rotation);
}

void SceneObject::LookAt(const Vec3& target, const Vec3& up) {
  if (!Approximately(target, Position())) SetRotation(LookRotation(target - Position(), up));
}

void SceneObject::SpreadMoved() {
  moved = true;
  // MarkMoved stops at a stale child, since all below it are stale too. So repeated moves call
  // OnMoved once until the pose is read.
  for (SceneObject* child : children) child->MarkMoved();
  if (watchesMoves) Tell(&Component::OnMoved);
}

void SceneObject::UpdateWorldPose() const {
  const Mat4 local = Compose(localPosition, localRotation, localScale);
  // This call also refreshes the parent's worldRotation, which the next line reads directly, so
  // the order matters.
  localToWorld = parent ? parent->LocalToWorld() * local : local;
  worldRotation = parent ? parent->worldRotation * localRotation : localRotation;
  moved = false;
}

}  // namespace Qel
