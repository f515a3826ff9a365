#pragma once

#include "engine/object/Event.h"
#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Lets the player lift its object out of a list: after a short press, a copy of it follows the finger. A quicker drag
// scrolls the list as ever.
class CardLift final : public UiComponent, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void OnDragPossible(const PointerEvent&) override;
  bool TakesDrag(const PointerEvent&) const override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  bool IsLifted() const { return bool(lifted); }

  Event<> onLifted;
  // With the graphic on which it was dropped: empty beside all of them, and if the system took the finger.
  Event<Ref<SceneObject>> onDropped;

 private:
  void OnDisable() override;

  float holdSeconds = 0.2f;

  double pressedAt = 0;
  Ref<RectTransform> lifted;
};

}  // namespace Qel
