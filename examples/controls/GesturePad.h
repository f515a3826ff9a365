#pragma once

#include <map>

#include "engine/object/Event.h"
#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// A control of one's own, made from pointer events: one finger moves the sticker, two scale it, a long press resets it.
class GesturePad : public UiComponent, public IPressHandler, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override { f("sticker", sticker); }
  void FrameStep() override;

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;

  Event<const std::string&> recognized;

 private:
  float Spread() const { return glm::distance(fingers.begin()->second, fingers.rbegin()->second); }

  Ref<RectTransform> sticker;
  std::map<int, Vec2> fingers;
  std::optional<double> restingSince;
  std::string gesture;
};

}  // namespace Qel
