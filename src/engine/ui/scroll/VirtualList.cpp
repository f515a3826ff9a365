/*
 * Keeps the offset and item lengths of a list whose visible items are shown by row holders. Each
 * change of items goes through ChangeItems, which measures the new ones, renumbers the visible
 * rows and corrects the offset. Changes mostly just mark rows as stale or unfilled here instead of
 * filling them. A scroll anchor remembers a place by item rather than by distance, and OffsetFor
 * turns it into an offset.
 */
#include "engine/ui/scroll/VirtualList.h"

#include "engine/ui/tween/Ease.h"

namespace Qel {

const Registered<VirtualList> registered;

void VirtualList::Fields(FieldVisitor& f) {
  Scroller::Fields(f);
  f("rows", rows);
  f("padding", padding);
  f("spacing", spacing);
  f("measuresRows", measuresRows);
}

void VirtualList::OnCreate() {
  Scroller::OnCreate();
  // The list runs along exactly one axis, so horizontal decides both.
  vertical = !horizontal;
  // These rows serve as the patterns for item lengths and are not shown themselves.
  for (const Ref<RectTransform>& row : rows) row->object->SetActive(false);
}

void VirtualList::OnDestroy() {
  visible.clear();
  spare.clear();
}

RectTransform& VirtualList::Viewport() const {
  return rows.empty() || !rows[0] ? Rectangle() : RectTransform::Of(*rows[0]->object->Parent());
}

float VirtualList::FirstLengthOf(int index) const { return rows.at(KindOf(index))->Size()[ListAxis()]; }

double VirtualList::ContentLength(int axis) const {
  if (axis != ListAxis() || ItemCount() == 0) return 0;
  // Each stored length includes a gap, but none follows the last item. Three rows of 50 with a
  // spacing of 10 and a total padding of 40 take 180 - 10 + 40 = 210.
  return sizes.StartOf(ItemCount()) - spacing + padding.Total()[axis];
}

void VirtualList::SetOffset(int axis, double newOffset) {
  if (axis != ListAxis()) return;
  offset = newOffset;
  areRowsStale = true;
  scrollAnchor.reset();
  // At the very end, the last item's end is remembered. With content of 1000, a trailing padding
  // of 20 and a viewport of 400, OffsetFor gets 980 and clamps it to the range, 600.
  if (ItemCount() > 0 && offset > 0 && offset == Range(axis)) scrollAnchor = {ItemCount() - 1, 0, 1};
}

void VirtualList::KeepInRange() { offset = std::clamp(offset, 0.0, Range(ListAxis())); }

void VirtualList::ResetItems(int count, Freeze freeze) { ChangeItems(0, ItemCount(), count, freeze); }

void VirtualList::InsertItems(int index, int count, Freeze freeze) { ChangeItems(index, 0, count, freeze); }

void VirtualList::RemoveItems(int index, int count, Freeze freeze) { ChangeItems(index, count, 0, freeze); }

void VirtualList::ChangeItems(int index, int removed, int added, Freeze freeze) {
  if (index < 0 || removed < 0 || added < 0 || removed > ItemCount() - index) {
    throw std::out_of_range(fmt::format("{} has {} items, not {} from {} on", Describe(), ItemCount(), removed, index));
  }
  std::vector<float> lengths(added);
  // Measured before anything changes, so an item without a row pattern throws while the list is
  // still intact. The minimum of 1 keeps the starts strictly rising.
  for (int i = 0; i < added; ++i) lengths[i] = std::max(FirstLengthOf(index + i) + spacing, 1.0f);

  // Needs the old lengths, so it must precede the change. With a range of 600 and an offset of 500
  // it is 100; after 150 units are inserted, Freeze::EndEdge gives 750 - 100 = 650.
  const double fromEnd = Range(ListAxis()) - offset;
  sizes.Remove(index, removed);
  sizes.Insert(index, lengths);
  // Rows of removed items get -1 and later ones are shifted: removing two items at 5 turns 6 into
  // -1 and 9 into 7.
  for (const Own<RowHolder>& row : visible) {
    if (row->itemIndex >= index)
      row->itemIndex = row->itemIndex < index + removed ? -1 : row->itemIndex + added - removed;
  }
  SetOffset(ListAxis(), freeze == Freeze::EndEdge ? Range(ListAxis()) - fromEnd : offset);
  // A dragged list may be stretched beyond its end, and clamping would make it jump under the
  // finger.
  if (!IsDragging()) KeepInRange();
  OnItemsChanged();
}

void VirtualList::Refresh() {
  for (const Own<RowHolder>& row : visible) row->isFilled = false;
  areRowsStale = true;
}

void VirtualList::SetItemLength(int index, float length, Freeze freeze) {
  if (index < 0 || index >= ItemCount()) throw std::out_of_range(fmt::format("{} has no item {}", Describe(), index));
  const float withGap = std::max(length + spacing, 1.0f);
  // Reads the old length, so it must come before SetLength. A row that grows from 50 to 80 adds 30
  // to the offset, which holds what follows it in place.
  if (freeze == Freeze::EndEdge) offset += withGap - sizes.LengthOf(index);
  sizes.SetLength(index, withGap);
  areRowsStale = true;
}

void VirtualList::Remeasure(const RowHolder& row, Freeze freeze) {
  // The layout must be up to date before the content is measured.
  Layout::RebuildNow(*row.root->object);
  SetItemLength(row.itemIndex, Layout::MeasureContent(*row.root->object, ListAxis()).preferred, freeze);
}

double VirtualList::OffsetFor(const ScrollAnchor& point) const {
  if (ItemCount() == 0) return 0;
  const int axis = ListAxis();
  const int index = std::clamp(point.index, 0, ItemCount() - 1);
  // Puts the point at itemShare of the item onto the point at viewportShare of the viewport. Rows
  // of 50 with gaps of 10 and a leading padding of 20 put the middle of item 4 at 20 + 240 + 25 =
  // 285; centred in a viewport of 400, that is an offset of 85.
  const double place =
      padding.Leading(axis) + sizes.StartOf(index) + (sizes.LengthOf(index) - spacing) * point.itemShare;
  return std::clamp(place - ViewportLength(axis) * point.viewportShare, 0.0, Range(axis));
}

void VirtualList::ScrollTo(int index, float viewportShare, float itemShare) {
  const ScrollAnchor goal{index, viewportShare, itemShare};
  StopMovement();
  SetOffset(ListAxis(), OffsetFor(goal));
  // Set last, because SetOffset clears the anchor.
  scrollAnchor = goal;
}

Task<> VirtualList::SmoothScrollTo(int index, float seconds, float viewportShare, float itemShare) {
  return Animate(this, seconds, Ease::InOut, [=, this, from = offset](float factor) {
    // The last step goes through ScrollTo, so that the anchor stays set afterwards.
    if (factor == 1) return ScrollTo(index, viewportShare, itemShare);
    StopMovement();
    // The goal is worked out anew at each step, as lengths and items may change on the way.
    SetOffset(ListAxis(), std::lerp(from, OffsetFor({index, viewportShare, itemShare}), double(factor)));
  });
}

Ref<RowHolder> VirtualList::RowIfVisible(int index) const {
  const auto found = std::ranges::find(visible, index, [](const Own<RowHolder>& row) { return row->itemIndex; });
  // A negative index has to be refused, since it could match a row whose item was removed.
  return found == visible.end() || index < 0 ? nullptr : found->Get();
}

}  // namespace Qel
