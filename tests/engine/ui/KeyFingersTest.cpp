/*
 * Checks how held keys and mouse movements become the gestures of a finger on a pad that fills the
 * screen. The pad's pointer events are written into one string, drags as offsets from the press,
 * and Hear plays a script and hands that string over. Keys stay held from one Hear to the next, so
 * the steps of a test build on each other.
 */
#include "engine/input/Input.h"
#include "engine/ui/controls/KeyFingers.h"
#include "engine/ui/events/EventTrigger.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace Qel {
namespace {

class KeyFingersTest : public SquareScreenTest {
 protected:
  KeyFingersTest() {
    Show(R"({"name": "Pad", "components": {"HitArea": {}, "EventTrigger": {}, "KeyStick": {}}},
            {"name": "Cover", "active": false, "components": {"HitArea": {}}})");
    EventTrigger& pad = *Find<EventTrigger>("Pad");
    pad.onPointerDown.Add(listener.Get(), [this] { heard += "down "; });
    pad.onDrag.Add(listener.Get(), [this](const PointerEvent& event) {
      const Vec2Int offset = glm::round(event.position - event.pressPosition);
      heard += fmt::format("{},{} ", offset.x, offset.y);
    });
    pad.onPointerUp.Add(listener.Get(),
                        [this](const PointerEvent& event) { heard += event.isCancelled ? "cancel " : "up "; });
  }

  // The added 0.1 seconds let the gestures arrive. Taking the string empties it, so each call
  // returns just its own events.
  std::string Hear(const std::string& script) {
    Play(script + "; wait 0.1");
    return std::exchange(heard, {});
  }

  std::string heard;
};

TEST_F(KeyFingersTest, KeysMakeTheGesturesOfOneFinger) {
  Input::I()->Feed(KeyEvent{Key::W});
  RunFrames();
  EXPECT_EQ(Hear("wait 0"), "down 0,100 ");
  // Shift breaks off the running drag, makes a short swipe the same way, and then the drag starts
  // anew because W is still held.
  EXPECT_EQ(Hear("hold Shift"), "cancel down 0,100 up down 0,100 ");
  // With MouseRight the finger first lies still, so the drag is heard only in the next, longer
  // wait.
  EXPECT_EQ(Hear("release Shift; hold MouseRight"), "cancel down ");
  EXPECT_EQ(Hear("wait 0.15"), "0,100 ");
  EXPECT_EQ(Hear("release MouseRight; release W"), "up ");
  EXPECT_EQ(Hear("key Space"), "down 0,-300 up ");
}

TEST_F(KeyFingersTest, TheMouseSteersTheDragAfterATap) {
  // Turned by 45 degrees, a drag of 100 is 70.7 on each axis, rounded to 71. Once the mouse rests,
  // it returns to straight up.
  EXPECT_THAT(Hear("hold W; hold Shift; mouse 900 0 0.6"), testing::HasSubstr(" 71,71 "));
  EXPECT_TRUE(Hear("wait 0.6").ends_with("0,100 "));
}

TEST_F(KeyFingersTest, TheFingerWaitsWhileThePadIsCoveredOrHiddenAndEndsWithTheFocus) {
  Find("Cover")->SetActive(true);
  // The key is held from here on, so uncovering or showing the pad is enough to put the finger
  // down.
  EXPECT_EQ(Hear("hold D"), "");
  Find("Cover")->SetActive(false);
  EXPECT_EQ(Hear("wait 0"), "down 100,0 ");
  Find("Pad")->SetActive(false);
  EXPECT_EQ(Hear("wait 0"), "cancel ");
  Find("Pad")->SetActive(true);
  EXPECT_EQ(Hear("wait 0"), "down 100,0 ");
  Input::I()->ReleaseAll();
  EXPECT_EQ(Hear("wait 0"), "cancel ");
  EXPECT_TRUE(Input::I()->Touches().empty());
}

TEST_F(KeyFingersTest, TheMouseAlsoDragsWhileThePlayerWalks) {
  Find("Pad")->Get<KeyStick>()->SetEnabled(false);
  Find("Pad")->Add<MouseDrag>()->secondsAfterWalk = 0.3f;
  EXPECT_EQ(Hear("mouse 40 0"), "");
  EXPECT_EQ(Hear("hold W; wait 0.1; mouse 40 0"), "down 40,0 ");
  // Still within the 0.3 seconds after walking, so the same drag goes on and its offset adds up.
  // The next step waits longer and hears the end of it.
  EXPECT_EQ(Hear("release W; mouse 0 20"), "40,20 ");
  EXPECT_EQ(Hear("wait 0.3; mouse 40 0"), "cancel ");
}

}  // namespace
}  // namespace Qel
