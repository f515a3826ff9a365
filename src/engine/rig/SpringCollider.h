#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// A shape that the tips of spring bones stay out of. Physics knows nothing of it.
class SpringCollider : public Component {
 public:
  // The nearest place outside for a ball.
  virtual Vec3 PushOut(const Vec3& centre, float ballRadius) const = 0;
};

class SpringSphereCollider : public SpringCollider {
 public:
  void Fields(FieldVisitor& f) override;
  Vec3 PushOut(const Vec3& centre, float ballRadius) const override;

  float radius = 0.1f;
};

// From its object, `height` up along its y axis.
class SpringCapsuleCollider : public SpringCollider {
 public:
  void Fields(FieldVisitor& f) override;
  Vec3 PushOut(const Vec3& centre, float ballRadius) const override;

  float radius = 0.1f;
  float height = 0.3f;
};

// A rectangle about its object, which keeps tips on the side of its forward axis.
class SpringPanelCollider : public SpringCollider {
 public:
  void Fields(FieldVisitor& f) override;
  Vec3 PushOut(const Vec3& centre, float ballRadius) const override;

  float width = 0.25f;
  float height = 0.25f;
};

}  // namespace Qel
