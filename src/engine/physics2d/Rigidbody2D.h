#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Qel {

class Collider2D;

// What a body touched in the last fixed step.
struct Contact2D {
  Ref<Collider2D> other;
  Vec2 normal;  // from the other collider towards the body; zero if one of the two is a trigger
};

// Lets gravity and solid colliders move its object, which has a Collider2D too. Speeds are in world units, so the
// object's world scale counts. It is meant for canvases that a camera draws, not for overlays, whose world units are
// pixels.
class Rigidbody2D final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Vec2 velocity;
  float gravityScale = 1;  // 1 is 9.81 units a second, each second
  bool isHeldInX = false;  // it moves up and down only
  bool canTurn = false;    // it tips and rolls
  std::vector<Contact2D> contacts;
};

}  // namespace Qel
