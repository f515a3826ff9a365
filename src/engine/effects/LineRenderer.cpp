/*
 * Supplies a ribbon's path in world space. In a loop, the index after the last point wraps round
 * to the first, which closes it.
 */
#include "engine/effects/LineRenderer.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<LineRenderer> registered;

}  // namespace

void LineRenderer::Fields(FieldVisitor& f) {
  RibbonRenderer::Fields(f);
  f("points", points);
  f("useWorldSpace", useWorldSpace);
  f("loop", loop);
}

Vec3 LineRenderer::PathPoint(size_t index) const {
  const Vec3& point = points[index % points.size()];
  return useWorldSpace ? point : object->PointToWorld(point);
}

}  // namespace Qel
