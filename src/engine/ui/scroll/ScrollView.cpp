#include "engine/ui/scroll/ScrollView.h"

namespace Qel {

const Registered<ScrollView> registered;

void ScrollView::Fields(FieldVisitor& f) {
  Scroller::Fields(f);
  f("content", content);
}

Rect ScrollView::ContentBounds() const {
  const Vec2 size = glm::max(content->Size() * Vec2(content->object->LocalScale()), Vec2());
  const Vec2 corner = Vec2(content->object->LocalPosition()) - size * content->Pivot();
  return Rect::MinMax(corner, corner + size);
}

// Content that is smaller than the viewport is aligned by its pivot, as if it were padded on both sides.
double ScrollView::Offset(int axis) const {
  if (!content) return 0;
  const Rect view = Viewport().LocalRect();
  const Rect bounds = ContentBounds();
  const Vec2 spare = glm::max(view.Size() - bounds.Size(), Vec2());
  const Vec2 pivot = content->Pivot();
  return axis == 0 ? view.x - bounds.x + spare.x * pivot.x : bounds.Max().y - view.Max().y + spare.y * (1 - pivot.y);
}

void ScrollView::SetOffset(int axis, double offset) {
  if (!content) return;
  Vec2 position = content->AnchoredPosition();
  position[axis] += static_cast<float>((offset - Offset(axis)) * (axis == 0 ? -1 : 1));
  content->SetAnchoredPosition(position);
}

}  // namespace Qel
