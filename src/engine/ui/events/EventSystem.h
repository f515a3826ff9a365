#pragma once

#include <map>
#include <optional>

#include "engine/object/Service.h"
#include "engine/ui/events/PointerEvent.h"

namespace Qel {

class Selectable;
struct Touch;

// Turns touches into the events of PointerEvent.h, in FrameStage::PointerEvents. It begins with the first canvas.
class EventSystem : public Service<EventSystem> {
 public:
  // Whether that finger, or the mouse, is over a graphic that takes pointers.
  bool IsPointerOverInterface(int pointerId = MouseFinger) const;

  Ref<SceneObject> Selected() const { return selected; }
  void SetSelected(Ref<SceneObject> object);

  // For a control that appears under resting fingers: each pointer that went down where it lies now presses it anew,
  // whoever had that pointer. It happens in the next Dispatch.
  void TakePointers(Ref<SceneObject> taker) { pointerTaker = taker; }

  // Whether a press on a control there would be the second half of a double tap that was meant for another one: a
  // control in this place took the last press, and now another control has been there for less than DoubleTapSeconds.
  // Such a press is sent to nobody. What is no control, such as the battle's pad, takes every press.
  bool IsTooSoon(Vec2 screenPoint);

  void Dispatch();

  float dragThreshold = 10;  // pixels

 private:
  struct Pointer {
    PointerEvent event;
    Ref<SceneObject> touched;  // the graphic at the press
    Ref<SceneObject> pressed;
    Ref<SceneObject> dragged;
    bool isInside = true;
    bool passedThreshold = false;
  };

  // The last press, if a control took it. Further ones in the same place that nobody takes, as while a screen closes,
  // change nothing.
  struct ControlPress {
    Vec2 position;
    Ref<Selectable> taker;
    Ref<Selectable> nowThere;  // the control that lies there, or did last
    double changeTime = 0;     // when it took the place of another one
  };

  void Follow(const Touch& touch, const Ref<SceneObject>& taker);
  void Press(Pointer& pointer);
  void Move(Pointer& pointer);
  void BeginDrag(Pointer& pointer);
  void Release(Pointer& pointer);
  void DropHidden(Pointer& pointer);
  void HandOver(Pointer& pointer, const Ref<SceneObject>& taker);
  void TurnWheel();
  void WatchLastPress();
  bool IsInLastPlace(Vec2 screenPoint) const;

  std::map<int, Pointer> pointers;
  std::optional<ControlPress> lastPress;
  Ref<SceneObject> pointerTaker;
  Ref<SceneObject> selected;
};

}  // namespace Qel
