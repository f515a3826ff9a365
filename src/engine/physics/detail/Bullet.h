#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/physics/ColliderShape.h"

// Between the engine's numbers and Bullet's. Bullet's algebra has no handedness, so they pass unchanged.
namespace Qel::Detail {

// Beyond this many metres a float can't tell centimetres, and a thing counts as being at infinity.
inline constexpr float WorldLimit = 1e5f;

inline bool IsValid(const Vec3& v) { return glm::all(glm::lessThanEqual(glm::abs(v), Vec3(WorldLimit))); }
inline bool IsValid(const Quat& q) { return std::abs(glm::dot(q, q) - 1) < 0.5f; }
inline bool IsValid(const RigidPose& pose) { return IsValid(pose.position) && IsValid(pose.rotation); }

inline btVector3 ToBullet(const Vec3& v) { return {v.x, v.y, v.z}; }
inline btTransform ToBullet(const RigidPose& pose) {
  const Quat& q = pose.rotation;
  return btTransform(btQuaternion(q.x, q.y, q.z, q.w), ToBullet(pose.position));
}
inline Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quat FromBullet(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

}  // namespace Qel::Detail
