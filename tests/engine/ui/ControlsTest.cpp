/*
 * Operates buttons, toggles, sliders, text fields and tweens the way a player would. Each test
 * shows a small interface written as JSON, plays a script of taps, drags and keys, and then looks
 * at callbacks, states and places. Positions in scripts are fractions of a square screen that is
 * 1000 units wide, with y going upwards, so a centred control of 400 reaches from 0.3 to 0.7.
 * Waits within the scripts matter, because a press soon after another may be taken for a double
 * tap.
 */
#include "engine/input/Clipboard.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/tween/Tweener.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace Qel {
namespace {

using ControlsTest = SquareScreenTest;
using testing::ElementsAre;

TEST_F(ControlsTest, AButtonObeysTheGroupsAboveItAndMayDestroyItself) {
  Show(R"({"name": "Form", "components": {"CanvasGroup": {"interactable": false}},
           "children": [{"name": "Go", "components": {"RectTransform": {"size": [400, 400]}, "Shape": {},
                                                      "Button": {"pressedScale": 0.5}}}]})");
  const Ref<Button> button = Find<Button>("Go");
  // Destroys the button in the midst of its own click. The handler holds a Ref of its own, which
  // turns false afterwards.
  button->onClick.Add(listener.Get(), [button] { DestroyNow(button->object); });
  // If this tap clicked despite the group, the button would be gone before the next check.
  Play("tap 0.5,0.5");
  EXPECT_EQ(button->GetState(), Selectable::State::Disabled);

  Find<CanvasGroup>("Form")->SetInteractable(true);
  Play(R"(down 0 "Go")");
  EXPECT_EQ(PlaceOf("Go").width, 200);
  // The finger leaves the button before it lifts, so the button regains its size and is not
  // clicked. A click would have destroyed it.
  Play("move 0 0.1,0.1; wait 0.1; up 0");
  EXPECT_EQ(PlaceOf("Go").width, 400);
  Play(R"(tap "Go")");
  EXPECT_FALSE(button);
}

TEST_F(ControlsTest, ADoubleTapPressesNothingThatAppearsUnderTheFinger) {
  Show(R"({"name": "Below", "components": {"RectTransform": {"size": [400, 400]}, "Shape": {}, "Button": {}}},
          {"name": "Beside", "components": {"RectTransform": {"anchor": "TopLeft", "size": [200, 200]}, "Shape": {},
                                            "Button": {}}},
          {"name": "Above", "components": {"RectTransform": {"size": [200, 200]}, "Shape": {}, "Button": {}}},
          {"name": "Overlay", "active": false, "components": {"HitArea": {}}})");
  std::vector<std::string> pressed;
  for (const std::string name : {"Below", "Beside", "Above"}) {
    Find<Button>(name)->onClick.Add(listener.Get(), [&, name] { pressed.push_back(name); });
  }
  // Returns what these steps alone have pressed and clears the list for the next ones.
  const auto press = [&](const std::string& steps) {
    Play(steps);
    return std::exchange(pressed, {});
  };
  // Added after the recording handler, which has noted the press by then. Hiding this button
  // uncovers "Below" under the finger.
  Find<Button>("Above")->onClick.Add(listener.Get(), [this] { Find("Above")->SetActive(false); });
  // The second and third tap land on "Below", which was not there to be seen at the first, and
  // both are dropped.
  EXPECT_THAT(press("tap 0.5,0.5; wait 0.1; tap 0.52,0.5; wait 0.2; tap 0.5,0.5"), ElementsAre("Above"));
  EXPECT_THAT(press("tap 0.1,0.9"), ElementsAre("Beside")) << "elsewhere, every press counts";

  EXPECT_THAT(press("tap 0.5,0.5"), ElementsAre("Below"));
  Find("Overlay")->SetActive(true);
  // The overlay takes this tap but is no control, so "Below" remains the last one pressed at this
  // place.
  Play("tap 0.5,0.5");
  Find("Overlay")->SetActive(false);
  EXPECT_THAT(press("tap 0.5,0.5; wait 0.1; tap 0.5,0.5"), ElementsAre("Below", "Below")) << "the same control";
  Find("Above")->SetActive(true);
  Play("wait 0.1");
  Find("Above")->SetActive(false);
  EXPECT_THAT(press("tap 0.5,0.5"), ElementsAre("Below")) << "also once it is back";
  Find("Above")->SetActive(true);
  EXPECT_THAT(press(R"(wait 0.3; tap 0.5,0.5; tap "Above")"), ElementsAre("Above")) << "a script waits";
}

TEST_F(ControlsTest, APressThatNoControlHasTakenDelaysNoOther) {
  Show(R"({"name": "Closing", "components": {"HitArea": {}, "CanvasGroup": {"interactable": false}, "Button": {}}},
          {"name": "Pad", "active": false, "components": {"HitArea": {}, "EventTrigger": {}}},
          {"name": "Key", "active": false, "components": {"HitArea": {}, "Button": {}}})");
  int presses = 0;
  Find<Button>("Key")->onClick.Add(listener.Get(), [&] { ++presses; });
  // Neither counts as a control that took the press: the button is disabled by its group, and the
  // pad merely listens. The key that appears right after must therefore react at once, in both
  // rounds.
  for (const char* below : {"Closing", "Pad"}) {
    Find(below)->SetActive(true);
    Play("tap 0.5,0.5");
    Find("Key")->SetActive(true);
    Play("tap 0.5,0.5");
    Find("Key")->SetActive(false);
  }
  EXPECT_EQ(presses, 2);
}

TEST_F(ControlsTest, ADoubleTapBeginsNoTypingButAClickAfterTheWheelDoes) {
  Show(R"({"name": "Field", "components": {"HitArea": {}, "InputField": {"textComponent": "**/Text"}},
           "children": [{"name": "Text", "components": {"Text": {}}}]},
          {"name": "Above", "components": {"HitArea": {}, "Button": {}}})");
  Find<Button>("Above")->onClick.Add(listener.Get(), [this] { Find("Above")->SetActive(false); });
  // The first tap removes the button above the field. The second follows so soon that it must not
  // start typing.
  Play("tap 0.5,0.5; wait 0.1; tap 0.5,0.5");
  EXPECT_FALSE(Find<InputField>("Field")->IsEditing());
  Play("wheel 0.5,0.5 1; wait 0.1; tap 0.5,0.5");
  EXPECT_TRUE(Find<InputField>("Field")->IsEditing()) << "the wheel may have brought it there";
}

TEST_F(ControlsTest, OfAGroupOneToggleStaysOn) {
  Show(R"({"components": {"ToggleGroup": {}, "HorizontalLayoutGroup": {"equal": true}}, "children": [
    {"name": "A", "components": {"Shape": {}, "Toggle": {"isOn": true}}},
    {"name": "B", "components": {"Shape": {}, "Toggle": {"whileOn": "**/Mark"}}, "children": [{"name": "Mark"}]}]})");
  std::vector<std::string> changes;
  for (const std::string name : {"A", "B"}) {
    Find<Toggle>(name)->onValueChanged.Add(listener.Get(),
                                           [&, name](bool on) { changes.push_back(name + (on ? "+" : "-")); });
  }
  // The mark follows its toggle from the beginning, not just after the first change.
  EXPECT_FALSE(Find("Mark")->IsActive());
  // The first tap would switch off the only toggle that is on, and the last would do the same to
  // B. The group refuses both, so only the middle one changes anything, and A reports before B.
  Play(R"(tap "A"; tap "B"; tap "B")");
  EXPECT_TRUE(Find("Mark")->IsActive());
  // Silences the callbacks but not the group: B goes off without a report.
  Find<Toggle>("A")->SetIsOnWithoutNotify(true);
  EXPECT_FALSE(Find<Toggle>("B")->IsOn());
  EXPECT_THAT(changes, ElementsAre("A-", "B+"));
}

TEST_F(ControlsTest, ASliderFollowsTheFingerWithinItsRange) {
  Show(
      R"({"name": "Slider", "components": {"HitArea": {}, "Slider": {"max": 10, "wholeNumbers": true, "fill": "**/Fill"}},
           "children": [{"name": "Fill", "components": {"RectTransform": {}}}]})");
  std::vector<float> values;
  Find<Slider>("Slider")->onValueChanged.Add(listener.Get(), [&](float value) { values.push_back(value); });
  // The press at 0.72 gives 7.2, rounded to 7. The finger ends far outside, where the value is
  // held at 10, and each whole number on the way is reported once.
  Play("drag 0.72,0.5 1.5,0.5");
  Find<Slider>("Slider")->SetValueWithoutNotify(3);
  EXPECT_THAT(values, ElementsAre(7, 8, 9, 10));
  // The silent change still moves the fill: 3 of 10 is 300 of 1000.
  EXPECT_EQ(PlaceOf("Fill").width, 300);
}

// The list takes the drag across the track. Without a list, that drag does nothing.
TEST_F(ControlsTest, OnlyADragAlongItsTrackMovesASlider) {
  // Builds a fresh list with a slider for each case, and returns the slider's value in per cent
  // and whether the list has scrolled.
  const auto drag = [this](const char* list, const char* slider, const std::string& step) {
    Show(fmt::format(R"({{"name": "List", "components": {{"HitArea": {{}}{}}}, "children": [
        {{"name": "Rows", "components": {{"RectTransform": {{"size": [3000, 3000]}}}}, "children": [
          {{"name": "Slider", "components": {{"RectTransform": {{"size": [800, 800]}}, "HitArea": {{}},
                                              "Slider": {{"value": 0.25{}}}}}}}]}}]}})",
                     list, slider));
    // The slider has just appeared where the case before pressed. Without this wait its press
    // could be dropped as a double tap.
    RunFor(DoubleTapSeconds);
    Play(step);
    const float value = Find<Slider>("Slider")->Value();
    // Rows of 3000 centred on a screen of 1000 begin at -1000 as long as nothing has scrolled.
    const bool hasScrolled = PlaceOf("Rows").Min() != Vec2(-1000);
    DestroyNow(canvas);
    return std::pair(std::round(value * 100), hasScrolled);
  };
  const char* const list = R"(, "ScrollView": {"content": "List/Rows", "horizontal": true})";
  const char* const vertical = R"(, "vertical": true)";
  // Mostly upwards, thus across the track: the list scrolls and the slider keeps its 0.25.
  EXPECT_EQ(drag(list, "", "drag 0.5,0.5 0.54,0.7"), std::pair(25.0f, true));
  // The track reaches from 0.1 to 0.9, so a finger at 0.7 means (0.7 - 0.1) / 0.8 = 0.75.
  EXPECT_EQ(drag(list, "", "drag 0.5,0.5 0.7,0.54"), std::pair(75.0f, false));
  EXPECT_EQ(drag(list, vertical, "drag 0.5,0.5 0.7,0.54"), std::pair(25.0f, true));
  EXPECT_EQ(drag(list, vertical, "drag 0.5,0.5 0.54,0.7"), std::pair(75.0f, false));
  EXPECT_EQ(drag("", "", "drag 0.5,0.5 0.5,0.7"), std::pair(50.0f, false));
  // A tap never becomes a drag, so the slider takes it even inside a list.
  EXPECT_EQ(drag(list, "", "tap 0.5,0.5"), std::pair(50.0f, false));
}

// Starts each test with the field already tapped and thus being edited. Glyphs of size 40 in a
// field of 200 let five Japanese characters fit.
class InputFieldTest : public SquareScreenTest {
 protected:
  InputFieldTest() {
    Show(R"({"name": "Send", "components": {"Shape": {}, "Button": {}}},
      {"name": "Field", "components": {"RectTransform": {"anchor": "TopLeft", "size": [200, 60]}, "Shape": {},
                                       "InputField": {"textComponent": "**/Written", "placeholder": "**/Hint"}},
       "children": [{"name": "Hint", "components": {"Text": {}}},
                    {"name": "Written", "components": {"Text": {"align": "Left", "size": 40}}}]})");
    field = Find<InputField>("Field");
    Play(R"(tap "Field")");
  }

  Ref<InputField> field;
};

TEST_F(InputFieldTest, ACompositionIsShownButIsNoTextYet) {
  // The typed "<b>" must appear as it is and not act as a tag. Home moves the caret before it,
  // where the composition is shown.
  Play(R"(type "<b>"; key Home; compose "まち")");
  EXPECT_EQ(Find<Text>("Written")->PlainText(), "まち<b>");
  EXPECT_EQ(field->GetText(), "<b>");
  EXPECT_FALSE(Find<Text>("Hint")->IsEnabled());
  // Leaving the field takes the open composition into the text.
  Play(R"(type "街"; compose "かど"; tap "Send")");
  EXPECT_EQ(field->GetText(), "街かど<b>");
}

TEST_F(InputFieldTest, KeysAndFingersEdit) {
  // Left puts the caret before "え", Backspace takes "う", and Delete at the beginning takes "あ".
  Play(R"(type "あいうえ"; key Left; key Backspace; key Home; key Delete)");
  EXPECT_EQ(field->GetText(), "いえ");
  // A glyph is 0.04 of the screen wide, so this drag selects just the first one. It is cut and
  // then pasted twice at the end.
  Play("drag 0.001,0.97 0.045,0.97; hold Control; key X; release Control; key End; hold Control; key V; key V");
  EXPECT_EQ(field->GetText(), "えいい");
}

TEST_F(InputFieldTest, PastedTextIsValidatedAndCutInUtf16Units) {
  field->characterLimit = 4;
  // An answer of 0 drops the character.
  field->onValidateInput = [](std::string_view, size_t, char32_t added) { return added == U'x' ? 0 : added; };
  // Both the "x" and the line break are dropped. Then "a" takes one unit, the emoji two and "b"
  // one, which fills the limit of 4 and leaves no room for the last emoji.
  Clipboard::Set("ax\n😀b😀");
  Play("hold Control; key V");
  EXPECT_EQ(field->GetText(), "a😀b");
  // Three letters and an emoji make five units. The emoji goes as a whole, as half of it would be
  // no character.
  field->SetText("abc😀");
  EXPECT_EQ(field->GetText(), "abc");
}

TEST_F(InputFieldTest, ALongTextSlidesToKeepTheCaretInView) {
  Play(R"(type "あいうえおかきくけこ")");
  // Ten glyphs are 400 wide in a field of 200, so the text moves 200 to the left to show its end.
  // The tolerance leaves room for the caret.
  EXPECT_NEAR(PlaceOf("Written").x, -200, 5);
  Play("key Enter");
  EXPECT_EQ(PlaceOf("Written").x, 0);
}

TEST_F(InputFieldTest, EditingEndsBeforeAnotherControlIsClicked) {
  const Ref<Button> send = Find<Button>("Send");
  // The field has to report its end before the button receives the click, as the button is
  // disabled by then and must not click.
  field->onEndEdit.Add(listener.Get(), [send] { send->SetInteractable(false); });
  send->onClick.Add(listener.Get(), [] { ADD_FAILURE(); });
  Play(R"(tap "Send")");
  EXPECT_FALSE(field->IsEditing());
}

TEST_F(InputFieldTest, ItMayBeDestroyedWhileItIsEdited) {
  Play(R"(compose "あ")");
  // The composition is still open at this point. The steps that follow send input to a field that
  // is gone, and they only have to get through.
  Destroy(Find("Field"));
  Play(R"(type "い"; tap "Send")");
}

TEST_F(ControlsTest, AFieldOfSeveralLinesTakesEnterAndMovesBetweenThem) {
  Show(
      R"({"name": "Field", "components": {"Shape": {}, "InputField": {"multiLine": true, "textComponent": "**/Written"}},
           "children": [{"name": "Written", "components": {"Text": {"align": "TopLeft"}}}]})");
  // The first Up leads from behind "う" to behind "あ", and the second has no line to go to and
  // stays there. Down lands at the end of the shorter second line, where Enter opens a third.
  Play(R"(tap "Field"; type "あい"; key Enter; type "う"; key Up; key Up; type "ー"; key Down; key Enter; type "え")");
  EXPECT_EQ(Find<InputField>("Field")->GetText(), "あーい\nう\nえ");
}

TEST_F(ControlsTest, ATweenIsEnabledExactlyWhileItPlays) {
  Show(
      R"({"name": "A", "components": {"TweenAlpha": {"enabled": false, "duration": 1, "delay": 0.5, "ease": "Linear"}}})");
  const Ref<Tweener> tween = Find<Tweener>("A");
  int finished = 0;
  tween->onFinished.Add(listener.Get(), [&] { ++finished; });
  tween->Sample(0.25f);
  // The JSON names no CanvasGroup, so the tween has brought it along.
  const Ref<CanvasGroup> group = Find<CanvasGroup>("A");
  EXPECT_EQ(group->Alpha(), 0.25f);

  tween->PlayFromBeginning();
  // Half a second of delay and half of the way, with a tolerance of a few frames.
  RunFor(1);
  EXPECT_NEAR(group->Alpha(), 0.5, 0.04);
  tween->PlayReverse();
  // The way back begins at the middle and has no delay, so 0.5 s suffice.
  RunFor(0.6);
  EXPECT_EQ(group->Alpha(), 0);
  EXPECT_FALSE(tween->IsEnabled());
  tween->PlayForward();
  RunFor(1.6);
  EXPECT_EQ(group->Alpha(), 1);
  // The first run was turned round before its end and does not count.
  EXPECT_EQ(finished, 2);
}

TEST_F(ControlsTest, EveryEaseGoesFromZeroToOneWithoutAJump) {
  // Relies on OutBounce being the last value, so an ease added behind it would not be covered.
  for (int ease = 0; ease <= static_cast<int>(Ease::OutBounce); ++ease) {
    float last = 0;
    // Four seconds keep the steps between frames small even for the steepest ease, so a larger
    // difference is a jump.
    Await(Animate(listener.Get(), 4, static_cast<Ease>(ease),
                  [&](float factor) { EXPECT_NEAR(std::exchange(last, factor), factor, 0.08) << ease; }));
    EXPECT_EQ(last, 1);
  }
}

class ButtonTest : public SquareScreenTest {
 protected:
  ButtonTest() {
    Show(
        R"({"name": "Go", "components": {"RectTransform": {"size": [400, 400]}, "Shape": {}, "Button": {"pressedScale": 0.9}}})");
    button = Find<Button>("Go");
    button->onClick.Add(listener.Get(), [this] { ++clicks; });
  }

  Ref<Button> button;
  int clicks = 0;
};

TEST_F(ButtonTest, ItDoesNotShrinkFromUnderAFingerOnItsEdge) {
  // Within the full button, which ends at 0.7, but outside the pressed one, which ends at 0.68.
  // Testing the finger against the shrunken shape would let go of the button and make it flicker.
  Play("down 0 0.69,0.5");
  for (int frame = 0; frame < 2; ++frame) {
    RunFrames();
    EXPECT_EQ(button->GetState(), Selectable::State::Pressed);
  }
  // The move to the same place has the hit tested once more while the button is small.
  Play("move 0 0.69,0.5; up 0");
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonTest, OnlyThePressThatItShowedMakesAClick) {
  // The second finger comes down on a button that is already pressed, so its release adds no
  // click.
  Play("down 0 0.5,0.5; down 1 0.55,0.5; wait 0.1; up 0; up 1");
  EXPECT_EQ(clicks, 1);
  button->SetInteractable(false);
  // The press began while the button was disabled. Enabling it before the release must not turn
  // this into a click.
  Play("down 0 0.5,0.5");
  button->SetInteractable(true);
  Play("move 0 0.5,0.5; up 0");
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonTest, ItCanBeSelectedAgainAfterItWasHidden) {
  Play(R"(tap "Go")");
  // Hiding has to end the selection as well, or the button could not become selected anew.
  button->object->SetActive(false);
  button->object->SetActive(true);
  Play(R"(tap "Go")");
  EXPECT_EQ(button->GetState(), Selectable::State::Selected);
}

}  // namespace
}  // namespace Qel
