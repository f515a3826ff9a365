/*
 * Keeps one set of drawing limits for the whole program and names them for field visitors.
 */
#include "engine/render/RenderQuality.h"

#include "engine/fields/Fields.h"
#include "engine/object/Service.h"

namespace Qel {
namespace {

struct CurrentQuality : Service<CurrentQuality> {
  RenderQuality quality;
};

}  // namespace

// A reference to the shared limits: a change applies to every later read.
RenderQuality& RenderQuality::Current() { return CurrentQuality::I()->quality; }

void RenderQuality::Fields(FieldVisitor& f) {
  f("maxShadowDistance", maxShadowDistance);
  f("maxShadowResolution", maxShadowResolution);
  f("softShadows", softShadows);
  f("inkLines", inkLines);
  f("extraGeometryPasses", extraGeometryPasses);
}

}  // namespace Qel
