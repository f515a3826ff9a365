#pragma once

#include "engine/render/Frustum.h"

namespace Qel {

class Camera;

// The part of a camera's view that a weapon aims with: a rectangle around the middle of the screen, out to a range.
// An Init gives it its shape, and ApplyTransform its place.
class FrustumPlane {
 public:
  // `fov` is in degrees, from bottom to top.
  static float GetFrustumHeightAtDistance(float distance, float fov);

  void InitByHeightBaseScreenRate(const Camera& camera, float widthRateByHeight, float heightRateByScreen, float range);
  // The frustum covers half of the given width and half of the given height. The weapons' settings are tuned to that.
  void InitByScreenPixel(const Camera& camera, float widthPixel, float heightPixel, float range);
  // The size is that at the camera's near plane.
  void Init(const Camera& camera, float widthNear, float heightNear, float distance);

  void ApplyTransform(const Vec3& position, const Quat& rotation);

  // Left, right, bottom, top, near and far, facing inwards; all zero from an Init until ApplyTransform.
  const Frustum& Planes() const { return frustum; }
  float Near() const { return near; }
  float Far() const { return far; }
  float Length() const { return far - near; }
  Vec2 SizeFar() const { return sizeNear * (far / near); }

 private:
  static Frustum Unplaced();

  float near = 1;
  float far = 1;
  Vec2 sizeNear;
  Frustum frustum = Unplaced();
};

}  // namespace Qel
