/*
 * Exercises the sound manager as a whole: effects competing for three slots, music yielding by
 * priority and fading, volumes, pausing, tables from a server and the choice of a gang's music.
 * Tests issue requests, run frames while assets load, and then judge by the summed output level or
 * the name of the current piece. PlaySe answers with -1 when it refuses a sound; another answer
 * can still end in silence, since loading fails later.
 */
#include "audio/IBgmChooser.h"
#include "audio/SeEmitter.h"
#include "audio/SoundData.h"
#include "audio/SoundManager.h"
#include "engine/app/Application.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "proto/tables/Bgm.pb.h"
#include "proto/tables/GangData.pb.h"
#include "shell/GameManager.h"
#include "shell/GameState.h"
#include "shell/settings/AccountManager.h"
#include "tests/audio/SoundManagerFixture.h"
#include "tests/online/masterdata/Rows.h"

namespace Qel {
namespace {

using BgmSlot = SoundDefine::BgmSlot;

TEST_F(SoundManagerTest, AnEffectFollowsItsRecordItsPlaceAndThePlayersVolume) {
  EXPECT_EQ(sound->PlaySe(""), -1);
  EXPECT_EQ(sound->PlaySe("soft"), 0);
  EXPECT_TRUE(sound->IsPlayingSe("soft"));
  SetVolumes(1, 0.5f);  // while it loads
  // The record's 0.5 times the player's 0.5 gives a quarter, although the volume changed after the
  // request.
  EXPECT_EQ(Settled(0.1), Vec2(Level / 4));
  RunFor(0.5);
  EXPECT_FALSE(sound->IsPlayingSe("soft"));

  EXPECT_EQ(sound->PlaySe("plain", {.position = Vec3(10.5f, 0, 0), .cutoffDistance = 10}), -1);
  // A distance equal to the cutoff still plays, while 10.5 against 10 was refused. Of the full
  // level the player's volume leaves half and the place another half, on the left side alone.
  EXPECT_NE(sound->PlaySe("plain", {.position = Vec3(-2, 0, 0), .cutoffDistance = 2, .isLoop = true}), -1);
  EXPECT_EQ(Settled(1), Vec2(Level / 4, 0));
}

TEST_F(SoundManagerTest, EachPlayDrawsATake) {
  std::set<float> levels;
  // If both takes were equally likely, twenty plays would miss one of them about twice in a
  // million runs. Stopping and waiting after each shot keeps two takes from adding up to a third
  // level.
  for (int shot = 0; shot < 20; ++shot) {
    sound->PlaySe("shot");
    levels.insert(Settled(0.1).x);
    sound->StopSe("shot");
    RunFor(0.1);
  }
  EXPECT_THAT(levels, testing::ElementsAre(Level / 2, Level));
}

TEST_F(SoundManagerTest, AFullPoolGivesUpItsLeastImportantSound) {
  const int high = sound->PlaySe("high"), firstLow = sound->PlaySe("low"), secondLow = sound->PlaySe("low");
  // The pool is full, so plain takes the slot of the older of the two least important sounds. Soft
  // then takes that of the second low, after which a further low finds nothing less important than
  // itself and is refused.
  const int firstPlain = sound->PlaySe("plain");
  EXPECT_FALSE(sound->IsPlayingSe(firstLow, "low", false));
  EXPECT_TRUE(sound->IsPlayingSe(secondLow, "low", false));
  sound->PlaySe("soft");
  EXPECT_EQ(sound->PlaySe("low"), -1);
  // These plays pass through the one slot that the first plain held; high and soft keep theirs.
  for (int i = 0; i < 500; ++i) sound->PlaySe("plain");
  EXPECT_TRUE(sound->IsPlayingSe(high, "high", false));
  sound->StopSeIff(firstPlain, "plain");  // its slot has the same path again, but another sound
  // Of these three, high alone names a sound that runs; the other two must have no effect. What
  // remains is one plain at Level and soft at half.
  for (const int slot : {-1, high, 3}) sound->StopSe(slot);
  EXPECT_EQ(Settled(0.1).x, Level * 1.5f);  // nothing that lost its slot while it loaded
}

TEST_F(SoundManagerTest, ALoopsEndFollowsItsLastPassWithoutAGap) {
  sound->PlaySe("soft");
  const int loop = sound->PlaySe("plain", {.pitch = 2, .isLoop = true});
  // The first soft has ended after half a second, so the recording from here on holds just the
  // loop and its closing sound.
  RunFor(0.6);
  const size_t from = heard.size();
  EXPECT_NE(sound->PlayLoopEndSe(loop, "plain", "soft"), -1);
  RunFor(0.6);
  const std::vector<float> after = Left(from, heard.size() - from);
  // Levels may only fall, from Level to half to zero. A silent gap between loop and closing sound
  // would put a zero before the half and break the order.
  EXPECT_TRUE(std::ranges::is_sorted(after, std::greater()));
  EXPECT_NEAR(std::ranges::count(after, Level / 2), MixRate / 4, 2);  // at the loop's pitch
  EXPECT_EQ(after.back(), 0);
}

TEST_F(SoundManagerTest, AMissingOrBrokenEffectFreesItsSlotAndCostsOneLineAtMost) {
  AddAsset("broken.wav", "RIFF");
  // The first request for each name gets a slot, as the failure shows only when loading. The
  // missing file logs no error here, and the second try of the broken one adds none.
  for (const char* name : {"missing", "broken", "broken"}) {
    EXPECT_NE(sound->PlaySe(name), -1);
    RunFrames(4);
    EXPECT_FALSE(sound->IsPlayingSe(name));
  }
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("broken.wav")));
}

TEST_F(SoundManagerTest, MusicYieldsByPriorityUntilItHasEnded) {
  sound->PlayBgm("jingle");
  EXPECT_EQ(Music(), "jingle");
  sound->PlayBgm("theme");
  EXPECT_EQ(Music(), "jingle");
  // The jingle does not loop, so it ends by itself; once it has, the less important theme is let
  // in.
  RunUntil([&] { return !sound->IsPlayingBgm(BgmSlot::Main1); });
  sound->PlayBgm("theme");
  EXPECT_EQ(Music(), "theme");
  // A piece that cannot be loaded leaves the current one playing.
  sound->PlayBgm("missing");
  EXPECT_EQ(Music(), "theme");
  sound->PlayBgm("jingle");
  EXPECT_EQ(Music(), "jingle");
  // Forcing ignores the jingle's priority of 200.
  sound->ForcePlayBgm("other");
  EXPECT_EQ(Music(), "other");

  // A piece that fades out holds nobody back, but the piece that waits for its end does.
  sound->ForcePlayBgm("jingle");
  EXPECT_EQ(Music(), "jingle");
  sound->StopBgm(BgmSlot::Main1, 1);
  sound->PlayBgm("theme");
  EXPECT_EQ(Music(), "theme");
  // The theme fades for 0.1 seconds while the jingle waits. The request for other arrives in that
  // time and loses against the waiting piece, not the fading one.
  sound->ChangeBgm("jingle", 0.1f, 0);
  sound->PlayBgm("other");
  RunFor(0.2);
  EXPECT_EQ(Music(), "jingle");
}

TEST_F(SoundManagerTest, MusicThatIsStoppedWhileItLoadsNeverBegins) {
  sound->PlayBgm("theme");
  sound->StopBgm(BgmSlot::Main1, 1);
  EXPECT_EQ(Music(), "");
}

TEST_F(SoundManagerTest, FadesBeginAtThePresentVolumeAndCanBeTurnedBack) {
  SetVolumes(0.5f, 1);
  sound->PlayBgm("theme");
  EXPECT_EQ(Music(), "theme");
  sound->StopBgm(BgmSlot::Main1, 1);
  RunFor(0.5);
  // Halfway through the one-second fade, half of the player's 0.5 is left.
  EXPECT_NEAR(musicSource->volume, 0.25f, 0.01f);

  const int64_t position = musicSource->Position();
  sound->PlayBgm("theme", BgmSlot::Main1, 0.5f);
  // Asking for the piece that is fading out turns the fade around without restarting the clip.
  EXPECT_EQ(musicSource->Position(), position);
  RunFor(1);
  EXPECT_EQ(musicSource->volume, 0.5f);

  sound->ChangeBgm("other", 0.5f, 1);
  EXPECT_EQ(Music(), "theme");
  RunFor(0.5);
  EXPECT_EQ(Music(), "other");
  // The old piece takes 0.5 seconds to fade out. The new one is then a few frames into its
  // one-second fade towards 0.5, so its volume is still small.
  EXPECT_LT(musicSource->volume, 0.1f);
  sound->StopBgm(BgmSlot::Main1, 0);
  EXPECT_FALSE(musicSource->clip);
}

TEST_F(SoundManagerTest, EffectsAndVoicesGoOnUnheardWhileTheProgramIsInTheBackground) {
  sound->PlaySe("plain", /*isLoop=*/true);
  sound->PlayVoice("plain");
  EXPECT_EQ(Settled(0.2).x, 2 * Level);
  Application::I()->pausedChanged(true);
  sound->PlaySe("soft", /*isLoop=*/true);
  // A volume change in the background must not make the sounds audible again.
  SetVolumes(1, 1);
  EXPECT_EQ(Settled(0.6), Vec2());
  Application::I()->pausedChanged(false);
  // The voice ran out during the 0.6 silent seconds, as its clip lasts half a second. Both loops
  // went on, including soft, which was started in the background.
  EXPECT_EQ(Settled().x, Level * 1.5f);
}

TEST_F(SoundManagerTest, MusicRestsWhileTheProgramIsInTheBackground) {
  sound->PlayBgm("theme", BgmSlot::Main1, 0, 0.125f);
  Application::I()->pausedChanged(true);
  EXPECT_EQ(Music(), "");
  // The piece was requested at 0.125 seconds and has to wait there, not run on unheard.
  EXPECT_NEAR(musicSource->PositionSeconds(), 0.125, 1e-4);
  Application::I()->pausedChanged(false);
  EXPECT_EQ(Music(), "theme");
}

TEST_F(SoundManagerTest, WhatIsNotBuiltInComesFromTheAssetServer) {
  Serve({{"Sound/shot.wav", SteadyWav()},
         {"Sound/battle.ogg", ToneOgg()},
         {"Sound/Settings/SeSettings.asset",
          R"({"class": "SeSettings", "soundDataList": [{"filePath": "Sound/shot", "volume": 0.25}]})"}});
  sound->PlaySe("Sound/battle");  // an effect may be an .ogg too
  RunUntil([&] { return sound->GetClipDuration("Sound/battle") > 0; });
  sound->StopSe("Sound/battle");
  sound->PlaySe("Sound/missing");
  RunUntil([&] { return !sound->IsPlayingSe("Sound/missing"); });
  // After a failed load the path is refused at once instead of taking a slot again.
  EXPECT_EQ(sound->PlaySe("Sound/missing"), -1);

  sound->PlaySe("Sound/shot");
  RunUntil([&] { return !heard.empty() && heard.back().x == Level / 4; });
  sound->PlayBgm("Sound/battle");
  RunUntil([&] { return sound->IsPlayingBgm(BgmSlot::Main1); });
}

TEST_F(SoundManagerTest, AnEffectThatCouldNotBeFetchedIsHeardOnceTheServerIsBack) {
  Serve({{"Sound/Far/shot.wav", SteadyWav()}});
  std::filesystem::path bundle;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path / "packed")) {
    if (entry.path().filename().string().find("far") != std::string::npos) bundle = entry.path();
  }
  const std::filesystem::path away = folder.path / "away";
  // With the bundle moved away the fetch fails. Had the search above found nothing, the empty path
  // would make this rename throw.
  std::filesystem::rename(bundle, away);
  sound->PlaySe("Sound/Far/shot");
  RunUntil([&] { return !sound->IsPlayingSe("Sound/Far/shot"); });
  EXPECT_EQ(sound->PlaySe("Sound/Far/shot"), -1);

  std::filesystem::rename(away, bundle);
  // The refusal of a failed fetch wears off with time, so asking repeatedly gets a slot in the
  // end.
  RunUntil([&] { return sound->PlaySe("Sound/Far/shot") != -1; });
  RunUntil([&] { return !heard.empty() && heard.back().x == Level; });
}

TEST_F(SoundManagerTest, EachBadInputGivesSilenceOrTheMoreImportantSoundAndOneLogLine) {
  const std::string ogg = ToneOgg();
  Serve({{"Sound/cut.ogg", ogg.substr(0, 100)},
         {"Sound/text.wav", "RIFF and no more"},
         {"Sound/cutMusic.ogg", ogg.substr(0, 100)}});
  std::vector<std::string> lines;
  const Log::Listener listener([&](Log::Level level, std::string_view line) {
    if (level > Log::Level::Debug && !line.starts_with("Catalog")) lines.emplace_back(line);
  });
  const auto expectOneLine = [&](const char* text) {
    // The list is emptied with each check, so every case has to produce exactly one line of its
    // own.
    EXPECT_THAT(std::exchange(lines, {}), testing::ElementsAre(testing::HasSubstr(text)));
  };

  for (const char* path : {"Sound/missing", "Sound/cut", "Sound/text"}) {
    const Ref<SeEmitter> emitter = SceneObject::Create("Emitter")->Add<SeEmitter>();
    emitter->Reserve(path, true);  // asks again every second
    sound->PlaySe(path);
    RunUntil([&] { return !sound->IsPlayingSe(path); });
    // In 2.5 seconds the emitter has asked at least twice more, yet neither sound nor a further
    // line may come of it. It is destroyed afterwards so that its attempts do not mix with the
    // next path.
    EXPECT_EQ(Settled(2.5), Vec2());
    expectOneLine(path);
    Destroy(emitter->object);
  }
  for (const char* path : {"Sound/missingMusic", "Sound/cutMusic"}) {
    sound->PlayBgm(path);
    RunUntil([&] { return !lines.empty(); });
    EXPECT_EQ(Music(), "");
    expectOneLine(path);
  }

  const int important = sound->PlaySe("high");
  for (int i = 0; i < 500; ++i) sound->PlaySe("plain");
  // High and two plains fill the three slots; the hundreds of plays that found them busy share a
  // single line.
  EXPECT_EQ(Settled(0.2).x, 3 * Level);
  EXPECT_TRUE(sound->IsPlayingSe(important, "high", false));
  expectOneLine("slots are busy");
}

TEST_F(SoundManagerTest, EachKindHasItsOwnVolumeAndStop) {
  using Type = SoundDefine::SoundType;
  const int effect = sound->PlaySe("plain", /*isLoop=*/true);
  sound->PlayVoiceTimelineEvent("plain", {});
  sound->SetVolume(Type::Se, 0.5f);
  sound->StopSounds(Type::Env);
  // The effect gives half and the voice full level: the volume reached one kind, and stopping Env
  // touched neither.
  EXPECT_EQ(Settled(0.2).x, Level * 1.5f);
  EXPECT_EQ(sound->GetClipDuration(Type::Se, effect), 0.5);
  sound->StopSounds(Type::Voice);
  EXPECT_EQ(Settled().x, Level * 0.5f);

  sound->PlayBgm("theme", BgmSlot::Main2);
  RunUntil([&] { return sound->IsPlayingBgm(BgmSlot::Main2); });
  for (const int slot : {-1, 2, 1}) sound->StopSound(Type::Bgm, slot);
  // The effect is still looping here; taking the clips from their sources is what silences it, and
  // the duration drops to 0 with the cached clip.
  sound->ReleaseAllCacheResources({.releaseClipFromSources = true});
  EXPECT_EQ(Settled(), Vec2());
  EXPECT_EQ(sound->GetClipDuration("plain"), 0);
}

// Picks the second track in delivery mode and the first otherwise, so the test can tell that the
// current state was asked.
struct StateWithMusic : GameState, IBgmChooser {
  std::optional<int32_t> ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const override {
    return isDeliveryMode ? gang.homebgmid2() : gang.homebgmid1();
  }
};

TEST_F(SoundManagerTest, TheCurrentStateChoosesAGangsMusic) {
  GiveRows(*GangDataCatalog::I(), {"id: 7 homeBgmId1: 1 homeBgmId2: 2"});
  GiveRows(*BgmCatalog::I(), {"id: 2 file: 'calm'"});
  const Ref<SceneObject> managers = SceneObject::Create("Managers");
  managers->Add<StateWithMusic>();
  managers->Add<GameManager>();
  Config& config = managers->Add<AccountManager>()->config;
  // Gang 7 has track 1 outside delivery mode, and the catalog has a row for track 2 only.
  EXPECT_FALSE(sound->PlayBgmByCharacterAndDeliveryMode(7));  // no such track
  config.sound.isDeliveryMode = true;
  EXPECT_FALSE(sound->PlayBgmByCharacterAndDeliveryMode(0));  // nobody has logged in
  EXPECT_TRUE(sound->PlayBgmByCharacterAndDeliveryMode(7));
  EXPECT_EQ(Music(), "calm");
}

using ShippedSoundsTest = SoundTest;

// Runs on the plain sound fixture, without the made-up assets, and creates both managers from the
// built-in templates.
TEST_F(ShippedSoundsTest, TheTitlesMusicNeedsNoServerAndFollowsTheSettings) {
  for (const char* manager : {"AccountManager", "SoundManager"}) {
    Instantiate(BuiltinAssets::I()->LoadNow<Template>(fmt::format("System/Managers/{}.prefab", manager)));
  }
  SoundManager::I()->Setup();
  AccountManager::I()->Setup();
  SoundManager::I()->PlayBgm("Sound/BGM/Home/home_1file_loop");
  EXPECT_NE(Settled(0.2), Vec2());
  AccountManager::I()->config.sound.volumeBgm = 0;
  AccountManager::I()->CallConfigChangedAll();
  EXPECT_EQ(Settled(), Vec2());

  // What follows the region's end in the file is what its beginning must sound like.
  const Ref<AudioSource> source = SoundManager::I()->object->GetInChildren<AudioSource>();
  const Waveform& music = *source->clip->Data();
  // Samples of the two channels are interleaved, so a time in frames is doubled. The loop below
  // compares 50 frames on either side of both points, which requires the file to go on at least
  // that long after the region's end.
  const auto from = [&](double seconds) { return music.samples.data() + std::lround(seconds * music.rate) * 2; };
  constexpr int Inaudible = 100;
  for (int i = -100; i < 100; ++i) {
    ASSERT_NEAR(from(source->loopRegion->start)[i], from(source->loopRegion->end)[i], Inaudible);
  }
}

}  // namespace
}  // namespace Qel
