#pragma once

#include "engine/object/Event.h"
#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {

// The base class of the controls. It tracks whether a control is interactable and pressed, and shows that state. It
// looks disabled only if it is switched off itself, not if a canvas group is.
class Selectable : public UiComponent, public IPressHandler, public IFocusHandler {
 public:
  enum class State { Normal, Pressed, Selected, Disabled };
  enum class Transition { None, Tint, Sprite };

  struct Colors {
    void Fields(FieldVisitor& f);

    Color normal;
    Color pressed{0.78f, 0.78f, 0.78f, 1};
    Color selected;
    Color disabled{0.5f, 0.5f, 0.5f, 1};
  };
  struct Sprites {
    void Fields(FieldVisitor& f);

    AssetRef<Sprite> pressed;
    AssetRef<Sprite> disabled;
  };

  void Fields(FieldVisitor& f) override;

  // The control's own flag, regardless of canvas groups.
  bool IsInteractableSelf() const { return interactable; }
  void SetInteractable(bool on);
  // Also considers the canvas groups above it. A control that is not interactable still blocks pointers.
  bool IsInteractable() const;
  State GetState() const;
  // The graphic that shows its state.
  Ref<Graphic> TargetGraphic() const { return targetGraphic ? targetGraphic : object->Get<Graphic>(); }
  // After a change to one of the three public fields.
  void ShowState();

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerExit(const PointerEvent& event) override;
  void OnPointerEnter(const PointerEvent& event) override;
  void OnSelect() override { Note(isSelected, true); }
  void OnDeselect() override { Note(isSelected, false); }

  Transition transition = Transition::Tint;
  Colors colors;
  Sprites sprites;
  Event<State> stateChanged;  // for showing it in other ways

 protected:
  bool IsUsable() const { return IsActiveAndEnabled() && IsInteractable(); }
  // If several fingers press it, only the first counts.
  bool IsPressedBy(const PointerEvent& event) const { return pressedBy == event.pointerId; }
  // In OnPointerClick: whether that is the finger which counted, and the control can still be used.
  bool AcceptsClick() const { return hasPressEnded && IsUsable(); }

  void OnEnable() override { ShowState(); }
  void OnDisable() override;
  void OnHierarchyChanged() override { ShowState(); }

 private:
  void Note(bool& flag, bool on);

  bool interactable = true;
  Ref<Graphic> targetGraphic;  // empty: that of its own object
  float pressedScale = 1;      // of the target graphic's object

  std::optional<int> pressedBy;
  bool hasPressEnded = false;  // with the last finger that lifted
  bool isPointerInside = false;
  bool isSelected = false;
  State shownState = State::Normal;
  Vec3 restingScale;
};

}  // namespace Qel
