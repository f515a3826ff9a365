#include "render/scene/NearCameraFade.h"

#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"

namespace Qel {

const Registered<NearCameraFade> registered;

void NearCameraFade::Fields(FieldVisitor& f) {
  f("body", body);
  f("parts", parts);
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
  const float wanted = Clamp01((startGap - GapToTheView()) / (startGap - endGap));
  if (std::exchange(dissolve, wanted) == wanted) return;
  body->properties.Set("_Dissolve", dissolve);
  body->SetEnabled(dissolve < 1);
  for (const Ref<Renderer>& part : parts) {
    if (part) part->SetEnabled(dissolve < 0.5f);
  }
}

}  // namespace Qel
