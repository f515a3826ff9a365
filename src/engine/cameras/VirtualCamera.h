#pragma once

#include <optional>
#include <string>

#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class Camera;

// The projection settings of a camera.
struct Lens {
  static Lens Between(const Lens& from, const Lens& to, float weight);

  void Fields(FieldVisitor& f);
  void ApplyTo(Camera& camera) const;

  float fieldOfView = 60;  // from bottom to top
  float nearClip = 0.2f;
  float farClip = 1000;
};

// The pose and lens of a camera.
struct CameraState {
  Vec3 position;
  Quat rotation;
  Lens lens;
};

// Keeps the camera at an offset from `follow`.
struct CameraTransposer {
  void Fields(FieldVisitor& f);

  Vec3 followOffset{0, 0, -4};  // in the target's axes
  Vec3 damping;                 // seconds to catch up along each of those axes. Turning is never damped
};

// Turns the camera to `lookAt`. If that is also `follow`, the aim lags with the body, so moving never turns the view.
struct CameraComposer {
  void Fields(FieldVisitor& f);

  Vec3 trackedObjectOffset;  // in the target's axes
  float lookaheadTime = 0;   // aims where the target will be in so many seconds
};

// The sway of a camera that is held by hand.
struct CameraNoise {
  void Fields(FieldVisitor& f);

  bool enabled = true;
  Vec3 amplitude{0.3f, 0.3f, 0};  // degrees of pitch, yaw and roll
  float frequency = 0.5f;
};

// Keeps the camera out of walls. If there is room, it stays at its height and to its side of `follow`, and only comes
// closer: so the middle of the picture shows the same as before.
struct CameraWallAvoidance {
  void Fields(FieldVisitor& f);

  LayerMask layers = LayerMask::Of(0);
  float radius = 0.22f;
  float minObstacleWidth = 0.7f;  // poles and trunks pass in front of the camera
  float approachSeconds = 0.14f;  // to come in before a wall
  float returnSeconds = 0.35f;    // to go back out
  float maxTilt = 0;              // degrees that it may turn down to keep `follow` in the picture
  // To `follow`, in metres and as a share of the usual distance. From there on it enters walls, but neither floors nor
  // ceilings.
  float minDistance = 0;
  float minShare = 0;
  // Before it enters a large wall it steps aside, by up to so much for each metre back, and comes as near as this.
  float maxStepAside = 0;
  float minDistanceAside = 0;
};

// A place from which a CameraBrain may look. It draws nothing itself. Without any of its optional stages it is simply
// its object's pose, which a timeline may animate. It is evaluated only while a brain shows it or blends from it.
class VirtualCamera final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // The brain shows the highest, and among equals the one that was raised or enabled last. One below 1 is never shown.
  int Priority() const { return priority; }
  void SetPriority(int value);
  bool Outranks(const VirtualCamera& other) const;

  // Its state in this frame. Damping starts afresh if it was not evaluated in the frame before.
  const CameraState& Evaluate();
  // The next evaluation jumps to the targets.
  void ResetDamping() { evaluatedInFrame.reset(); }

  std::string channel;  // only a brain of the same channel sees it
  Ref<SceneObject> follow;
  Ref<SceneObject> lookAt;
  Lens lens;
  std::optional<CameraTransposer> transposer;
  std::optional<CameraComposer> composer;
  std::optional<CameraNoise> noise;
  std::optional<CameraWallAvoidance> wallAvoidance;
  Vec3 offset;  // in its own axes; moves the camera after it has aimed
  bool listensToImpulses = false;
  Ref<SceneObject> isolated;  // while the brain shows this camera, the picture has only this object (Camera::isolated)

 private:
  // The share of a way that the camera goes. It follows the free share at once while that changes steadily, as before a
  // wall that the target backs up to, and eases its jumps.
  struct EasedShare {
    // Returns the part of the way to go in this frame.
    Vec3 Follow(float nowFree, const Vec3& way, const CameraWallAvoidance& avoidance, bool isContinuous);

    float free = 1;
    float gap = 0;
    float gapSpeed = 0;
  };

  void OnEnable() override;
  void Follow(bool isContinuous);
  void Aim(bool isContinuous);
  void AvoidWalls(bool isContinuous);
  // Both change its offset from `follow`, whose height it has at `from`.
  void StepAside(const Vec3& from, Vec3& offset, bool isContinuous);
  // Returns false if a wall is so close behind `follow` that there is no place.
  bool FindPlaceOutside(const Vec3& from, Vec3& offset) const;
  // The shares of a way that are free, and that would be without walls.
  struct FreeWay {
    float share = 1;
    float withoutWalls = 1;
  };
  FreeWay FindFreeWay(const Vec3& from, const Vec3& way) const;
  float TiltTo(const Vec3& point) const;

  int priority = 10;
  uint64_t raisedAt = 0;
  std::optional<int64_t> evaluatedInFrame;
  CameraState state;
  Vec3 dampedTarget;
  Vec3 lastLookAtPosition;
  Vec3 lookAtVelocity;
  Vec3 stepAside;
  Vec3 stepAsideSpeed;
  bool isOutsideWalls = false;
  // The camera's way from the target.
  EasedShare up;
  EasedShare aside;
  EasedShare back;
};

}  // namespace Qel
