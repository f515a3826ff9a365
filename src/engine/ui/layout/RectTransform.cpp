/*
 * Works out where an interface object lies and how large it is from its anchors, pivot, position,
 * size and margin, and writes the result to the object's local position. The setters make implied
 * values explicit, change one and end in Place, which reads the parent's rectangle and goes on to
 * the children if size or pivot changed. A move made on the object itself shows as a gap between
 * its local position and placedAt, and the next Place folds it into position. Lengths imposed by
 * layout are held in drivenDelta, apart from the requested size.
 */
#include "engine/ui/layout/RectTransform.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/Polygon.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {
namespace {

const Registered<RectTransform> registered;

// 1 on an axis whose anchors differ and 0 on the other, so that it can switch terms on and off by
// multiplication.
Vec2 Stretches(const Anchors& anchors) { return glm::notEqual(anchors.min, anchors.max); }

}  // namespace

void RectTransform::Fields(FieldVisitor& f) {
  f("anchor", anchor);
  f("pivot", pivot);
  f("position", position);
  f("size", size);
  f("margin", margin);
  // MovedBy measures from this, so a placedAt that fell back to zero would count the object's
  // whole local position as a move.
  f("placedAt", placedAt);
}

Anchors RectTransform::GetAnchors() const { return anchor.value_or(size ? Anchors::At(Alignment::Center) : Anchors()); }

Vec2 RectTransform::Pivot() const {
  // A stretched axis gets 0.5; on the other both anchors coincide, and the pivot takes their
  // value.
  const Anchors anchors = GetAnchors();
  return pivot.value_or(glm::mix(anchors.min, Vec2(0.5f), Stretches(anchors)));
}

Vec2 RectTransform::MarginShift() const {
  // With margins of 10 left and 30 right and a pivot of 0.5, the shift is 5 - 15 = -10. In a
  // stretched parent 200 wide, the width is 160 and the pivot at 90, so the left edge is at 10.
  return margin.LowerLeft() * (1.0f - Pivot()) - margin.UpperRight() * Pivot();
}

Vec2 RectTransform::AnchoredPosition() const { return position + MarginShift() + MovedBy(); }

Vec2 RectTransform::SizeDelta() const {
  const Vec2 given = size.value_or(Vec2()) - margin.Total() * Stretches(GetAnchors());
  return {drivenDelta[0].value_or(given.x), drivenDelta[1].value_or(given.y)};
}

// Turns implied values into explicit ones, so that changing one doesn't change the others.
void RectTransform::SpellOut() {
  // Must come before size gets a value: GetAnchors falls back to the centre once there is a size,
  // which would turn a filling rectangle into a centred one.
  anchor = GetAnchors();
  pivot = Pivot();
  // Position and size take the margin over before it is cleared; otherwise the rectangle would
  // jump.
  position += MarginShift();
  size = size.value_or(Vec2()) - margin.Total() * Stretches(*anchor);
  margin = {};
}

void RectTransform::SetAnchors(const Anchors& anchors) {
  SpellOut();
  anchor = anchors;
  Place();
}

void RectTransform::SetPivot(Vec2 newPivot) {
  SpellOut();
  pivot = newPivot;
  Place();
}

void RectTransform::SetAnchoredPosition(Vec2 newPosition) {
  SpellOut();
  position = newPosition;
  // Makes MovedBy zero, or Place would add a pending move on top of the new position.
  placedAt = object->LocalPosition();
  Place();
}

void RectTransform::SetSizeDelta(Vec2 delta) {
  SpellOut();
  // Both are compared because a driven length can hide a requested one that already equals delta.
  if (size == delta && SizeDelta() == delta) return;
  size = delta;
  drivenDelta[0] = drivenDelta[1] = std::nullopt;
  Place();
  Layout::MarkForRebuild(*object);
}

void RectTransform::SetSize(Vec2 newSize) {
  const Anchors anchors = GetAnchors();
  // The span of the anchors is taken off. With a parent 200 wide and anchors at 0.25 and 0.75, a
  // width of 150 needs a delta of 50.
  SetSizeDelta(newSize - ParentRect().Size() * (anchors.max - anchors.min));
}

void RectTransform::SetSize(int axis, float length) {
  SpellOut();
  Vec2 delta = *size;
  delta[axis] = length - ParentRect().Size()[axis] * (anchor->max - anchor->min)[axis];
  SetSizeDelta(delta);
}

float RectTransform::RequestedSize(int axis) const {
  return size && !Stretches(GetAnchors())[axis] ? std::max((*size)[axis], 0.0f) : 0;
}

void RectTransform::DriveSize(int axis, float length) {
  const Anchors anchors = GetAnchors();
  // Only the driven value changes, so RequestedSize still answers with what was set.
  drivenDelta[axis] = length - ParentRect().Size()[axis] * (anchors.max - anchors.min)[axis];
  Place();
}

void RectTransform::Drive(int axis, float inset, float length) {
  // Hangs the axis on the left edge for x (anchor 0) or the top edge for y (anchor 1).
  // RequestedSize has to be read while the old anchors stand: it gives 0 for a stretched axis,
  // whose delta would pass for a requested length once the anchors coincide.
  SpellOut();
  (*size)[axis] = RequestedSize(axis);
  anchor->min[axis] = anchor->max[axis] = static_cast<float>(axis);
  drivenDelta[axis] = length;
  // With an inset of 10, a length of 100 and a pivot of 0.5, x becomes 60 and y becomes -60, as y
  // points up.
  position[axis] = axis == 0 ? inset + length * pivot->x : -inset - length * (1 - pivot->y);
  // Drops a pending move on this axis only; one on the other axis still reaches Place.
  placedAt[axis] = object->LocalPosition()[axis];
  Place();
}

Rect RectTransform::LocalRect() const {
  const Vec2 extent = Size();
  const Vec2 corner = -extent * Pivot();
  return {corner.x, corner.y, extent.x, extent.y};
}

Rect RectTransform::ParentRect() const {
  const SceneObject* parent = object->Parent().Get();
  const Ref<RectTransform> above = parent ? parent->GetInParents<RectTransform>(Inactive::Include) : nullptr;
  return above ? above->LocalRect() : Rect();
}

Vec2 RectTransform::SizeIn(const Rect& parentRect) const {
  const Anchors anchors = GetAnchors();
  return parentRect.Size() * (anchors.max - anchors.min) + SizeDelta();
}

Vec2 RectTransform::AnchorPointIn(const Rect& parentRect) const {
  const Anchors anchors = GetAnchors();
  // The point that divides the span between the anchors as the pivot divides the rectangle.
  return parentRect.Min() + parentRect.Size() * glm::mix(anchors.min, anchors.max, Pivot());
}

void RectTransform::Place() {
  const Rect parentRect = ParentRect();
  const Vec2 anchorPoint = AnchorPointIn(parentRect) + MarginShift();
  // placedUnder is empty until the first placement, which therefore doesn't count as a change of
  // parent.
  const bool hasNewParent = placedUnder && placedUnder != object->Parent();
  if (hasNewParent && MovedBy() != Vec2()) {
    position = Vec2(object->LocalPosition()) - anchorPoint;  // the caller asked to keep the world position
  } else {
    // Folds in what the object was moved by since the last placement. Setting placedAt below
    // brings MovedBy back to zero, so a move isn't counted twice.
    position += MovedBy();
  }
  placedUnder = object->Parent();
  placedAt = anchorPoint + position;
  object->SetLocalPosition({placedAt, object->LocalPosition().z});

  const Vec2 newSize = SizeIn(parentRect);
  // Children depend on this rectangle's size and pivot, not on its position, so a mere move ends
  // here.
  if (newSize == placedSize && Pivot() == placedPivot) return;
  // Stored before the children are placed, because they read it through ParentRect and Size.
  placedSize = newSize;
  placedPivot = Pivot();
  for (SceneObject& child : object->Children()) {
    if (RectTransform* below = child.Get<RectTransform>().Get()) below->Place();
  }
  object->ForEach<UiComponent>([](UiComponent& component) {
    if (component.IsActiveAndEnabled()) component.OnResized();
  });
}

void RectTransform::OnEnable() {
  // Size and order changes propagate through RectTransforms only, so every ancestor below the canvas needs one.
  const Ref<SceneObject> parent = object->Parent();
  if (parent && !parent->Get<RectTransform>() && parent->GetInParents<Canvas>()) parent->Add<RectTransform>();
  // Comes after the parent got its rectangle, since Place reads that.
  Place();
}

void RectTransform::OnHierarchyChanged() { OnEnable(); }

void RectTransform::OnChildrenChanged() { Canvas::MarkTreeChanged(*object); }

// Animation writes the fields without the setters, so placement and layout are caught up here.
void RectTransform::OnFieldAnimated() {
  Place();
  Layout::MarkForRebuild(*object);
}

std::array<Vec3, 4> RectTransform::WorldCorners() const {
  const Rect rect = LocalRect();
  const auto corner = [&](float x, float y) {
    return object->PointToWorld({rect.Min() + rect.Size() * Vec2(x, y), 0});
  };
  return {corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)};
}

Rect RectTransform::BoundsIn(const SceneObject& space) const {
  Polygon corners;
  // Goes through world space corner by corner, so a rotated rectangle yields the larger box that
  // encloses it.
  for (const Vec3& corner : WorldCorners()) corners.push_back(space.PointToLocal(corner));
  return BoundsOf(corners);
}

std::optional<Vec2> RectTransform::ScreenToLocal(Vec2 screenPoint) const {
  const Ref<Canvas> canvas = object->GetInParents<Canvas>(Inactive::Include);
  return Intersect(canvas ? canvas->ScreenToRay(screenPoint) : Ray{{screenPoint, 0}});
}

std::optional<Vec2> RectTransform::Intersect(const Ray& ray) const {
  // Solved with the plane's two axes alone, so that a scale of 0 along z does no harm.
  const Mat4& pose = object->LocalToWorld();
  // Solves x * X + y * Y - t * direction = origin - position. The result holds x, y and t, of
  // which the conversion to Vec2 drops t. The determinant is 0 if the ray runs parallel to the
  // plane or the x or y axis is scaled to 0.
  const Mat3 axes{Vec3(pose[0]), Vec3(pose[1]), -ray.direction};
  if (glm::determinant(axes) == 0) return std::nullopt;
  return glm::inverse(axes) * (ray.origin - Vec3(pose[3]));
}

Vec2 RectTransform::LocalToScreen(Vec2 localPoint) const {
  const Ref<Canvas> canvas = object->GetInParents<Canvas>(Inactive::Include);
  const Vec3 world = object->PointToWorld({localPoint, 0});
  return canvas ? canvas->WorldToScreen(world) : Vec2(world);
}

Rect RectTransform::ScreenBounds() const {
  Polygon corners = CornersOf(LocalRect());
  for (Vec2& corner : corners) corner = LocalToScreen(corner);
  return BoundsOf(corners);
}

bool RectTransform::ContainsScreenPoint(Vec2 screenPoint) const {
  const std::optional<Vec2> local = ScreenToLocal(screenPoint);
  return local && LocalRect().Contains(*local);
}

}  // namespace Qel
