/*
 * Plays a one second timeline through its controller and checks when the end is reported, in
 * reverse, looping, holding and with clips that repeat. The fixture builds one object that carries
 * the director, the controller and a Bell, and the tests read the progress from its x position,
 * which equals the timeline's time in seconds. Finishes and rings are counted to catch reports
 * that come too often or not at all.
 */
#include "core/timeline/LoopTrack.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

class Bell : public Component {
 public:
  // Makes Ring callable by name, which is how the CallMarker in the timeline reaches it.
  void Fields(FieldVisitor& f) override { f.Function("Ring", &Bell::Ring); }
  void Ring() { ++rings; }

  int rings = 0;
};
const Registered<Bell> registered;

// One second, in which the object moves from x = 0 to 1. A bell rings at the start.
class TimelineControllerTest : public EngineTest {
 protected:
  TimelineControllerTest() {
    controller->onFinishCallback.Add(listener.Get(), [this] { ++finishes; });
    RunFrames();
  }

  const Ref<SceneObject> object =
      Instantiate(ParseTemplate(R"({"components": {"Bell": {}, "PlayableDirectorController": {},
    "PlayableDirector": {"playOnAwake": false, "timeline": {"tracks": [
      {"type": "AnimationTrack", "clips": [{"clip": {"tracks": {".": {"position.x": [[0, 0], [1, 1]]}}}}]},
      {"type": "LoopTrack", "clips": [{"start": 0.4, "duration": 0.2}]},
      {"type": "MarkerTrack", "markers": [{"type": "CallMarker", "time": 0, "function": "Ring"}]}]}}}})"));
  const Ref<PlayableDirectorController> controller = object->Get<PlayableDirectorController>();
  const Ref<PlayableDirector> director = object->Get<PlayableDirector>();
  int finishes = 0;
};

TEST_F(TimelineControllerTest, BackwardsItEndsAtTheStartAndMayDestroyItsObject) {
  controller->inverse = controller->destroyOnFinish = true;
  controller->speed = 2;
  controller->PlayInit();
  // Playing in reverse shows the last pose at once, before a frame has run.
  EXPECT_FLOAT_EQ(object->Position().x, 1);
  const Task<> finished = controller->Finished();
  // 15 frames are a quarter of a second; at speed 2 that is half the timeline, from x = 1 back to
  // 0.5.
  RunFrames(15);
  EXPECT_NEAR(object->Position().x, 0.5f, 0.01f);
  Await(finished);
  RunFrames();
  EXPECT_EQ(finishes, 1);
  EXPECT_FALSE(object);
}

TEST_F(TimelineControllerTest, ALoopFinishesOnceARoundAndAHoldInEveryFrame) {
  director->wrapMode = PlayableDirector::WrapMode::Loop;
  controller->PlayInit();
  RunFor(2.5);
  // In 2.5 seconds the ends at 1 and 2 are passed, but the start is met three times, at 0, 1 and
  // 2.
  EXPECT_EQ(finishes, 2);
  EXPECT_EQ(object->Get<Bell>()->rings, 3);

  director->wrapMode = PlayableDirector::WrapMode::Hold;
  RunFor(1);
  // The held timeline reaches its end after another half second and then finishes in each of the
  // remaining 30 or so frames.
  EXPECT_GT(finishes, 20);
  EXPECT_FLOAT_EQ(object->Position().x, 1);
}

TEST_F(TimelineControllerTest, AOneShotListenerMayStartTheNextPlayAndListenAgain) {
  int heard = 0;
  controller->onFinishCallbackOnce.Add(listener.Get(), [&] {
    controller->PlayInit();
    controller->onFinishCallbackOnce.Add(listener.Get(), [&] { ++heard; });
  });
  controller->PlayInit();
  // The plays end after 1 and 2 seconds. The listener added from within the first call must wait
  // for the second end, and nothing starts a third play.
  RunFor(3.5);
  EXPECT_EQ(finishes, 2);
  EXPECT_EQ(heard, 1);
}

TEST_F(TimelineControllerTest, ALoopClipRepeatsUntilItsExitIsClicked) {
  object->Add<WaitTimeline>();
  const Ref<LoopExit> exit = object->Add<LoopExit>();
  exit->playableDirector = director;
  for (const bool skip : {false, true}) {
    exit->skip = skip;
    controller->PlayInit();
    RunFor(2.05);
    // The clip repeats 0.4 to 0.6. Of the 2.05 seconds 1.65 fall into it, which is eight rounds of
    // 0.2 and 0.05 more, hence 0.45.
    EXPECT_NEAR(object->Position().x, 0.45f, 0.03f);
    exit->OnClicked();
    // With skip the click jumps to the end of the clip at once; without it the running round is
    // played out first.
    EXPECT_EQ(object->Position().x > 0.59f, skip);
    Await(controller->Finished());
  }
}

}  // namespace
}  // namespace Qel
