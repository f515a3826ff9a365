/*
 * Checks single sources by the exact samples they put into the mix: scheduled starts, loops,
 * pauses, seeks, fades and position in space. Clips from Counting hold 1, 2, 3 and so on, so a
 * heard value tells which sample was played; Steady clips hold one level, so a gap, an overlap or
 * a change of gain shows as another value.
 */
#include <cmath>

#include "engine/sound/AudioListener.h"
#include "tests/engine/sound/SoundTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using AudioSourceTest = SoundTest;

TEST_F(AudioSourceTest, StartsAtItsOutputFrameAndEndsAfterItsLastSample) {
  const auto source = MakeSource(Counting(3));
  source->PlayScheduled(SecondsOf(1234));
  RunFrames();
  EXPECT_TRUE(source->IsPlaying());
  RunFrames();
  EXPECT_THAT(Left(1233, 5), ElementsAre(0, 1, 2, 3, 0));
  EXPECT_FALSE(source->IsPlaying());
  EXPECT_EQ(source->Position(), 0);

  source->PlayScheduled(SecondsOf(5));  // long past
  RunFrames();
  // A start in the past is not caught up: the clip begins with its first sample at the next block.
  EXPECT_THAT(Left(2 * FramesPerStep, 4), ElementsAre(1, 2, 3, 0));
}

TEST_F(AudioSourceTest, PlaysTheIntroOnceAndThenTheRegion) {
  struct Case {
    std::optional<std::pair<int, int>> region;
    int from;
    float pitch;
    std::vector<float> expected;
  };
  // The sample at position n has the value n + 1. Starting at 12 with the region 2 to 5 gives
  // position 2 + (12 - 2) % 3 = 3, so 4 is heard first. At half speed, position 4.5 lies between
  // the last value 5 and the region's first, 3, and gives 4.
  const Case cases[] = {
      {{{2, 5}}, 0, 1, {1, 2, 3, 4, 5, 3, 4, 5, 3}},
      {{{2, 5}}, 12, 1, {4, 5, 3, 4}},                // a start beyond the end counts on through the loop
      {{{2, 5}}, 3, 0.5f, {4, 4.5f, 5, 4, 3, 3.5f}},  // the last sample leads to the region's first
      {{{2, 4}}, 0, 3, {1, 4, 3, 4, 3}},              // a step longer than the loop
      {{{4, 99}}, 3, 1, {4, 5, 6, 5, 6}},             // cut to the clip
      {{{4, 2}}, 3, 1, {4, 5, 6, 0, 0}},              // empty: no loop
      {{{4, 2}}, 7, 1, {0, 0}},
      {std::nullopt, 16, 1, {5, 6, 1, 2}},
  };
  for (const auto& [region, from, pitch, expected] : cases) {
    const auto source = MakeSource(Counting(6));
    source->loop = true;
    source->pitch = pitch;
    if (region) source->loopRegion = {SecondsOf(region->first), SecondsOf(region->second)};
    heard.clear();
    source->Play(SecondsOf(from));
    RunFrames();
    EXPECT_EQ(Left(0, expected.size()), expected);
    source->Stop();
    RunFrames();
  }
}

TEST_F(AudioSourceTest, ASoundScheduledForTheEndOfThePassFollowsWithoutGapOrOverlap) {
  const auto looping = MakeSource({44'100, 1, std::vector<int16_t>(1999, Level)});
  looping->loop = true;
  looping->pitch = 1.1f;
  looping->Play();
  RunFrames(8);
  looping->loop = false;
  MakeSource(Steady())->PlayScheduled(looping->PassEndTime());
  RunFrames(8);
  EXPECT_FALSE(looping->IsPlaying());
  // A gap would leave zeros, an overlap twice the level.
  EXPECT_THAT(Left(0, heard.size()), testing::Each(Level));
}

TEST_F(AudioSourceTest, APauseKeepsThePositionAndPutsOffAWaitingStart) {
  const auto running = MakeSource(Counting(9000));
  const auto waiting = MakeSource(Steady(1));
  running->Play();
  waiting->PlayScheduled(SecondsOf(FramesPerStep + 500));
  RunFrames();
  for (const auto& source : {running, waiting}) source->SetPaused(true);
  RunFrames(3);
  EXPECT_FALSE(running->IsPlaying());
  EXPECT_EQ(running->Position(), FramesPerStep);
  EXPECT_EQ(heard.back().x, 0);

  for (const auto& source : {running, waiting}) source->SetPaused(false);
  RunFrames();
  // The pause took three steps, so both go on at frame 4 * FramesPerStep. The running clip has
  // then reached position FramesPerStep + 499, whose value is 1300, and the waiting one still had
  // 500 frames to go.
  EXPECT_THAT(Left(4 * FramesPerStep + 499, 3), ElementsAre(1300, 1301 + Level, 1302));
}

TEST_F(AudioSourceTest, ASeekKeepsAWaitingStart) {
  const auto source = MakeSource(Counting(100));
  source->PlayScheduled(SecondsOf(1000));
  RunFrames();
  source->SetPosition(98);
  EXPECT_EQ(source->Position(), 98);
  RunFrames();
  // The start stays at frame 1000, but playing begins at position 98, so two samples are left.
  EXPECT_THAT(Left(999, 4), ElementsAre(0, 99, 100, 0));
}

TEST_F(AudioSourceTest, NoChangeClicksEvenWhenTheClipGoesWithItsSource) {
  const auto source = MakeSource(Steady());
  source->Play();
  RunFrames();
  source->volume = 2;
  EXPECT_EQ(Settled().x, 2 * Level);
  source->SetPaused(true);
  EXPECT_EQ(Settled().x, 0);
  source->SetPaused(false);
  EXPECT_EQ(Settled().x, 2 * Level);

  // A weak pointer, so that the test does not keep the samples alive: they must last through the
  // fade and be gone afterwards.
  const std::weak_ptr<const Waveform> samples = source->clip->Data();
  DestroyNow(source->object);
  RunFrames(5, 0.001);  // the fade outlasts the clip
  EXPECT_EQ(heard.back().x, 0);
  EXPECT_TRUE(samples.expired());
  // A change by Level must thus be spread over more than 50 frames.
  for (size_t i = 1; i < heard.size(); ++i) ASSERT_LT(std::abs(heard[i].x - heard[i - 1].x), Level / 50) << i;
}

TEST_F(AudioSourceTest, IsHeardFromWhereItStands) {
  const auto ears = SceneObject::Create("Ears");
  ears->Add<AudioListener>();
  ears->SetPosition({10, 0, 0});
  ears->LookAt({20, 0, 0});  // its right is -z

  struct Case {
    Vec3 position;
    Rolloff::Mode mode;
    float blend;
    Vec2 expected;
  };
  using enum Rolloff::Mode;
  const float centre = std::sqrt(0.5f);
  // The rolloff runs from 2 to 10. Logarithmic gives 2 / 4 = 0.5 at distance 4 and stays at 2 / 10
  // beyond the end; Linear gives (10 - 8) / (10 - 2) = 0.25 at 8. With a blend of 0.25 and a
  // silent spatial part, 0.75 remains on both sides.
  const Case cases[] = {
      {{10, 0, 0}, Logarithmic, 1, {centre, centre}}, {{10, 0, -4}, Logarithmic, 1, {0, 0.5f}},
      {{10, 0, 99}, Logarithmic, 1, {0.2f, 0}},       {{10, 0, 8}, Linear, 1, {0.25f, 0}},
      {{10, 0, 99}, Linear, 0.25f, {0.75f, 0.75f}},   {{15, 0, 0}, Custom, 1, {centre / 2, centre / 2}},
  };
  const auto source = MakeSource(Steady());
  source->Play();
  for (const auto& [position, mode, blend, expected] : cases) {
    source->object->SetPosition(position);
    source->rolloff = {mode, 2, 10};
    source->spatialBlend = blend;
    EXPECT_LT(glm::distance(Settled() / float(Level), expected), 1e-3f) << position.z;
  }
}

TEST_F(AudioSourceTest, ValuesThatAreNoNumbersGiveSilenceAndDoNoLastingHarm) {
  const auto source = MakeSource(Steady());
  source->loop = true;
  source->volume = source->pitch = NAN;
  source->PlayScheduled(NAN, INFINITY);
  EXPECT_EQ(Settled(), Vec2());
  source->volume = 1;
  source->pitch = -3;
  EXPECT_EQ(Settled(), Vec2(Level));
}

}  // namespace
}  // namespace Qel
