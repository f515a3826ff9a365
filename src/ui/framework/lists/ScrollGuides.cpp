// The bouncing arrows that point to more content before and after what a list or a scroll view shows.

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/scroll/ScrollView.h"
#include "engine/ui/scroll/VirtualList.h"

namespace Qel {

// What the two guides share. Either arrow may be missing.
class ScrollGuide : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("startGuide", startGuide.arrow);
    f("endGuide", endGuide.arrow);
    f("amplitude", amplitude);
    f("duration", duration);
    f("thresholdSize", thresholdSize);
  }

 protected:
  void OnCreate() override { Hide(); }

  void Hide() {
    startGuide.Hide();
    endGuide.Hide();
  }

  // `sense` is 1 if the start arrow bounces towards positive coordinates, and -1 if towards negative ones.
  void Bounce(const Scroller& scroller, float sense) {
    sumTime += Time::Delta();
    const int axis = AxisOf(scroller);
    Vec2 offset;
    if (duration > 0) offset[axis] = sense * amplitude * (1 - std::abs(Repeat(sumTime / duration, 1) * 2 - 1));
    const float position = scroller.NormalizedPosition()[axis];
    const auto content = float(scroller.ContentLength(axis));
    const float before = content * (scroller.vertical ? 1 - position : position);
    before >= thresholdSize ? startGuide.Show(offset) : startGuide.Hide();
    content - before >= thresholdSize ? endGuide.Show(-offset) : endGuide.Hide();
  }

  static int AxisOf(const Scroller& scroller) { return scroller.vertical ? 1 : 0; }

 private:
  struct Guide {
    void Hide() const {
      if (arrow) arrow->object->SetActive(false);
    }
    void Show(Vec2 offset) {
      if (!arrow) return;
      if (!home) home = arrow->AnchoredPosition();
      arrow->object->SetActive(true);
      arrow->SetAnchoredPosition(*home + offset);
    }

    Ref<RectTransform> arrow;
    std::optional<Vec2> home;
  };

  Guide startGuide;
  Guide endGuide;
  float amplitude = 30;
  float duration = 0.5f;       // of one bounce
  float thresholdSize = 1000;  // an arrow shows when so much content lies on its side

  float sumTime = 0;
};

// The arrows of the VirtualList on the same object.
class ListViewGuide final : public ScrollGuide {
 public:
  void FrameStep() override {
    const Ref<VirtualList> listView = object->Get<VirtualList>();
    if (!listView || !listView->IsInitialized()) return;
    const int axis = AxisOf(*listView);
    listView->ViewportLength(axis) > listView->ContentLength(axis) ? Hide() : Bounce(*listView, -1);
  }
};

// The arrows of the ScrollView that its template names.
class ScrollRectGuide final : public ScrollGuide {
 public:
  void Fields(FieldVisitor& f) override {
    ScrollGuide::Fields(f);
    f("scrollRect", scrollRect);
  }
  void FrameStep() override {
    if (scrollRect) scrollRect->Range(AxisOf(*scrollRect)) > 0 ? Bounce(*scrollRect, 1) : Hide();
  }

 private:
  Ref<ScrollView> scrollRect;
};

const Registered<ListViewGuide, ScrollRectGuide> registered;

}  // namespace Qel
