/*
 * Plays scripted fingers, mouse and keys on the battle's virtual pad and checks which gestures it
 * reports. Handlers on the pad's events append words to `heard` and add camera movement to
 * `turned`. Hear plays a script and takes the words away, so each expectation covers what has come
 * since the last one. Fingers and keys that a script leaves down stay down for the next, and the
 * waits inside the scripts decide between tap, press and dash.
 */
#include "battle/pad/UIBattleVirtualPad.h"
#include "engine/input/Input.h"
#include "engine/ui/events/PointerEvent.h"
#include "shell/settings/AccountManager.h"
#include "tests/ui/framework/ScreensTest.h"

namespace Qel {
namespace {

// The game's own pad and input settings. The point 0.15,0.2 lies on the actor pad and 0.8,0.8 on the camera pad,
// however the screen is held.
class VirtualPadTest : public ScreensTest {
 protected:
  using Pad = UIBattleVirtualPad;

  VirtualPadTest() {
    Instantiate(ParseTemplate(R"({"template": "@System/Managers/AccountManager.prefab"})"));
    AccountManager::I()->Setup();
    OpenPad();
  }

  // Subscribes to the pad it has just registered, so a pad opened anew needs this again. `stick`,
  // `turned` and `heard` carry over from the old one.
  void OpenPad() {
    pad = Await(manager->Register<Pad>(Battle, "UI/Battle/UIBattleVirtualPad", listener.Get()));
    pad->InputActorPadVector.Add(listener.Get(), [this](const Pad::ActorPadVector& now) {
      // Pad vectors may come repeatedly, so a word is added just when walking begins or ends. This
      // needs the previous vector, hence `stick` is replaced afterwards.
      if (now.isInputWalk != stick.isInputWalk) heard += now.isInputWalk ? "walk " : "stop ";
      stick = now;
    });
    pad->InputActorPadFlick.Add(listener.Get(), [this] { heard += "flick "; });
    pad->InputActorPadLongTouchEnter.Add(listener.Get(), [this](bool isDash, bool isGangAction) {
      heard += isDash ? "dash " : isGangAction ? "charge " : "aim ";
    });
    pad->InputActorPadLongTouchExit.Add(listener.Get(), [this](const Pad::LongTouchExit& exit) {
      heard += exit.isTouchReleasedOutside ? "abort " : "release ";
    });
    pad->InputCameraPadDelta.Add(listener.Get(), [this](Vec2 delta) { turned += delta; });
    pad->InputCameraPadFlick.Add(listener.Get(), [this] { heard += "turn "; });
  }

  void OpenPadAnew() {
    Destroy(pad->object);
    RunFrames(2);
    OpenPad();
  }

  // The extra 0.05 s lets the effects of the script's last step arrive before `heard` is emptied.
  std::string Hear(const std::string& script) {
    Play(script + "; wait 0.05");
    return std::exchange(heard, {});
  }
  static void TurnSideways() { Screen::I()->Reshape({1080, 540}, {0, 0, 1080, 540}); }

  Ref<Pad> pad;
  Pad::ActorPadVector stick;
  Vec2 turned;
  std::string heard;
};

TEST_F(VirtualPadTest, FingersAndKeysMakeTheSameGesturesInBothOrientations) {
  // Each script stands beside the words it must give. W and then D in quick succession are two
  // walks, not a dash. Letting go of W before Shift aborts the dash. After an aim with the right
  // button the held W walks on, so just one more "stop" follows.
  const std::pair<std::string, std::string> gestures[] = {
      {"drag 0.15,0.2 ~0.15,0 0.3", "walk stop "},
      {"press 0.15,0.2 0.3", "aim release "},
      {"down 0 0.15,0.2; wait 0.3; move 0 ~0.1,0 0.1; wait 0.1; up 0", "aim walk release stop "},
      {"tap 0.15,0.2; press 0.15,0.2 0.2", "dash release "},
      {"fling 0.15,0.2 ~0.22,0", "walk flick stop "},
      {"fling 0.8,0.8 ~0,-0.3", "turn "},
      {"hold W; wait 0.05; release W; wait 0.05; hold D; wait 0.2; release D", "walk stop walk stop "},
      {"hold W; wait 0.1; hold Shift; wait 0.2; release W; release Shift", "walk dash abort stop "},
      {"hold W; wait 0.1; hold MouseRight; wait 0.3; release MouseRight; wait 0.2; release W",
       "walk stop aim walk release stop "},
      {"key Space", "walk flick stop "},
  };
  // Upright goes first, because TurnSideways has no counterpart that turns the screen back.
  for (const bool isSideways : {false, true}) {
    if (isSideways) TurnSideways();
    for (const auto& [script, expected] : gestures) {
      // The leading wait separates the gestures; without it a tap could join the next press, which
      // the table shows to be a dash.
      EXPECT_EQ(Hear("wait 0.5; " + script), expected) << script << (isSideways ? ", sideways" : "");
    }
  }
}

TEST_F(VirtualPadTest, TheMouseTurnsTheCameraWhileTheRightButtonAims) {
  // The button is still down at the end, so no "release" is heard although the mouse has moved.
  EXPECT_EQ(Hear("hold MouseRight; wait 0.3; mouse 900 0 0.2"), "aim ");
  EXPECT_NEAR(turned.x, 1, 0.1);
}

TEST_F(VirtualPadTest, FurtherFingersNeitherSteerNorEndTheFirstOne) {
  std::string crowd;
  for (const int finger : {-1, 1, 2, 3, 4, 5, 6, 7, 8}) {
    // Each pointer sweeps from 0.6 to 0.2, onto the actor pad where finger 0 steers upwards. If
    // one of them steered, `direction.y` would leave 1; if one ended the walk, a "stop" would be
    // heard.
    crowd += fmt::format("down {0} 0.6,0.2; move {0} ~-0.4,0; ", finger);
  }
  for (const int finger : {-1, 1, 2, 3, 4, 5, 6, 7, 8}) crowd += fmt::format("up {}; ", finger);
  EXPECT_EQ(Hear("down 0 0.15,0.2; move 0 ~0,0.08; " + crowd + "wait 0.1"), "walk ");
  EXPECT_NEAR(stick.direction.y, 1, 0.01);
  EXPECT_EQ(Hear("wait 0.3; up 0"), "stop ");
}

TEST_F(VirtualPadTest, ATouchThatIsTakenAwayStopsWithoutFiringAndLeavesThePadUsable) {
  // The turn of the screen comes last as it is not undone, so the closing press is made sideways.
  const std::function<void()> interruptions[] = {
      [] { Input::I()->ReleaseAll(); },
      [this] { pad->SetEnableActionPad(false, UI::DisableFlag::Tutorial); },
      [] { TurnSideways(); },
  };
  for (const auto& interrupt : interruptions) {
    EXPECT_EQ(Hear("wait 0.4; down 0 0.15,0.2; wait 0.2; move 0 ~0.2,0"), "aim walk ");
    interrupt();
    // "abort" instead of "release" is what keeps the move from firing. The script's finger is
    // still down after the interruption, so `cancel 0` takes it away for the next round.
    EXPECT_EQ(Hear("wait 0.1; cancel 0"), "abort stop ");
    // Undoes the second interruption and must name the same flag; the other two never set it.
    pad->SetEnableActionPad(true, UI::DisableFlag::Tutorial);
  }
  EXPECT_EQ(Hear("press 0.15,0.2 0.3"), "aim release ");
}

TEST_F(VirtualPadTest, TheGangActionTakesThePadOverAndHeldKeysWalkOnAfterIt) {
  EXPECT_EQ(Hear("hold W"), "walk ");
  const PointerEvent button{.pointerId = 5, .position = {500, 500}};
  // The button's pointer is passed to the pad directly. W stays held throughout, so its walk must
  // stop for the charge and return after the release without a new key press.
  pad->OnPointerDownActorPad(button, Pad::TouchKind::GangAction);
  EXPECT_EQ(Hear("wait 0.1"), "charge stop ");
  pad->OnPointerUpActorPad(button);
  EXPECT_EQ(Hear("wait 0.2"), "release walk ");
}

TEST_F(VirtualPadTest, AThumbThatRestsThroughAGangActionWalksOnAsItMoves) {
  const PointerEvent button{.pointerId = 5, .position = {500, 500}};
  EXPECT_EQ(Hear("down 0 0.15,0.2; move 0 ~0.1,0"), "walk ");
  pad->OnPointerDownActorPad(button, Pad::TouchKind::GangAction);
  RunFrames(3);
  pad->OnPointerUpActorPad(button);
  RunFrames();
  // The words of the gang action itself are dropped, since what matters here is whether the
  // resting thumb walks again once it moves.
  heard.clear();
  EXPECT_EQ(Hear("move 0 ~0.05,0; wait 0.05; move 0 ~0.1,0"), "walk ");
  EXPECT_EQ(Hear("wait 0.3; up 0"), "stop ");
}

TEST_F(VirtualPadTest, AThumbThatIsDownAsThePadAppearsGoesOnAtOnce) {
  const std::pair<std::string, std::string> thumbs[] = {
      {"down 0 0.15,0.2; wait 0.1; move 0 ~0.1,0", "walk "},
      {"down 0 0.15,0.2", "aim "},
      {"tap 0.15,0.2; down 0 0.15,0.2", "dash "},
  };
  for (const auto& [script, expected] : thumbs) {
    // Played for its effect; the words are thrown away. The thumb stays down while the pad is
    // disabled for 0.5 s, and the same gesture must be heard again when it returns.
    Hear("wait 0.5; " + script + "; wait 0.3");
    pad->SetEnableActionPad(false, UI::DisableFlag::PlayerState);
    Hear("wait 0.5");
    pad->SetEnableActionPad(true, UI::DisableFlag::PlayerState);
    EXPECT_EQ(Hear("wait 0.3"), expected) << script;
    Hear("up 0");
  }
  pad->SetEnableActionPad(false, UI::DisableFlag::PlayerState);
  // Here the thumb comes down while the pad is disabled: silent at first, it counts as an aim once
  // the pad is back.
  EXPECT_EQ(Hear("down 0 0.15,0.2"), "");
  pad->SetEnableActionPad(true, UI::DisableFlag::PlayerState);
  EXPECT_EQ(Hear("wait 0.3; up 0"), "aim release ");
}

TEST_F(VirtualPadTest, TheMouseLooksEverywhereOnceThePlayerHasWalkedByKeys) {
  const std::string drag = "wait 0.5; down {0} 0.15,0.2; move {0} ~0.15,0 0.5; up {0}";
  // Pointer -1 is the mouse and 0 a finger, so both make the very same drag.
  const std::string byMouse = fmt::format(fmt::runtime(drag), -1);
  const std::string byFinger = fmt::format(fmt::runtime(drag), 0);
  EXPECT_EQ(Hear(byMouse), "walk stop ");
  // A drag that has begun as a walk stays one.
  EXPECT_EQ(Hear("wait 0.5; down -1 0.15,0.2; move -1 ~0.1,0; hold W; wait 0.1; release W; wait 0.1"), "walk ");
  EXPECT_EQ(Hear("up -1"), "stop ");
  // Walking by key is the switch: from here on the mouse's drag over the actor pad gives no words
  // and turns the camera, while the finger's still walks.
  EXPECT_EQ(Hear("hold W; wait 0.1; release W"), "walk stop ");
  for (const bool isSideways : {false, true}) {
    if (isSideways) TurnSideways();
    turned = {};
    EXPECT_EQ(Hear(byMouse), "");
    EXPECT_GT(turned.x, 0.1f);
    EXPECT_EQ(Hear(byFinger), "walk stop ");
  }
  OpenPadAnew();
  EXPECT_EQ(Hear(byMouse), "") << "in the next battle too";
}

TEST_F(VirtualPadTest, NoViewOfThePadItselfKeepsAFingerFromIt) {
  // The touch falls while the hint is showing and must still reach the pad as an aim. It also
  // makes the hint go, and a key brings it back.
  EXPECT_EQ(Hear(R"(await "HintKeys"; down 0 0.1,0.05; wait 0.3; up 0; gone "HintKeys")"), "aim release ");
  EXPECT_EQ(Hear(R"(key A; await "HintKeys")"), "walk stop ");
}

}  // namespace
}  // namespace Qel
