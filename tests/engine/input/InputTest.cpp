/*
 * Gives the engine's input finger, key and gyroscope events, fed by hand or played from a script,
 * and checks what the frames then see. Events fed between two frames become visible when frames
 * run, so a test feeds, runs frames and looks, in that order. The script tests go through Watch,
 * which notes touches, keystrokes and the back key while the script plays.
 */
#include "engine/frame/Frame.h"
#include "engine/input/Input.h"
#include "engine/input/InputRecorder.h"
#include "engine/input/InputScript.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

class InputTest : public EngineTest {
 protected:
  // What each frame of a script has seen, without the frames in which nothing happened.
  std::vector<std::string> Watch(std::string script) {
    std::vector<std::string> seen;
    // The pass lives until this function returns, so it sees just the frames that run while Await
    // waits for the script.
    const FramePass watching(FrameStage::FrameSteps, "Watching", [&] {
      for (const Touch& touch : input->Touches()) {
        if (touch.phase == TouchPhase::Stationary) continue;
        seen.push_back(fmt::format("{} {} {:.0f},{:.0f}", touch.fingerId, NameOf(touch.phase), touch.position.x,
                                   touch.position.y));
      }
      for (const Keystroke& keystroke : input->Keystrokes()) {
        seen.push_back(keystroke.text.empty() ? std::string(NameOf(keystroke.key)) : keystroke.text);
      }
      if (input->BackKeyReleased()) seen.push_back("back");
    });
    Await(InputScript::Play(script));
    return seen;
  }

  const Ref<Input> input = Input::I();
};

TEST_F(InputTest, TapsWithinOneFrameAreSpreadOverSeveral) {
  // Places in a script are fractions of the screen: 0.5,0.5 arrives as 270,480 on a test screen of
  // 540 by 960. The steps have no waits between them, yet each phase needs a frame of its own to
  // be seen.
  EXPECT_THAT(Watch("down 0 0.5,0.5; up 0; down 0 0,0; cancel 0; hold Escape; release Escape"),
              ElementsAre("0 Began 270,480", "0 Ended 270,480", "0 Began 0,0", "0 Cancelled 0,0", "Escape", "back"));
}

TEST_F(InputTest, LettingGoEndsAFingerThatNoFrameHasSeenYet) {
  // No frame runs before ReleaseAll, so the finger must vanish altogether instead of showing up as
  // begun or cancelled.
  input->Feed(FingerEvent{0, TouchPhase::Began, {10, 10}});
  input->ReleaseAll();
  RunFrames(3);
  EXPECT_TRUE(input->Touches().empty());
}

TEST_F(InputTest, MovesWithinOneFrameAddUp) {
  input->Feed(FingerEvent{3, TouchPhase::Began, {10, 10}});
  RunFrames();
  input->Feed(FingerEvent{3, TouchPhase::Moved, {15, 10}});
  input->Feed(FingerEvent{3, TouchPhase::Moved, {20, 14}, 0.5f});
  RunFrames();
  // The two moves are (5, 0) and (5, 4), together (10, 4) since the last frame. The pressure is
  // that of the later event.
  EXPECT_EQ(input->FindTouch(3)->delta, Vec2(10, 4));
  EXPECT_EQ(input->FindTouch(3)->pressure, 0.5f);
  RunFrames();
  EXPECT_EQ(input->FindTouch(3)->phase, TouchPhase::Stationary);

  input->ReleaseAll();
  RunFrames();
  // A finger that a frame has already seen is reported once more, as cancelled and not as ended.
  EXPECT_EQ(input->FindTouch(3)->phase, TouchPhase::Cancelled);
}

TEST_F(InputTest, WithoutMultiTouchASecondFingerIsNotSeen) {
  input->multiTouchEnabled = false;
  // The second finger stays unseen through its whole life: its move and its release leave no trace
  // either.
  EXPECT_THAT(Watch("down 0 0,0; down 1 1,1; wait 0.1; move 1 0.5,0.5; up 1; up 0"),
              ElementsAre("0 Began 0,0", "0 Ended 0,0"));
}

TEST_F(InputTest, KeysBelongToTheInputMethodWhileItComposes) {
  input->StartTyping({});
  // Enter comes while "か" is still being composed and is swallowed. Typing "蚊" ends the
  // composition, so Escape gets through as a key.
  EXPECT_THAT(Watch(R"(compose "か"; key Enter; type "蚊"; key Escape)"), ElementsAre("蚊", "Escape"));
}

TEST(Shortcuts, GoByTheLetterOnTheKeyOrByItsPlaceWithoutOne) {
  EXPECT_EQ(ShortcutKey(Key::Q, 'a'), Key::A);     // French
  EXPECT_EQ(ShortcutKey(Key::None, 'v'), Key::V);  // Dvorak, where the full stop is elsewhere
  // 0x441 is a Cyrillic letter and names no Latin key, so the place of the key decides.
  EXPECT_EQ(ShortcutKey(Key::C, 0x441), Key::C);   // Russian
  EXPECT_EQ(ShortcutKey(Key::Enter, '\r'), Key::Enter);
}

TEST_F(InputTest, TheGyroscopeCountsOnlyWhileItIsEnabled) {
  Watch("gyro 1 2 3");
  // The rate that arrived while the gyroscope was off is kept, and enabling it shows that rate
  // without a new event.
  EXPECT_EQ(input->RotationRate(), Vec3());
  input->gyroscopeEnabled = true;
  EXPECT_EQ(input->RotationRate(), Vec3(1, 2, 3));
}

TEST_F(InputTest, ARecordingPlaysTheSameAgain) {
  // The recorder has to exist before the first script plays, as it takes down what happens from
  // then on.
  const Own<InputRecorder> recorder = MakeOwn<InputRecorder>();
  const auto seen = Watch(R"(drag 0.1,0.1 ~0.5,0 0.1; pinch 0.5,0.5 0.1 0.4 0.05; type "a\"\n#"; key F5)");
  // Keeps the comparison below from passing on two nearly empty lists.
  EXPECT_GT(seen.size(), 15u);
  // Script() is evaluated before the replay starts, so what is replayed can't end up in the script
  // being played.
  EXPECT_EQ(Watch(recorder->Script()), seen);
}

TEST_F(InputTest, AScriptTellsWhereItFails) {
  const std::pair<const char*, const char*> cases[] = {
      {"# comment\njump", "line 2: there is no step 'jump'"},
      {"press 0,0", "'press' needs more"},
      {"wait 1 2", "more than this step takes"},
      {"wait nan", "no number"},
      {"tap Start", "a place is"},
      {"type \"open", "no end"},
      {"key Hyper", "no key 'Hyper'"},
      {"patience 1\n\ntap \"Start\"", "line 3: \"Start\" is not there after 1 seconds"},
  };
  for (const auto& [script, message] : cases) {
    EXPECT_THAT([&] { Await(InputScript::Play(script)); }, ThrowsMessage<ScriptError>(HasSubstr(message)));
  }
}

}  // namespace
}  // namespace Qel
