/*
 * Turns touches into press, drag, click and focus calls on the nearest listening object. Dispatch
 * passes each touch to Follow, which keeps a Pointer record from its beginning to its end. A new
 * touch goes to Press, a later one through DropHidden, HandOver if a taker is waiting, Move and,
 * at its end, Release. The record of the last control press, lastPress, is shared by all fingers
 * and lets Press refuse a tap that was meant for a control now replaced.
 */
#include "engine/ui/events/EventSystem.h"

#include "engine/app/Screen.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {
namespace {

constexpr float DoubleTapReach = 0.05f;  // of the screen's shorter side

const FramePass dispatching(FrameStage::PointerEvents, "Pointer events", PassOf(&EventSystem::Dispatch));

template <class Handler>
bool IsListening(const Ref<Handler>& handler) {
  return handler && handler.template As<Component>()->IsActiveAndEnabled();
}

template <class Handler>
bool Listens(const SceneObject& object) {
  return std::ranges::any_of(object.GetAll<Handler>(), &IsListening<Handler>);
}

template <class Handler>
Ref<SceneObject> NearestWith(Ref<SceneObject> object) {
  while (object && !Listens<Handler>(*object)) object = object->Parent();
  return object;
}

// The control that takes a press on this graphic.
Ref<Selectable> ControlOf(const Ref<SceneObject>& graphic) {
  const Ref<SceneObject> taker = NearestWith<IPressHandler>(graphic);
  return taker ? taker->Get<Selectable>() : nullptr;
}

// A handler that was disabled during a gesture still receives the gesture's end.
template <class Handler, class... Parameters, class... Arguments>
void Send(Ref<SceneObject> object, void (Handler::*function)(Parameters...), const Arguments&... arguments) {
  if (!object) return;
  // Decided before the loop, as handlers may change what is enabled. If one is enabled, the
  // disabled ones beside it are skipped; if none is, all receive the call.
  const bool hasStopped = !Listens<Handler>(*object);
  for (const Ref<Handler>& handler : object->GetAll<Handler>()) {
    if (!handler || !(hasStopped || IsListening(handler))) continue;
    const Component& component = *handler.template As<Component>();
    try {
      (*handler.*function)(arguments...);
    } catch (...) {
      // Caught per handler, so that a failure doesn't keep the event from the others or break off
      // the gesture's bookkeeping.
      ComponentClass::ReportFailure(component);
    }
  }
}

}  // namespace

bool EventSystem::IsPointerOverInterface(int pointerId) const {
  const Touch* touch = Input::I()->FindTouch(pointerId);
  if (touch) return bool(Canvas::Raycast(touch->position).object);
  const std::optional<Vec2> mouse = Input::I()->MousePosition();
  return pointerId == MouseFinger && mouse && Canvas::Raycast(*mouse).object;
}

void EventSystem::SetSelected(Ref<SceneObject> object) {
  if (object == selected) return;
  Send(std::exchange(selected, object), &IFocusHandler::OnDeselect);
  // An OnDeselect handler may have selected something else. That inner call has sent its own
  // OnSelect, so this object must not get one.
  if (object == selected) Send(object, &IFocusHandler::OnSelect);
}

void EventSystem::WatchLastPress() {
  const Ref<Selectable> there = lastPress ? ControlOf(Canvas::Raycast(lastPress->position).object) : nullptr;
  // An empty place leaves nowThere as it was. If A took the press, vanishes, and B appears there
  // at 2.0 s, changeTime is 2.0 and presses on B are refused until 2.5 s.
  if (there && std::exchange(lastPress->nowThere, there) != there) lastPress->changeTime = Time::Now();
}

bool EventSystem::IsInLastPlace(Vec2 screenPoint) const {
  const Vec2 screen = Screen::I()->Size();
  // On a screen of 1920 by 1080 the reach is 0.05 * 1080 = 54 pixels.
  return lastPress && glm::distance(screenPoint, lastPress->position) < DoubleTapReach * std::min(screen.x, screen.y);
}

bool EventSystem::IsTooSoon(Vec2 screenPoint) {
  // Looks again, as the interface may have changed since Dispatch began.
  WatchLastPress();
  return IsInLastPlace(screenPoint) && lastPress->nowThere != lastPress->taker &&
         Time::Now() - lastPress->changeTime < DoubleTapSeconds;
}

void EventSystem::Dispatch() {
  WatchLastPress();
  // Cleared before any handler runs, so a request made during this pass waits for the next one.
  const Ref<SceneObject> taker = std::exchange(pointerTaker, nullptr);
  for (const Touch& touch : Input::I()->Touches()) Follow(touch, taker);
  TurnWheel();
}

void EventSystem::Follow(const Touch& touch, const Ref<SceneObject>& taker) {
  if (touch.phase == TouchPhase::Began && touch.delta != Vec2()) {  // a simulated finger may press and move at once
    // Began at 130 with a delta of 30 becomes a press at 100 and then a move to 130, so the press
    // hits what lay under its start.
    Follow({touch.fingerId, TouchPhase::Began, touch.position - touch.delta}, nullptr);
    return Follow({touch.fingerId, TouchPhase::Moved, touch.position, touch.delta}, nullptr);
  }
  if (touch.phase == TouchPhase::Began) pointers[touch.fingerId] = {{.pressPosition = touch.position}};
  const auto found = pointers.find(touch.fingerId);
  // A finger whose beginning was not seen has no record and is ignored until it goes down again.
  if (found == pointers.end()) return;

  Pointer& pointer = found->second;
  PointerEvent& event = pointer.event;
  const Canvas::Hit hit = Canvas::Raycast(touch.position);
  event = {touch.fingerId, touch.position,    touch.delta,      event.pressPosition,
           hit.object,     hit.worldPosition, event.isDragging, touch.phase == TouchPhase::Cancelled};
  if (touch.phase == TouchPhase::Began) return Press(pointer);

  // Hidden handlers get their cancelled end first, before the pointer is handed over or moved.
  DropHidden(pointer);
  if (taker && !touch.IsOver()) HandOver(pointer, taker);
  Move(pointer);
  if (!touch.IsOver()) return;
  Release(pointer);
  pointers.erase(found);
}

void EventSystem::Press(Pointer& pointer) {
  pointer.touched = pointer.event.hovered;
  SetSelected(NearestWith<IFocusHandler>(pointer.touched));
  pointer.pressed = NearestWith<IPressHandler>(pointer.touched);
  const Vec2 place = pointer.event.position;
  const Ref<Selectable> control = ControlOf(pointer.touched);
  // Withholds just the press: the focus has already moved, and OnDragPossible is still sent below,
  // so a list can be dragged from here.
  if (control && IsTooSoon(place)) pointer.pressed = nullptr;
  const bool isTaken = pointer.pressed && (!control || control->IsInteractable());
  // A press that nobody takes in the same place keeps the old record, so tapping on meanwhile
  // doesn't lift the protection.
  if (isTaken || !IsInLastPlace(place)) lastPress.reset();
  if (isTaken && control) lastPress = {place, control, control};
  Send(pointer.pressed, &IPressHandler::OnPointerDown, pointer.event);
  Send(NearestWith<IDragHandler>(pointer.touched), &IDragHandler::OnDragPossible, pointer.event);
}

void EventSystem::DropHidden(Pointer& pointer) {
  PointerEvent cancelled = pointer.event;
  cancelled.isCancelled = true;
  if (pointer.pressed && !Listens<IPressHandler>(*pointer.pressed)) {
    // Emptied before the call, so that Release sends no second up for this press.
    Send(std::exchange(pointer.pressed, nullptr), &IPressHandler::OnPointerUp, cancelled);
  }
  if (pointer.dragged && !Listens<IDragHandler>(*pointer.dragged)) {
    pointer.passedThreshold = false;  // so the drag goes on once its handler is back
    Send(std::exchange(pointer.dragged, nullptr), &IDragHandler::OnEndDrag, cancelled);
  }
}

void EventSystem::HandOver(Pointer& pointer, const Ref<SceneObject>& taker) {
  PointerEvent event = pointer.event;
  // The finger counts by where it went down, not by where it is now, and the taker must be what a
  // press there reaches.
  if (NearestWith<IPressHandler>(Canvas::Raycast(event.pressPosition).object) != taker) return;
  event.isCancelled = true;
  Send(pointer.pressed, &IPressHandler::OnPointerUp, event);
  Send(pointer.dragged, &IDragHandler::OnEndDrag, event);

  event.isCancelled = event.isDragging = false;
  // Starts from a fresh record, without the old drag or threshold, and replays the press at its
  // original position.
  pointer = {.event = event};
  pointer.event.position = event.pressPosition;
  pointer.event.hovered = taker;
  Press(pointer);
  // Its way since the press counts as one drag.
  pointer.event = event;
  // Pressed at x = 100 and now at 160 gives a delta of 60. Move runs next, finds the default
  // threshold of 10 passed, and can begin the drag and send this delta at once.
  pointer.event.delta = event.position - event.pressPosition;
}

void EventSystem::Move(Pointer& pointer) {
  const PointerEvent& event = pointer.event;
  const bool isInside = pointer.pressed && NearestWith<IPressHandler>(event.hovered) == pointer.pressed;
  if (std::exchange(pointer.isInside, isInside) != isInside) {
    Send(pointer.pressed, isInside ? &IPressHandler::OnPointerEnter : &IPressHandler::OnPointerExit, event);
  }
  // While nobody takes the drag, passedThreshold stays false and the drag is offered again on
  // later moves.
  if (!pointer.passedThreshold && glm::distance(event.position, event.pressPosition) >= dragThreshold) {
    BeginDrag(pointer);
  }
  if (event.delta != Vec2()) Send(pointer.dragged, &IDragHandler::OnDrag, event);
}

void EventSystem::BeginDrag(Pointer& pointer) {
  const auto takes = [&pointer](const Ref<IDragHandler>& handler) {
    return IsListening(handler) && handler->TakesDrag(pointer.event);
  };
  // Searches from the touched graphic, not the pressed object, so a drag handler below the pressed
  // one can take it too.
  Ref<SceneObject> taker = pointer.touched;
  while (taker && std::ranges::none_of(taker->GetAll<IDragHandler>(), takes)) taker = taker->Parent();
  if (!taker) return;

  pointer.passedThreshold = true;
  pointer.dragged = taker;
  pointer.event.isDragging = true;
  lastPress.reset();  // it was no tap
  if (pointer.pressed != taker) {
    // Sent with isDragging set and before OnBeginDrag, which is how a slider knows that something
    // else took its drag.
    Send(std::exchange(pointer.pressed, nullptr), &IPressHandler::OnPointerUp, pointer.event);
  }
  Send(taker, &IDragHandler::OnBeginDrag, pointer.event);
}

void EventSystem::Release(Pointer& pointer) {
  const PointerEvent& event = pointer.event;
  // The up must precede the click, as Selectable::AcceptsClick relies on what OnPointerUp stored.
  Send(pointer.pressed, &IPressHandler::OnPointerUp, event);
  if (pointer.isInside && !event.isDragging && !event.isCancelled) {
    Send(pointer.pressed, &IPressHandler::OnPointerClick, event);
  }
  Send(pointer.dragged, &IDragHandler::OnEndDrag, event);
}

void EventSystem::TurnWheel() {
  const Input& input = *Input::I();
  if (input.Wheel() == Vec2() || !input.MousePosition()) return;
  const Ref<SceneObject> hovered = Canvas::Raycast(*input.MousePosition()).object;
  lastPress.reset();  // what this brings under the mouse may be pressed at once
  Send(NearestWith<IWheelHandler>(hovered), &IWheelHandler::OnWheel, input.Wheel());
}

}  // namespace Qel
