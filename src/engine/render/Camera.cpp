/*
 * Turns a camera's settings and its object's pose into matrices, and converts points between the
 * world, the viewport and screen pixels. Perspective and orthographic views differ in HalfExtent,
 * which the projection and the viewport conversions share, so that a converted point agrees with
 * the drawn picture. The screen conversions only scale the viewport ones by PixelSize.
 */
#include "engine/render/Camera.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/render/RenderPipeline.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<Camera> registered;

template <class Test>
Ref<Camera> FirstCamera(Test test) {
  Ref<Camera> found;
  ComponentIndex::Of<Camera>().Walk([&](Component& component, void* converted) {
    if (!component.IsPendingDestroy() && test(component)) found = static_cast<Camera*>(converted);
    // Returning false ends the walk at the first match.
    return !found;
  });
  return found;
}

// How far the view reaches to the right and up, at this distance in front of the camera.
Vec2 HalfExtent(const Camera& camera, float distance) {
  // With a field of view of 60 degrees, the view reaches 10 * tan(30°) = 5.77 up at distance 10.
  // An orthographic one ignores the distance.
  const float up = camera.orthographic ? camera.orthographicSize : distance * std::tan(Radians(camera.fieldOfView / 2));
  return {up * camera.Aspect(), up};
}

}  // namespace

Ref<Camera> Camera::Main() {
  return FirstCamera([](const Component& camera) { return camera.IsEnabled() && camera.object->tag == MainTag; });
}

Ref<Camera> Camera::Named(std::string_view name) {
  return FirstCamera([name](const Component& camera) { return camera.object->name == name; });
}

void Camera::Fields(FieldVisitor& f) {
  f("fieldOfView", fieldOfView);
  f("orthographic", orthographic);
  f("orthographicSize", orthographicSize);
  f("nearClip", nearClip);
  f("farClip", farClip);
  f("order", order);
  f("cullingMask", cullingMask);
  f("clear", clear);
  f("background", background);
  f("target", target);
  f("postProcessing", postProcessing);
  f("volumeMask", volumeMask);
  f("shadows", shadows);
  f("antiAliasing", antiAliasing);
  f("hdr", hdr);
  f("renderScale", renderScale);
}

// At least one pixel each way, or a screen without height would make Aspect divide by zero.
Vec2Int Camera::PixelSize() const { return target ? target->Size() : glm::max(Screen::I()->Size(), 1); }

float Camera::Aspect() const {
  const Vec2 size = PixelSize();
  return size.x / size.y;
}

Mat4 Camera::View() const {
  // The inverse of the object's pose: a point is first moved by the negative position, then turned
  // back. The conjugate inverts a rotation only if its quaternion has unit length.
  return glm::translate(glm::mat4_cast(glm::conjugate(object->Rotation())), -object->Position());
}

Mat4 Camera::Projection() const {
  const Vec2 half = HalfExtent(*this, nearClip);
  return orthographic ? glm::orthoLH_NO(-half.x, half.x, -half.y, half.y, nearClip, farClip)
                      : glm::frustumLH_NO(-half.x, half.x, -half.y, half.y, nearClip, farClip);
}

Vec3 Camera::WorldToViewport(const Vec3& point) const {
  const Vec3 seen = TransformPoint(View(), point);
  const Vec2 half = HalfExtent(*this, seen.z);
  // A point in the plane of a perspective camera has no place in the picture, so it gets the
  // centre instead of a division by zero.
  if (half.y == 0) return {0.5f, 0.5f, seen.z};
  return {Vec2(seen) / half * 0.5f + 0.5f, seen.z};
}

Vec3 Camera::ViewportToWorld(const Vec3& point) const {
  // Undoes WorldToViewport: x = 0.75 becomes 0.5, halfway from the centre to the right edge at
  // that distance.
  const Vec3 seen((Vec2(point) * 2.0f - 1.0f) * HalfExtent(*this, point.z), point.z);
  return object->Position() + object->Rotation() * seen;
}

Vec3 Camera::WorldToScreen(const Vec3& point) const { return WorldToViewport(point) * Vec3(PixelSize(), 1); }

Vec3 Camera::ScreenToWorld(const Vec3& point) const { return ViewportToWorld(point / Vec3(PixelSize(), 1)); }

Ray Camera::ScreenToRay(const Vec2& point) const {
  // Taking the direction from two points, on the near and the far plane, suits both projections:
  // orthographic rays come out parallel.
  const Vec3 origin = ScreenToWorld({point, nearClip});
  return {origin, Normalized(ScreenToWorld({point, farClip}) - origin)};
}

void Camera::Render() { RenderPipeline::I()->Render(*this); }

}  // namespace Qel
