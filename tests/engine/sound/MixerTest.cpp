/*
 * Checks the mixer as a whole: its clock, ducking, voice limit, recording and the SDL device
 * behind it. Without a device the frames themselves drive the mixing and the result gathers in
 * heard; with one, its thread mixes and heard stays empty, which the device tests use to tell who
 * did the work. When a device fails to open, vanishes or stalls, sounds must still end and the
 * program must still be able to stop.
 */
#include <array>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include <fcntl.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/frame/Time.h"
#include "engine/sound/MixerSettings.h"
#include "engine/sound/detail/MixingDesk.h"
#include "engine/sound/formats/Wav.h"
#include "engine/storage/Files.h"
#include "tests/engine/sound/SoundTest.h"

namespace Qel {
namespace {

using testing::HasSubstr;
using MixerTest = SoundTest;

TEST_F(MixerTest, MixesExactlyTheRealTimeOfItsFrames) {
  // Sound follows real time, so a game clock that stands still must not hold it up.
  Time::SetScale(0);
  RunFrames(7 * 144, 1.0 / 144);
  EXPECT_EQ(heard.size(), 7 * MixRate);
  EXPECT_EQ(Mixer::I()->Now(), 7);
}

TEST_F(MixerTest, ABusYieldsWhileAnotherSpeaks) {
  const auto settings = MakeAsset<MixerSettings>();
  settings->buses = {"Music", "Voice"};
  // While Voice sounds, Music drops by 20 dB to a tenth, so the sum is 1.1. When half of the 0.5
  // seconds after the voice has passed, 10 dB are regained, which is a factor of 0.316.
  settings->duckings = {{"Voice", "Music", 20, 0.02f, 0.5f}};
  Mixer::I()->Configure(*settings);
  settings->duckings[0].speaker = "Choir";
  // The refused settings leave the earlier ones in force, on which the rest of the test relies.
  EXPECT_THROW(Mixer::I()->Configure(*settings), SoundError);

  const auto music = MakeSource(Steady(2 * MixRate));
  const auto voice = MakeSource(Steady());
  music->bus = "Music";
  voice->bus = "Voice";
  music->Play();
  EXPECT_EQ(Settled().x, Level);
  voice->Play();
  EXPECT_NEAR(Settled().x, Level * 1.1, 1);
  voice->Stop();
  EXPECT_NEAR(Settled(0.25).x, Level * 0.316, Level * 0.03);
  EXPECT_EQ(Settled(0.3).x, Level);
}

TEST_F(MixerTest, TooManyVoicesStaySilentAndTheSumStaysWithinFullScale) {
  std::vector<Ref<AudioSource>> sources;
  for (size_t i = 0; i < Detail::MaxVoices + 2; ++i) sources.emplace_back(MakeSource(Steady(5000)))->Play();
  EXPECT_FALSE(sources.back()->IsPlaying());
  EXPECT_THAT(LogText(), HasSubstr("sounds at once"));
  EXPECT_NEAR(Settled().x, FullScale, 1);
  // Lets the playing clips run out, which frees their voices; after that a single sound must come
  // through at its exact level again.
  RunFor(0.6);
  sources.back()->Play();
  EXPECT_EQ(Settled().x, Level);
}

TEST_F(MixerTest, RecordsWhatItMixes) {
  const auto file = folder.path / "heard.wav";
  const Waveform stereo{MixRate, 2, {1, -1, 32767, -32768}};
  Mixer::I()->Record(file);
  MakeSource(stereo)->Play();
  RunFrames(2);
  std::vector<int16_t> expected = stereo.samples;
  expected.resize(2 * FramesPerStep * MixChannels);
  // The file is read while the recording still goes on, so it must be complete at this point. The
  // extreme values pass unchanged, and silence fills the rest.
  EXPECT_EQ(DecodeWav(*ReadFile(file)).samples, expected);

  Mixer::I()->Record(folder.path / "no folder/heard.wav");
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("can't be written")));
}

using HourTest = EngineTest;

TEST_F(HourTest, AnIntroAndAnHourOfItsLoopAreExactToTheSample) {
  constexpr size_t Intro = 4801;
  constexpr size_t End = 30'011;
  constexpr int HourSeconds = 3600;
  Waveform counting;
  std::vector<Vec2> expected;
  // The values differ from sample to sample, so a slip by one is noticed, and 30111 still fits 16
  // bits. The 100 samples beyond End would be heard if the loop turned too late.
  for (int16_t sample = 1; counting.samples.size() < End + 100; ++sample) {
    counting.samples.push_back(sample);
    expected.emplace_back(sample / 32768.0f);
  }
  const auto source = SceneObject::Create("Music")->Add<AudioSource>();
  source->clip = MakeAsset<AudioClip>(counting);
  source->loop = true;
  source->loopRegion = {double{Intro} / MixRate, double{End} / MixRate};
  source->Play();

  size_t position = 0;
  int64_t exactFrames = 0;
  Mixer::I()->mixed.Add(listener.Get(), [&](std::span<const Vec2> block) {
    while (!block.empty()) {
      // Cuts the block where the loop jumps back, since expected runs on without a break there.
      const size_t count = std::min(block.size(), End - position);
      if (std::memcmp(block.data(), &expected[position], count * sizeof(Vec2)) == 0) exactFrames += count;
      block = block.subspan(count);
      position = position + count == End ? Intro : position + count;
    }
  });
  RunFrames(HourSeconds * 7, 1.0 / 7);  // no whole number of samples
  EXPECT_EQ(exactFrames, int64_t{HourSeconds} * MixRate);
  EXPECT_EQ(source->Position(), position);
}

// SDL's drivers "dummy" and "disk" run a real device thread.
class DeviceTest : public SoundTest {
 protected:
  void Open(const char* driver) {
    // SDL reads the variable when its audio starts, so it has to be set before the device is
    // opened.
    setenv("SDL_AUDIODRIVER", driver, true);
    KeepPaceWithTheOutside();
    Mixer::I()->OpenDevice();
  }
  void PlayToTheEnd() {
    const auto source = MakeSource(Steady(MixRate / 10));
    source->Play();
    RunUntil([&] { return !source->IsPlaying(); });
  }
};

TEST_F(DeviceTest, ClockAndPositionComeFromTheSameBlock) {
  constexpr int64_t Length = 777;
  Open("dummy");
  const auto source = MakeSource(Steady(Length));
  // The output frame at which the current pass began. With a start at 0 and 2000 frames mixed, the
  // position is 446 and the result 1554 = 2 * 777. The remainder stays the same from pass to pass,
  // unless clock and position come from different blocks.
  const auto passBeginning = [&] { return std::llround(Mixer::I()->Now() * MixRate) - source->Position(); };
  source->loop = true;
  source->Play();
  RunUntil([&] { return source->Position() > 0; });
  const int64_t offset = passBeginning() % Length;
  const double end = Mixer::I()->Now() + 0.3;
  RunUntil([&] {
    EXPECT_EQ(passBeginning() % Length, offset);
    MakeSource(Steady(100))->Play();  // clips come and go under the device's thread
    return Mixer::I()->Now() > end;
  });
  EXPECT_TRUE(heard.empty());
}

TEST_F(DeviceTest, SoundsEndThoughNoDeviceOpens) {
  Open("there is none");
  PlayToTheEnd();
  EXPECT_THAT(LogText(), HasSubstr("no sound device opens"));
}

TEST_F(DeviceTest, SoundsEndThoughTheDeviceVanishesAndAreHeardOnceItIsBack) {
  const auto file = folder.path / "device";
  // Writes to /dev/full fail, so the driver loses its device; once the link is removed, the path
  // can be opened as a plain file.
  std::filesystem::create_symlink("/dev/full", file);
  setenv("SDL_DISKAUDIOFILE", file.c_str(), true);
  Open("disk");
  PlayToTheEnd();
  EXPECT_THAT(LogText(), HasSubstr("has vanished"));

  std::filesystem::remove(file);
  RunUntil([&] {  // the device's thread mixes a whole sound again
    heard.clear();
    PlayToTheEnd();
    return heard.empty();
  });
}

TEST_F(DeviceTest, TheEndDoesNotWaitForADeviceThatStandsStill) {
  std::array<char, 65'536> content;
  const auto pipe = folder.path / "pipe";
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
  const int reader = open(pipe.c_str(), O_RDWR);  // stays open, or the device's last write would end the program
  ASSERT_GE(fcntl(reader, F_SETPIPE_SZ, content.size()), 0);
  setenv("SDL_DISKAUDIOFILE", pipe.c_str(), true);
  Open("disk");
  RunUntil([&] {
    int size = 0;
    return ioctl(reader, FIONREAD, &size) == 0 && size == std::ssize(content);
  });
  const double end = Time::Real() + 0.1;
  RunUntil([&] { return Time::Real() > end; });  // the next block finds the pipe full

  // Has to return although the device's thread is stuck in a write.
  Restart();
  EXPECT_EQ(read(reader, content.data(), content.size()), std::ssize(content));  // lets the device's thread end
}

TEST(MixingDeskTest, ALoopThatHasJumpedBackBeforeItHeardOfItsEndPlaysNoFurtherPass) {
  using namespace Detail;
  const Waveform waveform{.samples = std::vector<int16_t>(1000, 1)};
  const auto desk = std::make_unique<MixingDesk>();
  Orders orders;
  orders.voices[0] = {.sound = 1, .waveform = &waveform, .end = 1000 * PhaseOfFrame, .gains = Gains(1)};
  std::vector<Vec2> output(1010);
  desk->orders.Post(orders);
  desk->Mix(output);
  // The first block ran 10 frames into the second pass, so the order to end with pass 0 comes too
  // late. The voice must fade out, still sounding at frame 0 and silent by 200, instead of playing
  // the other 990 samples.
  orders.voices[0].lastPass = 0;
  desk->orders.Post(orders);
  desk->Mix(output);
  EXPECT_GT(output[0].x, 0);
  EXPECT_EQ(output[200].x, 0);
}

}  // namespace
}  // namespace Qel

// libdbus, which SDL asks for a faster thread, loses 1 KB where there is a display but no session bus.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus"; }
