// How a VirtualList keeps a row for each item in sight.

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"
#include "engine/ui/scroll/VirtualList.h"

namespace Qel {
namespace {

// Rows that turn out shorter than estimated leave room for more rows, which are measured in turn.
constexpr int MostPasses = 16;

// After the canvases have their sizes, and before the layout of what the rows were filled with. A list that is
// switched off only stops following fingers.
constexpr int BeforeLayout = -50;
const FramePass updating(
    FrameStage::Layout, "Lists",
    [] {
      for (const Ref<VirtualList>& list : FindObjectsOfType<VirtualList>()) {
        try {
          if (list) list->UpdateRows();
        } catch (...) {
          Log::Failure("a list's rows");
        }
      }
    },
    BeforeLayout);

}  // namespace

void VirtualList::UpdateRows() {
  if (isUpdating || !object->IsActive()) return;
  isUpdating = true;
  const Finally done([this] { isUpdating = false; });

  const bool isResized = std::exchange(viewportSize, Viewport().Size()) != Viewport().Size();
  if (!std::exchange(isInitialized, true)) {
    OnInitialized();
  } else if (isResized) {
    OnViewportResized();
  }
  if (isResized) {
    KeepInRange();
    Refresh();
  }
  if (!std::exchange(areRowsStale, false)) return;

  const auto settled = std::ranges::find_if(visible, [](const Own<RowHolder>& row) { return row->itemIndex >= 0; });
  const int firstSettled = settled == visible.end() ? 0 : (*settled)->itemIndex;
  for (int pass = 0; pass < MostPasses; ++pass) {
    if (scrollAnchor) offset = OffsetFor(*scrollAnchor);
    TakeRowsInSight();
    if (!FillRows(firstSettled)) break;
  }
  scrollAnchor.reset();
  for (const Own<RowHolder>& row : visible) PlaceRow(*row);
  for (const Own<RowHolder>& row : spare) row->root->object->SetActive(false);
}

void VirtualList::TakeRowsInSight() {
  const double start = offset - padding.Leading(ListAxis());
  const int first = ItemCount() > 0 ? sizes.IndexAt(start) : 0;
  const int end = ItemCount() > 0 ? sizes.IndexAt(start + std::max(viewportSize[ListAxis()], 0.0f)) + 1 : 0;

  // Rows are taken from the end of `spare`. So the last one is released first, and those that are filled anew keep
  // their places: what a finger or a lesson points at stays where it is.
  std::vector<Own<RowHolder>> inSight(end - first);
  std::vector<Own<RowHolder>> before = std::exchange(visible, {});
  for (Own<RowHolder>& row : std::views::reverse(before)) {
    const int index = row->itemIndex;
    if (index >= first && index < end && row->kind == KindOf(index)) {
      inSight[index - first] = std::move(row);
    } else {
      row->itemIndex = -1;
      spare.push_back(std::move(row));
    }
  }
  for (int index = first; index < end; ++index) {
    Own<RowHolder>& row = inSight[index - first];
    if (!row) {
      row = TakeSpareRow(KindOf(index));
      row->itemIndex = index;
      row->isFilled = false;
    }
    visible.push_back(std::move(row));
  }
}

// The most recently released row is the most likely to be still active.
Own<RowHolder> VirtualList::TakeSpareRow(int kind) {
  for (size_t i = spare.size(); i-- > 0;) {
    if (spare[i]->kind != kind) continue;
    Own<RowHolder> row = std::move(spare[i]);
    spare.erase(spare.begin() + i);
    return row;
  }
  const SceneObject& original = *rows.at(kind)->object;
  Own<RowHolder> row = CreateHolder(kind);
  row->kind = kind;
  row->root = Instantiate(original, original.Parent())->Get<RectTransform>();
  row->root->object->SetSiblingIndex(original.SiblingIndex() + 1);
  row->CollectViews();
  return row;
}

// True if a length has changed.
bool VirtualList::FillRows(int firstSettled) {
  bool hasChanged = false;
  for (const Own<RowHolder>& row : visible) {
    if (row->itemIndex < 0 || std::exchange(row->isFilled, true)) continue;
    PlaceRow(*row);
    row->root->object->SetActive(true);
    try {
      UpdateRow(*row);
    } catch (const std::exception&) {
      ComponentClass::ReportFailure(*this);
    }
    const bool wantsMeasuring = std::exchange(row->wantsMeasuring, false) || measuresRows;
    if (wantsMeasuring && row->itemIndex >= 0) hasChanged |= MeasureRow(*row, firstSettled);
  }
  return hasChanged;
}

// A row that is added above the visible rows must not push them down.
bool VirtualList::MeasureRow(RowHolder& row, int firstSettled) {
  const float before = sizes.LengthOf(row.itemIndex);
  Remeasure(row, row.itemIndex < firstSettled && offset > 0 ? Freeze::EndEdge : Freeze::StartEdge);
  OnItemMeasured(row);
  return row.itemIndex < 0 || sizes.LengthOf(row.itemIndex) != before;
}

void VirtualList::PlaceRow(const RowHolder& row) const {
  if (row.itemIndex < 0) return;  // a hook has removed its item
  const int axis = ListAxis();
  const int across = 1 - axis;
  row.root->Drive(across, padding.Leading(across), viewportSize[across] - padding.Total()[across]);
  row.root->Drive(axis, static_cast<float>(padding.Leading(axis) + sizes.StartOf(row.itemIndex) - offset),
                  sizes.LengthOf(row.itemIndex) - spacing);
}

}  // namespace Qel
