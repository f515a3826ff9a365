#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {

// The base of the controls whose handle is dragged along a track: the handle's parent.
class TrackControl : public Selectable, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override;

  void OnPointerDown(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;

 protected:
  // The pointer is at this share of the track, from its left or lower end; it may be beyond.
  virtual void OnTrack(float share, bool isPress) = 0;
  bool IsVertical() const { return vertical; }
  // Anchors a part between two shares of its parent.
  void Span(Ref<RectTransform> part, float from, float to) const;

  Ref<RectTransform> handle;

 private:
  void Follow(const PointerEvent& event, bool isPress);

  bool vertical = false;
};

// A number between two limits. Only a drag along its track sets it: one across the track scrolls the list around it.
class Slider final : public TrackControl {
 public:
  void Fields(FieldVisitor& f) override;

  float Value() const { return value; }
  // Raises the event if that is a change.
  void SetValue(float newValue);
  void SetValueWithoutNotify(float newValue);
  void SetRange(float newMin, float newMax);

  bool TakesDrag(const PointerEvent& event) const override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;

  BoundEvent<float> onValueChanged;

 private:
  void OnCreate() override { SetValueWithoutNotify(value); }
  void OnTrack(float share, bool isPress) override;

  float value = 0;
  float min = 0;
  float max = 1;
  bool wholeNumbers = false;
  Ref<RectTransform> fill;                // reaches from the start of its parent to the value
  std::optional<float> valueBeforePress;  // until a drag begins
};

// A handle whose place and length tell which part of something is in view. The value 1 is at the right, or the top.
class Scrollbar final : public TrackControl {
 public:
  void Fields(FieldVisitor& f) override;

  float Value() const { return value; }
  float HandleSize() const { return size; }
  // Both from 0 to 1. It raises nothing.
  void Show(float newValue, float newSize);

  BoundEvent<float> onValueChanged;  // by the player

 private:
  void OnCreate() override { Show(value, size); }
  void OnTrack(float share, bool isPress) override;

  float value = 0;
  float size = 1;
  float grabbedAt = 0;  // from the handle's start
};

}  // namespace Qel
