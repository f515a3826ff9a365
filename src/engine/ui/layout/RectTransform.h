#pragma once

#include <array>
#include <optional>

#include "engine/animation/IAnimatedFields.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/layout/Anchors.h"

namespace Qel {

// The rectangle of an interface object, which hangs in its parent's. It keeps the object's local x and y at its
// pivot; moving the object moves the anchored position too. Axis 0 is x, and 1 is y, which points up.
//
// What a template leaves out follows from the rest: without a size it fills its parent, with one it is centred, and
// its pivot lies where it is anchored. An object that names no RectTransform gets one.
class RectTransform final : public Component, public IAnimatedFields {
 public:
  static RectTransform& Of(SceneObject& object) { return *object.GetOrAdd<RectTransform>(); }

  void Fields(FieldVisitor& f) override;

  Anchors GetAnchors() const;
  Vec2 Pivot() const;
  // From the anchors to the pivot.
  Vec2 AnchoredPosition() const;
  // How much larger it is than the span of its anchors.
  Vec2 SizeDelta() const;
  void SetAnchors(const Anchors& anchors);
  void SetPivot(Vec2 newPivot);
  void SetAnchoredPosition(Vec2 newPosition);
  void SetSizeDelta(Vec2 delta);

  Vec2 Size() const { return IsActiveAndEnabled() ? placedSize : SizeIn(ParentRect()); }
  // Whatever the anchors are.
  void SetSize(Vec2 newSize);
  void SetSize(int axis, float length);
  // Around its pivot, in its own space.
  Rect LocalRect() const;

  // Lower left, upper left, upper right, lower right.
  std::array<Vec3, 4> WorldCorners() const;
  Vec3 WorldCenter() const { return object->PointToWorld({LocalRect().Center(), 0}); }
  // The box around it in another object's space.
  Rect BoundsIn(const SceneObject& space) const;
  // Through its canvas's camera. Nothing if the point's ray misses its plane, or it is scaled to nothing.
  std::optional<Vec2> ScreenToLocal(Vec2 screenPoint) const;
  std::optional<Vec2> Intersect(const Ray& ray) const;
  Vec2 LocalToScreen(Vec2 localPoint) const;
  Rect ScreenBounds() const;
  bool ContainsScreenPoint(Vec2 screenPoint) const;

  // --- For layout code. These don't change the size that was set, which remains the requested size. ---

  // Zero for none.
  float RequestedSize(int axis) const;
  void DriveSize(int axis, float length);
  // Puts it `inset` from the parent's left or top edge.
  void Drive(int axis, float inset, float length);

 private:
  void OnEnable() override;
  void OnHierarchyChanged() override;
  void OnChildrenChanged() override;
  void OnFieldAnimated() override;

  Rect ParentRect() const;
  Vec2 SizeIn(const Rect& parentRect) const;
  Vec2 AnchorPointIn(const Rect& parentRect) const;
  Vec2 MovedBy() const { return Vec2(object->LocalPosition()) - placedAt; }
  Vec2 MarginShift() const;
  void SpellOut();
  void Place();

  std::optional<Anchors> anchor;
  std::optional<Vec2> pivot;
  Vec2 position;
  std::optional<Vec2> size;
  Insets margin;  // from the anchors; where it doesn't stretch, only from the edge at which it hangs
  Vec2 placedAt;  // the local position that it last gave its object

  std::optional<float> drivenDelta[2];
  Vec2 placedSize;
  Vec2 placedPivot;
  Ref<SceneObject> placedUnder;
};

}  // namespace Qel
