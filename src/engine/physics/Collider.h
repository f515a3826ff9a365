#pragma once

#include <memory>

#include "engine/physics/ColliderShape.h"
#include "engine/physics/PhysicsMaterial.h"
#include "engine/physics/RaycastHit.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class Rigidbody;
namespace Detail {
struct Fixture;
}

// The collision shape of an object, on the object's layer and side; Colliders.h has the kinds. It belongs to the
// nearest Rigidbody on the object or an ancestor. Without one, it moves only when its object is moved.
class Collider : public Component {
 public:
  struct Surface {
    TriangleShape triangles;  // in the world
    bool isConvex = false;
  };

  Collider();
  ~Collider() override;

  void Fields(FieldVisitor& f) override;
  void OnMoved() override;

  const Vec3& Center() const { return center; }
  void SetCenter(const Vec3& value) { Change(center, value); }
  // A trigger doesn't block anything. It reports the colliders inside it (ContactListeners.h).
  bool IsTrigger() const { return isTrigger; }
  void SetTrigger(bool value) { Change(isTrigger, value); }
  Ref<Rigidbody> AttachedBody() const;

  // A collider that is switched off is a point at its object's position, which no ray hits.
  Bounds WorldBounds() const;
  // The point itself if it lies inside.
  Vec3 ClosestPoint(const Vec3& point) const;
  RaycastHit Raycast(const Ray& ray, float maxDistance) const;

  // For tools; it works in a template too. Round shapes come out coarse.
  Surface WorldSurface() const;

  AssetRef<PhysicsMaterial> material;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnHierarchyChanged() override { Invalidate(); }

  template <class T>
  void Change(T& field, const T& value) {
    if (std::exchange(field, value) != value) Invalidate();
  }

 private:
  friend class Rigidbody;
  friend struct Detail::Fixture;

  // Returns the shape for an object of this scale.
  virtual ColliderShape ScaledShape(const Vec3& scale) const = 0;
  void Invalidate();
  // Returns the up-to-date fixture, or null if the collider is not in the physics world.
  const Detail::Fixture* Present() const;

  Vec3 center;
  bool isTrigger = false;
  std::unique_ptr<Detail::Fixture> fixture;  // while it is enabled
};

}  // namespace Qel
