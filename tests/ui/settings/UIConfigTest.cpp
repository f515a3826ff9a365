/*
 * Opens the settings screen in battle mode and checks that its controls write to the live account
 * settings, that these are stored when the screen is closed, and which groups are offered in which
 * kind of battle. Open returns a task that ends when the screen closes, so a test either closes
 * the screen and awaits it or ignores it.
 */
#include "engine/fields/Fields.h"
#include "engine/storage/Preferences.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Text.h"
#include "shell/settings/AccountManager.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/settings/UIConfig.h"

namespace Qel {
namespace {

class UIConfigTest : public ScreensTest {
 protected:
  UIConfigTest() {
    // The shared scene has no account manager, so it is added and set up here, before a screen can
    // read the settings.
    Instantiate(ParseTemplate(R"({"template": "@System/Managers/AccountManager.prefab"})"));
    AccountManager::I()->Setup();
  }

  Task<> Open(ConfigScreenContext context) {
    context.isBattleMode = true;
    const Task<> shown = UIConfig::Show(Common, listener.Get(), std::move(context));
    // The screen must be fully open before `screen` is filled, as the tests search its children
    // right away.
    RunUntil([] {
      return FindObjectOfType<UIConfig>() && FindObjectOfType<UIConfig>()->State() == BaseView::ViewState::OPENED;
    });
    screen = FindObjectOfType<UIConfig>()->object;
    return shown;
  }
  bool Shows(std::string_view name) const { return screen->FindDeepChild(name)->IsActive(); }
  static std::string Live() { return ToJson(AccountManager::I()->config).ToText(); }

  Ref<SceneObject> screen;
};

TEST_F(UIConfigTest, EveryControlWritesASettingOfItsOwnAndTheBackKeyStoresThem) {
  const Task<> shown = Open({.canUseVoiceChat = true});
  std::set<std::string> results;
  const auto toggles = screen->GetAllInChildren<Toggle>();
  const auto sliders = screen->GetAllInChildren<Slider>();
  for (const Ref<Toggle>& toggle : toggles) {
    toggle->SetIsOn(!toggle->IsOn());
    results.insert(Live());
    // Each toggle is flipped back, so every text differs from the starting one by a single
    // setting.
    toggle->SetIsOn(!toggle->IsOn());
  }
  results.insert(Live());
  for (const Ref<Slider>& slider : sliders) {
    slider->SetValue(0.125f);
    results.insert(Live());
  }
  // One text per control, plus the untouched state. A control that wrote nothing, or wrote the
  // same setting as another, would repeat a text and make the set smaller. The sliders are not set
  // back, so each adds its change to those before it.
  EXPECT_EQ(results.size(), toggles.size() + sliders.size() + 1);
  // The live settings already hold 0.125, but the stored text must not until Escape closes the
  // screen.
  EXPECT_THAT(Preferences::I()->GetText("config"), testing::Not(testing::HasSubstr("0.125")));

  Play("key Escape");
  Await(shown);
  EXPECT_THAT(Preferences::I()->GetText("config"), testing::HasSubstr("0.125"));
}

TEST_F(UIConfigTest, AnEmojiInTheNameBecomesTwoAsterisks) {
  Open({}).Ignore();
  const Ref<InputField> field = screen->FindDeepChild("NameField")->Get<InputField>();
  field->SetText("Änn 😀!");
  // The emoji takes two UTF-16 units and becomes one asterisk for each, while the "Ä" is kept. The
  // account name shows the same corrected text.
  EXPECT_EQ(field->GetText(), "Änn **!");
  EXPECT_EQ(screen->FindDeepChild("AccountName")->Get<Text>()->GetText(), "Änn **!");
}

TEST_F(UIConfigTest, OnlyAPracticeBattleOffersTheHelpAndTheExit) {
  const Task<> shown = Open({});
  for (const char* name : {"GroupAccount", "GroupHelp", "GroupVoiceChat", "ExitBattle"})
    EXPECT_FALSE(Shows(name)) << name;
  // Closes the screen through the owner it was opened for, without any input, and the task must
  // end from that too.
  UIConfig::CloseFor(listener.Get());
  Await(shown);

  bool hasLeft = false;
  // The lambda's comma first sets the flag and then returns an empty task, so the flag proves that
  // the button called it.
  Open({.isPracticeBattle = true, .exitBattle = [&hasLeft] { return hasLeft = true, Task<>(); }}).Ignore();
  EXPECT_TRUE(Shows("GroupHelp"));
  EXPECT_FALSE(Shows("BattleTutorial"));
  Play(R"(tap "ExitBattle")");
  EXPECT_TRUE(hasLeft);
}

}  // namespace
}  // namespace Qel
