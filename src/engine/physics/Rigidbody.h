#pragma once

#include <memory>
#include <optional>

#include "engine/physics/ColliderShape.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

namespace Detail {
class Body;
}

enum class ForceMode {
  Force,         // newtons, for one fixed step
  Acceleration,  // the same, whatever the mass
  Impulse,
  VelocityChange,
};

// Lets physics move its object. The colliders on the object and its descendants form its shape. The public fields may
// be set at any time, and apply from the next fixed step. Moving the object directly teleports the body.
class Rigidbody : public Component {
 public:
  // Axes of the world.
  struct Frozen {
    static constexpr Frozen All() { return {true, true, true}; }
    void Fields(FieldVisitor& f);
    bool operator==(const Frozen&) const = default;

    bool x = false, y = false, z = false;
  };

  Rigidbody();
  ~Rigidbody() override;

  void Fields(FieldVisitor& f) override;

  // As of the last fixed step, or where a pending MovePosition or MoveRotation will put it, so the moves of several
  // frames add up. An object that is interpolated lags behind.
  Vec3 Position() const { return nextPosition.value_or(Pose().position); }
  Quat Rotation() const { return nextRotation.value_or(Pose().rotation); }
  // Teleports the body and its object.
  void SetPosition(const Vec3& position);
  void SetRotation(const Quat& rotation);
  // Also at once, but its object moves only by the difference, so the interpolation goes on. For small corrections
  // that come every frame.
  void CorrectPosition(const Vec3& position);
  void CorrectRotation(const Quat& rotation);
  // In the next fixed step. A kinematic body pushes what is in its way. A dynamic one is put there, and then goes on
  // by its velocity in that same step.
  void MovePosition(const Vec3& position) { nextPosition = position; }
  void MoveRotation(const Quat& rotation) { nextRotation = rotation; }

  // They add to the velocities in the next fixed step; a kinematic body ignores them.
  void AddForce(const Vec3& force, ForceMode mode = ForceMode::Force);
  void AddTorque(const Vec3& torque, ForceMode mode = ForceMode::Force);

  // Stops it until something touches or moves it. A body that has come to rest falls asleep by itself.
  void Sleep();
  bool IsSleeping() const;

  Vec3 velocity;
  Vec3 angularVelocity;  // radians a second
  float mass = 1;
  float drag = 0;  // the part of its velocity that it loses in a second
  float angularDrag = 0.05f;
  bool useGravity = true;
  bool isKinematic = false;   // only code moves it; its velocities are zero after each step
  bool isContinuous = false;  // however fast it is, it passes through nothing
  bool interpolate = false;   // its object moves smoothly between the fixed steps, one step behind
  Frozen frozenPosition;
  Frozen frozenRotation;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnHierarchyChanged() override;

 private:
  friend class Detail::Body;

  // What was asked for since the last step.
  struct Push {
    void Add(const Vec3& amount, ForceMode mode);

    Vec3 impulse;
    Vec3 velocityChange;
  };

  RigidPose Pose() const;

  std::optional<Vec3> nextPosition;
  std::optional<Quat> nextRotation;
  Push linearPush;
  Push angularPush;
  std::unique_ptr<Detail::Body> body;  // while it is enabled
};

}  // namespace Qel
