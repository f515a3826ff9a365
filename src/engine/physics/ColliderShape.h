#pragma once

#include <variant>

#include "engine/base/Math.h"
#include "engine/base/Recycled.h"

// The forms that a collider can take, in metres and around its centre.
namespace Qel {

struct BoxShape {
  Vec3 halfSize;
};

// All within `radius` of the line from -halfLine to halfLine: a sphere too.
struct CapsuleShape {
  float radius = 0;
  Vec3 halfLine;
};

// The smallest convex body around the points.
struct HullShape {
  RecycledVector<Vec3> points;
};

// A surface without an inside.
struct TriangleShape {
  RecycledVector<Vec3> points;
  RecycledVector<int> indices;  // three to a triangle
};

using ColliderShape = std::variant<BoxShape, CapsuleShape, HullShape, TriangleShape>;

// A place and a direction, without a scale.
struct RigidPose {
  Vec3 ToWorld(const Vec3& point) const { return position + rotation * point; }
  Vec3 ToLocal(const Vec3& point) const { return glm::conjugate(rotation) * (point - position); }
  // Converts `other` to this pose's local space.
  RigidPose ToLocal(const RigidPose& other) const {
    return {ToLocal(other.position), glm::conjugate(rotation) * other.rotation};
  }
  bool operator==(const RigidPose&) const = default;

  Vec3 position;
  Quat rotation;
};

}  // namespace Qel
