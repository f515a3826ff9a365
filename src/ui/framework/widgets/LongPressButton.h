#pragma once

#include "engine/ui/controls/Selectable.h"

namespace Qel {

// A control that distinguishes a long press from a short one.
class LongPressButton final : public Selectable {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerExit(const PointerEvent& event) override;

  bool IsLongPress() const { return isLongPress; }
  // Forgets the finger that is down.
  void CancelLongPress(bool callPressUp);

  Event<> OnPressUp;         // at every release
  Event<> OnLongPressBegin;  // then, in each later frame of it, the next two
  Event<float> OnPress;      // with the seconds since the finger came down
  Event<> OnLongPress;
  Event<> OnLongPressUp;

 private:
  void OnDisable() override;

  float durationThreshold = 0.5f;
  bool isPointerDown = false;
  bool isLongPress = false;
  double pressStartedTime = 0;
};

}  // namespace Qel
