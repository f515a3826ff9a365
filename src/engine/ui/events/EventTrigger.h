#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/ui/events/PointerEvent.h"

namespace Qel {

// Hands the pointer events of its object to listeners elsewhere: for a view that has several pads or cards.
class EventTrigger final : public Component, public IPressHandler, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override;

  BoundEvent<const PointerEvent&> onPointerDown;
  BoundEvent<const PointerEvent&> onPointerUp;
  BoundEvent<const PointerEvent&> onBeginDrag;
  BoundEvent<const PointerEvent&> onDrag;
  BoundEvent<const PointerEvent&> onEndDrag;

 private:
  void OnPointerDown(const PointerEvent& event) override { onPointerDown(event); }
  void OnPointerUp(const PointerEvent& event) override { onPointerUp(event); }
  void OnBeginDrag(const PointerEvent& event) override { onBeginDrag(event); }
  void OnDrag(const PointerEvent& event) override { onDrag(event); }
  void OnEndDrag(const PointerEvent& event) override { onEndDrag(event); }
};

}  // namespace Qel
