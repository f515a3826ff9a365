/*
 * Computes where a virtual camera stands and looks, at most once a frame. The pose follows a
 * damped target first and is then aimed, and this much is written back to the object. The offset,
 * wall avoidance and noise come on top, in the returned state only. Damping and easing carry
 * values from one frame to the next, so each step is told whether the camera was also evaluated in
 * the frame before; if not, it starts afresh.
 */
#include "engine/cameras/VirtualCamera.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/object/Service.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"

namespace Qel {
namespace {

const Registered<VirtualCamera> registered;

constexpr float LookaheadSmoothingSeconds = 0.6f;
constexpr float FastestTarget = 12;    // m/s: if the free way changes faster, a wall has come or gone
constexpr float TeleportDistance = 8;  // the camera snaps to a target that moves further in one frame
constexpr float LargeWidth = 8;        // of a collider. What is smaller is no house, and gives way
constexpr float WallSlope = 0.5f;      // what lies flatter is a floor or a ceiling

// The larger horizontal side counts, so a long but thin wall is wide.
float WidthOf(const Collider& collider) {
  const Vec3 size = collider.WorldBounds().Size();
  return std::max(size.x, size.z);
}

// Counts priority changes: among cameras of equal priority, the one raised last wins.
struct RaiseCounter : Service<RaiseCounter> {
  uint64_t count = 0;
};

// The fraction of a gap to close in this frame, so that 1 % of it remains after `seconds`.
float CatchUp(float seconds) { return seconds > 0 ? 1 - std::pow(0.01f, Time::Delta() / seconds) : 1; }

// Wanders smoothly between -1 and 1.
float Wander(double time, double seed) {
  const double turn = time * 2 * Pi;
  // The two weights add up to 1, which keeps the sum in its range. The seed shifts the phases and
  // the second frequency, so that the axes don't move in step.
  return static_cast<float>(0.6 * std::sin(turn + seed) + 0.4 * std::sin(turn * (1.7 + seed * 0.13) + seed * 3));
}

}  // namespace

Lens Lens::Between(const Lens& from, const Lens& to, float weight) {
  return {Lerp(from.fieldOfView, to.fieldOfView, weight), Lerp(from.nearClip, to.nearClip, weight),
          Lerp(from.farClip, to.farClip, weight)};
}

void Lens::ApplyTo(Camera& camera) const {
  camera.fieldOfView = fieldOfView;
  camera.nearClip = nearClip;
  camera.farClip = farClip;
}

void Lens::Fields(FieldVisitor& f) {
  f("fieldOfView", fieldOfView);
  f("nearClip", nearClip);
  f("farClip", farClip);
}

void CameraTransposer::Fields(FieldVisitor& f) {
  f("followOffset", followOffset);
  f("damping", damping);
}

void CameraComposer::Fields(FieldVisitor& f) {
  f("trackedObjectOffset", trackedObjectOffset);
  f("lookaheadTime", lookaheadTime);
}

void CameraNoise::Fields(FieldVisitor& f) {
  f("enabled", enabled);
  f("amplitude", amplitude);
  f("frequency", frequency);
}

void CameraWallAvoidance::Fields(FieldVisitor& f) {
  f("layers", layers);
  f("radius", radius);
  f("minObstacleWidth", minObstacleWidth);
  f("approachSeconds", approachSeconds);
  f("returnSeconds", returnSeconds);
  f("maxTilt", maxTilt);
  f("minDistance", minDistance);
  f("minShare", minShare);
  f("maxStepAside", maxStepAside);
  f("minDistanceAside", minDistanceAside);
}

void VirtualCamera::Fields(FieldVisitor& f) {
  f("priority", priority);
  f("channel", channel);
  f("follow", follow);
  f("lookAt", lookAt);
  f("lens", lens);
  f("transposer", transposer);
  f("composer", composer);
  f("noise", noise);
  f("wallAvoidance", wallAvoidance);
  f("offset", offset);
  f("listensToImpulses", listensToImpulses);
}

// Enabling counts as a raise, so a camera that is switched on wins over others of the same
// priority.
void VirtualCamera::OnEnable() { raisedAt = ++RaiseCounter::I()->count; }

void VirtualCamera::SetPriority(int value) {
  priority = value;
  raisedAt = ++RaiseCounter::I()->count;
}

bool VirtualCamera::Outranks(const VirtualCamera& other) const {
  // Pairs compare the priority first, and the time of the raise only if the priorities are equal.
  return std::pair(priority, raisedAt) > std::pair(other.priority, other.raisedAt);
}

const CameraState& VirtualCamera::Evaluate() {
  const int64_t frame = Time::FrameCount();
  // A second call in the same frame must not advance the damping again, so it gets the finished
  // state.
  if (evaluatedInFrame == frame) return state;
  // After a gap in the frames, the damped values are out of date, and the camera must jump to its
  // place instead of gliding there.
  const bool isContinuous = std::exchange(evaluatedInFrame, frame) == frame - 1;

  state = {object->Position(), object->Rotation(), lens};
  const bool follows = transposer && follow;
  const bool aims = composer && lookAt;
  // Following comes before aiming, which needs the new position and the damped target.
  if (follows) Follow(isContinuous);
  if (aims) Aim(isContinuous);
  // The camera stays here if it loses its targets.
  if (follows || aims) object->SetPose(state.position, state.rotation);

  // From here on, the object's own pose stays untouched. A camera without targets starts from that
  // pose each frame, so offset and noise would otherwise pile up.
  state.position += state.rotation * offset;
  if (follows && wallAvoidance) AvoidWalls(isContinuous);
  if (noise && noise->enabled) {
    const double time = Time::Now() * noise->frequency;
    state.rotation *= FromEuler(noise->amplitude * Vec3(Wander(time, 1), Wander(time * 0.8, 2), Wander(time * 0.6, 3)));
  }
  return state;
}

void VirtualCamera::Follow(bool isContinuous) {
  const Quat axes = follow->Rotation();
  const Vec3 gap = follow->Position() - dampedTarget;
  if (isContinuous && glm::length(gap) < TeleportDistance) {
    const Vec3& damping = transposer->damping;
    // With a damping of 1 second at 60 frames a second, an axis closes about 7.4 % of its gap in
    // each frame.
    const Vec3 share(CatchUp(damping.x), CatchUp(damping.y), CatchUp(damping.z));
    // The gap is turned into the target's axes, so that damping can differ between sideways, up
    // and forward, and is then turned back.
    dampedTarget += axes * (share * (glm::inverse(axes) * gap));
  } else {
    dampedTarget = follow->Position();
  }
  state.position = dampedTarget + axes * transposer->followOffset;
}

void VirtualCamera::Aim(bool isContinuous) {
  const Vec3 position = lookAt->Position();
  const Vec3 step = position - std::exchange(lastLookAtPosition, position);
  if (!isContinuous || glm::length(step) >= TeleportDistance) {
    // A jump of the target is no motion. Its speed would throw the lookahead far off.
    lookAtVelocity = {};
  } else if (Time::Delta() > 0) {
    // While the time stands still, this is skipped and the velocity keeps its value, which also
    // avoids a division by zero.
    lookAtVelocity = Lerp(lookAtVelocity, step / Time::Delta(), CatchUp(LookaheadSmoothingSeconds));
  }
  // If the camera follows the same object, it aims at the damped target. Otherwise the lag of its
  // position would turn the picture with each move.
  const Vec3 anchor = transposer && lookAt == follow ? dampedTarget : position;
  // At 4 m/s and a lookahead of 0.5 seconds, the point lies 2 m ahead of the target.
  const Vec3 point =
      anchor + lookAt->Rotation() * composer->trackedObjectOffset + lookAtVelocity * composer->lookaheadTime;
  // A point at the camera's own position gives no direction, so the rotation stays as it is.
  if (!Approximately(point, state.position)) state.rotation = LookRotation(point - state.position);
}

// Walks from the target to the wanted position in three legs: up, aside and back. Each leg starts
// at the eased end of the one before it, so a low ceiling also lowers the sideways and backward
// sweeps.
void VirtualCamera::AvoidWalls(bool isContinuous) {
  const Quat axes = follow->Rotation();
  const Vec3 pivot = follow->Position();
  // The offset is measured in the target's axes, so that x, y and z are the three legs.
  Vec3 offset = glm::inverse(axes) * (state.position - pivot);
  const Vec3 wayUp = axes * Vec3(0, offset.y, 0);
  if (wallAvoidance->maxStepAside > 0) StepAside(pivot + wayUp, offset, isContinuous);
  const Vec3 wayAside = axes * Vec3(offset.x, 0, 0);
  const Vec3 wayBack = axes * Vec3(0, 0, offset.z);

  const Vec3 top = pivot + up.Follow(FindFreeWay(pivot, wayUp).share, wayUp, *wallAvoidance, isContinuous);
  const Vec3 shoulder = top + aside.Follow(FindFreeWay(top, wayAside).share, wayAside, *wallAvoidance, isContinuous);
  // The target must also be in sight from there.
  const FreeWay behind = FindFreeWay(shoulder, wayBack);
  const FreeWay inSight = FindFreeWay(pivot, shoulder + wayBack - pivot);
  // Turns the least distance into a share of the way back: 1 m of 4 m is 0.25. The lower bound of
  // 0.01 avoids a division by zero.
  const float least =
      std::max(wallAvoidance->minDistance / std::max(glm::length(wayBack), 0.01f), wallAvoidance->minShare);
  // Walls can't push the camera closer than the least share, but large floors and ceilings can.
  // With 0.1 free behind, 0.6 in sight and a least share of 0.25, the result is 0.25; if a floor
  // leaves only 0.15, it is 0.15.
  const float free =
      std::min({std::max(std::min(behind.share, inSight.share), least), behind.withoutWalls, inSight.withoutWalls});
  state.position = shoulder + back.Follow(free, wayBack, *wallAvoidance, isContinuous);
  // The tilt depends on the final position, so it must come after it.
  state.rotation *= FromEuler({TiltTo(pivot), 0, 0});
}

void VirtualCamera::StepAside(const Vec3& from, Vec3& offset, bool isContinuous) {
  const Vec3 usual = offset;
  // The search may change the offset even if it fails, so its result counts only on success. On
  // failure the step aside eases back to zero.
  isOutsideWalls = FindPlaceOutside(from, offset);
  const Vec3 wanted = isOutsideWalls ? offset - usual : Vec3();
  // Only sideways and back are eased; the height belongs to the first leg.
  for (const int axis : {0, 2}) {
    stepAside[axis] =
        SmoothDamp(stepAside[axis], wanted[axis], stepAsideSpeed[axis], wallAvoidance->approachSeconds, Time::Delta());
  }
  // After a gap in the frames, this overrides the easing above and takes the wanted step at once.
  if (!isContinuous) {
    stepAside = wanted;
    stepAsideSpeed = {};
  }
  offset = usual + stepAside;
}

// Looks for a sideways and a backward offset at which the camera's sphere stays in front of all
// large walls on its way. It returns false if that would bring the camera too close.
bool VirtualCamera::FindPlaceOutside(const Vec3& from, Vec3& offset) const {
  constexpr float Hysteresis = 1.15f;
  constexpr float Margin = 0.03f;
  const Quat axes = follow->Rotation();
  const Vec3 right = axes * Axis::Right;
  const Vec3 back = axes * Vec3(0, 0, offset.z < 0 ? -1 : 1);
  const Vec3 way = axes * Vec3(offset.x, 0, offset.z);
  const float length = glm::length(way);
  if (length < 1e-3f) return true;

  // Once the camera is outside, both limits are 15 % more generous, so that it doesn't flip
  // between two solutions at the edge.
  const float patience = isOutsideWalls ? Hysteresis : 1;
  // The limit is a slope: metres aside for each metre back.
  const float steepest = wallAvoidance->maxStepAside * patience;
  const float nearest = wallAvoidance->minDistanceAside / patience;
  const float radius = wallAvoidance->radius;
  float distance = std::abs(offset.z);
  const QueryFilter filter(wallAvoidance->layers, Side::Client, Triggers::None);
  std::array<RaycastHit, 8> buffer;
  for (const RaycastHit& hit : Physics::SphereCastAll({from, way / length}, radius, length, filter, buffer)) {
    if (hit.distance <= 0 || std::abs(hit.normal.y) > WallSlope || WidthOf(*hit.collider) < LargeWidth) continue;
    // It is outside of this wall where across * side >= into * distance - room.
    const float across = glm::dot(hit.normal, right);
    const float into = -glm::dot(hit.normal, back);
    // The room between the start and the wall's plane that is left for the centre of the sphere.
    const float room = glm::dot(hit.normal, from - hit.point) - radius - Margin;
    const float closing = into - steepest * std::abs(across);
    // Shortens the way until the step aside stays within the slope. With into 0.8, across 0.6, a
    // slope of 0.5 and 1 m of room, closing is 0.5 and the distance 2 m.
    if (closing > 0) distance = std::min(distance, room / closing);
    if (distance < nearest) return false;
    // A wall square to the way can't be passed sideways; only the shorter distance helps.
    if (std::abs(across) < 0.01f) continue;
    // In the same example, (0.8 * 2 - 1) / 0.6 gives 1 m aside, just what the slope allows at 2 m.
    const float side = (into * distance - room) / across;
    // Several walls on one side share the largest step, and a usual offset that is already large
    // enough stays.
    offset.x = across > 0 ? std::max(offset.x, side) : std::min(offset.x, side);
  }
  offset.z = std::copysign(distance, offset.z);
  return true;
}

// Returns the part of the way to use now. Slow changes pass straight through, while a sudden one
// is hidden in a gap that shrinks to zero over the next frames.
Vec3 VirtualCamera::EasedShare::Follow(float nowFree, const Vec3& way, const CameraWallAvoidance& avoidance,
                                       bool isContinuous) {
  const float step = nowFree - std::exchange(free, nowFree);
  // If the share falls from 1 to 0.4, the gap grows by 0.6, so the sum is still 1 and the camera
  // doesn't jump.
  if (std::abs(step) * glm::length(way) > FastestTarget * Time::Delta()) gap -= step;
  // A positive gap means that the camera is further out than the way is free, so it eases in with
  // the approach time; otherwise it eases out with the return time.
  gap = SmoothDamp(gap, 0, gapSpeed, gap > 0 ? avoidance.approachSeconds : avoidance.returnSeconds, Time::Delta());
  if (!isContinuous) gap = gapSpeed = 0;
  return way * (free + gap);
}

// The degrees to turn down, so that the point isn't below the picture.
float VirtualCamera::TiltTo(const Vec3& point) const {
  constexpr float PictureShare = 0.6f;
  const Vec3 way = glm::inverse(state.rotation) * (point - state.position);
  // The angle of the point below the viewing direction, in the camera's own axes.
  const float angle = Degrees(std::atan2(-way.y, way.z));
  // A point may lie up to 60 % of half the field of view below the centre. At 60 degrees that is
  // 18, so a point 25 degrees down gives a tilt of 7.
  return std::clamp(angle - PictureShare * state.lens.fieldOfView / 2, 0.0f, wallAvoidance->maxTilt);
}

// How far the camera can go this way before it touches something.
VirtualCamera::FreeWay VirtualCamera::FindFreeWay(const Vec3& from, const Vec3& way) const {
  constexpr float Grazing = 0.1f;  // a wall along the way doesn't block it
  const float length = glm::length(way);
  // So short a way has no usable direction, and dividing by its length would fail at zero.
  if (length < 1e-3f) return {};
  const Ray ray{from, way / length};
  const QueryFilter filter(wallAvoidance->layers, Side::Client, Triggers::None);
  const float radius = wallAvoidance->radius;
  FreeWay free;
  std::array<RaycastHit, 8> buffer;
  // The hit is a copy, because a ray may replace it below.
  for (RaycastHit hit : Physics::SphereCastAll(ray, radius, length, filter, buffer)) {
    const float width = WidthOf(*hit.collider);
    if (width < wallAvoidance->minObstacleWidth) continue;
    if (hit.distance <= 0) {
      // The sphere overlaps this collider from the start, so only a ray can tell whether it blocks the view.
      hit = hit.collider->Raycast(ray, length);
      if (!hit) continue;
      // A ray has no thickness, so the radius is taken off: a hit at 2 m with a radius of 0.3
      // leaves 1.7 m.
      hit.distance = std::max(hit.distance - radius, 0.0f);
    }
    // Skips surfaces that face away from the way or run within about 6 degrees of it.
    if (glm::dot(hit.normal, ray.direction) > -Grazing) continue;
    const float share = hit.distance / length;
    free.share = std::min(free.share, share);
    // A car's bonnet is no floor.
    if (std::abs(hit.normal.y) > WallSlope && width > LargeWidth)
      free.withoutWalls = std::min(free.withoutWalls, share);
  }
  return free;
}

}  // namespace Qel
