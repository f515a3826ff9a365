/*
 * Scrolls with scripted drags, flings and wheel steps and checks where the content comes to rest,
 * first in plain scroll views and then in a list that builds rows just for the items in sight.
 * Places on the screen have y pointing up, 1000 units high, so a first row of 100 lies at y 900.
 * Rows are placed while frames run, which is why the list's helpers run some before a test looks
 * at a row.
 */
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/ListData.h"
#include "engine/ui/scroll/PullToRefresh.h"
#include "engine/ui/scroll/ScrollView.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace Qel {
namespace {

class ScrollViewTest : public SquareScreenTest {
 protected:
  ScrollViewTest() {
    Show(
        R"({"name": "View", "components": {"HitArea": {}, "ScrollView": {"content": "**/Content"}, "PullToRefresh": {}},
      "children": [{"name": "Content", "components": {"RectTransform": {"anchor": "TopStretch", "size": [0, 5000]}},
        "children": [{"name": "Strip", "components": {"RectTransform": {"anchor": "TopStretch", "size": [0, 400]}, "HitArea": {},
                                                      "ScrollView": {"content": "**/Wide", "horizontal": true, "vertical": false}},
          "children": [{"name": "Wide", "components": {"RectTransform": {"anchor": "LeftStretch", "size": [3000, 0]}}}]}]}]})");
    view = Find<ScrollView>("View");
  }

  Ref<ScrollView> view;
};

TEST_F(ScrollViewTest, ADragMovesItAndAFlingGlidesToRest) {
  Play("drag 0.5,0.1 ~0,0.3; wait 1");
  EXPECT_NEAR(view->Offset(1), 300, 15);
  Play("fling 0.5,0.1 ~0,0.2; wait 5");
  EXPECT_GT(view->Offset(1), 1000);
  EXPECT_EQ(view->Velocity(), Vec2());
  view->SetNormalizedPosition(1, 0);
  EXPECT_EQ(PlaceOf("Content").y, 0);
  // A wheel step is 120 units, so two bring the content down by 240.
  Play("wheel 0.5,0.5 2");
  EXPECT_EQ(PlaceOf("Content").y, -240);
}

TEST_F(ScrollViewTest, EachOfTwoNestedViewsTakesItsOwnDirection) {
  // Both drags start inside Strip; the first moves mostly sideways and goes to it, the second
  // mostly up and goes to View.
  Play("drag 0.5,0.7 ~-0.2,0.01; drag 0.5,0.7 ~0.01,0.1");
  EXPECT_NEAR(Find<ScrollView>("Strip")->Offset(0), 200, 15);
  EXPECT_NEAR(view->Offset(1), 100, 15);
}

TEST_F(ScrollViewTest, APullResistsAsksForARefreshAndSpringsBack) {
  int refreshes = 0;
  Find<PullToRefresh>("View")->onRefresh.Add(listener.Get(), [&] { ++refreshes; });
  // The short pull is let go before the long one, and just one of the two asks for a refresh.
  // Under the long pull of 400 the content gives way by about 180.
  Play("drag 0.5,0.5 ~0,-0.1; wait 1; down 0 0.5,0.5; move 0 ~0,-0.4 0.3");
  EXPECT_NEAR(view->Offset(1), -180, 10);
  Play("up 0; wait 1.5");
  EXPECT_EQ(view->Offset(1), 0);
  EXPECT_EQ(refreshes, 1);

  view->movement = Scroller::Movement::Clamped;
  Play("fling 0.5,0.5 ~0,-0.4");
  EXPECT_EQ(view->NormalizedPosition().y, 1);
}

// Items that begin with '#' are headings; one with several lines measures itself; "!" can't be shown.
class NoteList : public VirtualList {
 public:
  ListData<std::string> notes{this};
  int filled = 0;

 private:
  // The bool serves as an index into rows: 0 is Row, 1 is Heading.
  int KindOf(int index) const override { return notes[index].starts_with('#'); }
  void UpdateRow(RowHolder& row) override {
    ++filled;
    if (notes[row.itemIndex] == "!") throw std::runtime_error("no such note");
    row.root->object->Get<Text>()->SetText(notes[row.itemIndex]);
    if (notes[row.itemIndex].find('\n') != std::string::npos) row.MarkForRebuild();
  }
};
const Registered<NoteList> registered;

class VirtualListTest : public SquareScreenTest {
 protected:
  VirtualListTest() {
    Show(
        R"({"name": "List", "components": {"HitArea": {}, "NoteList": {"rows": ["**/Row", "**/Heading"]}}, "children": [
      {"name": "Row", "components": {"RectTransform": {"size": [0, 100]}, "Text": {"size": 80}}},
      {"name": "Heading", "components": {"RectTransform": {"size": [0, 50]}, "Text": {}}}]})");
    list = Find<NoteList>("List");
  }
  void Fill(int count, std::string_view suffix = "") {
    std::vector<std::string> notes;
    for (int i = 0; i < count; ++i) notes.push_back(fmt::format("{}{}", i, suffix));
    list->notes.Reset(notes);
    RunFrames();
  }
  Rect PlaceOfItem(int index) {
    // The item must be in sight once the frames have run, or there's no row to ask.
    RunFrames();
    return list->RowIfVisible(index)->root->ScreenBounds();
  }

  Ref<NoteList> list;
};

TEST_F(VirtualListTest, AHundredThousandItemsNeedOnlyTheRowsThatFit) {
  Fill(100'000);
  Play("fling 0.5,0.1 ~0,0.8; wait 1");
  list->ScrollTo(99'000);
  EXPECT_EQ(PlaceOfItem(99'000), Rect(0, 900, 1000, 100));
  // 0.00625 of a step is 0.75 units. Item 99000 starts 9,900,000 units down, where neighbouring
  // floats are 1 apart, so an offset held in a single float would lose the fraction.
  Play(R"(wheel 0.5,0.5 -0.00625; await "99010")");
  EXPECT_EQ(PlaceOfItem(99'000).y, 900.75f);
  Await(list->SmoothScrollTo(99'999, 0.2f));
  EXPECT_EQ(PlaceOfItem(99'999).y, 0);

  constexpr size_t Templates = 2;
  EXPECT_LE(list->object->ChildCount() - Templates, 10u + 2);
  const int filled = list->filled;
  RunFrames(5);
  EXPECT_EQ(list->filled, filled);
}

TEST_F(VirtualListTest, TheFrozenEdgeKeepsItsPlace) {
  Fill(30);
  list->ScrollTo(10);
  RunFrames();
  // What was item 10 is now 12 and keeps y 900, although 150 units came in above it.
  list->notes.Insert(0, {"#a", "b"}, Freeze::EndEdge);
  EXPECT_EQ(PlaceOfItem(12).y, 900);
  // With no edge named, the upper one holds: item 12 stays, the heading takes 850 to 900, and item
  // 14 follows at 750. Removing 12 then lets the heading move up to 950.
  list->notes.Insert(13, {"#c"});
  EXPECT_EQ(PlaceOfItem(14).y, 750);
  EXPECT_EQ(list->RowIfVisible(13)->root->object->name, "Heading(Clone)");
  list->notes.Remove(12);
  EXPECT_EQ(PlaceOfItem(12).y, 950);
  EXPECT_EQ(list->RowIfVisible(13)->root->object->Get<Text>()->GetText(), "11");

  Fill(2);
  EXPECT_EQ(PlaceOfItem(0).y, 900);
  Fill(0);
  EXPECT_TRUE(list->object->GetAllInChildren<Text>().empty());
  EXPECT_THROW(list->RemoveItems(0, 1), std::out_of_range);
}

TEST_F(VirtualListTest, ARefillLeavesEachRowInItsPlace) {
  Fill(30);
  list->ScrollTo(10);
  RunFrames();
  const Ref<RectTransform> row = list->RowIfVisible(12)->root;
  Fill(30, " again");
  EXPECT_EQ(list->RowIfVisible(12)->root, row) << "or whoever points at it would now mean another item";
}

TEST_F(VirtualListTest, RowsThatMeasureThemselvesMoveNothingThatIsInSight) {
  Fill(100, "\n\nthree lines");
  EXPECT_EQ(PlaceOfItem(1), Rect(0, 400, 1000, 300));
  list->SetNormalizedPosition(1, 0);
  EXPECT_EQ(PlaceOfItem(99).y, 0);
  // The jumps to the end and back leave the rows just above 50 unmeasured. The wheel step then
  // brings in item 49, which turns out 300 high, and 50 must still move by just 120, from 700 to
  // 580.
  list->ScrollTo(50);
  EXPECT_EQ(PlaceOfItem(50).y, 700);
  Play("wheel 0.5,0.5 1");
  EXPECT_EQ(PlaceOfItem(50).y, 580);
}

TEST_F(VirtualListTest, ARowThatFailsCostsOneLineAndNoOtherRow) {
  list->notes.Reset({"a", "!", "c"});
  // The failed row keeps its 100 units, so the third lies at 700.
  EXPECT_EQ(PlaceOfItem(2).y, 700);
  EXPECT_EQ(list->RowIfVisible(2)->root->object->Get<Text>()->GetText(), "c");
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("no such note")));
}

}  // namespace
}  // namespace Qel
