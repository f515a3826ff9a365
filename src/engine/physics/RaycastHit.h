#pragma once

#include "engine/base/Math.h"
#include "engine/object/Ref.h"

namespace Qel {

class Collider;

// Where a ray or a moved shape met a collider. It reads as false if it met none.
struct RaycastHit {
  explicit operator bool() const { return static_cast<bool>(collider); }

  Ref<Collider> collider;
  Vec3 point;
  Vec3 normal;
  float distance = 0;
};

}  // namespace Qel
