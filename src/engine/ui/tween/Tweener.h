#pragma once

#include <optional>

#include "engine/base/Curve.h"
#include "engine/scene/BoundEvent.h"
#include "engine/ui/tween/Ease.h"

namespace Qel {

// The base of the components that move one value of their object from `from` to `to`. It is enabled exactly while it
// plays: one that a template leaves enabled plays when it is first shown. Tweeners.cpp has the kinds.
class Tweener : public Component {
 public:
  enum class Style { Once, Loop, PingPong };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // From where it is.
  void Play(bool forward);
  void PlayForward() { Play(/*forward=*/true); }
  void PlayReverse() { Play(/*forward=*/false); }
  // From the start of that direction, after the delay.
  void PlayFromBeginning(bool forward = true);
  void Stop() { SetEnabled(false); }
  // Shows the pose at this share of its time, from which Play goes on.
  void Sample(float newFactor);
  float Factor() const { return factor; }

  int tweenGroup = 0;
  float duration = 0.3f;
  float delay = 0;
  BoundEvent<> onFinished;

 protected:
  // `blend` may leave 0 ... 1, where the ease overshoots.
  virtual void Apply(float blend) = 0;

 private:
  void OnEnable() override;

  Ease ease = Ease::Out;
  std::optional<Curve> curve;  // in place of the ease
  Style style = Style::Once;
  bool ignoreTimeScale = true;

  float factor = 0;
  bool isForward = true;
  float waited = 0;
};

}  // namespace Qel
