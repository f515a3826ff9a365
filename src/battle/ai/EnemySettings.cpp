/*
 * Finds the records that govern computer-played fighters and names their fields for a visitor. An
 * enemy index leads to an Enemy, whose model type decides how its resources are loaded; a gang's
 * id leads through characterBotTypes to a BotSettings. These lookups share AtOrDefault and return
 * a reference for any index, while the balance lookup may return null.
 */
#include "battle/ai/EnemySettings.h"

#include "assets/ResourceManager.h"
#include "battle/ai/Draws.h"
#include "battle/settings/ActionSettings.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {

const ServedSettings<EnemySettings> servedEnemySettings("System/EnemySettings");
const ServedSettings<EnemyBalanceSettings> servedBalanceSettings("System/EnemyBalanceSettings");

template <class Record>
const Record& AtOrDefault(const std::vector<Record>& records, int32_t index) {
  // One shared record for each type, kept for the rest of the program, so that the returned
  // reference doesn't dangle.
  static const Record plain;
  // The cast turns a negative index into a huge one, so one comparison covers both ends. Of three
  // records, index 2 gives the last, and -1 or 3 the first. With a single record, index 1 gives
  // the plain default instead of that record.
  return size_t(index) < records.size() ? records[index] : records.size() >= 2 ? records.front() : plain;
}

}  // namespace

Vec3 BotSettings::DrawAimOffset(const Vec3& spread, float distance) const {
  // Each axis is drawn separately, then one curve value scales all three. With a spread of {1, 0,
  // 1} and a curve value of 2, x and z lie within 2 either way and y stays 0.
  return Draws::Within(spread) * targetPositionDistanceCurve.Evaluate(distance);
}

AssetRef<ActionSettings> EnemySettings::Enemy::PlayerActionSettings() const {
  // A combined model has no action settings of its own to look up, so the path isn't read. For the
  // others the asset has to be loaded first, which LoadResources asks for.
  if (modelType == Game::CharacterModelType::Combined) return {};
  return ResourceManager::I()->RequireAsset<ActionSettings>(actionSettingsPath);
}

// The pointer isn't tested, so the settings must be there before the first call.
const EnemySettings& EnemySettings::Current() { return *GameManager::I()->Settings<EnemySettings>(); }

const EnemySettings::Enemy& EnemySettings::GetEnemyById(int32_t enemyTypeIndex) const {
  return AtOrDefault(enemyType, enemyTypeIndex);
}

const BotSettings& EnemySettings::GetBot(int32_t botTypeIndex) const { return AtOrDefault(botType, botTypeIndex); }

const BotSettings& EnemySettings::GetBotOfGang(Game::CharacterId gang) const {
  // Ids start at 1. Id 0 wraps round to the largest size_t and so counts as out of range.
  const size_t index = static_cast<size_t>(gang) - 1;
  // With four entries, id 4 reads entry 3 and id 5 falls back to entry 0. An empty list means bot
  // type 0, and GetBot checks the resulting index once more.
  return GetBot(characterBotTypes.empty() ? 0 : characterBotTypes[index < characterBotTypes.size() ? index : 0]);
}

Task<bool> EnemySettings::LoadResources(int32_t enemyTypeIndex) const {
  // This is no coroutine: it picks a loader and hands that loader's task on to the caller.
  const Enemy& enemy = GetEnemyById(enemyTypeIndex);
  if (enemy.modelType == Game::CharacterModelType::Combined) {
    // For a combined model, modelId is a gang's id and the two paths are not used. The other types
    // load by those paths.
    return ResourceManager::I()->LoadGangResourcesForBattle({.characterId = Game::CharacterId(enemy.modelId)},
                                                            /*includeGangSkillCameraPrefab=*/false);
  }
  return ResourceManager::I()->LoadEnemyResources(enemyTypeIndex, enemy.IsDrone(),
                                                  {enemy.actionSettingsPath, enemy.modelPath});
}

// Bands are searched in the order of the list, so where two overlap the earlier one wins. With
// bands 0 to 100 and 101 to 200, 100 gives the first and 101 the second. The pointer refers into
// `datas` and holds only as long as that vector is unchanged.
const EnemyBalanceSetting* EnemyBalanceSettings::GetEnemyBalanceSetting(int32_t bp) const {
  const auto band =
      std::ranges::find_if(datas, [bp](const auto& band) { return band.minBP <= bp && bp <= band.maxBP; });
  return band == datas.end() ? nullptr : &*band;
}

// The visitor gets each member by its text key, so a renamed member can keep its key, but a
// changed key is a different field to the visitor.
void BotSettings::Fields(FieldVisitor& f) {
  f("name", name);
  f("type", type);
  f("idleTimeMin", idleTimeMin);
  f("idleTimeMax", idleTimeMax);
  f("randomMoveTimerMin", randomMoveTimerMin);
  f("randomMoveTimerMax", randomMoveTimerMax);
  f("enemySearchRadius", enemySearchRadius);
  f("sightAngle", sightAngle);
  f("randomAttackCountMin", randomAttackCountMin);
  f("randomAttackCountMax", randomAttackCountMax);
  f("attackTimeSpan", attackTimeSpan);
  f("attackDelayTime", attackDelayTime);
  f("autoUpdateTargetPosition", autoUpdateTargetPosition);
  f("targetPositionRandomOffset_Player", targetPositionRandomOffset_Player);
  f("targetPositionRandomOffset_Bot", targetPositionRandomOffset_Bot);
  f("targetPositionRandomOffset_Object", targetPositionRandomOffset_Object);
  f("targetPositionDistanceCurve", targetPositionDistanceCurve);
  f("gangActionRate", gangActionRate);
  f("gangSkillRate", gangSkillRate);
  f("cardRate", cardRate);
  f("chaseDistanceMax", chaseDistanceMax);
  f("chaseTimeMin", chaseTimeMin);
  f("chaseTimeMax", chaseTimeMax);
  f("avoidRate", avoidRate);
  f("randomAvoidTimeMin", randomAvoidTimeMin);
  f("randomAvoidTimeMax", randomAvoidTimeMax);
  f("avoidSlideRate", avoidSlideRate);
  f("avoidSlideCooltime", avoidSlideCooltime);
  f("retreatRate", retreatRate);
  f("retreatHpRate", retreatHpRate);
  f("retreatRadius", retreatRadius);
  f("retreatTimeMin", retreatTimeMin);
  f("retreatTimeMax", retreatTimeMax);
  f("retreatCooltime", retreatCooltime);
  f("changeTargetRate", changeTargetRate);
  f("changeTargetCooltime", changeTargetCooltime);
  f("attackedReactionRate", attackedReactionRate);
  f("attackedReactionCooltime", attackedReactionCooltime);
  f("attackedReactionTime", attackedReactionTime);
  f("stateSafeMoveRate", stateSafeMoveRate);
  f("jamTime", jamTime);
  f("followDistance", followDistance);
  f("stateGatherMoneyRate", stateGatherMoneyRate);
  f("gatherMoneyDistance", gatherMoneyDistance);
  f("gatherMoneyMinValue", gatherMoneyMinValue);
  f("stateTreasureRate", stateTreasureRate);
  f("treasureDistance", treasureDistance);
  f("stateGoalRate", stateGoalRate);
  f("guardPositionRate", guardPositionRate);
  f("autoLevelUpTime", autoLevelUpTime);
  f("autoLevelUpParameterCurve", autoLevelUpParameterCurve);
  f("autoLevelUpExpCurve", autoLevelUpExpCurve);
}

void EnemySettings::Enemy::Fields(FieldVisitor& f) {
  f("enemyIndex", enemyIndex);
  f("typeName", typeName);
  f("botTypeIndex", botTypeIndex);
  f("modelType", modelType);
  f("modelId", modelId);
  f("modelPath", modelPath);
  f("actionSettingsPath", actionSettingsPath);
}

void EnemySettings::Fields(FieldVisitor& f) {
  f("characterBotTypes", characterBotTypes);
  f("enemyType", enemyType);
  f("botType", botType);
  f("emptyCards", emptyCards);
  f("defaultCards", defaultCards);
}

// The keys are flat while the members are nested: the prefix of a key, enemy or bot, tells which
// of the two Rates it fills.
void EnemyBalanceSetting::Fields(FieldVisitor& f) {
  f("minBP", minBP);
  f("maxBP", maxBP);
  f("enemyBaseAttackRate", enemy.attack);
  f("enemyBaseHpRate", enemy.hp);
  f("enemyBaseGoldDropRate", enemy.goldDrop);
  f("enemyDetectRange", enemy.detectRange);
  f("enemyAttackOffset", enemy.attackOffset);
  f("botBaseAttackRate", bot.attack);
  f("botBaseHpRate", bot.hp);
  f("botBaseGoldDropRate", bot.goldDrop);
  f("botDetectRange", bot.detectRange);
  f("botAttackOffset", bot.attackOffset);
}

void EnemyBalanceSettings::Fields(FieldVisitor& f) { f("datas", datas); }

}  // namespace Qel
