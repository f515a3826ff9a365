/*
 * Builds the six planes of a view pyramid in two stages. The Init variants turn a share of the
 * screen into pixels, and pixels into a size at the near plane; ApplyTransform then makes world
 * planes from it. An Init blanks the planes, so ApplyTransform has to follow it, and again after
 * each change of pose.
 */
#include "core/geometry/FrustumPlane.h"

#include "engine/render/Camera.h"

namespace Qel {

float FrustumPlane::GetFrustumHeightAtDistance(float distance, float fov) {
  return 2 * distance * std::tan(Radians(fov / 2));
}

void FrustumPlane::InitByHeightBaseScreenRate(const Camera& camera, float widthRateByHeight, float heightRateByScreen,
                                              float range) {
  const float heightPixel = static_cast<float>(camera.PixelSize().y) * heightRateByScreen;
  InitByScreenPixel(camera, heightPixel * widthRateByHeight, heightPixel, range);
}

void FrustumPlane::InitByScreenPixel(const Camera& camera, float widthPixel, float heightPixel, float range) {
  // Computed from the lens alone: far from the origin, differences of such close world points would lose their
  // precision.
  const float viewHeight = camera.orthographic ? 2 * camera.orthographicSize
                                               : GetFrustumHeightAtDistance(camera.nearClip, camera.fieldOfView);
  // With a view 0.2 high on a screen of 1000 pixels, a pixel is 0.0002, and 500 pixels give a size
  // of 0.05 after the halving below.
  const float metresPerPixel = viewHeight / static_cast<float>(camera.PixelSize().y);
  Init(camera, widthPixel * metresPerPixel / 2, heightPixel * metresPerPixel / 2, range);
}

void FrustumPlane::Init(const Camera& camera, float widthNear, float heightNear, float distance) {
  near = camera.nearClip;
  far = distance;
  sizeNear = {widthNear, heightNear};
  frustum = Unplaced();
}

void FrustumPlane::ApplyTransform(const Vec3& position, const Quat& rotation) {
  const auto place = [&](const Vec3& inwards, float depth) {
    const Vec3 normal = rotation * Normalized(inwards);
    // The offset makes the plane pass through the point that lies `depth` ahead of `position`.
    return Plane{normal, -glm::dot(normal, position + rotation * Vec3(0, 0, depth))};
  };
  // The four sides meet in `position`.
  const Vec2 slope = sizeNear / (2 * near);
  // The slope is half the size per unit of depth. At depth z the left side is at x = -slope.x * z,
  // which is where the dot product with (1, 0, slope.x) becomes 0.
  frustum.planes = {place({1, 0, slope.x}, 0),  place({-1, 0, slope.x}, 0), place({0, 1, slope.y}, 0),
                    place({0, -1, slope.y}, 0), place(Axis::Forward, near), place(-Axis::Forward, far)};
}

Frustum FrustumPlane::Unplaced() {
  Frustum none;
  none.planes.fill({.normal = {}});
  return none;
}

}  // namespace Qel
