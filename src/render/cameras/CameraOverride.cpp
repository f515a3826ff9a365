/*
 * Hands the five framing values to a field visitor, each under the same name as its member.
 */
#include "render/cameras/CameraOverride.h"

#include "engine/fields/Fields.h"

namespace Qel {

void CameraOverride::Fields(FieldVisitor& f) {
  f("fovPortrait", fovPortrait);
  f("fovLandscape", fovLandscape);
  f("followOffset", followOffset);
  f("followDamping", followDamping);
  f("trackedObjectOffset", trackedObjectOffset);
}

}  // namespace Qel
