#pragma once

#include <array>
#include <vector>

#include "engine/scene/SceneObject.h"

class b2Body;

namespace Qel {

class Rigidbody2D;

// The base of the shapes of 2D physics, in the plane of x and y. The shape follows its object as that is moved, turned,
// scaled, shown and hidden, and an object has one at most. Only objects with a Rigidbody2D are moved by physics. The
// layers of two objects decide whether they meet (LayerMatrix).
class Collider2D : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  bool isTrigger = false;  // it is touched, and stops nothing

 protected:
  // In its object's space: the two ends of a line, or the corners of a convex area.
  virtual std::vector<Vec2> Corners() const = 0;
  // Call it whenever Corners() would return something else.
  void MarkReshaped() { isReshaped = true; }

 private:
  friend class Physics2D;
  void OnEnable() override;
  void OnDisable() override;
  void OnHierarchyChanged() override;
  void BeforeStep();
  void AfterStep();
  void MakeShape();

  Ref<Rigidbody2D> rigidbody;
  b2Body* body = nullptr;  // while it is enabled
  bool isReshaped = false;
  Vec2 scale;  // for which the body's shape was made
  Vec3 place;  // where the object stood after the last step: x, y, and its turn in degrees
};

class BoxCollider2D final : public Collider2D {
 public:
  void Fields(FieldVisitor& f) override;
  void SetBox(Vec2 newOffset, Vec2 newSize);

 private:
  std::vector<Vec2> Corners() const override;

  Vec2 offset;
  Vec2 size{1, 1};
};

// An octagon, so that coins roll, and come to rest.
class CircleCollider2D final : public Collider2D {
 public:
  void Fields(FieldVisitor& f) override;

 private:
  std::vector<Vec2> Corners() const override;

  float radius = 0.5f;
};

// A line, solid from both sides.
class EdgeCollider2D final : public Collider2D {
 public:
  void Fields(FieldVisitor& f) override;
  void SetPoints(Vec2 first, Vec2 second);

 private:
  std::vector<Vec2> Corners() const override { return {points.begin(), points.end()}; }

  std::array<Vec2, 2> points{Vec2(0, 0), Vec2(1, 0)};
};

}  // namespace Qel
