/*
 * Plays small timelines written as JSON and checks where they put a box, which markers they call,
 * and in what state they end. The fixture builds a root with a director and an ear, and below it
 * the children Box and Other. Tracks move or activate the children, while markers and events add
 * letters to what the ear has heard. Time comes either from frames, 60 to the second unless a test
 * says otherwise, or from Advance by hand.
 */
#include "engine/animation/Animator.h"
#include "engine/timeline/PlayableDirector.h"
#include "tests/support/EngineTest.h"

namespace Qel {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct WordMarker : TimelineMarker {
  void Fields(FieldVisitor& f) override {
    // The base reads the time and the flags of the marker. Without this call the JSON could set
    // nothing but the word.
    TimelineMarker::Fields(f);
    f("word", word);
  }
  std::string word;
};
const RegisteredMarker<WordMarker> registeredMarker;

// Writes down in one string what reaches it by either way: markers give their word, and calls by
// name give an exclamation mark.
class Ear : public Component, public IMarkerReceiver {
 public:
  void Fields(FieldVisitor& f) override { f.Function("Knock", &Ear::Knock); }
  void OnMarker(const TimelineMarker& marker, PlayableDirector&) override {
    // The cast is to a reference, so a marker of another kind would throw here.
    heard += dynamic_cast<const WordMarker&>(marker).word;
  }
  void Knock() { heard += "!"; }

  std::string heard;
};
const Registered<Ear> registered;

// Goes from 0 to 10 in one second, so x is always ten times the time.
constexpr std::string_view Slide = R"({"type": "AnimationTrack", "name": "Slide", "target": "Box",
    "clips": [{"clip": {"tracks": {".": {"position.x": [[0, 0], [1, 10]]}}}}]})";
// Played once from start to end, this is heard as "abc!".
constexpr std::string_view Words = R"({"type": "MarkerTrack", "markers": [
    {"type": "WordMarker", "time": 0, "word": "a", "once": true},
    {"type": "WordMarker", "time": 0.4, "word": "b", "retroactive": true},
    {"type": "WordMarker", "time": 0.5, "word": "c"}, {"type": "CallMarker", "time": 1, "function": "Knock"}]})";

class PlayableDirectorTest : public EngineTest {
 protected:
  // The doubled braces are fmt's way to write single ones. The tracks and the components of the
  // box are pasted in as JSON.
  void Make(std::string_view tracks, std::string_view wrapMode = "None", std::string_view boxComponents = "{}") {
    root = Instantiate(ParseTemplate(fmt::format(
        R"({{"components": {{"Ear": {{}}, "PlayableDirector": {{"wrapMode": "{}", "timeline": {{"tracks": [{}]}}}}}},
             "children": [{{"name": "Box", "components": {}}}, {{"name": "Other"}}]}})",
        wrapMode, tracks, boxComponents)));
    director = root->Get<PlayableDirector>();
    box = root->FindChild("Box");
  }
  // Empties the string too, so that the next check sees only what came after this one.
  std::string TakeHeard() { return std::exchange(root->Get<Ear>()->heard, {}); }

  Ref<SceneObject> root;
  Ref<SceneObject> box;
  Ref<PlayableDirector> director;
};

TEST_F(PlayableDirectorTest, TheWrapModeDecidesWhatComesAfterTheEnd) {
  struct Case {
    std::string_view wrapMode;
    float x;
    bool isPlaying;
    std::string_view heard;
  };
  for (const Case& expected :
       {Case{"None", 10, false, "abc!"}, {"Hold", 10, true, "abc!"}, {"Loop", 7.5f, true, "abc!bc"}}) {
    Make(fmt::format("{}, {}", Slide, Words), expected.wrapMode);
    // These are 1.75 s of a timeline of one second. The loop is thus at 0.75 of its second round,
    // where x is 7.5, and its first marker is missing there because it is marked as "once".
    RunFrames(105);
    EXPECT_NEAR(box->LocalPosition().x, expected.x, 1e-3) << expected.wrapMode;
    EXPECT_EQ(director->IsPlaying(), expected.isPlaying);
    EXPECT_EQ(TakeHeard(), expected.heard);
  }
}

TEST_F(PlayableDirectorTest, ItIsPlayedByHandBackwards) {
  Make(fmt::format("{}, {}", Slide, Words));
  int stops = 0;
  director->stopped.Add(listener.Get(), [&stops] { ++stops; });
  director->updateMode = PlayableDirector::UpdateMode::Manual;
  director->SetTime(director->Duration());
  RunFrames();
  // In manual mode neither the new time nor a frame moves the box. That takes an Advance.
  EXPECT_EQ(box->LocalPosition().x, 0);
  director->Advance(-0.25);
  EXPECT_EQ(box->LocalPosition().x, 7.5f);
  // Reaches beyond the beginning, is held at 0 and stops the director there, once.
  director->Advance(-5);
  EXPECT_EQ(box->LocalPosition().x, 0);
  EXPECT_EQ(TakeHeard(), "!cba");
  EXPECT_EQ(stops, 1);
}

TEST_F(PlayableDirectorTest, AJumpPassesOnlyRetroactiveMarkersAndActivationRestarts) {
  Make(Words);
  // Jumps over the markers at 0, 0.4 and 0.5, of which only the one at 0.4 is retroactive.
  director->SetTime(0.8);
  RunFrames(2);
  EXPECT_EQ(TakeHeard(), "b");
  root->SetActive(false);
  root->SetActive(true);
  RunFrames();
  // The restart is a new play, so the marker that sounds once sounds again.
  EXPECT_EQ(TakeHeard(), "a");
}

TEST_F(PlayableDirectorTest, ClipsCrossFadeCallTheirEventsAndActivate) {
  Make(R"({"type": "AnimationTrack", "clips": [
             {"duration": 2, "clip": {"tracks": {"Box": {"position.x": [[0, 4]]}}}},
             {"start": 1, "speed": 0.5, "clip": {"events": [{"time": 1, "function": "Knock"}],
                                                 "tracks": {"Box": {"position.x": [[0, 8]]}}}}]},
          {"type": "ActivationTrack", "target": "Other", "clips": [{"start": 2, "duration": 1}]})",
       "Hold");
  // The clips overlap from 1 to 2, so at 1.25 the second has a quarter of the weight: 4 * 0.75 + 8
  // * 0.25 = 5.
  director->Advance(1.25);
  EXPECT_EQ(box->LocalPosition().x, 5);
  EXPECT_FALSE(root->FindChild("Other")->IsActive());
  // Leads past the end. At half speed the event at 1 comes two seconds after the clip's start,
  // thus at 3, where the activation ends as well. "Hold" then keeps Other active.
  RunFor(3);
  EXPECT_EQ(TakeHeard(), "!");
  EXPECT_TRUE(root->FindChild("Other")->IsActive());
}

TEST_F(PlayableDirectorTest, ABoundAnimatorYieldsUntilTheStop) {
  Make(Slide, "Hold", R"({"Animator": {"controller": {"layers": [{"states": [
      {"name": "a", "clip": {"tracks": {".": {"position.x": [[0, -1]]}}}}]}]}}})");
  director->Advance(0.5);
  // A paused director still holds the box against its Animator, which would put it at -1.
  director->Pause();
  RunFrames();
  EXPECT_EQ(box->LocalPosition().x, 5);

  EXPECT_FALSE(director->Bind("Unknown", box));
  EXPECT_TRUE(director->Bind("Slide", root->FindChild("Other")));
  // Applies the current time to the new target without moving on, which a paused director would
  // not do by itself. The box, no longer bound, goes back to its Animator.
  director->Evaluate();
  RunFrames();
  EXPECT_EQ(root->FindChild("Other")->LocalPosition().x, 5);
  EXPECT_EQ(box->LocalPosition().x, -1);
}

TEST_F(PlayableDirectorTest, ATrackPlaysAnotherDirector) {
  Make(R"({"type": "DirectorTrack", "target": "Box", "clips": [{"start": 1, "duration": 1}]})", "Hold",
       R"({"PlayableDirector": {"timeline": {"tracks": [
           {"type": "AnimationTrack", "clips": [{"clip": {"tracks": {".": {"position.x": [[0, 0], [1, 10]]}}}}]}]}}})");
  // At 1.5 s the clip that began at 1 is half over, so the inner timeline stands at 0.5.
  RunFrames(90);
  EXPECT_NEAR(box->LocalPosition().x, 5, 1e-3);
}

TEST_F(PlayableDirectorTest, AnInnerTimelineCallsItsEventsAndLastMarkerAndStopsWithTheOuter) {
  Make(R"({"type": "DirectorTrack", "target": "Box", "clips": [{"start": 0.3, "duration": 1}]})", "None",
       R"({"Ear": {},
           "Animator": {"controller": {"layers": [{"states": [{"clip": {"tracks": {".": {"position.x": [[0, 7]]}}}}]}]}},
           "PlayableDirector": {"timeline": {"tracks": [
             {"type": "AnimationTrack", "clips": [{"clip": {"tracks": {".": {"position.x": [[0, 0], [1, 1]]}},
                                                            "events": [{"time": 0.5, "function": "Knock"}]}}]},
             {"type": "MarkerTrack", "markers": [{"type": "WordMarker", "time": 1, "word": "end"}]}]}}})");
  // Ends the inner director's own play, so that whatever is heard comes through the outer track.
  box->Get<PlayableDirector>()->Stop();
  RunFor(2);
  // The marker lies exactly at the end of the clip and must not get lost when the outer timeline
  // stops.
  EXPECT_EQ(box->Get<Ear>()->heard, "!end");
  // With both timelines stopped, the Animator has the box again.
  EXPECT_EQ(box->LocalPosition().x, 7);
}

TEST_F(PlayableDirectorTest, TwoTimelinesMayPlayEachOther) {
  Make(R"({"type": "DirectorTrack", "target": "Box", "clips": [{"duration": 1}]})", "None",
       R"({"PlayableDirector": {"timeline": {"tracks": [{"type": "DirectorTrack", "name": "Back", "target": "",
                                                         "clips": [{"duration": 1}]}]}}})");
  // Closes the circle: the root plays the box, and the box plays the root. Each must notice that
  // it is already being played, or the calls would never return.
  box->Get<PlayableDirector>()->Bind("Back", root);
  RunFrames(3);
  director->Stop();
  EXPECT_EQ(box->Get<PlayableDirector>()->PlayState(), PlayableDirector::State::Stopped);
}

TEST_F(PlayableDirectorTest, MistakesCostALineEachAndAnEmptyLoopStands) {
  // None of these tracks gives the timeline a length, so the loop has to cope with a duration of
  // zero.
  Make(R"({"type": "Dance"}, {"type": "AnimationTrack", "clips": [{}]}, {"type": "ActivationTrack", "target": "Gone"})",
       "Loop");
  RunFrames(3);
  // Each mistake is reported once, although three frames have run.
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("'Dance'"), HasSubstr("no clip"), HasSubstr("'Gone'")));
  EXPECT_THAT(TakeHeard(), IsEmpty());
}

}  // namespace Qel
