#pragma once

#include "engine/base/Math.h"
#include "engine/object/Ref.h"

namespace Qel {

class Collider;

// Where a ray or a swept shape hit a collider. It converts to false if nothing was hit.
struct RaycastHit {
  explicit operator bool() const { return static_cast<bool>(collider); }

  Ref<Collider> collider;
  Vec3 point;
  Vec3 normal;
  float distance = 0;
};

}  // namespace Qel
