/*
 * Turns drags, wheel notches and scrollbar changes into offsets, which a subclass stores through
 * SetOffset. During a drag, DragBy moves the content at once and adds up the movement; LateStep
 * turns that into a velocity, and after the release Glide uses it to coast or spring back.
 * ShowPosition runs last in the frame, so scrollbars and listeners get the final offset.
 */
#include "engine/ui/scroll/Scroller.h"

#include "engine/frame/Time.h"

namespace Qel {
namespace {

constexpr float SpeedLeftAfterASecond = 0.135f;
constexpr float RestingSpeed = 2;
constexpr double RestingOvershoot = 0.1;
constexpr float SpeedSmoothingSeconds = 0.04f;
constexpr double UnitsPerNotch = 120;
constexpr double Stiffness = 0.55;  // beyond an end, the content first follows this fraction of the finger's movement

// How far the content goes beyond its end when the finger does; never as far as the viewport is long.
double Stretched(double pulled, double viewport) {
  // In a viewport of 400, a pull of 200 shows as 110 * 400 / (110 + 400), about 86.
  return pulled * Stiffness * viewport / (std::abs(pulled) * Stiffness + viewport);
}

double Unstretched(double overshoot, double viewport) {
  // The inverse of Stretched: 86.3 gives about 200 again. The lower bound of 1 keeps the divisor
  // positive when the overshoot reaches the viewport's length.
  return overshoot * viewport / (Stiffness * std::max(viewport - std::abs(overshoot), 1.0));
}

}  // namespace

void Scroller::Fields(FieldVisitor& f) {
  f("horizontal", horizontal);
  f("vertical", vertical);
  f("movement", movement);
  f("elasticity", elasticity);
  f("inertia", inertia);
  f("horizontalScrollbar", scrollbars[0]);
  f("verticalScrollbar", scrollbars[1]);
}

void Scroller::OnCreate() {
  for (const int axis : {0, 1}) {
    if (!scrollbars[axis]) continue;
    scrollbars[axis]->onValueChanged.Add(this, [this, axis](float value) { SetNormalizedPosition(axis, value); });
  }
}

void Scroller::OnDisable() {
  draggedBy.reset();
  StopMovement();
}

Vec2 Scroller::NormalizedPosition() const {
  const auto share = [this](int axis) { return Range(axis) > 0 ? Offset(axis) / Range(axis) : 0; };
  // Offsets count from the top but y is 1 there, hence the flip. Content that fits gives (0, 1).
  return {share(0), 1 - share(1)};
}

void Scroller::SetNormalizedPosition(int axis, float position) {
  Layout::Flush();  // the content may have been filled just now
  // Otherwise the content would glide on from the position just set.
  velocity[axis] = 0;
  SetOffset(axis, Range(axis) * (axis == 0 ? position : 1.0 - position));
}

// A drag across this scroller's axis belongs to an enclosing scroller of that direction, if there is one.
bool Scroller::TakesDrag(const PointerEvent& event) const {
  const Vec2 way = glm::abs(event.position - event.pressPosition);
  // A tie counts as vertical.
  const int axis = way.x > way.y ? 0 : 1;
  if (ScrollsAlong(axis)) return true;
  const Ref<Scroller> outer = object->Parent() ? object->Parent()->GetInParents<Scroller>() : nullptr;
  return !(outer && outer->IsEnabled() && outer->ScrollsAlong(axis));
}

void Scroller::OnBeginDrag(const PointerEvent& event) { draggedBy = event.pointerId; }

void Scroller::OnDrag(const PointerEvent& event) {
  // Both points are converted to local space, so the content follows the finger on a scaled or
  // rotated canvas as well. Moving the finger left or up raises the offset.
  const std::optional<Vec2> from = Rectangle().ScreenToLocal(event.position - event.delta);
  const std::optional<Vec2> to = Rectangle().ScreenToLocal(event.position);
  if (draggedBy != event.pointerId || !from || !to) return;
  if (horizontal) DragBy(0, from->x - to->x);
  if (vertical) DragBy(1, to->y - from->y);
}

void Scroller::OnEndDrag(const PointerEvent& event) {
  // Another pointer's release doesn't end the drag.
  if (draggedBy == event.pointerId) draggedBy.reset();
}

void Scroller::OnWheel(Vec2 notches) {
  if (!horizontal && !vertical) return;
  const int axis = vertical ? 1 : 0;
  StopMovement();
  // Clamped for each kind of movement, so the wheel doesn't pull the content beyond an end. The
  // vertical axis wins if both scroll.
  SetOffset(axis, std::clamp(Offset(axis) - notches.y * UnitsPerNotch, 0.0, Range(axis)));
}

double Scroller::Overshoot(int axis, double offset) const {
  // Negative before the start, positive beyond the end, and 0 in between.
  return movement == Movement::Unrestricted ? 0 : offset - std::clamp(offset, 0.0, Range(axis));
}

// Moves from the current offset, not from that at the press, because rows may be added or removed during a drag.
void Scroller::DragBy(int axis, double distance) {
  const double viewport = std::max(ViewportLength(axis), 1.0);
  const double before = Offset(axis);
  const double overshoot = Overshoot(axis, before);
  // Converts the offset back to where the finger would have it, adds the movement there, and
  // stretches the result again. With a viewport of 400, an offset of -86.3 stands for -200; a
  // distance of 50 makes that -150, which shows as about -68.4.
  const double free = before - overshoot + Unstretched(overshoot, viewport) + distance;
  const double pulled = Overshoot(axis, free);
  const double after = free - pulled + (movement == Movement::Elastic ? Stretched(pulled, viewport) : 0);
  draggedInFrame[axis] += static_cast<float>(after - before);
  SetOffset(axis, after);
}

void Scroller::LateStep() {
  const float seconds = Time::UnscaledDelta();
  if (draggedBy && inertia && seconds > 0) {
    // Blends by elapsed time, so smoothing depends little on the frame rate: a frame of 0.02 s
    // takes over about 39% of the new speed. A finger that rests before release lets the speed
    // fade, as its frames add no movement.
    velocity = Lerp(velocity, draggedInFrame / seconds, 1 - std::exp(-seconds / SpeedSmoothingSeconds));
  }
  draggedInFrame = {};
  for (const int axis : {0, 1}) {
    // Runs without inertia too, because the spring back is also done here.
    if (ScrollsAlong(axis) && !draggedBy && seconds > 0) Glide(axis, seconds);
  }
  ShowPosition();
}

void Scroller::Glide(int axis, float seconds) {
  const double offset = Offset(axis);
  const double overshoot = Overshoot(axis, offset);
  float& speed = velocity[axis];
  if (std::abs(overshoot) > RestingOvershoot && movement == Movement::Elastic) {
    const double left = SmoothDamp(static_cast<float>(overshoot), 0, speed, elasticity, seconds);
    const bool hasArrived = std::abs(left) <= RestingOvershoot;
    if (hasArrived) speed = 0;
    // offset - overshoot is the nearest end, and left is what remains of the overshoot after this
    // frame.
    return SetOffset(axis, offset - overshoot + (hasArrived ? 0 : left));
  }

  // The power makes the decay independent of the frame rate: 1000 units a second fall to 135 after
  // one second, however many frames that takes.
  speed *= std::pow(SpeedLeftAfterASecond, seconds);
  if (std::abs(speed) < RestingSpeed) speed = 0;
  double next = offset + speed * seconds;
  // Only clamped movement is cut off here. Elastic content may run past the end, and the branch
  // above pulls it back from the next frame on.
  if (const double beyond = Overshoot(axis, next);
      movement == Movement::Clamped && std::abs(beyond) > RestingOvershoot) {
    next -= beyond;
    speed = 0;
  }
  // Skipping an unchanged offset matters to VirtualList, whose SetOffset drops the scroll anchor
  // and marks the rows stale.
  if (next != offset) SetOffset(axis, next);
}

void Scroller::ShowPosition() {
  const glm::dvec2 offset(Offset(0), Offset(1));
  const glm::dvec2 range(Range(0), Range(1));
  const bool hasMoved = std::exchange(shownOffset, offset) != offset;
  // The exchange stands first so that the range is remembered even when the offset has moved.
  // shownRange starts at -1, which no range equals, so the first call reaches the scrollbars.
  if (std::exchange(shownRange, range) == range && !hasMoved) return;
  for (const int axis : {0, 1}) {
    const double inView = range[axis] > 0 ? ViewportLength(axis) / ContentLength(axis) : 1;
    if (scrollbars[axis]) scrollbars[axis]->Show(NormalizedPosition()[axis], static_cast<float>(inView));
  }
  if (hasMoved) onScrolled();
}

}  // namespace Qel
