#pragma once

#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

// What fingers and the mouse do on the wanted poster. Both components stand on the object that holds the stickers.
namespace Qel {

class GangProfileStamp;
class ModelView;

// Moves the sticker that is pressed. A second finger makes it larger or smaller, and so does the wheel for the one
// under the mouse. A sticker that is dropped beside the poster is gone.
class StampCanvas final : public UiComponent, public IPressHandler, public IDragHandler, public IWheelHandler {
 public:
  // Null while none is pressed.
  Ref<GangProfileStamp> SelectedStamp() const { return selected; }

  void OnPointerDown(const PointerEvent& press) override;
  void OnPointerUp(const PointerEvent&) override;
  void OnDrag(const PointerEvent& drag) override;
  void OnWheel(Vec2 notches) override;

  Event<> onPressed;  // by a first finger, on a sticker or beside them all
  Event<> onSelected;

 private:
  struct Finger {
    int id;
    Vec2 start;
    Vec2 now;
  };

  Ref<GangProfileStamp> StampAt(Vec2 screenPoint) const;
  Vec2 ToPoster(Vec2 screenPoint) const { return Rectangle().ScreenToLocal(screenPoint).value_or(Vec2()); }

  Ref<GangProfileStamp> selected;
  std::vector<Finger> fingers;  // two at most
  Vec2 startPosition;
  float startScale = 1;
};

// Turns a drag that begins beside all stickers into a change of the gang's placement.
class GangProfileModelController final : public UiComponent, public IDragHandler {
 public:
  enum class Mode { None, Rotation, Scale, Move };

  void Fields(FieldVisitor& f) override;
  void OnDrag(const PointerEvent& drag) override;

  Mode mode = Mode::None;

 private:
  Ref<Qel::ModelView> ModelView;
};

}  // namespace Qel
