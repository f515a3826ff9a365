/*
 * Plays a steady clip with an intro and a loop through simulated frames and compares the playhead
 * with times worked out by hand. A test adjusts the shared data and then calls Start, which hands
 * clip and data to the control before it plays. Sound begins a short lead after the call, so
 * expected times subtract StartLead wherever frames have run.
 */
#include "audio/IntroLoopBgmControl.h"
#include "audio/SoundSettings.h"
#include "tests/engine/sound/SoundTest.h"

namespace Qel {
namespace {

constexpr double StartLead = 0.02;
constexpr double OneSample = 1e-3;

// A piece of 1.2 seconds, whose intro ends at 0.1 and whose loop ends at 1.
class IntroLoopBgmTest : public SoundTest {
 protected:
  IntroLoopBgmTest() {
    data.isLoopWholeAudio = false;
    data.introEndTimeSec = 0.1;
    data.loopEndTimeSec = 1;
  }

  void Start(double startTime) {
    control.bgmAudio.SetValues(clip, data);
    control.Play(startTime);
  }

  const Ref<AudioSource> source = MakeSource(Steady(MixRate * 6 / 5));
  const AssetRef<AudioClip> clip = source->clip;
  IntroLoopBgmControl control{source};
  SoundDataBgm data;
};

TEST_F(IntroLoopBgmTest, ThePlayheadStaysWithinTheLoop) {
  struct Row {
    bool isLoopWholeAudio;
    double loopEnd;
    float pitch;
    double start, seconds, playhead;
  };
  // The loop is 0.9 long, so after 1.1 seconds the playhead is at 1.1 - 0.02 - 0.9 = 0.18, and a
  // start at 2.5 wraps twice to 0.7. Pitch 2 doubles the lead too: 2 * 0.58 - 0.9 = 0.26. A loop
  // end of 9 is cut to the clip's 1.2, so 1.3 wraps by 1.1 to 0.2. Looping the whole audio wraps 3
  // by 1.2 twice to 0.6.
  for (const Row& row : {Row{false, 1, 1, 0, 0.95, 0.95 - StartLead}, Row{false, 1, 1, 0, 1.1, 0.2 - StartLead},
                         Row{false, 1, 1, 2.5, 0, 0.7}, Row{false, 1, 2, 0, 0.6, 0.3 - 2 * StartLead},
                         Row{false, 9, 1, 1.3, 0, 0.2}, Row{true, 1, 1, 3, 0, 0.6}}) {
    data.isLoopWholeAudio = row.isLoopWholeAudio;
    data.loopEndTimeSec = row.loopEnd;
    data.pitch = row.pitch;
    Start(row.start);
    RunFrames(static_cast<int>(std::lround(row.seconds * 60)));
    EXPECT_NEAR(control.GetCurrentPlayheadTime(), row.playhead, OneSample) << row.start << " " << row.seconds;
  }
  data.pitch = 2;
  Start(0);
  EXPECT_NEAR(control.bgmAudio.ShiftedClipLength(), 0.6, OneSample);
}

TEST_F(IntroLoopBgmTest, APauseKeepsThePlayheadAndDoesNotCountAsPlayed) {
  Start(0);
  RunFrames(3);
  control.Pause();
  RunFrames(30);
  // Pausing again while paused must change nothing. The 3 frames less the lead make 0.03 seconds,
  // still inside the intro of 0.1.
  control.Pause();
  EXPECT_TRUE(control.IsPausingOnIntro());
  control.Resume();
  RunFrames(27);
  control.Pause();
  EXPECT_FALSE(control.IsPausingOnIntro());
  // The 3 + 27 frames that played are 0.5 seconds; counting the 30 paused ones would give 1.
  EXPECT_NEAR(control.GetPlayedTimeOnAudioSystem(), 0.5 - StartLead, OneSample);
  EXPECT_NEAR(control.GetCurrentPlayheadTime(), 0.5 - StartLead, OneSample);
}

TEST_F(IntroLoopBgmTest, APieceWithoutALoopPlaysToTheClipsEndAndStops) {
  data.loopEndTimeSec = 0;
  Start(0);
  // With the lead the clip ends at about 1.22 seconds, between this check and the next.
  EXPECT_EQ(Settled(1.15).x, Level);
  RunFor(0.1);
  EXPECT_EQ(control.GetState(), IntroLoopBgmControl::State::Stop);
}

TEST(HomeBgmSettingsTest, ATeamGetsItsFirstEntryOrTheTitlesMusic) {
  using Game::CharacterTeam;
  HomeBgmSettings settings;
  settings.teamBgms = {{CharacterTeam::Mafia, "first"}, {CharacterTeam::Mafia, "second"}};
  EXPECT_EQ(settings.GetBgmPathByTeam(CharacterTeam::Mafia), "Sound/BGM/Home/first");
  EXPECT_EQ(settings.GetBgmPathByTeam(CharacterTeam::Junk), "Sound/BGM/Home/home_1file_loop");
}

}  // namespace
}  // namespace Qel
