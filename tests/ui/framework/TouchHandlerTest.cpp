/*
 * Plays scripted touches and checks which callbacks the touch handler raises and with what values.
 * The fixture registers the handler's Update as a frame pass, so gestures are read as frames run,
 * and each test sets just the callbacks it listens to.
 */
#include "engine/frame/Frame.h"
#include "engine/input/InputScript.h"
#include "tests/support/EngineTest.h"
#include "ui/framework/widgets/TouchHandler.h"

namespace Qel {
namespace {

class TouchHandlerTest : public EngineTest {
 protected:
  void Play(std::string script) {
    Await(InputScript::Play(std::move(script)));
    // Two more frames give the handler time to report what follows the last release.
    RunFrames(2);
  }

  const Ref<TouchHandler> handler = TouchHandler::I();
  const FramePass update{FrameStage::FrameSteps, "Gestures", PassOf(&TouchHandler::Update)};
};

TEST_F(TouchHandlerTest, OneFingerDragsAndTwoPinch) {
  Vec2 dragged;
  float zoomed = 0;
  handler->dragCallback = [&](Vec2 delta) { dragged += delta; };
  handler->zoomCallback = [&](float amount) { zoomed += amount; };
  Play("drag 0.2,0.5 0.6,0.5");
  EXPECT_GT(dragged.x, 0);
  EXPECT_EQ(dragged.y, 0);
  EXPECT_EQ(zoomed, 0);
  Play("pinch 0.5,0.5 0.2 0.6");
  EXPECT_LT(zoomed, 0);
}

TEST_F(TouchHandlerTest, ATapIsShortAndStill) {
  int taps = 0;
  float held = 0;
  handler->tapCallback = [&](Vec2) { ++taps; };
  handler->touchTimeCallback = [&](bool, float seconds) { held = std::max(held, seconds); };
  // Only the first gesture is a tap: the press lasts too long and the fling moves too far. The
  // longest time reported is the press's half second.
  Play("tap 0.5,0.5; press 0.5,0.5 0.5; fling 0.2,0.5 0.6,0.5 0.1");
  EXPECT_EQ(taps, 1);
  EXPECT_NEAR(held, 0.5f, 0.06f);
}

TEST_F(TouchHandlerTest, TheMouseReportsInEveryFrameAlsoWhileItRests) {
  int zooms = 0, holds = 0;
  handler->zoomCallback = [&](float) { ++zooms; };
  handler->touchTimeCallback = [&](bool, float) { ++holds; };
  // No input is played at all, yet three frames must bring three calls to each callback.
  RunFrames(3);
  EXPECT_EQ(zooms, 3);
  EXPECT_EQ(holds, 3);
}

TEST_F(TouchHandlerTest, AFlickCountsFromWhenTheFingerLeftItsStart) {
  Vec2 way;
  float duration = 0;
  handler->flickCallback = [&](Vec2, Vec2 delta, float seconds) {
    way = delta;
    duration = seconds;
  };
  // The flick callback is set before this call and still expected afterwards, so the reset must
  // leave it in place.
  handler->ResetCallbacks();
  // The finger rests for a second and then crosses half the width in 0.2 seconds. The duration
  // must be 0.2, not 1.2, as the rest does not count.
  Play("down 0 0.2,0.5; wait 1; move 0 0.7,0.5 0.2; up 0");
  EXPECT_NEAR(way.x, 0.5f, 0.01f);
  EXPECT_NEAR(duration, 0.2f, 0.06f);
}

}  // namespace
}  // namespace Qel
