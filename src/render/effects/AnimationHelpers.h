#pragma once

#include <optional>
#include <string>

#include "engine/base/Curve.h"
#include "engine/scene/Component.h"

// Small components that drive a timeline or an animator of an effect.
namespace Qel {

class Animator;
class PlayableDirector;

// Starts the timeline on its object in step with the oldest running one that has the same key.
class PlayableDirectorSync : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  std::string key;

 private:
  void OnEnable() override { isSynced = false; }
  void FrameStep() override;

  bool isSynced = false;
};

// Applies an animator's pose in the frame in which its object is switched on.
class UpdateAnimatorOnEnable : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Animator> animator;

 private:
  void OnEnable() override;
};

// Plays a warning timeline the faster, the nearer a dashing player is to being knocked down.
class DashDamageEffectController : public Component {
 public:
  // What the viewed player has taken during a dash, and how much knocks them down.
  struct DashDamage {
    float accumulated = 0;
    float limit = 0;
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<PlayableDirector> animEffect;
  Curve curveDamageRateToAnimSpeed;
  float transitionInterpolation = 0.5f;

  std::optional<DashDamage> dash;  // its owner writes this every frame; empty outside a dash
  float targetDamageRate = 0;
  float currentDamageRate = 0;
};

}  // namespace Qel
