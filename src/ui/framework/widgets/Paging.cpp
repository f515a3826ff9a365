/*
 * Snaps a scroll view to its pages, shows page indicators and scrolls items into view. In
 * PageScrollView a drag's end, Select or ShiftSelection sets targetItem, and FrameStep moves the
 * content a little in each frame until that item sits on the selector. PageControl knows nothing
 * of the scroll view: its owner links the two through their events and calls.
 */
#include "ui/framework/widgets/Paging.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/scroll/ScrollView.h"

namespace Qel {
namespace {

const Registered<PageScrollView, PageControl> registered;

// Below this distance, in the viewport's local units, the glide finishes in one step.
constexpr float ArrivedGap = 0.05f;

void MoveContent(const ScrollView& scroll, int axis, float distance) {
  Vec2 position = scroll.Content().AnchoredPosition();
  position[axis] += distance;
  scroll.Content().SetAnchoredPosition(position);
}

}  // namespace

void PageScrollView::Fields(FieldVisitor& f) { f("selector", selector); }

void PageScrollView::OnStart() {
  scroll = object->Get<ScrollView>();
  scroll->movement = Scroller::Movement::Clamped;
  // Inertia would go on moving the content after the finger lifts, against the glide.
  scroll->inertia = false;
  if (!selector) selector = &scroll->Viewport();
  for (SceneObject& child : scroll->Content().object->Children()) {
    if (child.IsActiveSelf()) itemList.emplace_back(&RectTransform::Of(child));
  }
  selectedItem = GetSelectedItem();
}

bool PageScrollView::TakesDrag(const PointerEvent& event) const { return scroll && scroll->TakesDrag(event); }

int PageScrollView::ScrollAxis() const { return scroll->horizontal ? 0 : 1; }

float PageScrollView::GapTo(const RectTransform& item) const {
  const SceneObject& space = *scroll->Viewport().object;
  // Moving the content by this gap brings the item exactly onto the selector.
  return (selector->BoundsIn(space).Center() - item.BoundsIn(space).Center())[ScrollAxis()];
}

Ref<RectTransform> PageScrollView::GetSelectedItem() const {
  if (itemList.empty()) return nullptr;
  return std::ranges::min(itemList, {}, [this](const Ref<RectTransform>& item) { return std::abs(GapTo(*item)); });
}

void PageScrollView::Select(int index) {
  // The larger the gap, the smaller the item's coordinate, so this orders pages by rising position
  // on the axis. With the selector at 100, pages at 0, 100 and 200 have gaps of 100, 0 and -100.
  std::ranges::stable_sort(itemList, {}, [this](const Ref<RectTransform>& item) { return -GapTo(*item); });
  if (index >= 0 && index < std::ssize(itemList)) targetItem = itemList[index];
}

void PageScrollView::ShiftSelection(int shift, bool loop) {
  if (itemList.empty()) return;
  const int count = static_cast<int>(itemList.size());
  const float nearestGap = GapTo(*GetSelectedItem());
  // The pages with a larger gap come before the nearest one in Select's order, so their number is
  // its index.
  int index = shift + static_cast<int>(
                          std::ranges::count_if(itemList, [&](const auto& item) { return GapTo(*item) > nearestGap; }));
  // Wraps once at most: of three pages, the last shifted by 1 gives 3 and so 0. Without loop,
  // Select ignores the 3.
  if (loop && index >= count) index -= count;
  if (loop && index < 0) index += count;
  Select(index);
}

void PageScrollView::FrameStep() {
  if (!targetItem) return;
  const float gap = GapTo(*targetItem);
  const bool hasArrived = std::abs(gap) < ArrivedGap;
  // SmoothDamp from 0 to the gap gives this frame's step, and velocity carries its speed to the
  // next frame. Unscaled time keeps the glide independent of the time scale.
  MoveContent(*scroll, ScrollAxis(),
              hasArrived ? gap : SmoothDamp(0, gap, velocity, scroll->elasticity, Time::UnscaledDelta()));
  // Reports the target as soon as it is the nearest page, which can be before the glide ends.
  if (targetItem != selectedItem && targetItem == GetSelectedItem()) {
    selectedItem = targetItem;
    OnChangeSelection(*selectedItem);
  }
  if (hasArrived) targetItem = nullptr;
}

void PageControl::Fields(FieldVisitor& f) {
  f("indicator", indicator);
  f("useButtonMode", useButtonMode);
}

void PageControl::SetPageCount(int count) {
  // Indicators are removed and added only at the end, so the page number that each handler has
  // captured stays right. A negative count acts as 0.
  for (; std::ssize(indicators) > std::max(count, 0); indicators.pop_back()) Destroy(indicators.back());
  for (int page = static_cast<int>(indicators.size()); page < count; ++page) {
    const Ref<SceneObject> added = indicators.emplace_back(Instantiate(*indicator, object));
    added->SetActive(true);
    Toggle& toggle = *added->Get<Toggle>();
    toggle.SetEnabled(useButtonMode);
    toggle.onValueChanged.Add(this, [this, page] {
      // The tap has switched the toggle by itself; this puts it back. The indicator moves only
      // when SelectPage is called.
      ShowSelection();
      OnSelectPage(page);
    });
  }
  ShowSelection();
}

void PageControl::SelectPage(int page) {
  if (page < 0 || page >= std::ssize(indicators)) return;
  selectedPage = page;
  ShowSelection();
}

void PageControl::ShowSelection() const {
  for (int page = 0; page < std::ssize(indicators); ++page) {
    // A notifying call would run the tap handler above again.
    indicators[page]->Get<Toggle>()->SetIsOnWithoutNotify(page == selectedPage);
  }
}

void EnsureVisible(ScrollView& scroll, const RectTransform& item) {
  if (item.object->Parent() != scroll.Content().object) return;
  const Rect view = scroll.Viewport().LocalRect();
  const Rect bounds = item.BoundsIn(*scroll.Viewport().object);
  for (const int axis : {0, 1}) {
    if (!scroll.ScrollsAlong(axis) || scroll.Range(axis) <= 0) continue;
    // In a view from 0 to 100, an item from -30 to 10 moves by 30. One from 120 to 150 gets 0
    // here, then -50 from the next line. An item longer than the view ends with its far edge on
    // the view's.
    const float intoView = std::max(view.Min()[axis] - bounds.Min()[axis], 0.0f);
    MoveContent(scroll, axis, std::min(intoView, view.Max()[axis] - bounds.Max()[axis]));
  }
}

}  // namespace Qel
