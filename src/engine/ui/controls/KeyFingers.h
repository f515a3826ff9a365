#pragma once

#include "engine/input/InputEvent.h"
#include "engine/object/Event.h"
#include "engine/ui/layout/UiComponent.h"

// Components that let a keyboard and a mouse work an interface that was made for several fingers. Each puts a simulated
// finger on its own rectangle, so whatever listens there sees only touches.
namespace Qel {

// The base of these components. It presses only where nothing covers its object, and not while a text is typed.
class KeyFinger : public UiComponent {
 public:
  // Called once a frame, after the frame's keys have arrived and before its pointer events.
  void Poll();

 protected:
  virtual void FollowKeys() = 0;
  void OnDisable() override;

  bool IsDown() const { return fingerId.has_value(); }
  // Puts a new finger down at `origin`. Returns false if that point is covered.
  bool Press();
  // Moves the finger to an offset from its press, in the rectangle's units.
  void MoveTo(Vec2 offset);
  void MoveByPixels(Vec2 pixels);
  void Lift() { End(TouchPhase::Ended); }
  // Ends the touch so that it counts neither as a tap nor as a flick.
  void Cancel() { End(TouchPhase::Cancelled); }
  // Where W A S D or the arrow keys point: of length 1, or zero.
  static Vec2 KeyDirection();

  Vec2 origin{0.5f, 0.5f};  // in shares of the rectangle

 private:
  void End(TouchPhase phase);
  Vec2 ScreenPointAt(Vec2 offset) const;

  std::optional<int> fingerId;
  Vec2 position;
};

// Works a one-finger stick. The direction keys drag; `doubleTapKey` taps before the drag; `holdKey` rests the finger
// before the drag; `flickKey` flicks. Only a flick, a tap and the end of a hold lift the finger: all else cancels it.
//
// The drag after a tap only steers what runs straight ahead. So when its keys point sideways or back, the stick asks
// for the view to be turned that way, and those keys mean "ahead" until they are let go. The mouse steers that drag
// too.
class KeyStick final : public KeyFinger {
 public:
  void Fields(FieldVisitor& f) override;
  // Whether the direction keys move its finger.
  bool IsSteered() const { return IsDown() && KeyDirection() != Vec2(); }

  Key doubleTapKey = Key::Shift;
  Key holdKey = Key::MouseRight;
  Key flickKey = Key::Space;
  float radius = 100;       // of a drag. Keep it below the length at which the listener sees a flick
  float flickLength = 300;  // without a direction key the flick goes down
  float holdSeconds = 0.2f;
  float mouseSpeed = 600;  // in pixels a second, for the sharpest turn
  Event<float> onTurn;     // degrees to the right

 private:
  enum class Gesture { None, Drag, Tap, DragAfterTap, Hold, Flick };

  void FollowKeys() override;
  void ForgetReleasedKeys();
  Vec2 Direction() const;
  void FollowMouse();
  Gesture WantedGesture() const;
  void Begin(Gesture next);
  bool HasRested() const { return restedSeconds >= holdSeconds; }

  Gesture gesture = Gesture::None;
  int framesDown = 0;
  float restedSeconds = 0;
  float mouseSteering = 0;  // from -1, left, to 1
  Vec2 turnedAxes{};        // the keys that the view was turned for: -1, 0 or 1 on each axis
};

// Drags over its rectangle as the mouse moves while `key` is held, and perhaps while the player walks. The mouse
// pointer is captured meanwhile.
class MouseDrag final : public KeyFinger {
 public:
  void Fields(FieldVisitor& f) override;
  // Makes one whole drag at once. Call it while the key fingers are polled.
  void Swipe(Vec2 pixels);

  Key key = Key::MouseRight;
  float speed = 1;  // pixels of drag for each that the mouse moves
  // If above 0, it also drags while a direction key is held, and for so long afterwards: otherwise the pointer would
  // flicker between two keys.
  float secondsAfterWalk = 0;

 private:
  void FollowKeys() override;

  double walkEnd = 0;
};

// Presses its rectangle while one of its keys is held: a shortcut for a button or a card.
class KeyPress final : public KeyFinger {
 public:
  void Fields(FieldVisitor& f) override;

  Key key = Key::None;
  Key otherKey = Key::None;
  float radius = 0;  // the direction keys drag the finger this far

 private:
  void FollowKeys() override;
};

}  // namespace Qel
