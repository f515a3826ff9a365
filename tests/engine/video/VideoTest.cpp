/*
 * Checks film decoding on its own, through Film with bytes from disk, and then through a
 * VideoPlayer that loads the same films from a local HomeServer. The films last one second, begin
 * with red at the top and are green in their second half. The player's tests note its events in
 * heard and compare the whole list in order, so an extra or missing event fails too.
 */
#include "engine/base/Random.h"
#include "engine/sound/Mixer.h"
#include "engine/storage/Files.h"
#include "engine/video/Film.h"
#include "engine/video/VideoPlayer.h"
#include "tests/support/PictureTest.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel {
namespace {

using namespace testing;

Bytes FileOf(const std::string& name) { return *ReadFile(std::filesystem::path(QEL_FILMS) / name); }

TEST(FilmTest, GivesThePictureThatIsDueUprightAndFitted) {
  for (const char* name : {"colors.mp4", "silent.webm"}) {
    SCOPED_TRACE(name);
    const auto film = Film::Open(FileOf(name));
    const Image first = *film->PictureAt(0, {101, 51});
    // Here y points up, so 45 of 51 is near the top. The film keeps its proportions, which leaves
    // black bars at columns 20 and 80.
    EXPECT_THAT(first.At(50, 45), LooksLike(0xff0000));
    EXPECT_THAT(first.At(50, 5), LooksLike(0x0000ff));
    EXPECT_THAT(first.At(20, 45), LooksLike(0x000000));
    EXPECT_THAT(first.At(80, 45), LooksLike(0x000000));

    // Empty means that no new picture is due since the one at 0.
    EXPECT_FALSE(film->PictureAt(0.09, {8, 8}));
    EXPECT_THAT(film->PictureAt(0.95, {8, 8})->At(4, 4), LooksLike(0x00ff00));
    EXPECT_FALSE(film->IsOverAt(0.95));
    EXPECT_TRUE(film->IsOverAt(1.01));
  }
}

TEST(FilmTest, ItsSoundKeepsLengthAndPitch) {
  EXPECT_FALSE(Film::Open(FileOf("silent.webm"))->DecodeSound());

  const Waveform sound = *Film::Open(FileOf("colors.mp4"))->DecodeSound();
  ASSERT_NEAR(sound.FrameCount(), sound.rate, sound.rate / 20);
  int rises = 0;
  // Counts rises through zero in the first channel over the middle half second: 220 of them are a
  // tone of 440 Hz.
  for (int frame = sound.rate / 4; frame < sound.rate * 3 / 4; ++frame) {
    rises += sound.samples[frame * sound.channels] < 0 && sound.samples[(frame + 1) * sound.channels] >= 0;
  }
  EXPECT_NEAR(rises, 220, 1);
}

TEST(FilmTest, RefusesOtherFormatsAndListsOfFiles) {
  // A list that names a playable film must not lead the decoder to open that film.
  const std::string list = "ffconcat version 1.0\nfile " QEL_FILMS "/colors.mp4\n";
  for (const Bytes& file : {Bytes(), ToBytes("<html>"), ToBytes(list), FileOf("refused.mp4")}) {
    EXPECT_THROW(Film::Open(file), FilmError);
  }
}

TEST(FilmTest, ADamagedFileIsPlayedOrRefused) {
  Random random(1);
  int refused = 0;
  for (int round = 0; round < 200; ++round) {
    Bytes file = FileOf(round % 2 ? "colors.mp4" : "silent.webm");
    const auto anywhere = [&] { return random.Range(0, static_cast<int>(file.size())); };
    for (int i = 0; i < 4; ++i) file[anywhere()] = random.Range(0, 256);
    if (round % 5 == 0) file.resize(anywhere());
    try {
      const auto film = Film::Open(file);
      film->DecodeSound();
      // Far past the end, so the rest of the film has to be gone through.
      film->PictureAt(1e9, {16, 16});
      EXPECT_TRUE(film->IsOverAt(1e9));
    } catch (const FilmError&) {
      ++refused;
    }
  }
  // With none refused or all refused, one of the two outcomes would have gone untested.
  EXPECT_THAT(refused, AllOf(Gt(0), Lt(200)));
}

class VideoPlayerTest : public EngineTest {
 protected:
  VideoPlayerTest() {
    KeepPaceWithTheOutside();
    player->targetTexture = MakeAsset<Texture>(TextureDescription{.size = {16, 16}});
    player->audioSource = player->object->Add<AudioSource>();
    player->url = "http://" + server.Address() + "/colors.mp4";
    player->prepareCompleted.Add(listener.Get(), [this] { heard.push_back("prepared"); });
    player->errorReceived.Add(listener.Get(), [this] { heard.push_back("error"); });
    player->ended.Add(listener.Get(), [this] { heard.push_back("ended"); });
  }

  Color32 Top() const { return player->targetTexture->ReadPixels().At(8, 14); }

  HomeServer server{{.content = QEL_FILMS, .masterData = {}}};
  Ref<VideoPlayer> player = SceneObject::Create("Player")->Add<VideoPlayer>();
  std::vector<std::string> heard;
};

TEST_F(VideoPlayerTest, PlaysInTimeWithItsSound) {
  float loudest = 0;
  Mixer::I()->mixed.Add(listener.Get(), [&](std::span<const Vec2> block) {
    for (const Vec2& frame : block) loudest = std::max(loudest, frame.x);
  });
  player->Prepare();
  RunUntil([&] { return player->IsPrepared(); });
  // Prepared but not started: a second later it still shows the first picture and has made no
  // sound.
  RunFor(1);
  EXPECT_THAT(Top(), LooksLike(0xff0000));
  EXPECT_EQ(loudest, 0);

  player->Play();
  EXPECT_TRUE(player->IsPlaying());
  RunFor(0.45);
  EXPECT_THAT(Top(), LooksLike(0xff0000));
  EXPECT_GT(loudest, 0.05);
  // Crosses the change at 0.5, from 0.45 to 0.55. The next two waits lead to 0.95 and 1.15, either
  // side of the end at 1.
  RunFor(0.1);
  EXPECT_THAT(Top(), LooksLike(0x00ff00));
  RunFor(0.4);
  EXPECT_TRUE(player->IsPlaying());
  RunFor(0.2);
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_THAT(heard, ElementsAre("prepared", "ended"));
}

TEST_F(VideoPlayerTest, EveryFailureIsToldAndLeavesItUsable) {
  const std::string site = "http://" + server.Address();
  // The file address names a film that plays over http, so there it's the kind of address that is
  // refused.
  for (const std::string& url : {site + "/missing.mp4", site + "/make", std::string("file://" QEL_FILMS "/colors.mp4"),
                                 std::string("nonsense")}) {
    player->url = url;
    player->Play();
    EXPECT_TRUE(player->IsPlaying());
    RunUntil([&] { return !player->IsPlaying(); });
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("error")) << url;
  }
  player->url = site + "/silent.webm";
  player->Play();
  RunUntil([&] { return player->IsPrepared(); });
  RunFor(1.1);
  EXPECT_THAT(heard, ElementsAre("prepared", "ended"));
}

TEST_F(VideoPlayerTest, AServerThatStallsIsAnError) {
  // No bytes come and the connection stays open, so it takes the player's own limit on waiting to
  // end this.
  server.Inject({.on = "content", .action = HomeServer::Fault::Stream{.bytes = "", .staysOpen = true}});
  player->Prepare();
  RunFrames(10, 1);
  EXPECT_THAT(heard, ElementsAre("error"));
  EXPECT_FALSE(player->IsPreparing());
}

TEST_F(VideoPlayerTest, StoppingSilencesItAndDestroyingItMidwayIsHarmless) {
  player->Play();
  RunUntil([&] { return player->audioSource->IsPlaying(); });
  player->Stop();
  EXPECT_FALSE(player->audioSource->IsPlaying());
  // Two seconds of play would have passed the change to green; after Stop() the red picture stays,
  // and no "ended" is heard.
  RunFor(2);
  EXPECT_THAT(Top(), LooksLike(0xff0000));

  player->Play();
  RunUntil([&] { return player->audioSource->IsPlaying(); });
  RunFrames(3);
  Destroy(player->object);
  RunFor(2);
  EXPECT_THAT(heard, ElementsAre("prepared", "prepared"));
}

}  // namespace
}  // namespace Qel
