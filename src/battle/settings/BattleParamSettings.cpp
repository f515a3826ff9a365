/*
 * Gives battle code its shared tunable values and draws the velocity of thrown gold. Current finds
 * the settings through GameManager and keeps a reference for later calls. The Fields methods lay
 * the values out as a tree: the outermost one names the groups, and each struct describes its own
 * members to the visitor. The settings must be available before the first call of Current, because
 * it dereferences what the manager returns.
 */
#include "battle/settings/BattleParamSettings.h"

#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {
// Ties the type to the path under which its settings are served. Nothing else here uses the
// object; being constructed is its whole job, so it must stay although it looks unused.
const ServedSettings<BattleParamSettings> servedBattleParams("System/BattleParamSettings");
}

// Every player asks many times a frame, so the look-up is done once for each load.
const BattleParamSettings& BattleParamSettings::Current() {
  static Ref<BattleParamSettings> current;
  // The test runs on each call instead of in the initialiser of the static, which would run only
  // once. When the reference has become empty, the next call looks the settings up again. Callers
  // should likewise ask again rather than store the result, since a later load may bring another
  // object.
  if (!current) current = GameManager::I()->Settings<BattleParamSettings>().Get();
  return *current;
}

// Draws a random direction around the given yaw and scales it by force. The rotation changes only
// the direction, so each draw has the same speed and just the angles vary. Although the method is
// const, it advances the shared random generator, so two calls with the same yaw normally give
// different results.
Vec3 BattleParamSettings::GoldThrow::DrawVelocity(float yaw) const {
  Random& random = Random::Shared();
  // The pitch is drawn before the yaw. Swapping the two draws would give other throws for the same
  // state of the generator.
  const float pitch = random.Range(pitchMin, pitchMax);
  // Half of yawRange goes to either side. With a yaw of 90 and a yawRange of 60, the offset lies
  // between -30 and 30, and the throw between 60 and 120. A yawRange of 0 throws straight along
  // the yaw.
  return FromEuler({pitch, yaw + random.Range(-yawRange / 2, yawRange / 2), 0}) * Axis::Forward * force;
}

void BattleParamSettings::GetMoneySe::Fields(FieldVisitor& f) {
  f("seFilePath", seFilePath);
  f("threshold", threshold);
}

// Nothing here compares the two pitches. DrawVelocity passes them on as the lower and the upper
// end, so the data must keep pitchMin at or below pitchMax; equal values give a fixed pitch.
void BattleParamSettings::GoldThrow::Fields(FieldVisitor& f) {
  f("force", force);
  f("yawRange", yawRange);
  f("pitchMin", pitchMin);
  f("pitchMax", pitchMax);
}

// The two ends are described as they are, without a check of their order, so the data has to keep
// min at or below max.
void BattleParamSettings::GoldRange::Fields(FieldVisitor& f) {
  f("min", min);
  f("max", max);
}

// StateBattle::SetupView hands the common group to OutlineRules before it creates the outline
// controller, so the outline colours and scales here are in place by then.
void BattleParamSettings::Common::Fields(FieldVisitor& f) {
  f("seeThroughDistance", seeThroughDistance);
  f("seeThroughDistanceWhileDashing", seeThroughDistanceWhileDashing);
  f("outlineColorGangSkill", outlineColorGangSkill);
  f("outlineScaleGangSkill", outlineScaleGangSkill);
  f("outlineColorFriend", outlineColorFriend);
  f("outlineScaleFriend", outlineScaleFriend);
  f("outlineColorOtherTeam", outlineColorOtherTeam);
  f("outlineScaleOtherTeam", outlineScaleOtherTeam);
  f("outlineColorOtherTeamOutOfRange", outlineColorOtherTeamOutOfRange);
  f("outlineScaleOtherTeamOutOfRange", outlineScaleOtherTeamOutOfRange);
  f("outlineHighlightBlendCurve", outlineHighlightBlendCurve);
  f("outlineHighlightColorOtherTeam", outlineHighlightColorOtherTeam);
  f("outlineHighlightScaleOtherTeam", outlineHighlightScaleOtherTeam);
  f("outlineColorTreasureChest", outlineColorTreasureChest);
  f("outlineScaleTreasureChest", outlineScaleTreasureChest);
  f("outlineColorItem", outlineColorItem);
  f("outlineTimeAfterDamage", outlineTimeAfterDamage);
  f("chestOutlineDistance", chestOutlineDistance);
  f("goldTier1Amount", goldTier1Amount);
  f("goldTier2Amount", goldTier2Amount);
  f("goldTier3Amount", goldTier3Amount);
  f("bigGainAmount", bigGainAmount);
  f("goldPickDistance", goldPickDistance);
  f("enemyGoldPickDistance", enemyGoldPickDistance);
  f("ownGoldPickDelay", ownGoldPickDelay);
  f("getMoneySe", getMoneySe);
  f("getMoneySeInterval", getMoneySeInterval);
  f("dropMoneySeInterval", dropMoneySeInterval);
  f("lostMoneyVoiceAmount", lostMoneyVoiceAmount);
  f("lostMoneyVoiceWindow", lostMoneyVoiceWindow);
}

// The groups of values here are independent entries. A change to the gold, skill power or
// experience of players, for example, leaves those of enemies and drones as they are.
void BattleParamSettings::TeamBattle::Fields(FieldVisitor& f) {
  f("playerInitialGold", playerInitialGold);
  f("enemyGold", enemyGold);
  f("droneGold", droneGold);
  f("playerGoldPieces", playerGoldPieces);
  f("enemyGoldPieces", enemyGoldPieces);
  f("droneGoldPieces", droneGoldPieces);
  f("enemyGoldDropRate", enemyGoldDropRate);
  f("playerDeathGoldDropRate", playerDeathGoldDropRate);
  f("playerKnockOutThrow", playerKnockOutThrow);
  f("enemyDeathThrow", enemyDeathThrow);
  f("damageThrow", damageThrow);
  f("leakThrow", leakThrow);
  f("damageDropMinRate", damageDropMinRate);
  f("damageDropMaxPieceValue", damageDropMaxPieceValue);
  f("damageDropMaxPieces", damageDropMaxPieces);
  f("playerGoldRandomWidth", playerGoldRandomWidth);
  f("chestGoldRandomWidth", chestGoldRandomWidth);
  f("maxWorldGoldPieces", maxWorldGoldPieces);
  f("skillPowerForEnemy", skillPowerForEnemy);
  f("skillPowerForDrone", skillPowerForDrone);
  f("skillPowerForPlayer", skillPowerForPlayer);
  f("autoSkillPower", autoSkillPower);
  f("autoSkillPowerDuration", autoSkillPowerDuration);
  f("expForEnemy", expForEnemy);
  f("expForDrone", expForDrone);
  f("expForPlayer", expForPlayer);
  f("expTable", expTable);
  // Nothing in this method ties maxLevel to the length of expTable, so whoever changes one should
  // look at the other.
  f("maxLevel", maxLevel);
  f("levelUpRate", levelUpRate);
  // GameLift, online and offline matching have a time each, so tuning one leaves the other two
  // alone.
  f("gameLiftMatchingTime", gameLiftMatchingTime);
  f("onlineMatchingTime", onlineMatchingTime);
  f("offlineMatchingTime", offlineMatchingTime);
  f("playerWaitTimeout", playerWaitTimeout);
  f("autoCreateBotPlayerTimeSpan", autoCreateBotPlayerTimeSpan);
  f("robberyPhaseTime", robberyPhaseTime);
  f("escapePhaseTime", escapePhaseTime);
  f("takeOffInvincibleTime", takeOffInvincibleTime);
  f("takeOffNoAttackTime", takeOffNoAttackTime);
  f("lastPlayerTime", lastPlayerTime);
  f("targetGold", targetGold);
  f("startFadeOutTime", startFadeOutTime);
  f("startFadeWaitTime", startFadeWaitTime);
  f("startFadeInTime", startFadeInTime);
  f("startCountdownTime", startCountdownTime);
  f("escapeSuccessWaitTime", escapeSuccessWaitTime);
  f("resultFadeOutTime", resultFadeOutTime);
  f("resultFadeWaitTime", resultFadeWaitTime);
  f("resultFadeInTime", resultFadeInTime);
  f("mvpWaitTime", mvpWaitTime);
}

void BattleParamSettings::TrialRoom::Fields(FieldVisitor& f) {
  f("maxEnemies", maxEnemies);
  f("maxDrones", maxDrones);
  f("maxChests", maxChests);
  // TeamBattle has an entry of the same name. The two don't clash, because each struct is visited
  // within its own group, and a change to one doesn't reach the other.
  f("autoSkillPower", autoSkillPower);
}

void BattleParamSettings::Interface::Fields(FieldVisitor& f) {
  f("badgeDistance", badgeDistance);
  f("hpGaugeTime", hpGaugeTime);
  f("smallAnnounceTime", smallAnnounceTime);
  f("largeAnnounceTime", largeAnnounceTime);
  f("announcerTime", announcerTime);
  f("deathAnnounceTime", deathAnnounceTime);
  f("heightArrowThreshold", heightArrowThreshold);
}

void BattleParamSettings::GroundCheck::Fields(FieldVisitor& f) {
  f("floorAirCountThreshold", floorAirCountThreshold);
  f("landDistanceThreshold", landDistanceThreshold);
  f("landSlopeDistanceThreshold", landSlopeDistanceThreshold);
  f("fallDistanceThreshold", fallDistanceThreshold);
  f("slopeNormalThreshold", slopeNormalThreshold);
  f("fallToLandingDistanceThreshold", fallToLandingDistanceThreshold);
  f("frontCheckDistance", frontCheckDistance);
  f("frontNormalApplyRate", frontNormalApplyRate);
}

void BattleParamSettings::Player::Fields(FieldVisitor& f) {
  f("fxGangSkillReserve", fxGangSkillReserve);
  f("getOverRotationAdjustRate", getOverRotationAdjustRate);
  f("getOverRotationAdjustRateLowSpeed", getOverRotationAdjustRateLowSpeed);
  f("climbRotationAdjustRate", climbRotationAdjustRate);
  f("fallDamage", fallDamage);
  f("supplyRescueAreaRadius", supplyRescueAreaRadius);
  f("forceBrake", forceBrake);
  f("fxShieldBreak", fxShieldBreak);
  // This is a struct with its own Fields, which puts its values one level deeper: player, then
  // groundCheck, then landDistanceThreshold. Moving such a value up into Player would change its
  // place in the data.
  f("groundCheck", groundCheck);
  f("deadVisibleDuration", deadVisibleDuration);
  f("fxLoading", fxLoading);
  f("fxTakeOffInvincible", fxTakeOffInvincible);
  f("fxKingpin", fxKingpin);
}

void BattleParamSettings::Cards::Fields(FieldVisitor& f) {
  f("delayTimes", delayTimes);
  f("copyDistance", copyDistance);
}

void BattleParamSettings::Skills::Fields(FieldVisitor& f) {
  f("fxValidChaseTarget", fxValidChaseTarget);
  f("fxGangSkillPowerSteal", fxGangSkillPowerSteal);
  f("fxGangActionPowerSteal", fxGangActionPowerSteal);
  f("fxHpSteal", fxHpSteal);
}

void BattleParamSettings::ResultLight::Fields(FieldVisitor& f) {
  f("manualSetting", manualSetting);
  f("intensity", intensity);
  f("angle", angle);
  f("color", color);
}

void BattleParamSettings::Silence::Fields(FieldVisitor& f) {
  f("time", time);
  f("frames", frames);
}

void BattleParamSettings::Environment::Fields(FieldVisitor& f) {
  f("nextMatchWaitTime", nextMatchWaitTime);
  // The update intervals for online and offline play are separate, so either can be tuned without
  // touching the other.
  f("playerUpdateIntervalOnline", playerUpdateIntervalOnline);
  f("playerUpdateIntervalOffline", playerUpdateIntervalOffline);
  f("endSyncTime", endSyncTime);
  f("audienceDelayTime", audienceDelayTime);
  f("warningLevel1", warningLevel1);
  f("warningLevel2", warningLevel2);
  f("disconnect", disconnect);
  f("joinTimeout", joinTimeout);
  f("itemVanishTime", itemVanishTime);
  f("playerUpdateTestDistanceWithinFrustum", playerUpdateTestDistanceWithinFrustum);
  f("playerUpdateTestRadius", playerUpdateTestRadius);
  f("playerBeginLoadingDistanceThreshold", playerBeginLoadingDistanceThreshold);
  f("worldSnapshotSendingInterval", worldSnapshotSendingInterval);
  // Server and client have a history size each, and nothing here compares them.
  f("worldSnapshotServerHistorySize", worldSnapshotServerHistorySize);
  f("worldSnapshotClientHistorySize", worldSnapshotClientHistorySize);
  f("worldSnapshotReferenceChangeBufferSize", worldSnapshotReferenceChangeBufferSize);
  f("worldSnapshotPositionSampleSize", worldSnapshotPositionSampleSize);
  f("worldSnapshotPlayerPositionSampleRangeThreshold", worldSnapshotPlayerPositionSampleRangeThreshold);
  f("worldSnapshotDronePositionSampleRangeThreshold", worldSnapshotDronePositionSampleRangeThreshold);
  f("worldSnapshotItemPositionSampleRangeThreshold", worldSnapshotItemPositionSampleRangeThreshold);
  f("worldSnapshotBulletPositionSampleRangeThreshold", worldSnapshotBulletPositionSampleRangeThreshold);
  f("worldSnapshotMovingObjectSendInterval", worldSnapshotMovingObjectSendInterval);
  f("worldSnapshotMovingObjectSendBufferSize", worldSnapshotMovingObjectSendBufferSize);
  f("worldSnapshotClientProcessingCapacity", worldSnapshotClientProcessingCapacity);
  f("playerStateChangeSendingInterval", playerStateChangeSendingInterval);
  f("playerStateChangeDistanceThreshold", playerStateChangeDistanceThreshold);
  f("damageDistanceThreshold", damageDistanceThreshold);
  f("audienceUpdateSendingInterval", audienceUpdateSendingInterval);
}

// These names are the top level of the data, and they differ from the type names in places: ui
// holds an Interface, card holds Cards and skill holds Skills. A new group has to be listed here
// too; its own Fields method alone doesn't bring it before the visitor.
void BattleParamSettings::Fields(FieldVisitor& f) {
  f("common", common);
  f("teamBattle", teamBattle);
  f("trialRoom", trialRoom);
  f("ui", ui);
  f("player", player);
  // This value stands at the top level by itself and not inside the player group, so it has to be
  // looked for there in the data.
  f("sniperRifleAttackRotationDelay", sniperRifleAttackRotationDelay);
  f("card", card);
  f("skill", skill);
  f("resultLight", resultLight);
  f("environment", environment);
}

}  // namespace Qel
