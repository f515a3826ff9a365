/*
 * Tells a tap, a drag, a pinch and a long press apart by the fingers that are down, and reports
 * the latest gesture once the last finger is lifted.
 */
#include "examples/controls/GesturePad.h"

#include "engine/frame/Time.h"

namespace Qel {

const Registered<GesturePad> registered;
constexpr double LongPressSeconds = 0.5;

void GesturePad::OnPointerDown(const PointerEvent& event) {
  fingers[event.pointerId] = event.position;
  restingSince = Time::Real();
  gesture = "タップ";
}

void GesturePad::OnPointerUp(const PointerEvent& event) {
  fingers.erase(event.pointerId);
  restingSince.reset();
  if (fingers.empty()) recognized(gesture);
}

void GesturePad::OnDrag(const PointerEvent& event) {
  restingSince.reset();
  SceneObject& moved = *sticker->object;
  // With a single finger the spread is zero, which selects the drag. With two, a spread that grows
  // from 100 to 150 scales the sticker by 1.5.
  const float before = Spread();
  fingers[event.pointerId] = event.position;
  if (before > 0) {
    moved.SetLocalScale(moved.LocalScale() * Spread() / before);
    gesture = fmt::format("ピンチ ×{:.1f}", moved.LocalScale().x);
  } else {
    moved.SetPosition(moved.Position() + Vec3(event.delta, 0));  // an overlay's world is the screen
    gesture = "ドラッグ";
  }
}

void GesturePad::FrameStep() {
  if (!restingSince || Time::Real() - *restingSince < LongPressSeconds) return;
  // Fires once for each press: only another finger going down starts the wait again.
  restingSince.reset();
  sticker->SetAnchoredPosition({});
  sticker->object->SetLocalScale(Vec3(1));
  gesture = "長押し";
}

}  // namespace Qel
