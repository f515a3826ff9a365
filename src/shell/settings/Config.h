#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace Qel {

class FieldVisitor;
struct QualityLevelRow;

// How a spectator watches.
enum class AudienceCameraMode : int32_t { Default, Wide, Sync };

// The player's settings on this device; AccountManager owns the live one. Every float is a rate from 0 to 1. The
// defaults stand in the built-in asset "System/DefaultConfig Android".
struct Config {
  struct Quality {
    enum class Level : int32_t { Lv1, Lv2, Lv3, Lv4, Lv5, NumOfValues, NeverUsed = 999 };

    // This level's row of the GameManager's table.
    const QualityLevelRow& CurrentSetting() const;
    void Fields(FieldVisitor& f);

    Level level = Level::Lv1;
  };

  struct Resolution {
    enum class Level : int32_t { Low, Medium, High, Native };
    static constexpr std::array<std::string_view, 4> Labels{"低", "中", "高", "最高"};

    void Fields(FieldVisitor& f);

    Level level = Level::Low;
  };

  struct Sound {
    void Fields(FieldVisitor& f);

    float volumeBgm = 0;
    float volumeSe = 0;
    float volumeVoice = 0;
    bool isAllowVibration = false;
    bool isDeliveryMode = false;  // for broadcasting: leaves out the gangs' own music
  };

  struct Camera {
    static constexpr bool IsAllowPitchWhileAiming = true;
    static constexpr bool IsAutoResetPitch = false;

    void Fields(FieldVisitor& f);

    float rotationSensitivityLevelV1 = 0;
    bool isFollowRotationPlayer = false;
    bool isInverseRotationYaw = false;
    bool isInverseRotationPitch = false;
    bool isAllowPitch = false;
    bool isAutoResetPitchExceptAiming = false;
    AudienceCameraMode audienceCameraMode = AudienceCameraMode::Default;
    bool isAimInverseRotationYaw = false;
    bool isAimInverseRotationPitch = false;
  };

  struct Input {
    static constexpr bool IsAllowAutoAimWhenCameraControl = true;

    void Fields(FieldVisitor& f);

    bool isUseGyro = false;
    float gyroSensitivityLevelV0 = 0;
    bool isAutoAttack = false;
    bool isAutoAttackAlways = false;
    bool isAllowStartingAutoAim = false;
    bool isAllowAutoAim = false;
    float autoAimIntensity = 0;
    float flickDistanceRate = 0;
    float turnDragDistanceRate = 0;
  };

  struct UI {
    void Fields(FieldVisitor& f);

    float revolverSensitivity = 0;
    bool mapFixedDirection = false;
    float safeAreaMarginTopRate = 0;
    float safeAreaMarginBottomRate = 0;
    float dashDragDistanceRate = 0;
    float touchAreaPositionRate = 0;
  };

  struct Notification {
    void Fields(FieldVisitor& f);

    bool isAllowVaultUnlockComplete = false;
    bool isAllowFreeRevolverGacha = false;
    bool isAllowCommunity = false;
    bool isAllowNewTweet = false;
    bool isAllowReplyTweet = false;
    bool isAllowInviteTeamTweet = false;
  };

  struct VoiceChat {
    void Fields(FieldVisitor& f);

    bool isMuteSelf = false;
    bool isMuteTeamMembers = false;
    float volumeOutputRate = 0;
    float volumeInputRate = 0;
  };

  void Fields(FieldVisitor& f);
  // Clamps every value to its range, so that no stored value can break the code that reads it.
  void AfterRead();

  int QualityLevel() const { return static_cast<int>(quality.level); }
  bool IsEnableQualityLevel(int level) const { return QualityLevel() >= level; }

  Quality quality;
  Resolution resolution;
  Sound sound;
  Camera camera;
  Input input;
  UI ui;
  Notification notification;
  VoiceChat voiceChat;
};

}  // namespace Qel
