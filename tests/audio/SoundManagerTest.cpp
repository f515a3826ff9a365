#include "app/GameManager.h"
#include "app/settings/AccountManager.h"
#include "app/states/GameState.h"
#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "audio/IBgmChooser.h"
#include "audio/SoundData.h"
#include "audio/SoundManager.h"
#include "engine/app/Application.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/sound/formats/Wav.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "masterdata/catalogs/BattleCatalogs.h"
#include "masterdata/catalogs/GangCatalogs.h"
#include "proto/tables/Bgm.pb.h"
#include "proto/tables/GangData.pb.h"
#include "tests/engine/sound/SoundTest.h"
#include "tests/masterdata/Rows.h"
#include "tools/pack/Packer.h"

namespace Qel {
namespace {

using BgmSlot = SoundDefine::BgmSlot;

// Every effect here is a steady level, so that the output tells what plays and how loud.
class SoundManagerTest : public SoundTest {
 protected:
  SoundManagerTest() {
    for (const std::string name : {"plain", "soft", "low", "high"}) AddAsset(name + ".wav", SteadyWav());
    AddAsset("Se.asset", R"({"class": "SeSettings", "soundDataList": [
        {"filePath": "soft", "volume": 0.5}, {"filePath": "soft", "volume": 0.1},
        {"filePath": "low", "priority": 40}, {"filePath": "high", "priority": 120}]})");
    for (const char* name : {"theme.ogg", "other.ogg", "jingle.ogg", "Sound/BGM/calm.ogg"}) AddAsset(name, ToneOgg());
    AddAsset("Bgm.asset", R"({"class": "BgmSettings", "soundDataList": [
        {"filePath": "jingle", "priority": 200, "isLoopWholeAudio": false}]})");
    Instantiate(ParseTemplate(R"({"components": {"SoundManager":
        {"seSetting": "@Se.asset", "bgmSetting": "@Bgm.asset", "seSourceCount": 3}}})"));
    sound = SoundManager::I();
    EXPECT_EQ(sound->PlaySe("plain"), -1);
    sound->Setup();
    musicSource = sound->object->GetInChildren<AudioSource>();
  }

  std::string SteadyWav() const {
    const auto file = folder.path / "made.wav";
    WavWriter(file).Append(std::vector(MixChannels * MixRate / 2, Level / FullScale));
    return std::string(AsText(*ReadFile(file)));
  }
  static std::string ToneOgg() { return std::string(AsText(*ReadFile(Folders::Program() / "test-tone.ogg"))); }
  void SetVolumes(float music, float effects) { sound->OnConfigChanged({.sound = {music, effects}}); }
  // Once what is loading has begun.
  std::string Music() {
    RunFrames(4);
    return musicSource->IsPlaying() ? musicSource->clip->Name() : "";
  }

  Ref<SoundManager> sound;
  Ref<AudioSource> musicSource;
};

TEST_F(SoundManagerTest, AnEffectFollowsItsRecordItsPlaceAndThePlayersVolume) {
  EXPECT_EQ(sound->PlaySe(""), -1);
  EXPECT_EQ(sound->PlaySe("soft"), 0);
  EXPECT_TRUE(sound->IsPlayingSe("soft"));
  SetVolumes(1, 0.5f);  // while it loads
  EXPECT_EQ(Settled(0.1), Vec2(Level / 4));
  RunFor(0.5);
  EXPECT_FALSE(sound->IsPlayingSe("soft"));

  EXPECT_EQ(sound->PlaySe("plain", Vec3(-2, 0, 0), true), 0);
  EXPECT_EQ(Settled(1), Vec2(Level / 4, 0));
}

TEST_F(SoundManagerTest, AFullPoolGivesUpItsLeastImportantSound) {
  for (const char* name : {"high", "low", "low"}) sound->PlaySe(name);
  EXPECT_EQ(sound->PlaySe("plain"), 1);
  EXPECT_EQ(sound->PlaySe("plain"), 2);
  EXPECT_EQ(sound->PlaySe("low"), -1);
  EXPECT_EQ(sound->PlaySe("soft"), 1);
  sound->StopSeIff(1, "plain");
  for (const int slot : {-1, 0, 3}) sound->StopSe(slot);
  EXPECT_EQ(Settled(0.1).x, Level * 1.5f);  // nothing that lost its slot while it loaded
}

TEST_F(SoundManagerTest, AMissingOrBrokenEffectFreesItsSlotAndCostsOneLineAtMost) {
  AddAsset("broken.wav", "RIFF");
  for (const char* name : {"missing", "broken", "broken"}) {
    EXPECT_EQ(sound->PlaySe(name), 0);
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
  RunUntil([&] { return !sound->IsPlayingBgm(BgmSlot::Main1); });
  sound->PlayBgm("theme");
  EXPECT_EQ(Music(), "theme");
  sound->PlayBgm("missing");
  EXPECT_EQ(Music(), "theme");
  sound->PlayBgm("jingle");
  EXPECT_EQ(Music(), "jingle");
  sound->PlayBgm("other", BgmSlot::Main1, 0, 0, true);
  EXPECT_EQ(Music(), "other");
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
  EXPECT_NEAR(musicSource->volume, 0.25f, 0.01f);

  const int64_t position = musicSource->Position();
  sound->PlayBgm("theme", BgmSlot::Main1, 0.5f);
  EXPECT_EQ(musicSource->Position(), position);
  RunFor(1);
  EXPECT_EQ(musicSource->volume, 0.5f);

  sound->ChangeBgm("other", 0.5f, 1);
  EXPECT_EQ(Music(), "theme");
  RunFor(0.5);
  EXPECT_EQ(Music(), "other");
  EXPECT_LT(musicSource->volume, 0.1f);
  sound->StopBgm(BgmSlot::Main1, 0);
  EXPECT_FALSE(musicSource->clip);
}

TEST_F(SoundManagerTest, MusicRestsWhileTheProgramIsInTheBackground) {
  sound->PlayBgm("theme", BgmSlot::Main1, 0, 0.125f);
  Application::I()->pausedChanged(true);
  EXPECT_EQ(Music(), "");
  EXPECT_NEAR(musicSource->PositionSeconds(), 0.125, 1e-4);
  Application::I()->pausedChanged(false);
  EXPECT_EQ(Music(), "theme");
}

TEST_F(SoundManagerTest, WhatIsNotBuiltInComesFromTheAssetServer) {
  const PackOptions packing{.content = folder.path / "content", .output = folder.path / "packed"};
  folder.Write("content/served/groups.json", R"({"default": {}, "stage": {}})");
  folder.Write("content/served/default/Sound/shot.wav", SteadyWav());
  folder.Write("content/served/default/Sound/battle.ogg", ToneOgg());
  Pack(packing);
  SceneObject::Create("Resources")->Add<ResourceManager>();
  Assets::UseServer("file://" + packing.output.string(), packing.catalogKey);

  sound->PlaySe("Sound/shot");
  RunUntil([&] { return !heard.empty() && heard.back().x == Level; });
  sound->PlayBgm("Sound/battle");
  RunUntil([&] { return sound->IsPlayingBgm(BgmSlot::Main1); });
}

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
  EXPECT_FALSE(sound->PlayBgmByCharacterAndDeliveryMode(7));  // no such track
  config.sound.isDeliveryMode = true;
  EXPECT_FALSE(sound->PlayBgmByCharacterAndDeliveryMode(0));  // nobody has logged in
  EXPECT_TRUE(sound->PlayBgmByCharacterAndDeliveryMode(7));
  EXPECT_EQ(Music(), "calm");
}

using ShippedSoundsTest = SoundTest;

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
  const auto from = [&](double seconds) { return music.samples.data() + std::lround(seconds * music.rate) * 2; };
  constexpr int Inaudible = 100;
  for (int i = -100; i < 100; ++i) {
    ASSERT_NEAR(from(source->loopRegion->start)[i], from(source->loopRegion->end)[i], Inaudible);
  }
}

}  // namespace
}  // namespace Qel
