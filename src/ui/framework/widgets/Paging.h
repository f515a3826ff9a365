#pragma once

#include <optional>
#include <vector>

#include "engine/object/Event.h"
#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

// Lists that behave like pages.
namespace Qel {

class ScrollView;

// Makes a pager of the scroll view on its object: when the finger lets go, the content glides until the nearest of its
// children sits on the selector. The pages are the children that are active when it starts.
class PageScrollView final : public UiComponent, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  bool TakesDrag(const PointerEvent& event) const override;
  void OnBeginDrag(const PointerEvent&) override { targetItem = nullptr; }
  void OnEndDrag(const PointerEvent&) override { targetItem = GetSelectedItem(); }

  Ref<RectTransform> SelectedItem() const { return selectedItem; }
  // The page that is nearest to the selector now, also in mid-glide. Empty without pages.
  Ref<RectTransform> GetSelectedItem() const;
  // Both glide there. Pages count along the axis; an index outside them does nothing.
  void Select(int index);
  void ShiftSelection(int shift, bool loop);

  // Pages that a glide only passes are not reported.
  Event<RectTransform&> OnChangeSelection;

 private:
  void OnStart() override;
  int ScrollAxis() const;
  // From the item's middle to the selector's, along the axis.
  float GapTo(const RectTransform& item) const;

  Ref<RectTransform> selector;  // empty: the viewport

  Ref<ScrollView> scroll;
  std::vector<Ref<RectTransform>> itemList;
  Ref<RectTransform> selectedItem;
  Ref<RectTransform> targetItem;
  float velocity = 0;
};

// A row of indicators, one for each page, of which the selected one is on. `indicator` is an inactive child with a
// Toggle; with `useButtonMode` a tap on a copy of it asks for that page.
class PageControl final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void SetPageCount(int count);
  // Raises no event. A page that has no indicator changes nothing.
  void SelectPage(int page);

  Event<int> OnSelectPage;

 private:
  void ShowSelection() const;

  Ref<SceneObject> indicator;
  bool useButtonMode = false;

  std::vector<Ref<SceneObject>> indicators;
  int selectedPage = -1;
};

// Scrolls just so far that this child of the content lies inside the viewport.
void EnsureVisible(ScrollView& scroll, const RectTransform& item);

}  // namespace Qel
