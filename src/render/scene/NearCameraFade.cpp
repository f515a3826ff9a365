/*
 * Measures in each late step how near the main camera is to the body's box, and turns that into
 * the share of the object that is left. Below 1 the share goes to SeeThrough, and at 0 the
 * object's mesh renderers are switched off until the gap grows again.
 */
#include "render/scene/NearCameraFade.h"

#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "render/scene/SeeThrough.h"

namespace Qel {

const Registered<NearCameraFade> registered;

void NearCameraFade::Fields(FieldVisitor& f) {
  f("body", body);
  f("startGap", startGap);
  f("endGap", endGap);
}

// The distance from the body's box to the camera or to a point just ahead of it, whichever is smaller.
float NearCameraFade::GapToTheView() const {
  constexpr float Ahead = 2;
  const SceneObject& eye = *Camera::Main()->object;
  const Bounds& box = body->mesh->LocalBounds();
  const Mat4 toBody = body->object->WorldToLocal();
  const auto gapTo = [&](const Vec3& point) { return box.DistanceTo(TransformPoint(toBody, point)); };
  return std::min(gapTo(eye.Position()), gapTo(eye.Position() + eye.Forward() * Ahead));
}

void NearCameraFade::LateStep() {
  if (!body || !body->mesh || !Camera::Main()) return;
  // With gaps of 2 and 0.7, a distance of 1.35 leaves 0.65 / 1.3 = 0.5. The two gaps must differ.
  const float left = Clamp01((GapToTheView() - endGap) / (startGap - endGap));
  const Ref<SeeThrough> seeThrough = left < 1 ? Camera::Main()->object->GetInChildren<SeeThrough>() : nullptr;
  if (seeThrough) seeThrough->Cover(*object, left);
  // The clamp gives an exact 0, and the renderers are touched only when this state flips.
  const bool wasGone = std::exchange(isGone, left == 0);
  if (isGone == wasGone) return;
  object->ForEachInChildren<MeshRenderer>(Inactive::Skip, [this](MeshRenderer& part) { part.SetEnabled(!isGone); });
}

}  // namespace Qel
