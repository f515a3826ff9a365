#pragma once

#include "engine/object/Own.h"
#include "engine/ui/scroll/RowSizes.h"
#include "engine/ui/scroll/Scroller.h"

namespace Qel {

// One row object of a VirtualList, which owns it, and the item that it shows now. A subclass keeps the row's parts.
class RowHolder : public Object {
 public:
  // Once, when `root` is set.
  virtual void CollectViews() {}
  // While the row is being filled: the item is to be as long as the row's content prefers.
  virtual void MarkForRebuild() { wantsMeasuring = true; }

  Ref<RectTransform> root;
  int itemIndex = -1;

 private:
  friend class VirtualList;

  int kind = 0;
  bool isFilled = false;
  bool wantsMeasuring = false;
};

// Which end of the content keeps its place on the screen when items come, go or change their length.
enum class Freeze { StartEdge, EndEdge };

// A list of any length, of which only the rows in sight exist; they are reused as it scrolls. It knows how many items
// there are, not what they are: listen to `onUpdateRow`, or override the hooks. It can be filled before it is shown.
//
// Its `rows` are the templates of the kinds of row. They are children of the viewport, and the list hides them. The
// viewport needs a Mask, and a graphic that takes pointers. A row's size along the list is its item's length, until
// that is set or measured.
class VirtualList : public Scroller {
 public:
  void Fields(FieldVisitor& f) override;

  int ItemCount() const { return sizes.Count(); }
  // Replaces all items. The scroll offset is kept, clamped to the new content.
  void ResetItems(int count, Freeze freeze = Freeze::StartEdge);
  // These two throw std::out_of_range. A glide goes on.
  void InsertItems(int index, int count, Freeze freeze = Freeze::StartEdge);
  void RemoveItems(int index, int count, Freeze freeze = Freeze::StartEdge);
  // Fills the rows in sight again.
  void Refresh();
  void SetItemLength(int index, float length, Freeze freeze = Freeze::StartEdge);
  // Gives the item the length that its row's content prefers now: for a row that grows after it was filled.
  void Remeasure(const RowHolder& row, Freeze freeze = Freeze::StartEdge);

  // Brings the point at `itemShare` of an item to `viewportShare` of the viewport, as far as there is content.
  void ScrollTo(int index, float viewportShare = 0, float itemShare = 0);
  Task<> SmoothScrollTo(int index, float seconds, float viewportShare = 0, float itemShare = 0);

  // From its first layout on.
  bool IsInitialized() const { return isInitialized; }
  // Rows follow changes in the frame's layout stage; this does it at once.
  void UpdateRows();
  int VisibleCount() const { return static_cast<int>(visible.size()); }
  // By their items' order.
  RowHolder& VisibleRow(int place) const { return *visible.at(place); }
  Ref<RowHolder> RowIfVisible(int index) const;

  int ListAxis() const { return horizontal ? 0 : 1; }
  double Offset(int axis) const override { return axis == ListAxis() ? offset : 0; }
  double ContentLength(int axis) const override;
  double ViewportLength(int axis) const override { return Viewport().Size()[axis]; }
  // Positive while it is pulled beyond its start.
  double ContentInsetFromStart() const { return -offset; }

  Event<RowHolder&> onUpdateRow;
  Event<> onInitialized;

 protected:
  // The place of the item's template among `rows`. A row is reused only for its own kind.
  virtual int KindOf(int /*index*/) const { return 0; }
  // Returns the initial length of an item.
  virtual float FirstLengthOf(int index) const;
  virtual Own<RowHolder> CreateHolder(int /*kind*/) { return MakeOwn<RowHolder>(); }
  virtual void UpdateRow(RowHolder& row) { onUpdateRow(row); }
  virtual void OnItemMeasured(RowHolder&) {}
  // There are others, more or fewer.
  virtual void OnItemsChanged() {}
  virtual void OnInitialized() { onInitialized(); }
  virtual void OnViewportResized() {}

  void OnCreate() override;
  void OnDestroy() override;

 private:
  // A point of an item that stays at a point of the viewport while rows are measured.
  struct ScrollAnchor {
    int index = 0;
    float viewportShare = 0;
    float itemShare = 0;
  };

  void SetOffset(int axis, double newOffset) override;
  RectTransform& Viewport() const;
  double OffsetFor(const ScrollAnchor& point) const;
  void ChangeItems(int index, int removed, int added, Freeze freeze);
  void KeepInRange();

  // VirtualListRows.cpp
  void TakeRowsInSight();
  Own<RowHolder> TakeSpareRow(int kind);
  bool FillRows(int firstSettled);
  bool MeasureRow(RowHolder& row, int firstSettled);
  void PlaceRow(const RowHolder& row) const;

  std::vector<Ref<RectTransform>> rows;
  Insets padding;
  float spacing = 0;
  bool measuresRows = false;  // as if every row were marked for rebuild

  RowSizes sizes;
  double offset = 0;
  std::optional<ScrollAnchor> scrollAnchor;
  std::vector<Own<RowHolder>> visible;
  std::vector<Own<RowHolder>> spare;
  Vec2 viewportSize;
  bool isInitialized = false;
  bool areRowsStale = true;
  bool isUpdating = false;
};

}  // namespace Qel
