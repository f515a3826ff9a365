#pragma once

#include "battle/ai/EnemySettings.h"
#include "battle/attack/IAttackTarget.h"
#include "battle/player/PlayerShared.h"
#include "battle/protocol/records/PlayerStateChanges.h"
#include "battle/protocol/records/PlayerSync.h"
#include "battle/protocol/records/PlayerUpdate.h"
#include "battle/protocol/values/PlayerFlags.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/StatusKinds.h"
#include "engine/datagram/ConnectionId.h"

namespace Qel {

class BattleServer;
class EnemySpawnArea;
class InstancePool;
class PlayerIntelligenceBotControl;
class ReportedWay;

// How a player is handed to a bot.
struct BotOptions {
  const BotSettings* botData = nullptr;  // if null, that of its kind of enemy, or of its gang
  bool postInit = true;                  // it looks for its leader at once, if the rule allows that
};

// A player as the server has it: the one whose life, gold and hits count. It acts on the updates of its client, or on
// the keys of a bot. The BattleServer makes one for each user, bot and enemy.
class PlayerServer final : public PlayerShared, public IAttackTarget {
 public:
  PlayerServer();
  ~PlayerServer() override;
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void FixedStep() override;
  void Setup() override;
  bool IsServerObject() const override { return true; }

  // --- The wire ---
  // Queues an update for the next step.
  void OnEvent(const Packet::Shared<Packet::PlayerUpdate>& update);
  bool HasClientFlag(ClientFlag bit) const { return Packet::HasFlag(receivedFlag, bit); }
  const Packet::Shared<Packet::PlayerSync>& CreateSyncPacket();
  // Absent unless the state has changed since the last call.
  Packet::Shared<Packet::PlayerStateChange> TakeStateChange();

  // --- Bots and enemies (PlayerServerBot.cpp) ---
  // Before or after Setup. A brain, once made, stays with the player.
  void SetBot(bool isBot, BotOptions options = {});
  // Lets a bot find its team and its leader, and so begin.
  void InitBot();
  // Before SetBot and Setup. With a negative time it never comes back.
  void SetEnemy(int32_t enemyTypeIndex, Ref<EnemySpawnArea> area, float respawnTime);
  // What the battle's balance does to the computer's players.
  EnemyBalanceSetting::Rates Balance() const;
  // Factors on its base values, from the battle's balance and an enemy's level.
  struct ComputerRates {
    float life = 1, attack = 1, robbery = 1;
  };
  ComputerRates GetComputerRates() const;
  // Applies them anew. It keeps its share of its life.
  void UpdateComputerStats();

  // --- Placement ---
  void SetStartPosition(const Vec3& position) override;
  // Starts or stops counting the distance that it moves.
  void InitRecordPosition(bool enable);

  // --- Life and gold ---
  void Heal(float amount);
  bool CanGetGold() const;
  void OnGetItem(int32_t goldValue);
  void AddExp(float exp);
  // Unless the rule forbids charging.
  void ChargeGangSkill(float power);
  // Scatters `total` in `count` pieces, against `direction`. An ability may keep some back.
  void DropGold(int32_t total, int32_t count, const Vec3& direction, const BattleParamSettings::GoldThrow& how);
  // The same without any ability, and along `direction`.
  void ScatterGold(int32_t total, int32_t count, const Vec3& direction, const BattleParamSettings::GoldThrow& how);

  // --- Hits ---
  // An attack volume at its feet, for an attack that no weapon makes.
  Ref<AttackServer> TakeVolume(AttackParam attack);
  bool IsAttackHitEnable() const override { return !IsKnockOut() && GetState() != State::Invisible; }
  bool IsAllowHitAttack(const AttackServer& attack) const override;
  void OnAttackedHit(const AttackServer& attack, std::span<const Ref<Collider>> colliders) override;
  void ApplyAttacked(const AttackParam& attack) override;
  void OnAttackHit(const AttackParam& attack, AimTarget& target) override;
  void OnDie() override;

  Ref<BattleServer> battleServer;
  const std::unique_ptr<ReportedWay> reportedWay;  // of its client
  std::optional<ConnectionId> connectionId;        // of its user, while that is connected
  Own<PlayerIntelligenceBotControl> intelligenceBotControl;
  Ref<EnemySpawnArea> enemySpawnArea;  // where an enemy comes back
  Ref<IAttackTarget> barrier;          // takes its hits while it carries a barrier effect
  TeamSurvivalProgress receivedBattleProgress{};
  bool isDeadLeaveRoom = false;
  float expRate = 1;  // on the experience that an enemy is worth

  // A hit was resolved: the attacker, who may be empty, and its final power.
  Event<Ref<AimTarget>, int32_t> onHurt;
  // One of its attacks has landed.
  Event<AimTarget&> onHitDealt;

 private:
  // One hit on its way through OnDamage.
  struct Hit {
    AttackParam& attack;
    Ref<PlayerServer> attacker;  // empty for a drone's hit and for a fall
    bool cardsApply = false;
    float ignoreGuardRate = 0;
    bool stuns = false;
  };

  void BeginTakeOffGrace() override;
  void EndTakeOffGrace();
  void UpdateEnemy();
  void ApplyUpdates(float deltaTime);
  void LimitSkillReservation(float deltaTime);
  void ApplyUpdate(const Packet::PlayerUpdate& update);
  void WriteEquipment(Packet::PlayerSync& record);
  void UpdateRecovery(float deltaTime) override;
  void UpdateStatusEffect(float deltaTime) override;
  void OnChangedExp();
  void OnChangedGold(int32_t gold, int32_t previous);
  void OnChangedFlying(bool isFlying, bool previous);

  Ref<Collider> JudgeHitSpot(AttackParam& attack, std::span<const Ref<Collider>> colliders) const;
  void ResolveHits();
  void OnDamage(AttackParam& attack);
  void LoseLife(const Hit& hit);
  void LoseGold(const Hit& hit);
  void React(const Hit& hit);
  void DropGoldOnDamage(int32_t total, const Vec3& direction);
  void OnKill(const PlayerServer& victim);

  float syncPositionThreshold = 1;

  std::vector<Packet::Shared<Packet::PlayerUpdate>> receivedPlayerUpdates;
  float reservedSeconds = 0;  // for how long the special skill has been reserved since its gauge was filled
  int32_t receivedFlag = 0;
  int32_t sentStateChangeCount = 0;
  Packet::Shared<Packet::PlayerSync> sync;
  Packet::Shared<Packet::UserData> sentUserData;
  Battle::StatusEffectTicker statusEffectTicker;
  Own<InstancePool> circleSkillBulletPool;
  float goldDropRatePower = 0;              // what hits have added up towards the next drop
  std::optional<Vec3> lastCountedPosition;  // while the moved distance is counted
};

}  // namespace Qel
