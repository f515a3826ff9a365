#pragma once

#include <array>
#include <vector>

#include "engine/scene/SceneObject.h"

class b2Body;

namespace Qel {

class Rigidbody2D;

// The base of the shapes of 2D physics: in the plane of x and y, never turned. The shape follows its object as that is
// moved, scaled, shown and hidden, and an object has one at most. Only objects with a Rigidbody2D are moved by physics.
class Collider2D : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  bool isTrigger = false;  // it is touched, and stops nothing

 protected:
  // In its object's space: the two ends of a line, or the corners of a convex area.
  virtual std::vector<Vec2> Corners() const = 0;

 private:
  friend class Physics2D;
  void OnEnable() override;
  void OnDisable() override;
  void BeforeStep();
  void AfterStep();
  void SetShape(std::vector<Vec2> corners);

  Ref<Rigidbody2D> rigidbody;
  b2Body* body = nullptr;  // while it is enabled
  std::vector<Vec2> shape;
};

class BoxCollider2D final : public Collider2D {
 public:
  void Fields(FieldVisitor& f) override;

  Vec2 offset;
  Vec2 size{1, 1};

 private:
  std::vector<Vec2> Corners() const override;
};

// A line, solid from both sides.
class EdgeCollider2D final : public Collider2D {
 public:
  void Fields(FieldVisitor& f) override;

  std::array<Vec2, 2> points{Vec2(0, 0), Vec2(1, 0)};

 private:
  std::vector<Vec2> Corners() const override { return {points.begin(), points.end()}; }
};

}  // namespace Qel
