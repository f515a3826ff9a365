#include "core/ISafeAreaEventHandler.h"
#include "engine/fields/Fields.h"
#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// A dialog's header: dragging it moves `target`, which is back in its place when it is shown next, and when the screen
// changes its shape and might leave it out of reach.
class DragHandle final : public UiComponent, public IDragHandler, public ISafeAreaEventHandler {
 public:
  void Fields(FieldVisitor& f) override { f("target", target); }

  void OnBeginDrag(const PointerEvent& event) override {
    if (!home) home = target->AnchoredPosition();
    grip = target->AnchoredPosition() - InParent(event.pressPosition);
  }

  // Nothing is hovered outside the screen, so the dialog can't be dragged out of reach.
  void OnDrag(const PointerEvent& event) override {
    if (event.hovered) target->SetAnchoredPosition(InParent(event.position) + grip);
  }

  void OnSafeAreaChanged(const Rect&) override { GoHome(); }

 private:
  void OnEnable() override { GoHome(); }

  void GoHome() const {
    if (home) target->SetAnchoredPosition(*home);
  }

  Vec2 InParent(Vec2 screenPoint) const {
    return RectTransform::Of(*target->object->Parent()).ScreenToLocal(screenPoint).value_or(Vec2());
  }

  Ref<RectTransform> target;
  std::optional<Vec2> home;
  Vec2 grip;
};

const Registered<DragHandle> registered;

}  // namespace Qel
