/*
 * Checks how the player's settings are stored, read back, mended and applied. They are kept as
 * JSON text under the preference "config"; AccountManager::Setup() reads them into its `config`,
 * and CallConfigChangedAll() carries a change on to the listeners, the camera and the fixed time
 * step. Most tests write a record, boot the two managers on the same profile, and compare what
 * comes out. A change to `config` by itself is neither stored nor applied.
 */
#include "engine/app/Screen.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/fields/Fields.h"
#include "engine/storage/Folders.h"
#include "engine/storage/Preferences.h"
#include "shell/GameState.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/GraphicsSettings.h"
#include "shell/settings/QualityLevelSettings.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;
using Quality = Config::Quality::Level;
using Resolution = Config::Resolution::Level;

struct ConfigListener : Component, IConfigEventHandler {
  void OnConfigChanged(const Config&) override { hear(); }

  std::function<void()> hear;
};

class SettingsTest : public EngineTest {
 protected:
  // The two managers as the first scene has them, without the boot.
  void Create() {
    // The tests of quality and resolution look at Camera::Main(), so a camera with its tag has to
    // be there before Setup() applies the settings.
    const Ref<SceneObject> camera = SceneObject::Create("Camera");
    camera->tag = Camera::MainTag;
    camera->Add<Camera>();
    for (const char* name : {"GameManager", "AccountManager"}) {
      Instantiate(BuiltinAssets::I()->LoadNow<Template>(fmt::format("System/Managers/{}.prefab", name)));
    }
    DestroyNow(GameManager::I()->currentGameState);
  }
  // Restart() keeps the profile, so this reads what an earlier start has stored. The result
  // belongs to the AccountManager of this start: don't use it after the next Boot().
  Config& Boot() {
    Restart();
    Create();
    AccountManager::I()->Setup();
    EXPECT_TRUE(AccountManager::I()->IsReady());
    return AccountManager::I()->config;
  }
  Config& BootWith(std::string_view stored) {
    Preferences::I()->SetText("config", stored);
    // Marks the one-time reset of the quality as done. Without this, Setup() would drop the stored
    // quality level, as AnOldInstallationLosesItsQualityOnce shows.
    Preferences::I()->SetInteger("config_reset", 1);
    return Boot();
  }
  Ref<ConfigListener> Listen(std::function<void()> hear) {
    const Ref<ConfigListener> added = SceneObject::Create("Listener")->Add<ConfigListener>();
    added->hear = std::move(hear);
    AccountManager::AddConfigEventListener(added);
    return added;
  }
  static std::string Text(const Config& config) { return ToJson(config).ToText(); }
  static std::string Defaults() { return Text(AccountManager::CreateDefaultConfig()); }
};

TEST_F(SettingsTest, TheLastSaveOfAFrameOutlastsARestart) {
  Config& config = Boot();
  EXPECT_GT(config.sound.volumeBgm, 0);
  EXPECT_FALSE(Preferences::I()->Has("config"));
  config.quality.level = Quality::Lv5;
  AccountManager::I()->Save();
  config.ui.safeAreaMarginTopRate = 0.25f;
  AccountManager::I()->Save();
  const std::string saved = Text(config);
  // Changed after the last Save(), so it must not get into the record, although no frame has run
  // since that call.
  config.sound.volumeSe = 0;

  RunFrames(2);
  // Has to be checked before the next Boot(), whose shutdown could write the file as well.
  EXPECT_TRUE(std::filesystem::exists(Folders::Data() / "preferences.json")) << "a kill would lose them";
  EXPECT_EQ(Text(Boot()), saved);
  // Levels are stored as numbers that count from 0, so Lv5 is 4. The other key is spelled as the
  // stored records have it.
  EXPECT_THAT(saved, AllOf(StartsWith(R"({"quality":{"level":4},)"), HasSubstr(R"("safeSreaMarginTopRate":0.25)")));
}

TEST_F(SettingsTest, NothingIsSavedBeforeTheStoredSettingsAreRead) {
  Create();
  AccountManager::I()->Save();
  EXPECT_FALSE(Preferences::I()->Has("config"));
}

TEST_F(SettingsTest, AnOldInstallationLosesItsQualityOnce) {
  Preferences::I()->SetText("config", R"({"quality": {"level": 3}, "sound": {"volumeSe": 0.125}})");
  Config& config = Boot();
  EXPECT_EQ(config.quality.level, Quality::Lv1);
  EXPECT_EQ(config.sound.volumeSe, 0.125f);
  config.quality.level = Quality::Lv2;
  AccountManager::I()->Save();
  // The first boot has noted that the reset is done, so this one keeps the level.
  EXPECT_EQ(Boot().quality.level, Quality::Lv2);
}

TEST_F(SettingsTest, ValuesOutOfRangeAreMended) {
  // Numbers beyond a range go to its nearer end where there is one: quality 999 becomes Lv5,
  // volume 80 becomes 1 and -1 becomes 0. The two other modes fall back to Native and Default. A
  // key that no field has, such as "gone", is passed over.
  const Config& config = BootWith(R"({"quality": {"level": 999}, "resolution": {"level": -4}, "gone": 1,
    "sound": {"volumeBgm": 80, "volumeSe": -1, "volumeVoice": 0.125}, "camera": {"audienceCameraMode": 3}})");
  EXPECT_EQ(config.quality.level, Quality::Lv5);
  EXPECT_EQ(config.resolution.level, Resolution::Native);
  EXPECT_EQ(config.camera.audienceCameraMode, AudienceCameraMode::Default);
  EXPECT_THAT((std::array{config.sound.volumeBgm, config.sound.volumeSe, config.sound.volumeVoice}),
              ElementsAre(1, 0, 0.125f));
  EXPECT_THAT(LogText(), HasSubstr("out of range"));
  // Comes last because it boots again, after which `config` is no longer valid.
  EXPECT_EQ(BootWith(R"({"quality": {"level": -1}})").quality.level, Quality::Lv1);
}

TEST_F(SettingsTest, ADamagedRecordGivesTheDefaults) {
  // In the last record the volume could be read, but the wrong type of "ui" makes the whole record
  // count as damaged, so that no half of it is mixed with the defaults.
  for (const char* stored : {"", R"({"sound": {"volumeSe": 0)", "[1]", R"({"sound": {"volumeSe": 0}, "ui": 3})"}) {
    const std::string read = Text(BootWith(stored));
    EXPECT_EQ(read, Defaults()) << stored;
    // Empties the list in each round; otherwise the fixture would fail the test for errors left
    // over.
    TakeErrors();
  }
}

TEST_F(SettingsTest, BrokenContentDoesNotHoldUpTheBoot) {
  AddAsset("System/DefaultConfig Android.asset", "{");
  AddAsset("System/QualityLevelSettings.asset", R"({"class": "QualityLevelSettings", "levels": []})");
  EXPECT_EQ(Text(Boot()), Text({}));
  // Exactly one error: the empty list of quality levels has to pass without another. The config is
  // then what its constructor gives.
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("default settings")));
}

TEST_F(SettingsTest, TheQualityLevelSetsTheFixedStepAndTheCamera) {
  Config& config = BootWith(R"({"quality": {"level": 0}})");
  const auto& levels = GameManager::I()->qualityLevelSettings->levels;
  // The list is in the order of the enum, one entry for each level, so Lv1 is the front and Lv5
  // the back.
  ASSERT_THAT(levels, SizeIs(static_cast<int>(Quality::NumOfValues)));
  EXPECT_EQ(Time::FixedDelta(), levels.front().physics.fixedTimestep);
  EXPECT_EQ(Camera::Main()->antiAliasing, AntiAliasing::None);
  config.quality.level = Quality::Lv5;
  AccountManager::I()->CallConfigChangedAll();
  EXPECT_EQ(Time::FixedDelta(), levels.back().physics.fixedTimestep);
  EXPECT_TRUE(Camera::Main()->postProcessing);
}

TEST_F(SettingsTest, TheResolutionFollowsTheScreensShape) {
  const std::tuple<Vec2Int, Resolution, Vec2Int> cases[] = {
      {{2340, 1080}, Resolution::High, {1705, 788}},   {{2340, 1080}, Resolution::Low, {812, 375}},
      {{2400, 1080}, Resolution::Medium, {1800, 810}}, {{1080, 1920}, Resolution::Medium, {1024, 576}},
      {{2160, 1080}, Resolution::High, {1440, 720}},   {{1920, 1200}, Resolution::Low, {768, 480}},
      {{1080, 1920}, Resolution::Native, {1920, 1080}}};
  for (const auto& [screen, level, size] : cases) {
    Screen::I()->Reshape(screen, {});
    Config config;
    config.resolution.level = level;
    EXPECT_EQ(GraphicsSettings::GetResolution(GraphicsSettings::CurrentResolutionType(config)), size)
        << screen.x << " x " << screen.y;
  }
}

TEST_F(SettingsTest, TheResolutionScalesTheWorldDownAndNeverUp) {
  Config& config = BootWith(R"({"resolution": {"level": 0}})");
  // The scale is the wanted short side over the screen's: 432 / 540 = 0.8. At High, 720 would be
  // more than the 540 there are, and the scale stops at 1.
  EXPECT_FLOAT_EQ(Camera::Main()->renderScale, 432.0f / 540);
  config.resolution.level = Resolution::High;
  AccountManager::I()->CallConfigChangedAll();
  EXPECT_EQ(Camera::Main()->renderScale, 1);
  Screen::I()->Reshape({1080, 1920}, {});
  // No call to CallConfigChangedAll() here: the new screen size alone must set the scale, 720 /
  // 1080.
  EXPECT_FLOAT_EQ(Camera::Main()->renderScale, 720.0f / 1080);
}

TEST_F(SettingsTest, ListenersHearLastFirstWhateverTheOthersDo) {
  Boot();
  std::string trace;
  Listen([&] { trace += 'a'; });
  const Ref<ConfigListener> removed = Listen([&] { trace += 'b'; });
  DestroyNow(Listen([&] { trace += 'c'; }));
  Listen([] { throw std::runtime_error("deaf"); });
  Listen([&] {
    trace += 'e';
    // Takes a listener out while the call goes through them. As the last one added is called
    // first, 'b' is still to come and must not be heard. 'c' is gone already, and the one that
    // throws doesn't keep the call from 'a'.
    AccountManager::RemoveConfigEventListener(removed);
  });
  AccountManager::I()->CallConfigChangedAll();
  EXPECT_EQ(trace, "ea");
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("deaf")));
}

TEST_F(SettingsTest, WhoAsksTooEarlyHearsOnceWhenTheyAreRead) {
  Create();
  int heard = 0;
  AccountManager::I()->CallConfigChanged(Listen([&] { ++heard; }));
  RunFrames(3);
  EXPECT_EQ(heard, 0);
  AccountManager::I()->Setup();
  RunFrames(3);
  // Listen() has also registered it for the general call, so it could hear twice: once for that
  // and once for its own early request.
  EXPECT_EQ(heard, 1);
}

TEST(ConfigUtilityTest, WeakDevicesStartLow) {
  for (const auto& [model, weak] : {std::pair("iPhone9,3", true),
                                    {"iPhone10,6", true},
                                    {"iPhone11,2", false},
                                    {"iPhone", false},
                                    {"iPhone99999999999,1", false},
                                    {"Amazon KFMAWI", true},
                                    {"", false}}) {
    Config config{.quality = {Quality::Lv3}, .resolution = {Resolution::High}};
    ConfigUtility::SetDefaultValue(config, model);
    EXPECT_EQ(config.quality.level, weak ? Quality::Lv1 : Quality::Lv3) << model;
    EXPECT_EQ(config.resolution.level, weak ? Resolution::Low : Resolution::High) << model;
  }
}

}  // namespace
}  // namespace Qel
