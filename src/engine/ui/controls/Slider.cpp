/*
 * Turns a pointer on a track into a share of the track's length. Press and drag both go through
 * Follow to OnTrack, where one control reads the share as a number in a range and the other as the
 * place of a handle with a length of its own. Both show the result by anchoring their parts with
 * Span.
 */
#include "engine/ui/controls/Slider.h"

namespace Qel {

const Registered<Slider, Scrollbar> registered;

void TrackControl::Fields(FieldVisitor& f) {
  Selectable::Fields(f);
  f("handle", handle);
  f("vertical", vertical);
}

void TrackControl::OnPointerDown(const PointerEvent& event) {
  // Must come first: Follow ignores a finger that the base hasn't recorded as the pressing one.
  Selectable::OnPointerDown(event);
  Follow(event, /*isPress=*/true);
}

void TrackControl::OnDrag(const PointerEvent& event) { Follow(event, /*isPress=*/false); }

void TrackControl::Follow(const PointerEvent& event, bool isPress) {
  if (!IsUsable() || !IsPressedBy(event)) return;
  const RectTransform& track = handle ? RectTransform::Of(*handle->object->Parent()) : Rectangle();
  const Rect rect = track.LocalRect();
  const std::optional<Vec2> point = track.ScreenToLocal(event.position);
  // The flag serves as an index, 0 for x and 1 for y. On a track from x = -100 to 100, a pointer
  // at 50 gives 150 / 200 = 0.75. The size check prevents a division by zero.
  if (point && rect.Size()[vertical] > 0) OnTrack((*point - rect.Min())[vertical] / rect.Size()[vertical], isPress);
}

void TrackControl::Span(Ref<RectTransform> part, float from, float to) const {
  if (!part) return;
  Anchors anchors = part->GetAnchors();
  anchors.min[vertical] = from;
  anchors.max[vertical] = to;
  part->SetAnchors(anchors);
}

void Slider::Fields(FieldVisitor& f) {
  TrackControl::Fields(f);
  f("value", value);
  f("min", min);
  f("max", max);
  f("wholeNumbers", wholeNumbers);
  f("fill", fill);
  f("onValueChanged", onValueChanged.calls);
}

void Slider::SetValue(float newValue) {
  const float before = value;
  SetValueWithoutNotify(newValue);
  if (value != before) onValueChanged(value);
}

void Slider::SetValueWithoutNotify(float newValue) {
  // Rounds before it clamps, so a fractional limit holds: with a max of 2.5, 2.6 becomes 3 and
  // then 2.5.
  value = std::min(std::max(min, wholeNumbers ? std::round(newValue) : newValue), max);
  const float share = InverseLerp(min, max, value);
  Span(fill, 0, share);
  Span(handle, share, share);
}

void Slider::SetRange(float newMin, float newMax) {
  min = newMin;
  max = newMax;
  // Clamps the old value into the new range and moves the handle even if the value stays: 1 in 0
  // to 10 lies at 0.1.
  SetValue(value);
}

bool Slider::TakesDrag(const PointerEvent& event) const {
  const Vec2 way = glm::abs(event.position - event.pressPosition);
  return way[IsVertical()] > way[!IsVertical()];
}

void Slider::OnBeginDrag(const PointerEvent& event) {
  if (IsPressedBy(event)) valueBeforePress.reset();
}

// The press has already moved the handle. If something else takes the drag, the handle goes back.
void Slider::OnPointerUp(const PointerEvent& event) {
  // Comes before the base call, which forgets the finger. A slider that got the drag itself has
  // already cleared valueBeforePress in OnBeginDrag.
  if (IsPressedBy(event) && event.isDragging && valueBeforePress) SetValue(*valueBeforePress);
  TrackControl::OnPointerUp(event);
}

void Slider::OnTrack(float share, bool isPress) {
  if (isPress) valueBeforePress = value;
  SetValue(Lerp(min, max, share));
}

void Scrollbar::Fields(FieldVisitor& f) {
  TrackControl::Fields(f);
  f("value", value);
  f("size", size);
  f("onValueChanged", onValueChanged.calls);
}

void Scrollbar::Show(float newValue, float newSize) {
  constexpr float SmallestToGrab = 0.08f;
  value = Clamp01(newValue);
  size = std::clamp(newSize, SmallestToGrab, 1.0f);
  // The handle's start travels from 0 to 1 - size: value 0.5 with size 0.2 spans 0.4 to 0.6.
  Span(handle, value * (1 - size), value * (1 - size) + size);
}

void Scrollbar::OnTrack(float share, bool isPress) {
  // A handle that fills the track can't move, and 1 - size would divide by zero below.
  if (size >= 1) return;
  if (isPress) grabbedAt = share - value * (1 - size);
  // A press beside the handle centres it on the pointer. With size 0.2 and value 0.5, a press at
  // 0.9 gives 0.5, which becomes 0.1, and the value goes to 0.8 / 0.8 = 1.
  if (grabbedAt < 0 || grabbedAt > size) grabbedAt = size / 2;
  const float before = value;
  Show((share - grabbedAt) / (1 - size), size);
  if (value != before) onValueChanged(value);
}

}  // namespace Qel
