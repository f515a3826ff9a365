// The switches, sliders and selectors of the settings screen, and the setting that each one writes.

#include "audio/SoundManager.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/PlatformServiceManager.h"
#include "online/user/UserData.h"
#include "proto/common.pb.h"
#include "shell/settings/AccountManager.h"
#include "ui/framework/widgets/PageGroup.h"
#include "ui/settings/UIConfig.h"

namespace Qel {
namespace {

// What a switch does besides writing its setting.
enum class Extra { None, Music, LocalPermission, PushPermission };

// Ties one control to one setting. T is the type of the control's value, bool for a switch and
// float for a slider.
template <class T>
struct Row {
  std::string_view name;  // of its object in the template
  // Takes the Config as a parameter, so the same row reads from the copy in
  // ApplyValueWithoutNotify and writes to the live settings in BindControls.
  T& (*setting)(Config&);
  Extra extra = Extra::None;
};

// The lambda captures nothing and so converts to the function pointer in Row. Its return type must
// match exactly: a float member in Switches would not compile.
#define QEL_SETTING(member) [](Config& config) -> auto& { return config.member; }
// The listeners keep references to these rows, so the tables must live as long as the program, as
// they do at namespace scope.
constexpr Row<bool> Switches[] = {
    {"CameraFollowRotation", QEL_SETTING(camera.isFollowRotationPlayer)},
    {"CameraAllowPitch", QEL_SETTING(camera.isAllowPitch)},
    {"CameraAutoResetExceptAiming", QEL_SETTING(camera.isAutoResetPitchExceptAiming)},
    {"CameraInverseRotationYaw", QEL_SETTING(camera.isInverseRotationYaw)},
    {"AimCameraInverseRotationYaw", QEL_SETTING(camera.isAimInverseRotationYaw)},
    {"AimCameraInverseRotationPitch", QEL_SETTING(camera.isAimInverseRotationPitch)},
    {"AutoAttack", QEL_SETTING(input.isAutoAttack)},
    {"AutoAttackAlways", QEL_SETTING(input.isAutoAttackAlways)},
    {"AutoAim", QEL_SETTING(input.isAllowAutoAim)},
    {"StartingAutoAim", QEL_SETTING(input.isAllowStartingAutoAim)},
    {"UseGyro", QEL_SETTING(input.isUseGyro)},
    {"BattleMapFixedDirection", QEL_SETTING(ui.mapFixedDirection)},
    {"Vibration", QEL_SETTING(sound.isAllowVibration)},
    {"DeliveryMode", QEL_SETTING(sound.isDeliveryMode), Extra::Music},
    {"VoiceChatMute", QEL_SETTING(voiceChat.isMuteSelf)},
    {"VoiceChatMemberMute", QEL_SETTING(voiceChat.isMuteTeamMembers)},
    {"VaultNotification", QEL_SETTING(notification.isAllowVaultUnlockComplete), Extra::LocalPermission},
    {"FreeGachaNotification", QEL_SETTING(notification.isAllowFreeRevolverGacha), Extra::LocalPermission},
    {"NewTweetNotification", QEL_SETTING(notification.isAllowNewTweet), Extra::PushPermission},
    {"ReplyTweetNotification", QEL_SETTING(notification.isAllowReplyTweet), Extra::PushPermission},
    {"TeamInviteNotification", QEL_SETTING(notification.isAllowInviteTeamTweet), Extra::PushPermission},
};
constexpr Row<float> Sliders[] = {
    {"CameraSensitivity", QEL_SETTING(camera.rotationSensitivityLevelV1)},
    {"GyroSensitivity", QEL_SETTING(input.gyroSensitivityLevelV0)},
    {"TouchAreaPosition", QEL_SETTING(ui.touchAreaPositionRate)},
    {"SafeAreaMarginBottom", QEL_SETTING(ui.safeAreaMarginBottomRate)},
    {"RevolverSensitivity", QEL_SETTING(ui.revolverSensitivity)},
    {"SoundVolumeBgm", QEL_SETTING(sound.volumeBgm)},
    {"SoundVolumeSe", QEL_SETTING(sound.volumeSe)},
    {"SoundVolumeVoice", QEL_SETTING(sound.volumeVoice)},
    {"VoiceChatVolumeOutputRate", QEL_SETTING(voiceChat.volumeOutputRate)},
    {"VoiceChatVolumeInputRate", QEL_SETTING(voiceChat.volumeInputRate)},
};
#undef QEL_SETTING

// The account has these switches too, since the home server sends what they allow.
constexpr std::pair<std::string_view, ::common::AppConfig::Type> AccountSwitches[] = {
    {"NewTweetNotification", ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_NEW},
    {"ReplyTweetNotification", ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_REPLY},
    {"TeamInviteNotification", ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_TEAM_INVITATION},
};

// Returns a reference, so what Write assigns through it lands in the manager's own settings.
Config& Live() { return AccountManager::I()->config; }

// The resolution levels' names, translated if the language has a text for them.
std::vector<std::string> ResolutionLabels() {
  std::vector<std::string> labels;
  for (const std::string_view label : Config::Resolution::Labels) {
    // labels.size() is the index of the level at hand, since its label is added only afterwards:
    // the first level asks for CONFIG_RESOLUTION_0, the second for CONFIG_RESOLUTION_1. An empty
    // translation falls back to the built-in label.
    const std::string& translated =
        TextOf(TextType::TextUICommon, KeyHash(fmt::format("CONFIG_RESOLUTION_{}", labels.size())));
    labels.emplace_back(translated.empty() ? label : std::string_view(translated));
  }
  return labels;
}

// On until the player switches it off.
bool IsOnInAccount(::common::AppConfig::Type type) {
  const auto setting = UserData::I()->Config->Get(type);
  return !setting || setting->boolvalue();
}

// Sends one switch to the account on its own. On failure the switch goes back to what the account
// holds.
Task<> SaveInAccount(::common::AppConfig::Type type, Ref<Toggle> toggle) {
  std::vector<::common::AppConfig> changed(1);
  changed[0].set_type(type);
  changed[0].set_boolvalue(toggle->IsOn());
  const bool isSaved = co_await UserData::I()->Config->Save(std::move(changed));
  // The screen may have closed during the request, so the toggle is checked again. Notifying here
  // would call this function anew.
  if (!isSaved && toggle) toggle->SetIsOnWithoutNotify(IsOnInAccount(type));
}

// Listeners are told on every call, even if the value is the same, so dragging a slider tells them
// at each change. They run after the assignment and see the new value.
template <class T>
void Write(T& setting, T value) {
  setting = value;
  AccountManager::I()->CallConfigChangedAll();
}

}  // namespace

// Puts labels and stored values in first and adds the listeners afterwards, so filling the screen
// isn't taken for the player's input.
void UIConfig::BindControls() {
  pageGroupGraphicLevel->labels = {"1", "2", "3", "4", "5"};
  pageGroupResolutionLevel->labels = ResolutionLabels();
  ApplyValueWithoutNotify(Live());

  // The page number is cast straight to the level, so the pages must stand in the order of the
  // enum's values. The resolution group below relies on the same.
  pageGroupGraphicLevel->onValueChanged.Add(
      this, [](int page) { Write(Live().quality.level, Config::Quality::Level(page)); });
  pageGroupResolutionLevel->onValueChanged.Add(
      this, [](int page) { Write(Live().resolution.level, Config::Resolution::Level(page)); });
  for (const Row<float>& row : Sliders) {
    // Capturing row by reference holds on to the table's element, not to the loop variable, so it
    // stays valid after the loop.
    Part(row.name).GetInChildren<Slider>(Inactive::Include)->onValueChanged.Add(this, [&row](float value) {
      Write(row.setting(Live()), value);
    });
  }
  for (const Row<bool>& row : Switches) {
    Part(row.name).Get<Toggle>()->onValueChanged.Add(this, [this, &row](bool on) {
      if (on && row.extra == Extra::PushPermission) PlatformServiceManager::I()->RequestFirebaseMessagingPermission();
      // Calling an empty function would throw. This relies on the notification switches being
      // hidden when the context has none.
      if (on && row.extra == Extra::LocalPermission) context.requestLocalNotificationPermission();
      Write(row.setting(Live()), on);
      // Comes after Write because the call passes no value: the setting must already be the new
      // one.
      if (row.extra == Extra::Music && SoundManager::I()) SoundManager::I()->OnConfigToggleDeliveryMode();
      ShowAttackWarning();
    });
  }
  // The account's switches are sent only from the home. In battle they still write the local
  // setting through the loop above.
  if (context.isBattleMode) return;
  for (const auto& [name, type] : AccountSwitches) {
    const Ref<Toggle> toggle = Part(name).Get<Toggle>();
    // The second listener on these toggles, beside the one that writes the local setting. It holds
    // the toggle itself and not the screen, since the request may outlast the screen.
    toggle->onValueChanged.Add(this, [type, toggle] { SaveInAccount(type, toggle).Ignore(); });
  }
}

// Sends only what has to change. With the first switch off and the other two on, the list has one
// entry; with all three on it is empty, and the result is true without a request.
Task<bool> UIConfig::ResetAccountSwitches() {
  std::vector<::common::AppConfig> changed;
  for (const auto& [name, type] : AccountSwitches) {
    if (IsOnInAccount(type)) continue;
    ::common::AppConfig& config = changed.emplace_back();
    config.set_type(type);
    config.set_boolvalue(true);
  }
  co_return changed.empty() || co_await UserData::I()->Config->Save(std::move(changed));
}

// Takes a copy because the rows' accessors need a Config that isn't const. Notifying would make
// each control write its setting again and, for the account's switches, send a request.
void UIConfig::ApplyValueWithoutNotify(Config config) const {
  pageGroupGraphicLevel->SetValueWithoutNotify(config.QualityLevel());
  pageGroupResolutionLevel->SetValueWithoutNotify(static_cast<int>(config.resolution.level));
  for (const Row<float>& row : Sliders) {
    Part(row.name).GetInChildren<Slider>(Inactive::Include)->SetValueWithoutNotify(row.setting(config));
  }
  for (const Row<bool>& row : Switches) Part(row.name).Get<Toggle>()->SetIsOnWithoutNotify(row.setting(config));
  if (!context.isBattleMode) {
    // Must follow the loop over Switches, which sets the same three toggles from the local
    // settings. Outside battle the account's value wins: with true stored locally and false in the
    // account, the switch shows off.
    for (const auto& [name, type] : AccountSwitches)
      Part(name).Get<Toggle>()->SetIsOnWithoutNotify(IsOnInAccount(type));
  }
  // Reads the live settings and not the parameter, so a caller must have stored the new settings
  // before, as ResetConfig does.
  ShowAttackWarning();
}

// There is no fire button, so a firearm needs one of the two automatic attack settings.
void UIConfig::ShowAttackWarning() const {
  // Shown only while both settings are off; either one alone is enough to hide it.
  Part("AttackWarning").SetActive(!Live().input.isAutoAttack && !Live().input.isAutoAttackAlways);
}

}  // namespace Qel
