#pragma once

#include "engine/physics/RaycastHit.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class Animator;
class Gaze;
class Ragdoll;
class Rigidbody;

// Moves the body of its object as it is told, and keeps the figure below it in step. Its capsule ends at the knees,
// and a ray holds it above the ground, so kerbs and ramps need no care. The clips are told how fast the body really
// goes, which is why the feet don't slide.
class Walker : public Component {
 public:
  enum class State { Idle, Walk, Dash, Aim, Fall, Land, Limp, GetUp };
  static constexpr float WalkSpeed = 3;
  static constexpr float DashSpeed = 6;
  static constexpr float TopSpeed = 7;  // of the fastest clip

  void FixedStep() override;
  void FrameStep() override;

  State Doing() const { return state; }
  void PushOver(const Vec3& velocity);

  Vec3 wantedVelocity;  // level
  bool wantsToAim = false;

 private:
  void OnCreate() override;
  void Enter(State next);
  State StateOnFoot(const Vec3& way) const;
  void KeepFiring();

  RaycastHit FindGround() const;
  // The wanted velocity, but along a wall that it leads into; none where it leads straight into one, or into a corner.
  Vec3 OpenWay() const;
  Vec3 Run(const Vec3& way);
  Vec3 Strafe(const Vec3& way);
  void Drift();
  // Gives the way that it faces after this step.
  Quat TurnTowards(const Vec3& direction);

  void Lie();
  void BeginGettingUp();
  void GetUp();

  Ref<Rigidbody> body;
  Ref<Animator> animator;
  Ref<Ragdoll> ragdoll;
  Ref<Gaze> gaze;

  State state = State::Idle;
  float secondsInState = 0;
  float secondsToShot = 0;
  float turnSpeed = 0;  // degrees a second to the right
};

}  // namespace Qel
