#pragma once

#include "engine/base/Curve.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class Cockpit;
class FollowTransform;
class PlayerShared;

// The camera after the viewed player's knock-out: the look point eases to wherever the cockpit sends it, the volume on
// its object fades in, and the killer is drawn by the camera on its object, above all else. Its object lies below the
// main camera, and is active only while it plays.
class KillCameraController final : public Component {
 public:
  // Seconds that the cockpit waits.
  struct DieEvent {
    void Fields(FieldVisitor& f);

    float dieAnnouncePhaseDuration = 1;
    float fadeOutDuration = 0.25f;
    float fadeInDuration = 0.25f;
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // `killer` may be empty.
  void Play(const Cockpit& cockpit, Ref<PlayerShared> killer);

  DieEvent dieEvent;

 private:
  void OnDisable() override;

  float duration = 1;
  Curve curveCameraInterpolation;
  Curve curvePostprocessWeight;

  float timeCount = 0;
  Ref<FollowTransform> follower;
  std::vector<std::pair<Ref<SceneObject>, int>> movedRenderers;  // with their own layers
};

}  // namespace Qel
