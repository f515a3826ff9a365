/*
 * Moves a bus along a spline by adding up its speed over time. Each frame step advances the
 * distance, reads point and heading from the spline, derives the steering from the turn since the
 * last step, and lets that steering set the speed for the next step. Pose, wheels and effects then
 * follow from these results. The replay by time runs the same update without moving the object.
 * Init has to come first: until the route is measured, the update returns 0.
 */
#include "battle/stage/BusController.h"

#include "battle/stage/WheelEffects.h"
#include "core/game/Layers.h"
#include "engine/animation/Spline.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Renderer.h"

namespace Qel {
namespace {

const Registered<BusController> registered;

constexpr float KphToMps = 0.27778f;
// The target speed never falls below this, so a sharp bend cannot bring the bus to a stop.
constexpr float SlowestKph = 30;
constexpr float SteeringSeconds = 1.0f / 60;
constexpr float WidestDrift = 60, WidestRoll = 20;
constexpr float ArrivalBrokenRatio = 0.2f;

}  // namespace

void BusController::Fields(FieldVisitor& f) {
  f("busRigidBody", busRigidBody);
  f("spline", spline);
  f("wheelMeshes", wheelMeshes);
  f("wheelEffects", wheelEffects);
  f("busStopEffect", busStopEffect);
  f("interpolateRotEnable", interpolateRotEnable);
  f("interpolateRotRate", interpolateRotRate);
  f("playSound", playSound);
  f("changeSpeed", changeSpeed);
  f("maxSpeedKPH", maxSpeedKPH);
  f("accel", accel);
  f("brake", brake);
  f("corneringAngleBorder", corneringAngleBorder);
  f("corneringSpeedRate", corneringSpeedRate);
  f("maxSteeringAngle", maxSteeringAngle);
  f("skiddingGap", skiddingGap);
  f("rollRate", rollRate);
  f("driftRate", driftRate);
}

void BusController::Init() {
  totalDistance = spline ? spline->Length() : 0;
  isPlaying = true;
  ResetDrive();
}

// Progress() reads curDistance, so a replay has to set that to 0 before it calls this. Taking the
// heading from the route here keeps the first step from seeing a sudden turn and steering hard.
void BusController::ResetDrive() {
  curSpeed = maxSpeedKPH;
  curSteering = 0;
  if (spline) lastRotation = LookRotation(spline->Direction(Progress()));
}

void BusController::FrameStep() {
  if (!isPlaying) return;
  curDistance = UpdateInformation(Time::Delta(), curDistance);
  ApplyPose();
  UpdateWheels();
  if (!rendererDisabled) UpdateWheelEffects();
}

// With zero seconds the speed and the steering stay as they are. After GetDistanceByTime they are
// those of the replayed moment, so the tilt in ApplyPose fits it.
void BusController::SetCurDistance(float distance) {
  curDistance = UpdateInformation(0, distance);
  ApplyPose();
}

Vec3 BusController::GetStartPosition() const { return spline->Point(0); }

Vec3 BusController::GetEndPosition() const { return spline->Point(1); }

Vec3 BusController::PointBehind(float metres) const {
  return spline->Point(totalDistance > 0 ? std::max(0.0f, curDistance - metres) / totalDistance : 0);
}

// The last step is cut to what is left: with a fixed step of 0.02, a time of 0.05 runs as 0.02,
// 0.02 and 0.01. For zero or less the result is 0. curDistance serves as the running distance and
// gets its present value back at the end.
float BusController::GetDistanceByTime(float gameTime) {
  const float present = std::exchange(curDistance, 0.0f);
  ResetDrive();
  for (float left = gameTime; left > 0; left -= Time::FixedDelta()) {
    curDistance = UpdateInformation(std::min(left, Time::FixedDelta()), curDistance);
  }
  return std::exchange(curDistance, present);
}

float BusController::UpdateInformation(float seconds, float distance) {
  if (!spline || totalDistance <= 0) return 0;
  // This is the speed that the previous step ended with; UpdateSpeed below prepares the next one.
  distance += curSpeed * KphToMps * seconds;
  distance = spline->IsClosed() ? Repeat(distance, totalDistance) : std::clamp(distance, 0.0f, totalDistance);
  lastPosition = spline->Point(distance / totalDistance);

  // Steering and smoothing count by time, so that every frame rate gives the same drive.
  const float steps = seconds / SteeringSeconds;
  Quat heading = LookRotation(spline->Direction(distance / totalDistance));
  // A jump takes no time, so it uses the route's heading unsmoothed and skips the division by
  // steps.
  if (steps > 0) {
    // The power makes long and short steps blend alike. With a rate of 0.2, one step of 1/30
    // second blends by 1 - 0.8² = 0.36, the same as two steps of 1/60.
    if (interpolateRotEnable) heading = Lerp(lastRotation, heading, 1 - std::pow(1 - interpolateRotRate, steps));
    // A turn of 4 degrees within 1/30 second is two steps, so the steering is 2.
    curSteering = SignedAngle(lastRotation * Axis::Forward, heading * Axis::Forward, Axis::Up) / steps;
  }
  lastRotation = heading;
  UpdateSpeed(seconds);
  return distance;
}

// Above the border the whole angle counts, not just the excess. With the default values, a
// steering of 1 keeps 200 km/h, 3 gives 200 - 90 = 110, and 6 would give 20 and is raised to 30.
void BusController::UpdateSpeed(float seconds) {
  const float cornering = std::abs(curSteering) > corneringAngleBorder ? std::abs(curSteering) : 0;
  const float targetSpeed = std::max(maxSpeedKPH - cornering * corneringSpeedRate, SlowestKph);
  // Judged before the speed changes, so it compares the speed on entering this step with what the
  // corner allows.
  skidding = changeSpeed && curSpeed - targetSpeed > skiddingGap;
  if (changeSpeed) curSpeed = MoveTowards(curSpeed, targetSpeed, (curSpeed < targetSpeed ? accel : brake) * seconds);
}

// The tilt goes into the pose only. If lastRotation held it, the next step would measure the drift
// as steering. With the default rates, a steering of 3 drifts by 30 degrees and rolls by 9; from 6
// on the drift stays at 60.
void BusController::ApplyPose() {
  if (!spline) return;
  const Vec3 tilt{0, std::clamp(curSteering * driftRate, -WidestDrift, WidestDrift),
                  std::clamp(curSteering * rollRate, -WidestRoll, WidestRoll)};
  object->SetPose(lastPosition, lastRotation * FromEuler(tilt));
}

void BusController::UpdateWheels() {
  // At 36 km/h the bus covers 10 metres a second, which is 900 degrees or two and a half turns.
  wheelAngle = Repeat(wheelAngle + curSpeed * KphToMps * Time::Delta() * 90, 360);  // a turn is four metres
  const float steering = std::clamp(curSteering, -maxSteeringAngle, maxSteeringAngle);
  for (size_t i = 0; i < wheelMeshes.size(); ++i) {
    if (wheelMeshes[i]) wheelMeshes[i]->SetLocalRotation(FromEuler({wheelAngle, i < 2 ? steering : 0, 0}));
  }
}

void BusController::UpdateWheelEffects() {
  const auto isSounding = [](const Ref<WheelEffects>& wheel) { return wheel && wheel->IsPlayingAudio(); };
  for (const Ref<WheelEffects>& wheel : wheelEffects) {
    if (!wheel) continue;
    wheel->SetSkidding(skidding);
    // A wheel starts its sound only while none of them is sounding, so that the screeches do not
    // pile up.
    if (skidding && playSound && std::ranges::none_of(wheelEffects, isSounding)) wheel->PlayAudio();
  }
}

void BusController::SetEnableRigidbody() {
  object->SetLayer(Game::LayerObjectServer);
  if (const auto collider = object->Get<Collider>()) collider->SetEnabled(true);
  if (const auto obstacle = object->Get<NavigationObstacle>()) obstacle->SetEnabled(true);
  if (!busRigidBody) return;
  // Height stays free, so the bus can still settle on the ground but cannot be pushed along it or
  // tipped over.
  busRigidBody->frozenPosition = {.x = true, .z = true};
  busRigidBody->frozenRotation = Rigidbody::Frozen::All();
}

// FrameStep works out the skidding anew, so the effects can come back unless isPlaying is false.
void BusController::DisableEffect() {
  skidding = false;
  UpdateWheelEffects();
}

void BusController::PlayStopEffect() {
  if (busStopEffect) busStopEffect->SetActive(true);
  for (const Ref<Renderer>& renderer : object->GetAllInChildren<Renderer>()) {
    if (renderer->IsEnabled()) renderer->properties.Set("_BrokenRatio", ArrivalBrokenRatio);
  }
}

void BusController::DisableRenderers() {
  // This has to come before the flag, because SetHidden does nothing once the flag is set. From
  // then on the renderers stay as they are.
  SetHidden(true);
  rendererDisabled = true;
}

// The inverse rotation brings the point into the bus's own axes, tilt included. Reach is measured
// to either side of the position: 5.9 metres ahead or behind is near, 6 is not.
bool BusController::IsNear(const Vec3& point) const {
  constexpr Vec3 Reach{1.9f, 4.5f, 6};  // a little more than the body, from the middle of its floor
  return glm::all(glm::lessThan(glm::abs(glm::inverse(object->Rotation()) * (point - object->Position())), Reach));
}

// Nothing is done when the state stays the same, so it is cheap to call every frame. Inactive
// children are switched too, so they are right when they become active later.
void BusController::SetHidden(bool hidden) {
  if (rendererDisabled || std::exchange(isHidden, hidden) == hidden) return;
  for (const Ref<Renderer>& renderer : object->GetAllInChildren<Renderer>(Inactive::Include)) {
    renderer->SetEnabled(!hidden);
  }
}

}  // namespace Qel
