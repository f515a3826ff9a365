/*
 * Checks how a horizontal pager settles, and how a scroll view brings a child into sight. The
 * content holds three pages side by side, each as wide as the screen, so a page fills the view
 * exactly when its left edge is at 0.
 */
#include "engine/ui/scroll/ScrollView.h"
#include "tests/engine/ui/InterfaceTest.h"
#include "ui/framework/widgets/Paging.h"

namespace Qel {
namespace {

class PagingTest : public SquareScreenTest {
 protected:
  PagingTest() {
    Show(R"({"name": "Pager", "components": {"HitArea": {}, "PageScrollView": {},
              "ScrollView": {"content": "**/Pages", "horizontal": true, "vertical": false}},
      "children": [{"name": "Pages", "components": {"RectTransform": {"anchor": "Left", "size": [3000, 1000]},
                                                    "HorizontalLayoutGroup": {"equal": true}},
        "children": [{"name": "A", "components": {"RectTransform": {}}}, {"name": "B", "components": {"RectTransform": {}}},
                     {"name": "C", "components": {"RectTransform": {}}}]}]})");
    RunFrames();
  }
};

TEST_F(PagingTest, ThePagerSettlesOnAPageAndReportsOnlyWhereItStops) {
  PageScrollView& pager = *Find<PageScrollView>("Pager");
  std::string reported;
  pager.OnChangeSelection.Add(listener.Get(), [&](RectTransform& page) { reported += page.object->name; });
  pager.ShiftSelection(-1, false);
  pager.ShiftSelection(-1, true);
  RunFor(1);
  // The two shifts follow each other without a frame between them, and only the page where the
  // pager stops may be reported. Dragging right then goes back one page, which makes "CB".
  EXPECT_EQ(PlaceOf("C").x, 0);
  Play("drag 0.1,0.5 0.8,0.5; wait 1");
  EXPECT_EQ(PlaceOf("B").x, 0);
  EXPECT_EQ(reported, "CB");
}

TEST_F(PagingTest, EnsureVisibleScrollsNoFurtherThanItMust) {
  // Going to C and back to A tries both directions.
  for (const char* name : {"C", "A"}) {
    EnsureVisible(*Find<ScrollView>("Pager"), *Find<RectTransform>(name));
    EXPECT_EQ(PlaceOf(name).x, 0);
  }
}

}  // namespace
}  // namespace Qel
