/*
 * Reduces an obstacle to a coarse upright volume and tests walkers against it. Of rounds the
 * world-space values, so equal footprints mean that nothing worth rebuilding has moved. MayBlock
 * is the cheap test for a whole area, Blocks the exact one for a single standing point.
 */
#include "engine/navigation/detail/Footprint.h"

#include "engine/navigation/NavigationObstacle.h"

namespace Qel::Detail {
namespace {

constexpr float Grain = 0.1f;
constexpr float AngleGrain = 3;

template <class T>
T Coarse(const T& value, float grain = Grain) {
  return glm::round(value / grain) * grain;
}

}  // namespace

std::optional<Footprint> Footprint::Of(const NavigationObstacle& obstacle) {
  const SceneObject& object = *obstacle.object;
  const Vec3 scale = glm::abs(object.WorldScale());
  Footprint footprint{Coarse(object.PointToWorld(obstacle.center))};
  if (obstacle.shape == NavigationObstacle::Form::Box) {
    footprint.halfSize = Coarse(glm::abs(obstacle.size) * scale / 2.0f);
    // Only the turn about the up axis counts, in steps of 3 degrees. It is negated because it
    // takes world directions into the box's own axes.
    footprint.unturn = AngleAxis(-Coarse(ToEuler(object.Rotation()).y, AngleGrain), Axis::Up);
  } else {
    footprint.rounding = Coarse(obstacle.radius * std::max(scale.x, scale.z));
    // A capsule can't be lower than its two round ends: with radius 0.5, height 0.6 and scale 1,
    // the half height rises from 0.3 to 0.5.
    footprint.halfSize.y = std::max(Coarse(obstacle.height * scale.y / 2), footprint.rounding);
  }
  // An infinity or NaN in any part carries through this sum, so one check covers them all.
  if (!IsFinite(footprint.unturn * footprint.center + footprint.halfSize + footprint.rounding)) return std::nullopt;
  return footprint;
}

bool Footprint::Blocks(const Vec3& feet, float walkerRadius, float walkerHeight) const {
  if (feet.y > center.y + halfSize.y || feet.y + walkerHeight < center.y - halfSize.y) return false;
  // The part of the offset that sticks out of the box, zero along an axis where the feet are
  // within it. Its sideways length is the distance to the box.
  const Vec3 outside = glm::max(glm::abs(unturn * (feet - center)) - halfSize, 0.0f);
  return std::hypot(outside.x, outside.z) <= rounding + walkerRadius;
}

bool Footprint::MayBlock(const Bounds& ground, float walkerRadius) const {
  // Uses the half diagonal, so the turn doesn't matter: half sizes of 3 and 4 reach 5 before
  // rounding and walker are added. This may include too much ground, but leaves out none that is
  // blocked.
  const float reach = std::hypot(halfSize.x, halfSize.z) + rounding + walkerRadius;
  const Vec3 gap = glm::abs(ground.center - center) - ground.extents;
  return gap.x <= reach && gap.z <= reach;
}

}  // namespace Qel::Detail
