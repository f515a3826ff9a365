/*
 * Builds number pads, tab panels, sliced bars and liftable cards from inline JSON on the Home
 * canvas and checks what they show after taps, drags or direct calls. Place runs two frames before
 * it returns, so sizes and positions are read after layout. The expected measures follow from the
 * numbers in each template and have to change along with them.
 */
#include "engine/ui/graphics/Text.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/widgets/CardLift.h"
#include "ui/framework/widgets/NumberPad.h"
#include "ui/framework/widgets/TabPanels.h"

namespace Qel {
namespace {

class WidgetsTest : public ScreensTest {
 protected:
  Ref<SceneObject> Place(std::string_view json) {
    const Ref<SceneObject> object = Instantiate(ParseTemplate(json), manager->GetCanvas(Home)->object);
    RunFrames(2);
    return object;
  }
};

TEST_F(WidgetsTest, ANumberIsTypedFromTheRightAndTheOldestDigitGivesWay) {
  const auto pad = Place(R"({"template": "@UI/Kit/NumberPad.prefab", "children": [
    {"name": "Cells", "components": {"DigitCells": {"count": 3}}}]})")
                       ->Get<NumberPad>();
  const auto shown = [&] {
    std::string digits;
    for (const auto& text : pad->cells->object->GetAllInChildren<Text>()) digits += text->GetText();
    return digits;
  };
  // With three cells, 0 and 7 show as " 07": a typed zero is kept as a digit, while an unused cell
  // stays blank. Typing 1 and 2 pushes the zero out at the left, which leaves 712.
  Play(R"(tap "Key0"; tap "Key7")");
  EXPECT_EQ(shown(), " 07");
  EXPECT_EQ(pad->Value(), 7);
  Play(R"(tap "Key1"; tap "Key2")");
  EXPECT_EQ(pad->Value(), 712);
  Play(R"(tap "Clear")");
  EXPECT_TRUE(pad->IsEmpty() && pad->Value() == 0 && shown() == "   ");
  // A value set by code is filled up with a blank and not with a zero, so 45 reads " 45".
  pad->SetValue(45);
  EXPECT_EQ(shown(), " 45");
}

TEST_F(WidgetsTest, OneTabIsOnAndShowsItsPanel) {
  const auto tabs =
      Place(
          R"({"components": {"HorizontalLayoutGroup": {}, "TabPanels": {"tabs": ["**/One", "**/Two"], "panels": ["**/First", "**/Second"]}},
    "children": [{"template": "@UI/Kit/Tab.prefab", "name": "One"}, {"template": "@UI/Kit/Tab.prefab", "name": "Two"},
                 {"name": "First"}, {"name": "Second"}]})")
          ->Get<TabPanels>();
  const auto shows = [&](const char* name) { return tabs->object->FindChild(name)->IsActiveSelf(); };
  EXPECT_TRUE(shows("First") && !shows("Second"));
  // The second tap hits the tab that is already on and must not switch it off, since one tab has
  // to stay selected.
  Play(R"(tap "Two"; tap "Two")");
  EXPECT_TRUE(shows("Second") && !shows("First") && tabs->Selected() == 1);
  // With two tabs the valid indices are 0 and 1, so 2 is ignored and the second panel stays.
  tabs->Select(2);
  EXPECT_TRUE(shows("Second"));
}

TEST_F(WidgetsTest, ASlicedBarShowsItsAmountByItsLength) {
  const auto bar = Place(
      R"({"components": {"RectTransform": {"size": [300, 40]}}, "children": [{"components": {"SlicedAndFilledImage": {
    "size": 200, "sizeOffset": 20, "outsideBufferSize": 10, "fillOrigin": "Right", "fillAmount": 0.5}}}]})");
  const RectTransform& filled = RectTransform::Of(*bar->Child(0));
  // The width is the size of 200 times the fill of 0.5, plus the offset of 20. The height of 40
  // comes from the parent. The shift of 10 on the next line equals outsideBufferSize.
  EXPECT_EQ(filled.Size(), Vec2(120, 40));
  EXPECT_EQ(filled.AnchoredPosition(), Vec2(10, 0));
}

TEST_F(WidgetsTest, ASlicedBarTakesItsMeasuresFromItsPicture) {
  AddAsset("Frame.svg",
           R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 10"><rect width="30" height="10"/></svg>)");
  AddAsset("Frame.sprite", R"({"picture": "@Frame.svg", "border": [8, 0, 4, 0]})");
  // No sizes are given to the bar here, so it has to take them from its own rectangle and from the
  // sprite's borders: 200 times 0.5, plus 8 and 4, makes 112.
  const auto bar = Place(R"({"children": [{"components": {"RectTransform": {"size": [200, 40]},
    "SpriteImage": {"sprite": "@Frame.sprite"}, "SlicedAndFilledImage": {"fillAmount": 0.5}}}]})");
  EXPECT_EQ(RectTransform::Of(*bar->Child(0)).Size().x, 112);
}

TEST_F(WidgetsTest, ACardIsLiftedOnlyAfterAShortPress) {
  const auto card =
      Place(R"({"name": "Card", "components": {"RectTransform": {"size": [200, 200]}, "Shape": {}, "CardLift": {}}})")
          ->Get<CardLift>();
  Place(
      R"({"name": "Slot", "components": {"RectTransform": {"size": [200, 200], "position": [0, 500]}, "Shape": {}}})");
  // The drag is asked for in the same moment as the press, before any time has passed, so the card
  // must decline it.
  card->OnDragPossible({});
  EXPECT_FALSE(card->TakesDrag({})) << "the list below it scrolls";

  std::string dropped;
  card->onDropped.Add(listener.Get(), [&](Ref<SceneObject> slot) { dropped += slot ? slot->name : "nothing"; });
  // Resting for 0.3 seconds is long enough to lift the card, which is then carried to the slot.
  // The script finds the slot as "Slot", but the object's own name ends in "(Clone)" because it
  // was instantiated.
  Play("down 0 \"Card\"; wait 0.3; move 0 \"Slot\" 0.2; up 0");
  EXPECT_EQ(dropped, "Slot(Clone)");
}

}  // namespace
}  // namespace Qel
