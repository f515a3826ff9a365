#pragma once

#include <map>
#include <optional>

#include "engine/object/Service.h"
#include "engine/ui/events/PointerEvent.h"

namespace Qel {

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

  // Whether a press there would be the second half of a double tap that was meant for what lay there before: the place
  // is that of the last press, and what lies there has changed within DoubleTapSeconds. Such a press is sent to nobody.
  // The handler that took the last press may always be pressed again, as may all that are no controls.
  bool IsTooSoon(const SceneObject& handler, Vec2 screenPoint);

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

  // The last press that was not too soon.
  struct LastPress {
    Vec2 position;
    Ref<SceneObject> taker;            // the handler that took a press last
    Ref<SceneObject> nowThere;         // what a press in that place would go to
    std::optional<double> changeTime;  // when that changed last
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

  std::map<int, Pointer> pointers;
  std::optional<LastPress> lastPress;
  Ref<SceneObject> pointerTaker;
  Ref<SceneObject> selected;
};

}  // namespace Qel
