#pragma once

#include "engine/scene/Component.h"

namespace Qel {

class BusController;
class PlayableDirectorController;

// One route of the opening bus run, on the object that holds all its parts. The routes are the children of the
// stage's bus-run template, in the order of their indices.
class BusRoute : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<BusController> busController;               // on the bus's own object
  Ref<PlayableDirectorController> introTimeline;  // optional: plays before the bus drives
  Ref<SceneObject> routeLine;                     // optional: shows the route in the world until the bus arrives
  Ref<SceneObject> cameraRoot;                    // optional: the camera of those who ride along
};

}  // namespace Qel
