#pragma once

#include "engine/base/Math.h"

namespace Qel {

class FieldVisitor;

// The framing that one gang's action gives a camera in place of the camera's own.
struct CameraOverride {
  void Fields(FieldVisitor& f);

  float fovPortrait = 70;
  float fovLandscape = 50;
  Vec3 followOffset{0, 0, -4};
  Vec3 followDamping;
  Vec3 trackedObjectOffset;
};

}  // namespace Qel
