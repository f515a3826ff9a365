/*
 * Turns held keys and mouse motion into simulated touches. Once a frame, Poll forgets a finger
 * whose touch is gone, cancels it while text is typed, and otherwise calls the component's
 * FollowKeys. That presses, moves and ends a single finger through the base, which holds its id
 * and its position in pixels; without an id, moving or ending sends nothing. KeyStick adds a state
 * machine: WantedGesture chooses, Begin ends the old touch and presses a new one, and FollowKeys
 * then moves it.
 */
#include "engine/ui/controls/KeyFingers.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/input/Input.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/Canvas.h"

namespace Qel {
namespace {

const Registered<KeyStick, MouseDrag, KeyPress> registered;

constexpr int AfterTheInput = 200;
const FramePass polling(
    FrameStage::Poll, "Key fingers", [] { ForEachEnabled<KeyFinger>(&KeyFinger::Poll); }, AfterTheInput);

}  // namespace

void KeyFinger::Poll() {
  if (fingerId && !Input::I()->FindTouch(*fingerId)) fingerId.reset();  // the window lost the focus
  if (Input::I()->TypingArea()) return Cancel();
  FollowKeys();
}

void KeyFinger::OnDisable() {
  if (fingerId && Input::IfCreated()) Input::I()->CancelSimulated(*fingerId);
  fingerId.reset();
}

Vec2 KeyFinger::ScreenPointAt(Vec2 offset) const {
  const Rect area = Rectangle().LocalRect();
  return Rectangle().LocalToScreen(area.Min() + area.Size() * origin + offset);
}

bool KeyFinger::Press() {
  position = ScreenPointAt({});
  // The press goes ahead only if what the point hits first lies below this object; otherwise no
  // touch begins and `fingerId` stays empty.
  const Ref<SceneObject> topmost = Canvas::Raycast(position).object;
  if (topmost && topmost->IsBelow(*object)) fingerId = Input::I()->BeginSimulated(position);
  return IsDown();
}

// Only the difference to the target is added, so passing the same offset in every frame doesn't
// add up.
void KeyFinger::MoveTo(Vec2 offset) { MoveByPixels(ScreenPointAt(offset) - position); }

void KeyFinger::MoveByPixels(Vec2 pixels) {
  position += pixels;
  if (fingerId) Input::I()->Simulate({*fingerId, TouchPhase::Moved, position});
}

void KeyFinger::End(TouchPhase phase) {
  // The id is taken out before Simulate runs, so IsDown is already false during that call.
  if (fingerId) Input::I()->Simulate({*std::exchange(fingerId, std::nullopt), phase, position});
}

Vec2 KeyFinger::KeyDirection() {
  const auto held = [](Key letter, Key arrow) { return Input::I()->IsHeld(letter) || Input::I()->IsHeld(arrow); };
  // Opposite keys cancel out: A with D gives 0, while D with W gives about (0.71, 0.71).
  return Normalized(
      Vec2(held(Key::D, Key::Right) - held(Key::A, Key::Left), held(Key::W, Key::Up) - held(Key::S, Key::Down)));
}

void KeyStick::Fields(FieldVisitor& f) {
  f("origin", origin);
  f("doubleTapKey", doubleTapKey);
  f("holdKey", holdKey);
  f("flickKey", flickKey);
  f("radius", radius);
  f("flickLength", flickLength);
  f("holdSeconds", holdSeconds);
  f("mouseSpeed", mouseSpeed);
}

void KeyStick::ForgetReleasedKeys() {
  // An axis stays turned only while its keys point as they did at the turn. The hold key counts as
  // letting go of all of them.
  const Vec2 held = Input::I()->IsHeld(holdKey) ? Vec2() : glm::sign(KeyDirection());
  if (held.x != turnedAxes.x) turnedAxes.x = 0;
  if (held.y != turnedAxes.y) turnedAxes.y = 0;
}

Vec2 KeyStick::Direction() const {
  // After a turn for D, holding D gives (1, 0) - (1, 0), and the zero y becomes 1: straight ahead.
  Vec2 axes = glm::sign(KeyDirection()) - turnedAxes;
  if (turnedAxes != Vec2() && axes.y == 0) axes.y = 1;
  return Normalized(axes);
}

// Smoothed, since a mouse doesn't report in every frame.
void KeyStick::FollowMouse() {
  constexpr float SmoothSeconds = 0.08f;
  const float seconds = Time::Delta();
  if (seconds <= 0) return;
  // 5 pixels in a sixtieth of a second are 300 a second, so at a `mouseSpeed` of 600 the steering
  // aims for 0.5.
  const float wanted = std::clamp(Input::I()->MouseDelta().x / seconds / mouseSpeed, -1.0f, 1.0f);
  // The exponential makes the smoothing independent of the frame rate: after 0.08 seconds about
  // 63% of the gap is closed.
  mouseSteering = glm::mix(mouseSteering, wanted, 1 - std::exp(-seconds / SmoothSeconds));
}

KeyStick::Gesture KeyStick::WantedGesture() const {
  const Input& input = *Input::I();
  // The order of these tests is the priority of the keys. A flick is wanted only in the frame of
  // its key press, so the next poll normally begins something else, and that lifts the finger.
  if (input.WasPressed(flickKey)) return Gesture::Flick;
  if (input.IsHeld(holdKey)) return Gesture::Hold;
  if (KeyDirection() == Vec2()) return Gesture::None;
  if (!input.IsHeld(doubleTapKey)) return Gesture::Drag;
  // What the finger was doing has a frame to end before the view turns.
  if (Direction().y <= 0 && gesture != Gesture::None) return Gesture::None;
  return gesture == Gesture::Tap || gesture == Gesture::DragAfterTap ? Gesture::DragAfterTap : Gesture::Tap;
}

void KeyStick::FollowKeys() {
  // A touch that was lost, or a press that found its point covered, leaves no finger. Resetting
  // the gesture lets it begin again if it is still wanted.
  if (!IsDown()) gesture = Gesture::None;
  ForgetReleasedKeys();
  if (const Gesture wanted = WantedGesture(); wanted != gesture) Begin(wanted);
  if (!IsDown()) return;

  if (gesture == Gesture::Tap && Direction().y <= 0) {
    // D alone gives atan2(1, 0), a turn of 90 degrees; S alone gives 180. Noting the keys in
    // `turnedAxes` afterwards makes Direction point ahead, so the turn isn't asked for again.
    onTurn(Degrees(std::atan2(Direction().x, Direction().y)));
    turnedAxes = glm::sign(KeyDirection());
  }
  const Vec2 direction = Direction();
  if (gesture == Gesture::Flick) return MoveTo((direction == Vec2() ? Vec2(0, -1) : direction) * flickLength);
  if (gesture == Gesture::Hold && !HasRested()) {
    if (framesDown++ > 0) restedSeconds += Time::Delta();  // the first frame's time passed before the press
    return;
  }
  if (gesture == Gesture::DragAfterTap) {
    FollowMouse();
    return MoveTo(Normalized(direction + Vec2(mouseSteering, 0)) * radius);
  }
  MoveTo(direction * radius);
}

void KeyStick::Begin(Gesture next) {
  // A tap that its drag doesn't follow is cancelled, and so is a hold that ends before
  // `holdSeconds`.
  const bool lifts = gesture == Gesture::Flick || (gesture == Gesture::Tap && next == Gesture::DragAfterTap) ||
                     (gesture == Gesture::Hold && HasRested());
  lifts ? Lift() : Cancel();
  gesture = next;
  framesDown = 0;
  restedSeconds = mouseSteering = 0;
  if (next != Gesture::None) Press();
}

void MouseDrag::Fields(FieldVisitor& f) {
  f("origin", origin);
  f("key", key);
  f("speed", speed);
  f("secondsAfterWalk", secondsAfterWalk);
}

void MouseDrag::Swipe(Vec2 pixels) {
  // Uses a finger that is already down, if there is one. As the swipe ends it, a key still held
  // has to press anew at the next poll.
  if (!IsDown() && !Press()) return;
  MoveByPixels(pixels);
  Cancel();
}

void MouseDrag::FollowKeys() {
  Input& input = *Input::I();
  // With `secondsAfterWalk` at 0 this is the present moment, which the next test counts as over,
  // so walking alone doesn't drag.
  if (KeyDirection() != Vec2()) walkEnd = Time::Real() + secondsAfterWalk;
  if (!input.IsHeld(key) && Time::Real() >= walkEnd) return Cancel();
  const bool isNew = !IsDown();
  // The mouse is captured only once a finger is down, so a covered rectangle leaves the pointer
  // free.
  if (isNew && !Press()) return;
  input.CaptureMouse();
  // In the first frame, the motion is the pointer's way to where it clicked.
  if (!isNew) MoveByPixels(input.MouseDelta() * speed);
}

void KeyPress::Fields(FieldVisitor& f) {
  f("origin", origin);
  f("key", key);
  f("otherKey", otherKey);
  f("radius", radius);
}

void KeyPress::FollowKeys() {
  const Input& input = *Input::I();
  if (!input.IsHeld(key) && !input.IsHeld(otherKey)) return Lift();
  // Needs a fresh key press: a key held since the point was covered does nothing when it is
  // uncovered.
  if (!IsDown() && (input.WasPressed(key) || input.WasPressed(otherKey))) Press();
  MoveTo(KeyDirection() * radius);
}

}  // namespace Qel
