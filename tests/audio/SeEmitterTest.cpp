/*
 * Checks how emitters start, drop and regain looping effects as distance, competing emitters and
 * the pool of slots change. An emitter reserves a sound and asks the sound manager for a slot,
 * again after a while if it has none, so the tests wait longer than a second to see whether a loop
 * returns. What plays is read from the output level, where one plain effect gives Level and soft
 * gives half of it.
 */
#include "audio/SeEmitter.h"
#include "audio/SoundMarkers.h"
#include "engine/timeline/PlayableDirector.h"
#include "tests/audio/SoundManagerFixture.h"

namespace Qel {
namespace {

class SeEmitterTest : public SoundManagerTest {
 protected:
  SeEmitterTest() { sound->targetPosition = Vec3(); }

  static Ref<SeEmitter> Looping(float x, SeEmitter::Option option = {}) {
    const Ref<SeEmitter> emitter = SceneObject::Create("Emitter")->Add<SeEmitter>();
    emitter->object->SetPosition({x, 0, 0});
    emitter->option = option;
    emitter->Reserve("plain", true);
    return emitter;
  }
};

TEST_F(SeEmitterTest, ALoopFollowsItsObjectAndRestsWhileItIsOutOfRange) {
  const Ref<SeEmitter> emitter = Looping(1, {.distance = 20, .enableWorldPosition = true});
  EXPECT_GT(Settled(0.2).y, Level / 2);
  emitter->object->SetPosition({-1, 0, 0});
  EXPECT_NEAR(Settled().y, 0, 1);

  // The emitter at -1 is now 26 away, beyond its distance of 20.
  sound->targetPosition = Vec3(25, 0, 0);
  EXPECT_EQ(Settled(), Vec2());
  sound->targetPosition = Vec3();
  // Being back in range is not enough at once: the loop returns with the next attempt, after 0.8
  // seconds but within the 0.3 that follow.
  EXPECT_EQ(Settled(0.8), Vec2());
  EXPECT_GT(Settled(0.3).x, Level / 2);
}

TEST_F(SeEmitterTest, OnlyTheNearestOfOneSoundPlays) {
  const SeEmitter::Option alone{.isAllowedDuplication = false};
  const Ref<SeEmitter> near = Looping(2, alone), far = Looping(10, alone), other = Looping(30, alone);
  // A different sound does not compete with the two plain loops, so the sum is Level for the near
  // one and half for soft. At 9 the distances are 7 and 1, and the far emitter takes over within a
  // frame.
  other->Reserve("soft", true);
  EXPECT_EQ(Settled(0.2).x, Level * 1.5f);
  EXPECT_TRUE(near->IsPlaying() && !far->IsPlaying() && other->IsPlaying());
  sound->targetPosition = Vec3(9, 0, 0);
  RunFrames(1);
  EXPECT_TRUE(!near->IsPlaying() && far->IsPlaying());
}

TEST_F(SeEmitterTest, ALoopThatLostItsSlotComesBackUnlessItIsCancelled) {
  const Ref<SeEmitter> kept = Looping(0), cancelled = Looping(0);
  RunFor(0.1);
  // Three effects of higher priority fill the three slots and push out both loops. They last half
  // a second, so a slot is free when the kept emitter asks again.
  for (int i = 0; i < 3; ++i) sound->PlaySe("high");
  RunFor(0.1);
  EXPECT_FALSE(kept->IsPlaying());
  cancelled->Stop(*sound, true);
  EXPECT_EQ(Settled(1.2).x, Level);
  // Unlike the loss of a slot, this ends the loop for good: 1.2 seconds later it has not come
  // back.
  sound->StopAllSes();
  EXPECT_EQ(Settled(1.2), Vec2());
}

TEST_F(SeEmitterTest, ALoopEndsWithItsClosingSoundAndTheEmitterSwitchesItselfOff) {
  const Ref<SeEmitter> emitter = Looping(0), endedByOwner = Looping(0);
  RunFor(0.2);
  emitter->ReserveLoopEnd("soft");
  // With an empty closing sound the loop just ends, so that soft is heard alone afterwards.
  sound->PlayLoopEndSe(endedByOwner->SlotIndex(), "plain", "");
  EXPECT_EQ(Settled(0.5).x, Level / 2);
  EXPECT_EQ(Settled(1.5), Vec2());
  EXPECT_FALSE(emitter->IsEnabled());
}

TEST_F(SeEmitterTest, DestroyingItEndsItsLoopWhetherThatLoadsOrPlays) {
  // After one frame the sound is still loading, after ten it plays.
  for (const int frames : {1, 10}) {
    const Ref<SeEmitter> emitter = Looping(0);
    RunFrames(frames);
    Destroy(emitter->object);
    EXPECT_EQ(Settled(0.2), Vec2());
  }
}

TEST_F(SoundManagerTest, ATimelinesLoopStartsOnceAndEndsWithItsReceiver) {
  AddAsset("Sound/SE/hum.wav", SteadyWav());
  const Ref<SceneObject> show = Instantiate(ParseTemplate(R"({"components": {"SoundMarkerReceiver": {},
      "PlayableDirector": {"timeline": {"duration": 5, "tracks": [{"type": "SoundMarkerTrack", "markers": [
        {"type": "SeMarker", "time": 0, "seType": "Loop", "filePath": "hum"},
        {"type": "SeMarker", "time": 0.1, "seType": "Loop", "filePath": "hum"}]}]}}}})"));
  // The second marker at 0.1 must not add a second loop, which would give twice Level. The second
  // round shows that deactivating the receiver leaves nothing behind that keeps the loop from
  // starting again.
  for (int play = 0; play < 2; ++play) {
    show->SetActive(true);
    show->Get<PlayableDirector>()->Stop();
    show->Get<PlayableDirector>()->Play();
    EXPECT_EQ(Settled(0.8).x, Level);
    show->SetActive(false);
    EXPECT_EQ(Settled(), Vec2());
  }
}

}  // namespace
}  // namespace Qel
