#pragma once

#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Opens or closes a round hole in the graphic on its object, around something else on the screen. That graphic covers
// the screen and has the material "UI/System/Wipe.mat", as in "UI/System/UIScreenWipe". It is enabled while it moves.
class UIScreenWipe final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // The radii are in pixels. It stops where it is if the target goes.
  void StartWipeTransition(Ref<RectTransform> target, float begin, float end, float seconds);
  // Closes the hole.
  void StopWipeTransition();

 private:
  void OnCreate() override;
  void SetRadius(float radius) const;

  Ref<RectTransform> targetRect;
  float radiusBegin = 0;
  float radiusEnd = 0;
  float duration = 0;
  float nowTime = 0;
};

}  // namespace Qel
