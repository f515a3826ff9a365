/*
 * Checks that events placed on animation clips are raised once, in order, at whatever frame rate,
 * and where an event is placed in the world. The fixture builds an Animator with a looping and a
 * single clip. The detector compares the playing clips with the event asset, the handler passes
 * the commands on, and the fixture collects them in heard. Each test sets triggers, runs frames
 * and compares that list.
 */
#include "actor/events/TimelineEventDetector.h"
#include "actor/events/TimelineEventHandler.h"
#include "character/combine/AnimatorSnapshot.h"
#include "engine/fields/Fields.h"
#include "tests/support/EngineTest.h"

namespace Qel {

using testing::ElementsAre;

// Clips of one second at ten frames a second, whose events are commands named after their place.
class TimelineEventTest : public EngineTest {
 protected:
  TimelineEventTest() {
    const Ref<SceneObject> body = Instantiate(ParseTemplate(R"({"components": {
      "Animator": {"controller": {"triggers": ["loop", "strike"], "layers": [{
        "states": [{"name": "rest"},
                   {"name": "loop", "clip": {"name": "loop", "length": 1, "frameRate": 10, "loop": true}},
                   {"name": "strike", "clip": {"name": "strike", "length": 1, "frameRate": 10},
                    "transitions": [{"to": "rest", "exitTime": 1}]}],
        "anyState": [{"to": "loop", "when": ["loop"], "duration": 0.2},
                     {"to": "strike", "when": ["strike"], "duration": 0.2}]}]}},
      "TimelineEventDetector": {}, "TimelineEventHandler": {}}})"));
    const auto events = MakeAsset<TimelineEventAsset>();
    // Times are in frames of the clip: at 10 frames a second, 5 is half a second and 9.9 is 0.99.
    // The event with flag 2 is expected in the first pass alone, and the one on layer 1 not at
    // all, since the clip plays on layer 0.
    FromJson(Json::Parse(R"({"m_paramEvents": [
      {"type": 31, "anim": "loop", "time": 5, "command": "middle"},
      {"type": 31, "anim": "loop", "time": 0, "command": "round"},
      {"type": 31, "anim": "loop", "time": 7, "command": "once", "flag": 2},
      {"type": 31, "anim": "loop", "time": 2, "command": "other layer", "layer": 1},
      {"type": 31, "anim": "strike", "time": 0, "command": "start"},
      {"type": 31, "anim": "strike", "time": 1, "command": "hit"},
      {"type": 31, "anim": "strike", "time": 9.9, "command": "end"}]})"),
             *events, "events");
    body->Get<TimelineEventDetector>()->timelineEventAsset = events;
    body->Get<TimelineEventHandler>()->onCustomEvent.Add(
        listener.Get(), [this](std::string_view command, std::span<const std::string>, std::span<const int>,
                               std::span<const float>) { heard.emplace_back(command); });
    animator = body->Get<Animator>();
    // Lets the Animator settle in rest before a test sets its first trigger.
    RunFrames();
  }

  Ref<Animator> animator;
  std::vector<std::string> heard;
};

TEST_F(TimelineEventTest, EachEventFiresOnceAPassAtAnyFrameRate) {
  for (const int rate : {7, 15, 60, 144}) {
    SCOPED_TRACE(rate);
    heard.clear();
    animator->SetTrigger("loop");
    // Runs a little over 2.3 seconds, so it ends in the third pass between the round at 2.0 and
    // the middle at 2.5. At rate 7 that is 1 + 16 = 17 frames, or 2.43 seconds.
    RunFrames(1 + rate * 23 / 10, 1.0 / rate);
    EXPECT_THAT(heard, ElementsAre("round", "middle", "once", "round", "middle", "round"));

    animator->Play("rest");
    // Leaves the loop first; what it still raises on the way is cleared, so the strike starts with
    // an empty list.
    RunFrames();
    heard.clear();
    animator->SetTrigger("strike");
    RunFrames(rate * 2, 1.0 / rate);
    // At rate 7 one frame can step from before 0.99 past the end of the clip, where the state
    // leaves for rest. The last event must be heard all the same.
    EXPECT_THAT(heard, ElementsAre("start", "hit", "end"));
  }
}

TEST_F(TimelineEventTest, AStateThatIsEnteredAgainFiresAgainEvenDuringItsOwnFade) {
  for (int strike = 0; strike < 3; ++strike) {
    animator->SetTrigger("strike");
    // Nine frames get past the hit at 0.1 seconds but not to the end at 0.99, so the strike is
    // entered again while it still plays.
    RunFrames(9);
  }
  EXPECT_THAT(heard, ElementsAre("start", "hit", "start", "hit", "start", "hit"));
}

TEST_F(TimelineEventTest, ARebindRepeatsNothing) {
  animator->SetTrigger("strike");
  RunFor(0.5);
  // At half a second start and hit are over. After the rebind only the end may follow; starting
  // afresh would repeat the first two.
  AnimatorUtility::Rebind(*animator);
  RunFor(1);
  EXPECT_THAT(heard, ElementsAre("start", "hit", "end"));
}

TEST_F(TimelineEventTest, TheAttachTypeDecidesWhoseAxesPlaceAnEvent) {
  const Ref<SceneObject> root = SceneObject::Create("Root");
  const Ref<SceneObject> bone = SceneObject::Create("Bone", root);
  root->SetPose({10, 0, 0}, FromEuler({0, 90, 0}));
  bone->SetLocalPose({0, 1, 0}, FromEuler({0, 90, 0}));
  // The root is turned by 90 degrees and the bone by 90 more, so forward is +x for the root and -z
  // for the bone, which stands at (10, 1, 0). None adds the world's forward to the root, Position
  // adds the root's to the bone and gives (11, 1, 0), and the other two add the bone's own.
  const struct {
    HeroAttachType type;
    Vec3 position;
    Ref<SceneObject> parent;
    bool isFixRotation;
  } cases[] = {
      {HeroAttachType::None, {10, 0, 1}, root, false},
      {HeroAttachType::All, {10, 1, -1}, bone, false},
      {HeroAttachType::Position, {11, 1, 0}, bone, true},
      {HeroAttachType::LocalPosition, {10, 1, -1}, bone, true},
  };
  for (const auto& each : cases) {
    const EventPlacement placed = PlaceEvent(bone, "Bone", *root, {Axis::Forward, {}, true, each.type});
    EXPECT_LT(glm::distance(placed.position, each.position), 0.001f) << static_cast<int>(each.type);
    EXPECT_EQ(placed.parent, each.parent);
    EXPECT_EQ(placed.isFixRotation, each.isFixRotation);
  }
}

}  // namespace Qel
