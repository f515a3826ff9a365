#pragma once

#include "engine/scene/SceneObject.h"

// Small components that move, turn or hold their own object every frame.
namespace Qel {

// Drifts at a constant velocity.
class UpdatePosition : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Vec3 velocity;
  bool isLocal = true;  // along its own axes
  bool isResetOnEnable = true;
  float timeScale = 1;

 private:
  void OnCreate() override { origin = object->LocalPosition(); }
  void OnEnable() override;

  Vec3 origin;
};

// Spins at a constant rate.
class UpdateRotation : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Vec3 torque;          // degrees per second
  bool isLocal = true;  // about its own axes
  bool isResetOnEnable = true;
  bool isFixedRotation = false;  // holds the world rotation that it was created with
  float timeScale = 1;

 private:
  void OnCreate() override;
  void OnEnable() override;

  Quat localOrigin;
  Quat worldOrigin;
};

// Holds a rotation in the world, whatever its parent does, from Setup until its object is switched off.
class FixWorldRotation : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override { object->SetRotation(fixRotation); }

  void Setup(const Vec3& euler) { Setup(FromEuler(euler)); }
  void Setup(const Quat& rotation);

  Quat fixRotation;

 private:
  void OnDisable() override { SetEnabled(false); }
};

// Turns its forward axis opposite to the main camera's.
class Billboard : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  bool isLookX = true;
  bool isLookY = true;
  bool isLookZ = true;
  // Nearer to the camera it shrinks, and so looks no larger. If above 0, this replaces the object's own scale.
  float fullSizeDistance = 0;
};

// Swings slowly along the world's x axis.
class SwingObject : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  float max = 15;
  float count = 0;  // the phase, in degrees
};

// Holds its object at a position after everything else has moved it.
class PositionOverrider : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override { object->SetPosition(targetPosition); }

  Vec3 targetPosition;
};

// Overrides parts of its object's pose after everything else has moved it.
class TransformOverrider : public Component {
 public:
  enum class ApplyType { None, Local, Global };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  bool active = false;
  bool applyLast = false;  // applies it one last time
  ApplyType applyPosition = ApplyType::None;
  Vec3 targetPosition;
  ApplyType applyRotation = ApplyType::None;
  Quat targetRotation;
  bool applyScale = false;
  Vec3 targetScale{1, 1, 1};
};

// Overrides its object's scale after everything else has set it.
class ScaleOverwriter : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  bool enable = false;
  bool applyLast = false;  // applies it one last time
  float targetScale = 1;
};

}  // namespace Qel
