/*
 * Defines how the player's settings are stored and keeps their values usable. The Fields methods
 * give each value its key, with one nested group per part of the settings. AfterRead brings
 * levels, modes and rates that are out of range back into it, and logs each change. CurrentSetting
 * turns the quality level into a row of the GameManager's table.
 */
#include "shell/settings/Config.h"

#include "core/helpers/Numbers.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {

const QualityLevelRow& Config::Quality::CurrentSetting() const {
  const Ref<GameManager> game = GameManager::I();
  const QualityLevelSettings* table = game ? game->qualityLevelSettings.Get() : nullptr;
  // Static, because a reference to it is returned. It serves while there is no GameManager or no
  // table with rows.
  static const QualityLevelRow plain;
  if (!table || table->levels.empty()) return plain;
  // A table may have fewer rows than there are levels: with 3 rows, a level of value 4 gives row
  // 2. The table can't be empty here, which would make the upper bound -1, below the lower one.
  return table->levels[std::clamp(static_cast<int>(level), 0, static_cast<int>(table->levels.size()) - 1)];
}

void Config::AfterRead() {
  // Writes and logs only if the value differs, so sound settings leave no warnings. Both values
  // are logged as numbers, which lets enums and rates share this code.
  const auto mend = [](auto& value, auto sound) {
    if (value == sound) return;
    Log::Warning("a stored setting is out of range: {} becomes {}", static_cast<float>(value),
                 static_cast<float>(sound));
    value = sound;
  };
  mend(quality.level, std::clamp(quality.level, Quality::Level::Lv1, Quality::Level::Lv5));
  // A quality level goes to the nearer end of its range, but a resolution level that is out of
  // range becomes Native, even if it lies below Low.
  if (!InBetween(resolution.level, Resolution::Level::Low, Resolution::Level::Native)) {
    mend(resolution.level, Resolution::Level::Native);
  }
  // A value without a name is one that the enum doesn't have.
  if (NameOf(camera.audienceCameraMode).empty()) mend(camera.audienceCameraMode, AudienceCameraMode::Default);
  // The list holds pointers so that the loop can change the members in place: 1.2 becomes 1, and
  // -0.1 becomes 0. A rate that is missing from the list isn't checked.
  for (float* rate :
       {&sound.volumeBgm, &sound.volumeSe, &sound.volumeVoice, &camera.rotationSensitivityLevelV1,
        &input.gyroSensitivityLevelV0, &input.autoAimIntensity, &input.flickDistanceRate, &input.turnDragDistanceRate,
        &ui.revolverSensitivity, &ui.safeAreaMarginTopRate, &ui.safeAreaMarginBottomRate, &ui.dashDragDistanceRate,
        &ui.touchAreaPositionRate, &voiceChat.volumeOutputRate, &voiceChat.volumeInputRate}) {
    mend(*rate, Clamp01(*rate));
  }
}

void Config::Fields(FieldVisitor& f) {
  f("quality", quality);
  f("resolution", resolution);
  f("sound", sound);
  f("camera", camera);
  f("input", input);
  f("ui", ui);
  f("notification", notification);
  f("voiceChat", voiceChat);
}

void Config::Quality::Fields(FieldVisitor& f) { f("level", level); }

void Config::Resolution::Fields(FieldVisitor& f) { f("level", level); }

void Config::Sound::Fields(FieldVisitor& f) {
  f("volumeBgm", volumeBgm);
  f("volumeSe", volumeSe);
  f("volumeVoice", volumeVoice);
  f("isAllowVibration", isAllowVibration);
  f("isDeliveryMode", isDeliveryMode);
}

void Config::Camera::Fields(FieldVisitor& f) {
  f("rotationSensitivityLevelV1", rotationSensitivityLevelV1);
  f("isFollowRotationPlayer", isFollowRotationPlayer);
  f("isInverseRotationYaw", isInverseRotationYaw);
  f("isInverseRotationPitch", isInverseRotationPitch);
  f("isAllowPitch", isAllowPitch);
  f("isAutoResetPitchExceptAiming", isAutoResetPitchExceptAiming);
  f("audienceCameraMode", audienceCameraMode);
  f("isAimInverseRotationYaw", isAimInverseRotationYaw);
  f("isAimInverseRotationPitch", isAimInverseRotationPitch);
}

void Config::Input::Fields(FieldVisitor& f) {
  f("isUseGyro", isUseGyro);
  f("gyroSensitivityLevelV0", gyroSensitivityLevelV0);
  f("isAutoAttack", isAutoAttack);
  f("isAutoAttackAlways", isAutoAttackAlways);
  f("isAllowStartingAutoAim", isAllowStartingAutoAim);
  f("isAllowAutoAim", isAllowAutoAim);
  f("autoAimIntensity", autoAimIntensity);
  f("flickDistanceRate", flickDistanceRate);
  f("turnDragDistanceRate", turnDragDistanceRate);
}

void Config::UI::Fields(FieldVisitor& f) {
  f("revolverSensitivity", revolverSensitivity);
  f("mapFixedDirection", mapFixedDirection);
  // The stored settings hold the key, not the member's name. With another spelling here, margins
  // that were saved under this one would no longer be found.
  f("safeSreaMarginTopRate", safeAreaMarginTopRate);
  f("safeSreaMarginBottomRate", safeAreaMarginBottomRate);
  f("dashDragDistanceRate", dashDragDistanceRate);
  f("touchAreaPositionRate", touchAreaPositionRate);
}

void Config::Notification::Fields(FieldVisitor& f) {
  f("isAllowVaultUnlockComplete", isAllowVaultUnlockComplete);
  f("isAllowFreeRevolverGacha", isAllowFreeRevolverGacha);
  f("isAllowCommunity", isAllowCommunity);
  f("isAllowNewTweet", isAllowNewTweet);
  f("isAllowReplyTweet", isAllowReplyTweet);
  f("isAllowInviteTeamTweet", isAllowInviteTeamTweet);
}

void Config::VoiceChat::Fields(FieldVisitor& f) {
  // Muting is stored apart from the volumes, so a player who unmutes gets the previous volume
  // back.
  f("isMuteSelf", isMuteSelf);
  f("isMuteTeamMembers", isMuteTeamMembers);
  f("volumeOutputRate", volumeOutputRate);
  f("volumeInputRate", volumeInputRate);
}

}  // namespace Qel
