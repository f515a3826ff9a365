#pragma once

#include "engine/base/Curve.h"
#include "engine/scene/Component.h"

namespace Qel {

class PlayableDirectorController;
class PlayerShared;

// Plays a warning timeline the faster, the nearer a dashing player is to being knocked down.
class DashDamageEffectController : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<PlayerShared> player;
  float targetDamageRate = 0;
  float currentDamageRate = 0;

 private:
  Ref<PlayableDirectorController> animEffect;
  Curve curveDamageRateToAnimSpeed;
  float transitionInterpolation = 0.5f;
};

}  // namespace Qel
