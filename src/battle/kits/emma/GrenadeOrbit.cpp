#include "battle/kits/emma/GrenadeOrbit.h"

#include "battle/attack/ShotRay.h"
#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

namespace {

const Registered<GrenadeOrbit> grenadeOrbitClass;

}  // namespace

void GrenadeOrbit::Fields(FieldVisitor& f) {
  f("lineRenderer", lineRenderer);
  f("fxBoundPoint", fxBoundPoint);
  f("iterationLength", iterationLength);
  f("iterationTimeLength", iterationTimeLength);
}

void GrenadeOrbit::Show(const Vec3& start, const Vec3& velocity) {
  std::vector<Vec3>& points = lineRenderer->points;
  points.assign({start});
  RaycastHit hit;
  for (int32_t i = 1; i < iterationLength && !hit; ++i) {
    const float time = float(i) * iterationTimeLength;
    const Vec3 next = start + velocity * time + Physics::Gravity() * (time * time / 2);
    hit = Physics::Linecast(points.back(), next, {GroundLayers, *object});
    points.push_back(hit ? hit.point : next);
  }
  fxBoundPoint->SetActive(bool(hit));
  if (hit) fxBoundPoint->SetPose(hit.point, FromToRotation(Axis::Forward, hit.normal));
}

}  // namespace Qel
