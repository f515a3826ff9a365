/*
 * Plays taps and drags on a dropdown and checks where its list opens, which values it reports and
 * that the list goes away again. The fixture collects the reported values in changes, and the
 * tests compare the whole sequence, so a surplus report fails as well as a lacking one. A click
 * that reaches the button beneath also fails the test.
 */
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/ScrollView.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;

// It stands in a small window of a lifted canvas, and a button lies where its list opens.
class DropdownTest : public SquareScreenTest {
 protected:
  // The window covers y 450 to 550 and Below everything under 450, so the open list lies outside
  // its window's mask and over the button.
  DropdownTest() {
    Show(R"({"components": {"Canvas": {"sortOrder": 5}}, "children": [
      {"name": "Window", "components": {"RectTransform": {"size": [400, 100]}, "Mask": {}}, "children": [
        {"name": "Sort", "components": {"Shape": {}, "Dropdown": {"options": ["新しい順", "古い順"], "caption": "**/Chosen",
                                                                  "list": "**/List"}},
         "children": [
          {"name": "Chosen", "components": {"Text": {}}},
          {"name": "List", "active": false,
           "components": {"RectTransform": {"anchor": "BottomStretch", "pivot": [0.5, 1], "size": [0, 300]},
                          "Shape": {}, "Mask": {}, "ScrollView": {"content": "**/Rows"}},
           "children": [{"name": "Rows",
             "components": {"RectTransform": {"anchor": "TopStretch"}, "VerticalLayoutGroup": {}, "ContentSizeFitter": {"height": true}},
             "children": [{"components": {"RectTransform": {"size": [0, 100]}, "Text": {}, "Toggle": {}}}]}]}]}]},
      {"name": "Below", "components": {"RectTransform": {"anchor": [0, 0, 1, 0.45]}, "Shape": {}, "Button": {}}}]})");
    dropdown = Find<Dropdown>("Sort");
    dropdown->onValueChanged.Add(listener.Get(), [this](int value) { changes.push_back(value); });
    Find<Button>("Below")->onClick.Add(listener.Get(), [] { ADD_FAILURE() << "a click came through"; });
  }
  Rect PlaceOfList() const { return dropdown->OpenList()->ScreenBounds(); }

  Ref<Dropdown> dropdown;
  std::vector<int> changes;
};

TEST_F(DropdownTest, OnlyAnotherRowIsAChange) {
  Play(R"(tap "Sort")");
  // Two rows of 100 need less than the template's 300, so the list shrinks to 200 and hangs from
  // 450 down to 250.
  EXPECT_EQ(PlaceOfList(), Rect(300, 250, 400, 200));
  // Just the first choice counts: the second picks the same row, and the last tap lands left of
  // the list, which begins at x 300, and closes it.
  Play(R"(tap "古い順"; tap "Sort"; tap "Rows/古い順"; tap "Sort"; tap 0.1,0.1; gone "Rows")");
  EXPECT_THAT(changes, ElementsAre(1));
  EXPECT_EQ(dropdown->Caption()->GetText(), "古い順");

  // These three calls together report one change, to 0. Without options a tap leaves no list open.
  dropdown->SetValue(-3);
  dropdown->SetOptions({});
  dropdown->SetValue(7);
  Play(R"(tap "Sort"; gone "Rows")");
  EXPECT_THAT(changes, ElementsAre(1, 0));
}

TEST_F(DropdownTest, ALongListScrollsStaysOnTheScreenAndGoesWithItsOwner) {
  dropdown->SetOptions({"a", "b", "c", "d", "e", "f"});
  // The window now ends at y 50, and a list of 300 below it would reach -250, so it is pushed up
  // to start at 0. Six rows need 600 and must scroll.
  Find<RectTransform>("Window")->SetAnchoredPosition({0, -400});
  dropdown->Open();
  EXPECT_EQ(PlaceOfList(), Rect(300, 0, 400, 300));
  // 0.3 of the screen is 300, just enough to bring the last three rows into view.
  Play(R"(drag "c" ~0,0.3; wait 0.5; tap "f")");
  EXPECT_THAT(changes, ElementsAre(5));

  dropdown->Open();
  Destroy(Find("Window"));
  RunFrames(2);
  // The child that remains is the inner canvas; nothing of the open list may be left beside it.
  EXPECT_EQ(canvas->ChildCount(), 1u);
}

}  // namespace
}  // namespace Qel
