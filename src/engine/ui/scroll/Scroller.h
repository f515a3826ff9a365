#pragma once

#include "engine/object/Event.h"
#include "engine/ui/controls/Slider.h"

namespace Qel {

// The base of what scrolls by finger, wheel and scrollbar: it follows a drag, glides on, and springs back at its ends.
// An offset is how much of the content lies before the viewport's left or top edge. It is a double, as a float has
// no fractions left at the end of a long list.
class Scroller : public UiComponent, public IDragHandler, public IWheelHandler {
 public:
  enum class Movement { Elastic, Clamped, Unrestricted };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  // Along an axis: 0 is x and 1 is y.
  virtual double Offset(int axis) const = 0;
  virtual double ContentLength(int axis) const = 0;
  virtual double ViewportLength(int axis) const = 0;
  double Range(int axis) const { return std::max(ContentLength(axis) - ViewportLength(axis), 0.0); }
  bool ScrollsAlong(int axis) const { return axis == 0 ? horizontal : vertical; }

  // From (0, 0), where the content's lower left corner shows, to (1, 1): so y is 1 at the top.
  Vec2 NormalizedPosition() const;
  void SetNormalizedPosition(int axis, float position);
  // Of the offsets, in units a second.
  Vec2 Velocity() const { return velocity; }
  void StopMovement() { velocity = {}; }
  bool IsDragging() const { return draggedBy.has_value(); }

  void OnDragPossible(const PointerEvent&) override { StopMovement(); }
  bool TakesDrag(const PointerEvent& event) const override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnWheel(Vec2 notches) override;

  bool horizontal = false;
  bool vertical = true;
  Movement movement = Movement::Elastic;
  float elasticity = 0.1f;  // about the seconds in which it springs back
  bool inertia = true;
  Event<> onScrolled;  // once in a frame in which an offset has changed

 protected:
  virtual void SetOffset(int axis, double offset) = 0;
  void OnCreate() override;
  void OnDisable() override;

 private:
  double Overshoot(int axis, double offset) const;
  void DragBy(int axis, double distance);
  void Glide(int axis, float seconds);
  void ShowPosition();

  Ref<Scrollbar> scrollbars[2];

  std::optional<int> draggedBy;
  Vec2 draggedInFrame;
  Vec2 velocity;
  glm::dvec2 shownOffset;
  glm::dvec2 shownRange{-1};
};

}  // namespace Qel
