/*
 * Puts small widgets on the Home canvas, works them with scripted input or direct calls and reads
 * back their texts, positions and callbacks. Make builds an object from inline JSON, and the tests
 * then look up components on it or on its children. Timed widgets are checked by running a set
 * number of frames or seconds, so the figures in the expectations depend on those steps.
 */
#include "engine/ui/graphics/Shape.h"
#include "engine/ui/graphics/Text.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/CorrectedInputField.h"
#include "ui/framework/widgets/DropdownSelector.h"
#include "ui/framework/widgets/PageGroup.h"
#include "ui/framework/widgets/TelopScroll.h"
#include "ui/framework/widgets/ValueAnimation.h"

namespace Qel {
namespace {

using namespace testing;

class SmallWidgetsTest : public ScreensTest {
 protected:
  Ref<SceneObject> Make(std::string_view json) {
    const Ref<SceneObject> made = Instantiate(ParseTemplate(json), manager->GetCanvas(Home)->object);
    // Two frames pass before the object is handed over, so a test first sees it after it has been
    // updated in its canvas.
    RunFrames(2);
    return made;
  }
};

// From index 0, Previous wraps round to 2, the first Next wraps back to 0, the second gives 1 and
// tapping C gives 2, hence "2012". Opening the list again and leaving it with Escape adds nothing.
TEST_F(SmallWidgetsTest, ADropdownSelectorGoesRoundAndTellsOnlyOfThePlayersChoice) {
  const auto made = Make(R"({"template": "@UI/Kit/DropdownSelector.prefab", "children": [{"at": "List", "children": [
      {"name": "A", "components": {"Shape": {}, "Button": {}, "ButtonToggle": {"group": "**/List"}, "LayoutElement": {"minHeight": 90}}},
      {"name": "B", "components": {"Shape": {}, "Button": {}, "ButtonToggle": {"group": "**/List"}, "LayoutElement": {"minHeight": 90}}},
      {"name": "C", "components": {"Shape": {}, "Button": {}, "ButtonToggle": {"group": "**/List"}, "LayoutElement": {"minHeight": 90}}}]}]})");
  const Ref<DropdownSelector> selector = made->Get<DropdownSelector>();
  std::string heard;
  selector->OnSelectChanged.Add(listener.Get(), [&](int index) { heard += std::to_string(index); });
  Play(
      R"(tap "Previous"; tap "Next"; tap "Next"; tap "Open"; tap "C"; gone "C"; tap "Open"; await "A"; key Escape; gone "A")");
  EXPECT_EQ(heard, "2012");
  // A choice made by code moves the selector without telling the listener. The label counts from
  // one, so index 1 reads "2".
  selector->SetSelectedIndex(1);
  EXPECT_EQ(made->FindDeepChild("Number")->Get<Text>()->GetText(), "2");
  EXPECT_EQ(heard, "2012");
}

// Three labels allow the values 0 to 2, so two taps on Next from 0 reach "C", where Next switches
// itself off and Previous stays on.
TEST_F(SmallWidgetsTest, AnUpDownStopsAtItsEndsAndCanBeSwitchedOff) {
  const auto made = Make(R"({"template": "@UI/Kit/Selector.prefab"})");
  const Ref<PageGroup> group = made->Get<PageGroup>();
  group->labels = {"A", "B", "C"};
  group->SetValue(0);
  Play(R"(tap "Next"; tap "Next")");
  EXPECT_EQ(group->Label(), "C");
  const Button& next = *made->FindChild("Next")->Get<Button>();
  const Button& previous = *made->FindChild("Previous")->Get<Button>();
  EXPECT_TRUE(!next.IsInteractableSelf() && previous.IsInteractableSelf());
  group->SetInteractable(false);
  EXPECT_FALSE(previous.IsInteractableSelf());
  // Switching the whole group on again must not simply enable both buttons: the value is still at
  // its end, so Next has to stay off.
  group->SetInteractable(true);
  EXPECT_TRUE(!next.IsInteractableSelf() && previous.IsInteractableSelf());
}

TEST_F(SmallWidgetsTest, ACorrectedFieldRefusesWhatOthersCantReadAndIsCutWhenTheWritingEnds) {
  const auto made = Make(R"({"template": "@UI/Kit/InputField.prefab", "name": "Name", "components": {
      "CorrectedInputField": {"lengthLimit": 3, "inputResult": "Result"}},
      "children": [{"name": "Result", "components": {"Text": {}}}]})");
  const Ref<CorrectedInputField> field = made->Get<CorrectedInputField>();
  // Between the letters stand a zero-width space, a heart, an emoji and a Thai letter. All four
  // are dropped, while the plain space is kept.
  Play("tap \"Name\"; type \"a\u200B❤b😀 cกd\"");
  EXPECT_EQ(field->Text(), "ab cd");
  // While the field is being written in, it may hold more than its limit: "ab cd" has five
  // characters against three. The Result text already shows the cut form "ab ", and Enter then
  // cuts the field itself.
  EXPECT_FALSE(field->IsLessThanLimit());
  EXPECT_EQ(made->FindChild("Result")->Get<Text>()->GetText(), "ab ");
  Play("key Enter");
  EXPECT_EQ(field->Text(), "ab ");
}

// The field's own characterLimit is 3, yet with the extension beside it all five letters stay
// until Enter, which leaves "abc".
TEST_F(SmallWidgetsTest, AFieldWithTheExtensionIsCutOnlyWhenTheWritingEnds) {
  const auto made = Make(R"({"template": "@UI/Kit/InputField.prefab", "name": "Name", "components": {
      "InputField": {"characterLimit": 3}, "InputFieldExtension": {}}})");
  Play(R"(tap "Name"; type "abcde")");
  EXPECT_EQ(made->Get<InputField>()->GetText(), "abcde");
  Play("key Enter");
  EXPECT_EQ(made->Get<InputField>()->GetText(), "abc");
}

TEST_F(SmallWidgetsTest, AValueMovesSmoothlyToItsEndAndLeavesNothingBehind) {
  const auto made = Make(R"({"components": {"Text": {}}, "children": [{"name": "Bar", "components": {"Shape": {}}}]})");
  made->Add<TextCountingAnimation>()->StartAnimation(0, 100, 1);
  const Ref<SceneObject> bar = made->FindChild("Bar");
  ImageFillAnimation::Start(*bar->Get<Shape>(), 0, 1);
  // Five frames of 0.05 are a quarter of the one second. A straight course from 1 to 0 would stand
  // at 0.75 here; the smooth one starts slowly and is still near 0.84.
  RunFrames(5, 0.05);
  EXPECT_NEAR(bar->Get<Shape>()->FillAmount(), 0.84f, 0.02f);
  // Sixteen more frames bring the total to 1.05 seconds, just past the end. Both values must then
  // be exactly at their targets, and the fill animation must have removed its own component from
  // the bar.
  RunFrames(16, 0.05);
  EXPECT_EQ(made->Get<Text>()->GetText(), "100%");
  EXPECT_EQ(bar->Get<Shape>()->FillAmount(), 0);
  EXPECT_FALSE(bar->Get<ImageFillAnimation>());
}

TEST_F(SmallWidgetsTest, OnlyATextThatIsTooLongRunsAndANewOneBeginsAtItsStart) {
  const auto made =
      Make(R"({"components": {"RectTransform": {"size": [300, 60]}, "TelopScroll": {"telopText": "Line"}}, "children": [
      {"name": "Line", "components": {"RectTransform": {"anchor": "LeftStretch"}, "Text": {"size": 40, "wrap": false}}}]})");
  const Ref<TelopScroll> telop = made->Get<TelopScroll>();
  const auto place = [&] { return made->FindChild("Line")->Get<RectTransform>()->AnchoredPosition().x; };
  telop->SetText("short");
  RunFor(3);
  EXPECT_EQ(place(), 0);
  telop->SetText("a text that is much too long for its window");
  // A long text first rests at its start, still at 0 after one second, and has run more than 100
  // units to the left two seconds later. The short one above did not move in three seconds.
  RunFor(1);
  EXPECT_EQ(place(), 0);
  RunFor(2);
  EXPECT_LT(place(), -100);
  // The text is replaced in the middle of a run, so the old offset must be thrown away and not
  // carried over to the new text.
  telop->SetText("another text that is much too long for it");
  RunFrames(2);
  EXPECT_EQ(place(), 0);
}

}  // namespace
}  // namespace Qel
