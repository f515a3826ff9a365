#pragma once

#include <string>
#include <vector>

#include "core/game/CharacterRecord.h"
#include "engine/base/Curve.h"
#include "engine/object/Asset.h"
#include "engine/task/Task.h"

namespace Qel {

class FieldVisitor;
struct ActionSettings;

// How a bot, an enemy or a drone behaves. Times are seconds, distances metres, and rates chances from 0 to 1.
struct BotSettings {
  enum class Type { Player, Enemy };

  void Fields(FieldVisitor& f);

  // A random error for an aim at that distance. `spread` is one of the three offsets below.
  Vec3 DrawAimOffset(const Vec3& spread, float distance) const;
  // The level after so much of the battle, and what a level does to the stats and to the experience for a kill.
  int32_t LevelAt(float battleTime) const {
    return autoLevelUpTime > 0 ? int32_t(battleTime) / autoLevelUpTime + 1 : 1;
  }
  float ParameterRate(int32_t level) const { return autoLevelUpParameterCurve.Evaluate(float(level - 1)); }
  float ExpRate(int32_t level) const { return autoLevelUpExpCurve.Evaluate(float(level)); }

  std::string name = "Default";
  Type type = Type::Player;
  float idleTimeMin = 2;
  float idleTimeMax = 3;
  float randomMoveTimerMin = 3;
  float randomMoveTimerMax = 5;

  // Noticing.
  float enemySearchRadius = 20;  // this near, a bot also notices whom it can't see
  float sightAngle = 90;

  // Shooting.
  int32_t randomAttackCountMin = 1;  // shots in a burst
  int32_t randomAttackCountMax = 4;
  float attackTimeSpan = 1.5f;            // the longest burst
  float attackDelayTime = 1;              // the pause after it
  bool autoUpdateTargetPosition = false;  // the aim follows the target during a burst
  Vec3 targetPositionRandomOffset_Player{1, 0, 1};
  Vec3 targetPositionRandomOffset_Bot{1, 0, 1};
  Vec3 targetPositionRandomOffset_Object{1, 0, 1};
  Curve targetPositionDistanceCurve = Curve::Constant(1);
  float gangActionRate = 0;  // these three are drawn for each burst
  float gangSkillRate = 0;
  float cardRate = 0;
  float chaseDistanceMax = 35;
  float chaseTimeMin = 0;  // 0: it doesn't go after a target that it loses during a burst
  float chaseTimeMax = 0;

  // Being hit.
  float avoidRate = 0.1f;
  float randomAvoidTimeMin = 0.5f;
  float randomAvoidTimeMax = 2.5f;
  float avoidSlideRate = 0;  // that it avoids by a dodge
  float avoidSlideCooltime = 0;
  float retreatRate = 0;
  float retreatHpRate = 0;
  float retreatRadius = 0;
  float retreatTimeMin = 0;
  float retreatTimeMax = 0;
  float retreatCooltime = 0;
  float changeTargetRate = 0;
  float changeTargetCooltime = 0;
  float attackedReactionRate = 0;  // that it first turns to a new attacker
  float attackedReactionCooltime = 0;
  float attackedReactionTime = 0;

  // Between the fights.
  float stateSafeMoveRate = 0.5f;
  float jamTime = 5;  // it gives up a way on which it has got no farther for so long
  float followDistance = 0;
  float stateGatherMoneyRate = 0.7f;
  float gatherMoneyDistance = 0;
  int32_t gatherMoneyMinValue = 0;
  float stateTreasureRate = 0;
  float treasureDistance = 0;
  float stateGoalRate = 0.5f;  // that it makes for the great chest
  float guardPositionRate = 0.5f;

  int32_t autoLevelUpTime = 0;  // for each level; 0 for none
  Curve autoLevelUpParameterCurve = Curve::Constant(1);
  Curve autoLevelUpExpCurve = Curve::Constant(1);
};

// The kinds of enemy and drone, and the behaviour of all that the computer plays.
// content/served/default/System/EnemySettings.asset has the values.
struct EnemySettings : Asset {
  using Bot = BotSettings;

  // One kind. Spawn areas and the wire name it by its index.
  struct Enemy {
    void Fields(FieldVisitor& f);
    bool IsDrone() const { return modelType == Game::CharacterModelType::UniqueSolid; }
    // Of an enemy whose resources are loaded. Empty for one that fights as the gang that it looks like.
    AssetRef<ActionSettings> PlayerActionSettings() const;

    int32_t enemyIndex = 0;  // a label for whoever edits the table
    std::string typeName;
    int32_t botTypeIndex = 0;
    Game::CharacterModelType modelType = Game::CharacterModelType::Combined;
    int32_t modelId = 1;  // the gang, for a combined model
    std::string modelPath;
    std::string actionSettingsPath;  // for a drone, of a DroneActionSettings
  };

  static const EnemySettings& Current();

  void Fields(FieldVisitor& f);

  bool HasEnemy(int32_t enemyTypeIndex) const { return size_t(enemyTypeIndex) < enemyType.size(); }
  // For an index outside its table, these give the first of at least two records, or else a default one.
  const Enemy& GetEnemyById(int32_t enemyTypeIndex) const;
  const Bot& GetBot(int32_t botTypeIndex) const;
  const Bot& GetBotOfGang(Game::CharacterId gang) const;
  // The model, the action settings and the effects. False if they can't be had.
  Task<bool> LoadResources(int32_t enemyTypeIndex) const;

  std::vector<int32_t> characterBotTypes;  // indices of botType, by the gang's id less 1
  std::vector<Enemy> enemyType;
  std::vector<Bot> botType;
  std::vector<int32_t> emptyCards{0, 0, 0, 0};    // an enemy's
  std::vector<int32_t> defaultCards{0, 0, 0, 0};  // a random bot gets as many cards
};

// How strong the computer's fighters are against users of a certain rank. All values are factors.
struct EnemyBalanceSetting {
  struct Rates {
    float attack = 1;
    float hp = 1;
    float goldDrop = 1;
    float detectRange = 1;
    float attackOffset = 1;
  };

  void Fields(FieldVisitor& f);

  int32_t minBP = 0;  // both ends are included
  int32_t maxBP = 0;
  Rates enemy;  // its `hp` counts for drones too
  Rates bot;
};

// The bands of battle points, from System/EnemyBalanceSettings.asset.
struct EnemyBalanceSettings : Asset {
  void Fields(FieldVisitor& f);
  // The first band that holds these points; null if none does.
  const EnemyBalanceSetting* GetEnemyBalanceSetting(int32_t bp) const;

  std::vector<EnemyBalanceSetting> datas;
};

}  // namespace Qel
