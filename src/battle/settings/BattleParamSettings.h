#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/object/Asset.h"
#include "render/fx/Fx.h"

namespace Qel {

// The tuning that all of the battle shares. content/served/default/System/BattleParamSettings.asset has the values.
// Times are seconds, distances metres, and rates shares from 0 to 1.
struct BattleParamSettings : Asset {
  // Throws MissingObject unless the GameManager has loaded its served settings.
  static const BattleParamSettings& Current();

  // The sound for a gain of at least `threshold`.
  struct GetMoneySe {
    void Fields(FieldVisitor& f);
    std::string seFilePath;
    int32_t threshold = 0;
  };

  // How gold pieces leave a body. Angles are degrees; a negative pitch throws upwards.
  struct GoldThrow {
    void Fields(FieldVisitor& f);
    // Around that yaw.
    Vec3 DrawVelocity(float yaw) const;

    float force = 0;
    float yawRange = 360;
    float pitchMin = 0;
    float pitchMax = 0;
  };

  // `max` is never drawn, unless it equals `min`.
  struct GoldRange {
    void Fields(FieldVisitor& f);
    int32_t min = 0;
    int32_t max = 0;
  };

  // What holds under every rule.
  struct Common {
    void Fields(FieldVisitor& f);
    float seeThroughDistance = 0;  // small scenery this near to the camera gives way
    float seeThroughDistanceWhileDashing = 0;
    Color outlineColorGangSkill;
    float outlineScaleGangSkill = 1;
    Color outlineColorFriend;
    float outlineScaleFriend = 1;
    Color outlineColorOtherTeam;
    float outlineScaleOtherTeam = 1;
    Color outlineColorOtherTeamOutOfRange;
    float outlineScaleOtherTeamOutOfRange = 1;
    Curve outlineHighlightBlendCurve;
    Color outlineHighlightColorOtherTeam;
    float outlineHighlightScaleOtherTeam = 1;
    Color outlineColorTreasureChest;
    float outlineScaleTreasureChest = 1;
    Color outlineColorItem;
    float outlineTimeAfterDamage = 0;  // an attacker stays outlined for this long
    float chestOutlineDistance = 0;
    int32_t goldTier1Amount = 0;  // from these amounts on, a pile shows as a larger bundle
    int32_t goldTier2Amount = 0;
    int32_t goldTier3Amount = 0;
    int32_t bigGainAmount = 0;  // from here on the gain is shown in large digits
    float goldPickDistance = 0;
    float enemyGoldPickDistance = 0;     // 0: enemies take no gold
    float ownGoldPickDelay = 0;          // nobody can take back at once what they have dropped
    std::vector<GetMoneySe> getMoneySe;  // the first that fits is played
    float getMoneySeInterval = 0;
    float dropMoneySeInterval = 0;
    int32_t lostMoneyVoiceAmount = 0;  // lost within lostMoneyVoiceWindow
    float lostMoneyVoiceWindow = 0;
  };

  // Gold, rewards and times of a team battle. The practice rules use its gold and rewards too.
  struct TeamBattle {
    void Fields(FieldVisitor& f);
    GoldRange playerInitialGold;
    GoldRange enemyGold;
    GoldRange droneGold;
    int32_t playerGoldPieces = 0;  // how many pieces a knock-out scatters
    int32_t enemyGoldPieces = 0;
    int32_t droneGoldPieces = 0;
    float enemyGoldDropRate = 0;
    float playerDeathGoldDropRate = 0;
    GoldThrow playerKnockOutThrow;
    GoldThrow enemyDeathThrow;
    GoldThrow damageThrow;
    GoldThrow leakThrow;
    float damageDropMinRate = 0;  // hits add up their drop rates until they reach this
    int32_t damageDropMaxPieceValue = 0;
    int32_t damageDropMaxPieces = 0;
    float playerGoldRandomWidth = 0;  // by this share the pieces of one drop differ
    float chestGoldRandomWidth = 0;
    int32_t maxWorldGoldPieces = 0;
    int32_t skillPowerForEnemy = 0;
    int32_t skillPowerForDrone = 0;
    int32_t skillPowerForPlayer = 0;
    float autoSkillPower = 0;  // a second, for autoSkillPowerDuration after each pick-up
    float autoSkillPowerDuration = 0;
    float expForEnemy = 0;
    float expForDrone = 0;
    float expForPlayer = 0;
    Curve expTable;  // from experience to level
    int32_t maxLevel = 1;
    float levelUpRate = 0;           // what each level adds to life and attack
    float gameLiftMatchingTime = 0;  // on a hosted server
    float onlineMatchingTime = 0;
    float offlineMatchingTime = 0;
    float playerWaitTimeout = 0;
    float autoCreateBotPlayerTimeSpan = 0;
    float robberyPhaseTime = 0;
    float escapePhaseTime = 0;
    float takeOffInvincibleTime = 0;
    float takeOffNoAttackTime = 0;
    float lastPlayerTime = 0;  // what is left of the match once one team remains
    int32_t targetGold = 0;
    float startFadeOutTime = 0;
    float startFadeWaitTime = 0;
    float startFadeInTime = 0;
    float startCountdownTime = 0;  // from the moment at which all are ready
    float escapeSuccessWaitTime = 0;
    float resultFadeOutTime = 0;
    float resultFadeWaitTime = 0;
    float resultFadeInTime = 0;
    float mvpWaitTime = 0;
  };

  // The trial and the tutorial.
  struct TrialRoom {
    void Fields(FieldVisitor& f);
    int32_t maxEnemies = 0;
    int32_t maxDrones = 0;
    int32_t maxChests = 0;
    float autoSkillPower = 0;  // a second
  };

  struct Interface {
    void Fields(FieldVisitor& f);
    float badgeDistance = 0;
    float hpGaugeTime = 0;
    float smallAnnounceTime = 0;
    float largeAnnounceTime = 0;
    float announcerTime = 0;
    float deathAnnounceTime = 0;
    float heightArrowThreshold = 0;  // a mark outside the picture gets an arrow if it is this much higher or lower
  };

  struct GroundCheck {
    void Fields(FieldVisitor& f);
    int32_t floorAirCountThreshold = 1;  // frames of falling until a player counts as flying
    float landDistanceThreshold = 0.01f;
    float landSlopeDistanceThreshold = 0.5f;
    float fallDistanceThreshold = 2;
    float slopeNormalThreshold = 0.95f;
    float fallToLandingDistanceThreshold = 1;
    float frontCheckDistance = 0;
    float frontNormalApplyRate = 0.5f;
  };

  struct Player {
    void Fields(FieldVisitor& f);
    Game::Fx fxGangSkillReserve;
    // From the angle at which an obstacle is met to how far the body turns to face it.
    Curve getOverRotationAdjustRate;
    Curve getOverRotationAdjustRateLowSpeed;
    Curve climbRotationAdjustRate;
    Curve fallDamage;  // from the height to a share of the maximum life
    float supplyRescueAreaRadius = 0;
    float forceBrake = 0;  // how fast a push fades
    std::vector<Game::Fx> fxShieldBreak;
    GroundCheck groundCheck;
    float deadVisibleDuration = 0;
    Game::Fx fxLoading;
    Game::FxExt fxTakeOffInvincible;
    Game::FxExt fxKingpin;
  };

  struct Cards {
    void Fields(FieldVisitor& f);
    std::vector<float> delayTimes;  // by a card's delay type
    float copyDistance = 0;
  };

  struct Skills {
    void Fields(FieldVisitor& f);
    std::vector<Game::Fx> fxValidChaseTarget;
    std::vector<Game::Fx> fxGangSkillPowerSteal;
    std::vector<Game::Fx> fxGangActionPowerSteal;
    std::vector<Game::Fx> fxHpSteal;
  };

  // The light of the result screen.
  struct ResultLight {
    void Fields(FieldVisitor& f);
    bool manualSetting = false;
    float intensity = 1;
    Vec3 angle;
    Color color;
  };

  // A silence of the server counts once both the time and the frames are reached.
  struct Silence {
    void Fields(FieldVisitor& f);
    void Count(float deltaTime) {
      time += deltaTime;
      ++frames;
    }
    bool HasReached(const Silence& limit) const { return time >= limit.time && frames >= limit.frames; }

    float time = 0;
    int32_t frames = 0;
  };

  // Timings of the network and of the snapshots.
  struct Environment {
    void Fields(FieldVisitor& f);
    float nextMatchWaitTime = 0;
    float playerUpdateIntervalOnline = 0;
    float playerUpdateIntervalOffline = 0;
    float endSyncTime = 0;  // an ended object is still sent for this long, so that every client sees its end
    float audienceDelayTime = 0;
    Silence warningLevel1;
    Silence warningLevel2;
    Silence disconnect;
    Silence joinTimeout;
    float itemVanishTime = 0;  // a client hides gold that it has not heard of for this long
    float playerUpdateTestDistanceWithinFrustum = 0;
    float playerUpdateTestRadius = 0;
    float playerBeginLoadingDistanceThreshold = 0;
    float worldSnapshotSendingInterval = 0;
    int32_t worldSnapshotServerHistorySize = 0;
    int32_t worldSnapshotClientHistorySize = 0;
    int32_t worldSnapshotReferenceChangeBufferSize = 0;
    float worldSnapshotPositionSampleSize = 1;  // the edge of a grid cell; the four ranges count cells
    int32_t worldSnapshotPlayerPositionSampleRangeThreshold = 0;
    int32_t worldSnapshotDronePositionSampleRangeThreshold = 0;
    int32_t worldSnapshotItemPositionSampleRangeThreshold = 0;
    int32_t worldSnapshotBulletPositionSampleRangeThreshold = 0;
    float worldSnapshotMovingObjectSendInterval = 0;  // this often, far players are sent too
    int32_t worldSnapshotMovingObjectSendBufferSize = 0;
    int32_t worldSnapshotClientProcessingCapacity = 0;  // snapshots a frame; 0 for any number
    float playerStateChangeSendingInterval = 0;
    float playerStateChangeDistanceThreshold = 0;  // 0: no state changes are sent
    float damageDistanceThreshold = 0;
    float audienceUpdateSendingInterval = 0;
  };

  void Fields(FieldVisitor& f);

  Common common;
  TeamBattle teamBattle;
  TrialRoom trialRoom;
  Interface ui;
  Player player;
  int32_t sniperRifleAttackRotationDelay = 0;  // frames
  Cards card;
  Skills skill;
  ResultLight resultLight;
  Environment environment;
};

inline const BattleParamSettings& BattleParams() { return BattleParamSettings::Current(); }

}  // namespace Qel
