#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Qel {

struct ListenerPose {
  Vec3 position;
  Vec3 right = Axis::Right;
};

// The ears, usually on the main camera. Of several, the enabled one whose object became active last hears.
class AudioListener : public Component {
 public:
  // The world's origin if there is none.
  static ListenerPose Pose();
};

}  // namespace Qel
