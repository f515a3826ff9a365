#pragma once

#include "engine/physics/Collider.h"

// The kinds of collider. Sizes are local: the object's scale applies.
namespace Qel {

class BoxCollider : public Collider {
 public:
  void Fields(FieldVisitor& f) override;

  const Vec3& Size() const { return size; }
  void SetSize(const Vec3& value) { Change(size, value); }

 private:
  ColliderShape ScaledShape(const Vec3& scale) const override;

  Vec3 size{1, 1, 1};
};

// It stays round: the largest of the object's scales counts.
class SphereCollider : public Collider {
 public:
  void Fields(FieldVisitor& f) override;

  float Radius() const { return radius; }
  void SetRadius(float value) { Change(radius, value); }

 private:
  ColliderShape ScaledShape(const Vec3& scale) const override;

  float radius = 0.5f;
};

// A collider that is round about one of its object's axes, and centred on its height.
class AxialCollider : public Collider {
 public:
  enum class Along { X, Y, Z };

  void Fields(FieldVisitor& f) override;

  float Radius() const { return radius; }
  void SetRadius(float value) { Change(radius, value); }
  // From end to end.
  float Height() const { return height; }
  void SetHeight(float value) { Change(height, value); }
  Along Direction() const { return direction; }
  void SetDirection(Along value) { Change(direction, value); }

 protected:
  // 0 is its own axis, 1 and 2 are those across it.
  Vec3 LocalAxis(int which) const;

 private:
  float radius = 0.5f;
  float height = 2;
  Along direction = Along::Y;
};

// No shorter than it is wide.
class CapsuleCollider : public AxialCollider {
  ColliderShape ScaledShape(const Vec3& scale) const override;
};

// It opens along its axis: the tip lies half its height behind the centre.
class ConeCollider : public AxialCollider {
  ColliderShape ScaledShape(const Vec3& scale) const override;
};

// Without indices it is the convex body around its points. With them it is their triangles, which can be hit from
// both sides, have no inside, and can't be part of a Rigidbody's solid shape.
class MeshCollider : public Collider {
 public:
  void Fields(FieldVisitor& f) override;

  bool IsConvex() const { return indices.empty(); }
  void SetMesh(const std::vector<Vec3>& newPoints, const std::vector<int>& newIndices = {});

 private:
  ColliderShape ScaledShape(const Vec3& scale) const override;

  std::vector<Vec3> points;
  std::vector<int> indices;
};

}  // namespace Qel
