#pragma once

#include <string>
#include <variant>

#include "engine/base/EnumName.h"
#include "engine/base/Math.h"

namespace Qel {

// clang-format off
enum class Key {
  None,
  A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0,
  F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
  Enter, Escape, Backspace, Tab, Space, Delete, Home, End, PageUp, PageDown,
  Left, Right, Up, Down, Shift, Control, Alt,
  MouseRight, MouseMiddle,  // the left button is a touch
  Count,
};
// clang-format on
template <>
inline constexpr int EnumLimit<Key> = static_cast<int>(Key::Count);

// The finger that the mouse's left button stands for. Real fingers count from 0.
inline constexpr int MouseFinger = -1;

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

// Positions are pixels from the screen's lower left corner.
struct FingerEvent {
  int fingerId = 0;
  TouchPhase phase = TouchPhase::Began;
  Vec2 position;
  float pressure = 1;
};
// The mouse has moved, with or without a button.
struct MouseEvent {
  Vec2 position;
  Vec2 delta;
};
struct WheelEvent {
  Vec2 notches;  // y is positive away from the player
};
// Another `down` for a key that is held is a repeat.
struct KeyEvent {
  Key key = Key::None;
  bool down = true;
};
struct TextEvent {
  std::string text;
  bool isComposing = false;  // the input method's proposal so far, which replaces its last one
};
struct GyroscopeEvent {
  Vec3 rotationRate;  // radians a second
};

// One input event, from a device or a script.
using InputEvent = std::variant<FingerEvent, MouseEvent, WheelEvent, KeyEvent, TextEvent, GyroscopeEvent>;

}  // namespace Qel
