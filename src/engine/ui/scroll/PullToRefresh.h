#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/ui/scroll/Scroller.h"

namespace Qel {

// Shows a pull and the refresh after it: its object is active for that long. A subclass may move it as well.
class PullIndicator : public UiComponent {
 public:
  bool IsShown() const { return object->IsActiveSelf(); }
  virtual void SetShown(bool shown) { object->SetActive(shown); }
  // 1 is enough for a refresh. It is negative once the finger has gone the other way.
  virtual void OnPull(float /*power*/) {}
  virtual void OnRefreshCancelled() { SetShown(false); }
  virtual void OnRefreshed(bool autoHide) { SetShown(!autoHide); }
};

// Beside an elastic Scroller: raises `onRefresh` when that is pulled far enough beyond its start, and let go.
class PullToRefresh final : public UiComponent, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override;

  // When the refresh is over.
  void HideIndicator();

  bool TakesDrag(const PointerEvent&) const override { return false; }  // it only follows the scroller's
  void OnDrag(const PointerEvent&) override;
  void OnEndDrag(const PointerEvent& event) override;

  BoundEvent<> onRefresh;

 private:
  float Power() const;

  float distance = 140;
  bool autoHide = false;
  Ref<PullIndicator> indicator;

  bool isPulling = false;
};

}  // namespace Qel
