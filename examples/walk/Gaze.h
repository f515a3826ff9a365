#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

class AimIK;
class LookAtIK;

// Picks the nearest target that the figure below its object can see, and leads its head and its gun there.
class Gaze : public Component {
 public:
  void FrameStep() override;

  // Empty while it sees none.
  Ref<SceneObject> Target() const { return target; }

  bool isAwake = true;
  bool isAiming = false;

 private:
  void OnStart() override;
  Ref<SceneObject> NearestTarget() const;

  Ref<AimIK> aim;
  Ref<LookAtIK> look;
  Ref<SceneObject> focus;  // glides from one target to the next
  Vec3 focusPosition;
  Ref<SceneObject> target;
  float secondsToNextLook = 0;
};

}  // namespace Qel
