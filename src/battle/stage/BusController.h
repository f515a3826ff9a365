#pragma once

#include <array>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Qel {

class Rigidbody;
class Spline;
class WheelEffects;

// Drives one bus of the opening along its route. It slows down for corners, and drifts and leans through them.
// Its position is never sent: server and clients each move their own bus, and can replay the drive up to a given time.
class BusController : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Measures the route, and starts at cruising speed.
  void Init();
  float CurDistance() const { return curDistance; }
  // Puts the bus there at once.
  void SetCurDistance(float distance);
  // From 0 to 1.
  float Progress() const { return totalDistance > 0 ? curDistance / totalDistance : 0; }
  Vec3 GetStartPosition() const;
  Vec3 GetEndPosition() const;
  // On the route, and never before its start.
  Vec3 PointBehind(float metres) const;

  // Replays the drive from its start in fixed steps. The bus stays where it is, but takes the speed and the heading
  // that it has at that time.
  float GetDistanceByTime(float gameTime);
  void SetProgressByTime(float gameTime) { SetCurDistance(GetDistanceByTime(gameTime)); }

  // For the arrival: the bus is an obstacle from then on, the wheels' effects end, and it looks battered.
  void SetEnableRigidbody();
  void DisableEffect();
  void PlayStopEffect();

  // Whether the point is within the bus, or about to be.
  bool IsNear(const Vec3& point) const;
  void SetHidden(bool hidden);
  // For a server without a picture.
  void DisableRenderers();

  bool isPlaying = true;

  Ref<Rigidbody> busRigidBody;
  Ref<Spline> spline;
  std::array<Ref<SceneObject>, 4> wheelMeshes;  // the first two steer
  std::array<Ref<WheelEffects>, 4> wheelEffects;
  Ref<SceneObject> busStopEffect;
  bool interpolateRotEnable = false;
  float interpolateRotRate = 0;
  bool playSound = false;

  // Speeds are in km/h. Steering is the change of heading within a sixtieth of a second, in degrees.
  bool changeSpeed = false;
  float maxSpeedKPH = 200;
  float accel = 50;
  float brake = 50;
  float corneringAngleBorder = 1;  // it slows down above this steering
  float corneringSpeedRate = 30;   // by so much for each degree
  float maxSteeringAngle = 30;
  float skiddingGap = 0;  // it skids while it is faster than it should be by more than this
  float rollRate = 3;
  float driftRate = 10;

 private:
  void OnStart() override { Init(); }
  void ResetDrive();
  // Returns the new distance.
  float UpdateInformation(float seconds, float distance);
  void UpdateSpeed(float seconds);
  void ApplyPose();
  void UpdateWheels();
  void UpdateWheelEffects();

  float totalDistance = 0;
  float curDistance = 0;
  float curSpeed = 0;
  float curSteering = 0;
  float wheelAngle = 0;
  bool skidding = false;
  bool rendererDisabled = false;
  bool isHidden = false;
  Vec3 lastPosition;
  Quat lastRotation;  // without drift and roll
};

}  // namespace Qel
