#pragma once

#include <bitset>
#include <deque>
#include <optional>
#include <span>
#include <vector>

#include "engine/input/InputEvent.h"
#include "engine/object/Event.h"
#include "engine/object/Service.h"

namespace Qel {

// A finger on the screen, or one that left it in this frame.
struct Touch {
  bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled; }

  int fingerId = 0;
  TouchPhase phase = TouchPhase::Began;
  Vec2 position;  // pixels from the lower left corner
  Vec2 delta;     // since the last frame
  float pressure = 1;
};

// A key that went down or repeats, or else text that was typed.
struct Keystroke {
  Key key = Key::None;
  std::string text;
  bool shift = false;
  bool control = false;
};

// Returns the key that a shortcut such as Ctrl+C means: the one of the pressed key's letter, however the keyboard is
// laid out, or the one in its place if no Latin letter is on it.
Key ShortcutKey(Key place, int character);

// The player's input in this frame. It changes only in FrameStage::Poll.
class Input : public Service<Input> {
 public:
  // Queues an event for the next FrameStage::Poll. The start and the end of a tap or key press always arrive in
  // different frames, however quick it is.
  void Feed(InputEvent event);
  bool HasBacklog() const { return !waiting.empty(); }
  // Whether the player last used a finger on the screen, and not a key or the mouse.
  bool IsTouchInUse() const { return isTouchInUse; }

  // In the order in which they began. The mouse is one of them while its left button is down.
  std::span<const Touch> Touches() const { return touches; }
  const Touch* FindTouch(int fingerId) const;

  bool IsHeld(Key key) const { return held[Bit(key)]; }
  bool WasPressed(Key key) const { return changed[Bit(key)] && IsHeld(key); }
  bool WasReleased(Key key) const { return changed[Bit(key)] && !IsHeld(key); }
  // Returns false if the key was pressed while the player was typing: that press only ends the typing.
  bool BackKeyReleased() const { return WasReleased(Key::Escape) && !escapeWasTyped; }

  // Returns nothing until the first mouse event.
  std::optional<Vec2> MousePosition() const { return mousePosition; }
  Vec2 MouseDelta() const { return mouseDelta; }
  Vec2 Wheel() const { return wheel; }
  // Radians a second; zero without a gyroscope, or while it is not enabled.
  Vec3 RotationRate() const { return gyroscopeEnabled ? rotationRate : Vec3(); }

  std::span<const Keystroke> Keystrokes() const { return keystrokes; }
  // What the input method proposes, and the player has not yet confirmed.
  const std::string& Composition() const { return composition; }
  // Asks the system for text, with its candidates shown near `area` of the screen.
  void StartTyping(const Rect& area) { typingArea = area; }
  void StopTyping();
  const std::optional<Rect>& TypingArea() const { return typingArea; }

  // Fingers that a component makes out of keys (ui/controls/KeyFingers.h). Call these two in FrameStage::Poll, after
  // Advance: they count at once, even a move in the frame of the press, and `fed` does not report them.
  std::optional<int> BeginSimulated(Vec2 position);
  void Simulate(const FingerEvent& event);
  // May be called at any time; it counts from the next frame on.
  void CancelSimulated(int fingerId);
  // Hides the mouse pointer and holds it in place until the next frame, so that MouseDelta has no limits.
  void CaptureMouse() { isMouseCaptured = true; }
  bool IsMouseCaptured() const { return isMouseCaptured; }

  // Cancels all touches and releases all keys, as when the window loses the focus.
  void ReleaseAll();
  // Moves on to the next frame. FrameStage::Poll does this.
  void Advance();

  bool multiTouchEnabled = true;  // without it, a finger that joins another is not seen
  bool gyroscopeEnabled = false;
  Event<const InputEvent&> fed;

 private:
  using Keys = std::bitset<static_cast<size_t>(Key::Count)>;
  static size_t Bit(Key key) { return static_cast<size_t>(key); }

  // Each returns false if the event has to wait for the next frame.
  bool Apply(const FingerEvent& event);
  bool Apply(const MouseEvent& event);
  bool Apply(const WheelEvent& event);
  bool Apply(const KeyEvent& event);
  bool Apply(const TextEvent& event);
  bool Apply(const GyroscopeEvent& event);

  static void MoveTouch(Touch& touch, const FingerEvent& event);

  std::deque<InputEvent> waiting;
  bool isTouchInUse = false;
  std::vector<Touch> touches;
  Keys held;
  Keys changed;
  bool escapeWasTyped = false;
  std::optional<Vec2> mousePosition;
  Vec2 mouseDelta;
  bool isMouseCaptured = false;
  int nextSimulatedFinger = 1000;
  Vec2 wheel;
  Vec3 rotationRate;
  std::vector<Keystroke> keystrokes;
  std::string composition;
  std::optional<Rect> typingArea;
};

}  // namespace Qel
