// Feeds Input from the window's mouse, touch screen and keyboard, and from a gyroscope.

#include <SDL.h>

#include "engine/app/Screen.h"
#include "engine/display/Display.h"
#include "engine/frame/Frame.h"
#include "engine/input/Input.h"

namespace Qel {
namespace {

// Keys by physical position: each run of consecutive scancodes maps to as many consecutive keys.
struct KeyRun {
  SDL_Scancode first;
  Key key;
  int count = 1;
};
constexpr KeyRun KeyRuns[] = {{SDL_SCANCODE_A, Key::A, 36},         {SDL_SCANCODE_F1, Key::F1, 12},
                              {SDL_SCANCODE_RETURN, Key::Enter, 5}, {SDL_SCANCODE_KP_ENTER, Key::Enter},
                              {SDL_SCANCODE_AC_BACK, Key::Escape},  {SDL_SCANCODE_DELETE, Key::Delete},
                              {SDL_SCANCODE_HOME, Key::Home},       {SDL_SCANCODE_END, Key::End},
                              {SDL_SCANCODE_PAGEUP, Key::PageUp},   {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
                              {SDL_SCANCODE_LEFT, Key::Left},       {SDL_SCANCODE_RIGHT, Key::Right},
                              {SDL_SCANCODE_UP, Key::Up},           {SDL_SCANCODE_DOWN, Key::Down},
                              {SDL_SCANCODE_LSHIFT, Key::Shift},    {SDL_SCANCODE_RSHIFT, Key::Shift},
                              {SDL_SCANCODE_LCTRL, Key::Control},   {SDL_SCANCODE_RCTRL, Key::Control},
                              {SDL_SCANCODE_LALT, Key::Alt},        {SDL_SCANCODE_RALT, Key::Alt}};

Key KeyAt(SDL_Scancode scancode) {
  for (const KeyRun& run : KeyRuns) {
    const int place = scancode - run.first;
    if (place >= 0 && place < run.count) return static_cast<Key>(static_cast<int>(run.key) + place);
  }
  return Key::None;
}

class Devices : public Service<Devices> {
 public:
  Devices() {
    Display::I()->eventPolled.Add(this, &Devices::Handle);
    SDL_StopTextInput();  // or an input method would swallow the keys of the game
  }

  void Poll() {
    FollowTyping();
    FollowCapture();
    if (input->gyroscopeEnabled && !std::exchange(hasSoughtGyroscope, true)) OpenGyroscope();
  }

 private:
  void Handle(const SDL_Event& event) {
    const bool followsShortcut = std::exchange(isShortcut, false);
    switch (event.type) {
      case SDL_MOUSEMOTION: return MoveMouse(event.motion);
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP: return ClickMouse(event.button);
      case SDL_MOUSEWHEEL: return input->Feed(WheelEvent{{event.wheel.preciseX, event.wheel.preciseY}});
      case SDL_FINGERDOWN: return MoveFinger(event.tfinger, TouchPhase::Began);
      case SDL_FINGERMOTION: return MoveFinger(event.tfinger, TouchPhase::Moved);
      case SDL_FINGERUP: return MoveFinger(event.tfinger, TouchPhase::Ended);
      case SDL_KEYDOWN:
      case SDL_KEYUP: return Strike(event.key);
      case SDL_TEXTINPUT:
        if (!followsShortcut) input->Feed(TextEvent{event.text.text});
        return;
      case SDL_TEXTEDITING: return input->Feed(TextEvent{event.edit.text, true});
      case SDL_TEXTEDITING_EXT: input->Feed(TextEvent{event.editExt.text, true}); return SDL_free(event.editExt.text);
      case SDL_SENSORUPDATE:
        return input->Feed(GyroscopeEvent{{event.sensor.data[0], event.sensor.data[1], event.sensor.data[2]}});
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) input->ReleaseAll();
    }
  }

  void MoveMouse(const SDL_MouseMotionEvent& motion) {
    if (motion.which == SDL_TOUCH_MOUSEID) return;
    const Display& display = *Display::I();
    if (isMouseCaptured) {
      capturedDrag += display.WindowToScreen({motion.xrel, motion.yrel}) - display.WindowToScreen({});
    } else {
      mousePosition = display.WindowToScreen({motion.x, motion.y});
    }
    input->Feed(MouseEvent{mousePosition, {motion.xrel, -motion.yrel}});
    if (motion.state & SDL_BUTTON_LMASK) {
      input->Feed(FingerEvent{MouseFinger, TouchPhase::Moved, mousePosition + capturedDrag});
    }
  }

  void ClickMouse(const SDL_MouseButtonEvent& button) {
    if (button.which == SDL_TOUCH_MOUSEID) return;
    const bool down = button.state == SDL_PRESSED;
    if (button.button == SDL_BUTTON_RIGHT) input->Feed(KeyEvent{Key::MouseRight, down});
    if (button.button == SDL_BUTTON_MIDDLE) input->Feed(KeyEvent{Key::MouseMiddle, down});
    if (button.button != SDL_BUTTON_LEFT) return;
    if (!isMouseCaptured) mousePosition = Display::I()->WindowToScreen({button.x, button.y});
    if (down) capturedDrag = {};
    input->Feed(FingerEvent{MouseFinger, down ? TouchPhase::Began : TouchPhase::Ended, mousePosition + capturedDrag});
  }

  // The system goes on counting the position of a captured mouse, and would leave the pointer there. A drag keeps the
  // capture until its end, or it would jump.
  void FollowCapture() {
    Vec2Int place;
    const bool isDragging = SDL_GetMouseState(&place.x, &place.y) & SDL_BUTTON_LMASK;
    const bool isWanted = input->IsMouseCaptured() || (isMouseCaptured && isDragging);
    if (std::exchange(isMouseCaptured, isWanted) == isWanted) return;
    SDL_SetRelativeMouseMode(isWanted ? SDL_TRUE : SDL_FALSE);
    capturedDrag = {};
    if (isWanted) {
      capturePlace = place;
    } else {
      SDL_WarpMouseInWindow(nullptr, capturePlace.x, capturePlace.y);
    }
  }

  // The system's finger ids are arbitrary; we assign the lowest free id.
  void MoveFinger(const SDL_TouchFingerEvent& finger, TouchPhase phase) {
    if (SDL_GetTouchDeviceType(finger.touchId) != SDL_TOUCH_DEVICE_DIRECT) return;
    auto slot = std::ranges::find(fingers, std::optional(finger.fingerId));
    if (slot == fingers.end()) slot = std::ranges::find(fingers, std::optional<SDL_FingerID>());
    if (slot == fingers.end()) return;
    *slot = phase == TouchPhase::Ended ? std::nullopt : std::optional(finger.fingerId);
    input->Feed(FingerEvent{static_cast<int>(slot - fingers.begin()), phase,
                            Vec2(finger.x, 1 - finger.y) * Vec2(Screen::I()->Size()),
                            finger.pressure > 0 ? finger.pressure : 1});
  }

  // Keys count by their place, whatever is printed on them; only a shortcut in a text goes by the letter.
  void Strike(const SDL_KeyboardEvent& event) {
    const bool isDown = event.state == SDL_PRESSED;
    const Key place = KeyAt(event.keysym.scancode);
    isShortcut = typingArea && isDown && event.keysym.mod & KMOD_CTRL && place != Key::Control;
    Key& key = keys.at(event.keysym.scancode);
    if (isDown && !event.repeat) key = isShortcut ? ShortcutKey(place, event.keysym.sym) : place;
    if (key != Key::None) input->Feed(KeyEvent{key, isDown});
  }

  void FollowTyping() {
    if (std::exchange(typingArea, input->TypingArea()) == input->TypingArea()) return;
    if (!typingArea) return SDL_StopTextInput();
    const Vec2Int corner(typingArea->x, Screen::I()->Size().y - typingArea->Max().y);
    const Vec2Int size = typingArea->Size();
    const SDL_Rect area{corner.x, corner.y, size.x, size.y};
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // or a composition is cut after ten kana
    SDL_StartTextInput();
    SDL_SetTextInputRect(&area);
  }

  static void OpenGyroscope() {
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return;
    for (int sensor = 0; sensor < SDL_NumSensors(); ++sensor) {
      if (SDL_SensorGetDeviceType(sensor) == SDL_SENSOR_GYRO && SDL_SensorOpen(sensor)) return;
    }
  }

  const Ref<Input> input = Input::I();
  std::array<std::optional<SDL_FingerID>, 10> fingers;
  std::array<Key, SDL_NUM_SCANCODES> keys{};  // what each counts as until it is released
  bool isShortcut = false;  // the last event was one. In some layouts its letter is typed next, all the same
  std::optional<Rect> typingArea;
  Vec2 mousePosition;  // on the screen; a captured mouse keeps it
  bool isMouseCaptured = false;
  Vec2Int capturePlace;  // in the window
  Vec2 capturedDrag;     // how far the captured mouse has moved since its button went down
  bool hasSoughtGyroscope = false;
};

const FramePass starting(FrameStage::Startup, "Input devices", [] {
  if (Display::IfCreated() && Display::I()->HasWindow()) Devices::I();
});
const FramePass polling(FrameStage::Poll, "Input devices", PassOf(&Devices::Poll));

}  // namespace
}  // namespace Qel
