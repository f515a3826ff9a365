#pragma once

#include "engine/physics/Rigidbody.h"
#include "engine/physics/detail/Fixture.h"

namespace Qel::Detail {

// The physics world's record of an enabled Rigidbody, which owns it. Between steps, the Rigidbody's fields and the pose
// here are authoritative; they are copied to Bullet's body before each step and read back after it.
class Body : public RecycledObject {
 public:
  Body(Rigidbody& rigidbody, PhysicsWorld& world);
  ~Body();
  Body(const Body&) = delete;
  Body& operator=(const Body&) = delete;

  // Null for none, and for one that is switched off.
  static Body* Of(const Rigidbody* rigidbody) { return rigidbody ? rigidbody->body.get() : nullptr; }

  void Attach(Fixture& fixture);
  void Detach(Fixture& fixture);

  const RigidPose& Pose() const { return pose; }
  // The object has just been put there.
  void Place(const Vec3& position);
  void Turn(const Quat& rotation);
  // The object has just been moved by that much; the poses that it is interpolated between go along.
  void Shift(const Vec3& offset);
  void TurnBy(const Quat& turn);
  // Takes over what others have done to the object since physics last moved it.
  void AdoptObjectPose();
  void Sleep();
  bool IsSleeping() const { return !bullet.isActive(); }

  void BeforeStep(float seconds);
  void AfterStep();
  // Moves the object; `fraction` of the way through the last step if it is interpolated.
  void Show(float fraction);

  bool IsInWorld() const { return bullet.isInWorld(); }
  btRigidBody& ForBullet() { return bullet; }
  // From the object's space to that of Bullet's body, which lies around the centre of mass.
  btTransform ToMassSpace(const RigidPose& local) const;

  Rigidbody& rigidbody;

 private:
  // A solid fixture, and where it lies in the object's space.
  struct Part {
    const Fixture* fixture;
    RigidPose pose;
  };
  // The properties whose change requires Bullet's body to be recreated.
  struct Configuration {
    bool operator==(const Configuration&) const = default;

    float mass = 0;
    bool isKinematic = false;
    Rigidbody::Frozen frozenPosition, frozenRotation;
  };

  Configuration WantedConfiguration() const;
  void EnterWorld();
  void LeaveWorld();
  void GatherParts();
  void FollowParts();
  void SetInertia();
  void TakePendingMoves();
  void PassPose();
  void PassVelocities(float seconds);
  void StopAtFirstImpact();
  void Recover();
  btTransform MassPose() const { return ToBullet({pose.ToWorld(centerOfMass), pose.rotation}); }

  PhysicsWorld& world;
  RecycledVector<Fixture*> fixtures;
  RecycledVector<Part> parts;
  Configuration configuration;
  Vec3 centerOfMass;

  RigidPose pose;
  RigidPose previous;  // before the last step
  RigidPose shown;     // the object's, as physics last saw it
  RigidPose passed;    // the last one that Bullet had, and so a sound one
  bool wasPlaced = false;
  bool objectLags = false;  // behind a move that physics has made
  bool wantsSleep = false;
  bool hasWarned = false;

  btCompoundShape compound{false};
  btRigidBody bullet{0, nullptr, &compound};
};

}  // namespace Qel::Detail
