/*
 * Turns the touches of a frame into callbacks. Update hands a lone touch to the check of each
 * gesture that has a callback, while CheckZoom reads the touches itself, because it needs two of
 * them or the wheel. Flick, long touch and tap each keep a Press of their own from the press to
 * the release, so they depend on Update seeing both.
 */
#include "ui/framework/widgets/TouchHandler.h"

#include "engine/app/Screen.h"
#include "engine/frame/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/events/EventSystem.h"

namespace Qel {
namespace {

constexpr float ZoomPerPixel = 0.005f;
constexpr float ZoomPerNotch = 0.1f;
constexpr float FlickRestPixelsOfFinger = 5;
constexpr float FlickRestPixelsOfMouse = 15;
constexpr float TapSlipPixels = 0.5f;

}  // namespace

void TouchHandler::ResetCallbacks() {
  dragCallback = nullptr;
  joyStickCallback = nullptr;
  zoomCallback = nullptr;
  touchTimeCallback = nullptr;
  tapCallback = nullptr;
}

void TouchHandler::Update() {
  const std::span<const Touch> touches = Input::I()->Touches();
  // With two fingers down this is null, so the gestures of one finger pause and keep their state.
  const Touch* touch = touches.size() == 1 ? &touches[0] : nullptr;
  if (touch && dragCallback) CheckDrag(*touch);
  if (touch && joyStickCallback) CheckJoyStick(*touch);
  if (zoomCallback) CheckZoom();
  if (touch && flickCallback) CheckFlick(*touch);
  if (touch && touchTimeCallback) CheckLongTouch(*touch);
  if (touches.empty() && touchTimeCallback) touchTimeCallback(false, 0);  // for the mouse, whose button is up
  if (touch && tapCallback) CheckTap(*touch);
}

void TouchHandler::CheckDrag(const Touch& touch) {
  if (touch.phase == TouchPhase::Moved && touch.delta != Vec2()) dragCallback(touch.delta);
}

void TouchHandler::CheckJoyStick(const Touch& touch) const {
  // A mouse held still goes on reporting its position each frame; a resting finger doesn't.
  const bool isHeldMouse = touch.fingerId == MouseFinger && touch.phase == TouchPhase::Stationary;
  if (touch.phase == TouchPhase::Began) joyStickCallback(false, touch.position);
  if (touch.phase == TouchPhase::Moved || isHeldMouse) joyStickCallback(true, touch.position);
  if (touch.phase == TouchPhase::Ended) joyStickCallback(false, {});
}

void TouchHandler::CheckZoom() const {
  const std::span<const Touch> touches = Input::I()->Touches();
  if (touches.size() == 2) {
    // Taking each delta off its position gives the gap of the frame before. Fingers that go from
    // 100 to 140 pixels apart give (100 - 140) * 0.005 = -0.2.
    const Vec2 gap = touches[0].position - touches[1].position;
    zoomCallback((glm::length(gap - touches[0].delta + touches[1].delta) - glm::length(gap)) * ZoomPerPixel);
  } else if (touches.empty() || touches[0].fingerId == MouseFinger) {
    zoomCallback(Input::I()->Wheel().y * ZoomPerNotch);
  }
}

void TouchHandler::CheckFlick(const Touch& touch) {
  if (EventSystem::I()->IsPointerOverInterface(touch.fingerId)) return;
  if (touch.phase == TouchPhase::Began) {
    flick = {touch.position, Time::Real(), true};
  } else if (touch.phase == TouchPhase::Ended) {
    // The exchange uses up the press. With isTouchCheck, a further release without a newly
    // recorded press reports nothing.
    if (!std::exchange(flick.isFollowed, false) && isTouchCheck) return;
    const Vec2 screen = Screen::I()->Size();
    flickCallback(flick.position / screen, (touch.position - flick.position) / screen,
                  static_cast<float>(Time::Real() - flick.time));
  } else if (flick.isFollowed) {
    const float restPixels = touch.fingerId == MouseFinger ? FlickRestPixelsOfMouse : FlickRestPixelsOfFinger;
    // The clock restarts while the pointer is near its start, so a rest before the flick doesn't
    // make it slower.
    if (glm::distance(touch.position, flick.position) < restPixels) flick.time = Time::Real();
  }
}

void TouchHandler::CheckLongTouch(const Touch& touch) {
  if (touch.phase == TouchPhase::Began) longTouch = {touch.position, Time::Real(), true};
  // Any movement ends the hold until the next press, even if the finger returns to its start.
  if (touch.IsOver() || touch.position != longTouch.position) longTouch.isFollowed = false;
  touchTimeCallback(longTouch.isFollowed, longTouch.isFollowed ? static_cast<float>(Time::Real() - longTouch.time) : 0);
}

void TouchHandler::CheckTap(const Touch& touch) {
  if (touch.phase == TouchPhase::Began) {
    tap = {touch.position, Time::Real(), true};
  } else if (touch.phase == TouchPhase::Ended) {
    if (std::exchange(tap.isFollowed, false) && Time::Real() - tap.time < tapInterval) tapCallback(tap.position);
  } else if (glm::distance(touch.position, tap.position) > TapSlipPixels) {
    // A slip cancels the tap for good, so coming back before the release doesn't bring it back.
    tap.isFollowed = false;
  }
}

}  // namespace Qel
