#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/ui/events/PointerEvent.h"

namespace Qel {

class RectTransform;

// Reports a touch that both begins and ends outside an area, for closing a pop-up with a tap beside it. The mouse
// doesn't count.
class OutsideClickDetector : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<RectTransform> protectedArea;
  BoundEvent<> onClick;

 private:
  std::vector<int> outsideFingerIds;
};

// Hands the clicks on its object to listeners elsewhere.
class PointerClickEventTrigger : public Component, public IPressHandler {
 public:
  void Fields(FieldVisitor& f) override;

  BoundEvent<const PointerEvent&> onPointerClickEvent;

 private:
  void OnPointerClick(const PointerEvent& event) override { onPointerClickEvent(event); }
};

}  // namespace Qel
