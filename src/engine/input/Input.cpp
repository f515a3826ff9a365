/*
 * Turns a queue of input events into the state of one frame. Feed tells the listeners of `fed` and
 * queues the event; Advance clears what belonged to the last frame, then applies events in order
 * until an Apply overload refuses one. That event stays at the front and holds back those behind
 * it, which keeps their order. Simulated fingers are applied directly where possible, so they must
 * come after Advance in a frame.
 */
#include "engine/input/Input.h"

#include <algorithm>
#include <map>

#include "engine/frame/Frame.h"

namespace Qel {
namespace {

constexpr int AfterTheDevices = 100;
const FramePass advancing(FrameStage::Poll, "Input", PassOf(&Input::Advance), AfterTheDevices);

}  // namespace

Key ShortcutKey(Key place, int character) {
  // With 'c', A + 2 gives Key::C, wherever that key sits. Other characters, such as digits, fall
  // back to the place.
  const bool isLetter = character >= 'a' && character <= 'z';
  return isLetter ? static_cast<Key>(static_cast<int>(Key::A) + character - 'a') : place;
}

void Input::Feed(InputEvent event) {
  fed(event);
  if (const auto* finger = std::get_if<FingerEvent>(&event); finger && finger->phase == TouchPhase::Began) {
    isTouchInUse = finger->fingerId != MouseFinger;
  }
  if (std::holds_alternative<KeyEvent>(event)) isTouchInUse = false;
  waiting.push_back(std::move(event));
}

const Touch* Input::FindTouch(int fingerId) const {
  const auto found = std::ranges::find(touches, fingerId, &Touch::fingerId);
  return found == touches.end() ? nullptr : &*found;
}

void Input::StopTyping() {
  typingArea.reset();
  composition.clear();
}

std::optional<int> Input::BeginSimulated(Vec2 position) {
  const int fingerId = nextSimulatedFinger++;
  Apply(FingerEvent{fingerId, TouchPhase::Began, position});
  // The press is dropped if multi-touch is off and another finger is down, so look whether it
  // became a touch.
  return FindTouch(fingerId) ? std::optional(fingerId) : std::nullopt;
}

void Input::Simulate(const FingerEvent& event) {
  const auto touch = std::ranges::find(touches, event.fingerId, &Touch::fingerId);
  if (touch == touches.end() || touch->IsOver()) return;
  // Apply would refuse a move in the frame of the press. Here the touch moves at once and its
  // phase stays Began.
  if (touch->phase == TouchPhase::Began && event.phase == TouchPhase::Moved) return MoveTouch(*touch, event);
  if (!Apply(event)) waiting.push_back(event);
}

void Input::CancelSimulated(int fingerId) {
  if (const Touch* touch = FindTouch(fingerId)) {
    waiting.push_back(FingerEvent{fingerId, TouchPhase::Cancelled, touch->position});
  }
}

void Input::MoveTouch(Touch& touch, const FingerEvent& event) {
  touch.delta += event.position - touch.position;
  touch.position = event.position;
  touch.pressure = event.pressure;
}

void Input::ReleaseAll() {
  // Waiting events come second and overwrite the touches' positions, so a finger whose press is
  // still queued is cancelled too, at its latest place.
  std::map<int, Vec2> fingers;
  for (const Touch& touch : touches) fingers[touch.fingerId] = touch.position;
  for (const InputEvent& event : waiting) {
    if (const auto* finger = std::get_if<FingerEvent>(&event)) fingers[finger->fingerId] = finger->position;
  }
  for (const auto& [fingerId, position] : fingers) Feed(FingerEvent{fingerId, TouchPhase::Cancelled, position});
  for (size_t bit = 0; bit < held.size(); ++bit) {
    if (held[bit]) Feed(KeyEvent{static_cast<Key>(bit), false});
  }
}

void Input::Advance() {
  // Touches that ended stay in the list for one frame, so that others can see the end.
  std::erase_if(touches, std::mem_fn(&Touch::IsOver));
  for (Touch& touch : touches) {
    touch.phase = TouchPhase::Stationary;
    touch.delta = {};
  }
  changed.reset();
  keystrokes.clear();
  mouseDelta = wheel = {};
  // A capture lasts one frame; whoever needs it must ask again after this.
  isMouseCaptured = false;

  const auto apply = [this](const auto& event) { return Apply(event); };
  while (!waiting.empty() && std::visit(apply, waiting.front())) waiting.pop_front();
}

bool Input::Apply(const FingerEvent& event) {
  const auto touch = std::ranges::find(touches, event.fingerId, &Touch::fingerId);
  if (touch == touches.end()) {
    if (event.phase == TouchPhase::Began && (multiTouchEnabled || touches.empty())) {
      touches.push_back({event.fingerId, event.phase, event.position, {}, event.pressure});
    }
    return true;
  }
  // The event waits, so that each press is seen for a whole frame, and a finger id that is used
  // again starts as a new touch.
  if (touch->phase == TouchPhase::Began || touch->IsOver()) return false;

  MoveTouch(*touch, event);
  if (event.phase == TouchPhase::Ended || event.phase == TouchPhase::Cancelled) {
    touch->phase = event.phase;
  } else if (touch->delta != Vec2()) {
    touch->phase = TouchPhase::Moved;
  }
  return true;
}

bool Input::Apply(const MouseEvent& event) {
  mousePosition = event.position;
  mouseDelta += event.delta;
  return true;
}

bool Input::Apply(const WheelEvent& event) {
  wheel += event.notches;
  return true;
}

bool Input::Apply(const KeyEvent& event) {
  const size_t bit = Bit(event.key);
  if (held[bit] != event.down) {
    // A key changes once a frame at most: down, up and down again, fed together, take three
    // frames.
    if (changed[bit]) return false;
    changed[bit] = true;
    held[bit] = event.down;
    if (event.key == Key::Escape && event.down) escapeWasTyped = typingArea.has_value();
  }
  // While the input method is composing, it consumes the keys.
  if (event.down && composition.empty())
    keystrokes.push_back({event.key, {}, IsHeld(Key::Shift), IsHeld(Key::Control)});
  return true;
}

bool Input::Apply(const TextEvent& event) {
  composition = event.isComposing ? event.text : "";
  if (!event.isComposing) keystrokes.push_back({.text = event.text});
  return true;
}

bool Input::Apply(const GyroscopeEvent& event) {
  rotationRate = event.rotationRate;
  return true;
}

}  // namespace Qel
