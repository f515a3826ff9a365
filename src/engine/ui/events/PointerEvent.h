#pragma once

#include "engine/input/InputEvent.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// The longest pause within a double tap.
constexpr float DoubleTapSeconds = 0.5f;

// One finger, or the mouse, as a handler sees it. Positions are pixels from the screen's lower left corner.
struct PointerEvent {
  int pointerId = MouseFinger;
  Vec2 position;
  Vec2 delta;  // since the last frame
  Vec2 pressPosition;
  Ref<SceneObject> hovered;  // the graphic that is under it now, whoever took the press
  Vec3 worldPosition;        // where that one is hit; zero without one
  bool isDragging = false;
  bool isCancelled = false;  // it ends though the finger didn't lift: the system took it, or the handler was hidden
};

// An event goes to the touched object if it has an enabled handler for that event, and otherwise to the nearest
// ancestor that has one. All handlers on that object receive it, and keep receiving that pointer's events wherever it
// moves.

class IPressHandler {
 public:
  virtual void OnPointerDown(const PointerEvent&) {}
  // Follows every down, also when the handler was hidden meanwhile, or a drag has taken the pointer elsewhere.
  virtual void OnPointerUp(const PointerEvent&) {}
  // After the up, if the pointer is still over the object and no drag has begun.
  virtual void OnPointerClick(const PointerEvent&) {}
  // The pressing pointer has left the object, or come back.
  virtual void OnPointerExit(const PointerEvent&) {}
  virtual void OnPointerEnter(const PointerEvent&) {}

 protected:
  ~IPressHandler() = default;
};

class IDragHandler {
 public:
  // A pointer went down on it or below it.
  virtual void OnDragPossible(const PointerEvent&) {}
  // Asked when the pointer has passed the threshold. A drag that it declines is offered to those above.
  virtual bool TakesDrag(const PointerEvent&) const { return true; }
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnEndDrag(const PointerEvent&) {}

 protected:
  ~IDragHandler() = default;
};

class IWheelHandler {
 public:
  virtual void OnWheel(Vec2 notches) = 0;

 protected:
  ~IWheelHandler() = default;
};

// Of the object that was pressed last.
class IFocusHandler {
 public:
  virtual void OnSelect() {}
  // Comes before any event of the press that takes the focus away.
  virtual void OnDeselect() {}

 protected:
  ~IFocusHandler() = default;
};

// Makes holes in the graphics on and below its object, through which pointers reach what lies beneath.
class IRaycastFilter {
 public:
  virtual bool IsHitAt(Vec2 screenPoint) const = 0;

 protected:
  ~IRaycastFilter() = default;
};

}  // namespace Qel
