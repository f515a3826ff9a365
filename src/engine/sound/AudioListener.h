#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Qel {

struct ListenerPose {
  Vec3 position;
  Vec3 right = Axis::Right;
};

// The position from which sounds are heard, usually on the main camera. If several are enabled, the one whose object
// became active last is used.
class AudioListener : public Component {
 public:
  // The world's origin if there is none.
  static ListenerPose Pose();
};

}  // namespace Qel
