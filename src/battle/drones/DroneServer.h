#pragma once

#include <memory>

#include "battle/attack/IAttackTarget.h"
#include "battle/drones/DroneShared.h"
#include "battle/protocol/records/DroneSync.h"
#include "battle/status/StatusKinds.h"
#include "engine/object/Own.h"

namespace Qel {

class BattleServer;
class DroneIntelligence;
class EnemySpawnArea;
class InstancePool;
class PlayerServer;

// The drone whose life and shots count. Its DroneIntelligence steers it; it takes the hits, drops its gold when it
// breaks, and comes back in its spawn area. The BattleServer makes it.
class DroneServer final : public DroneShared, public IAttackTarget {
 public:
  DroneServer();
  ~DroneServer() override;
  void FrameStep() override;
  void FixedStep() override;
  bool IsServerObject() const override { return true; }

  // Without an area it stays where it is. With a negative time it never comes back.
  void Init(BattleServer& server, int32_t typeIndex, Ref<EnemySpawnArea> area, float secondsToRespawn);
  // Gives it its brain, once all drones exist.
  void InitBot();
  // Derives its numbers from its level and the battle's balance. It keeps its share of its life.
  void CalcParameter();
  Packet::Shared<Packet::DroneSync> CreateSyncPacket();

  // --- For its brain ---
  void Rotate(float targetYaw, float deltaTime);
  // For this frame.
  void MoveTo(const Vec3& direction) { moveDirection = Normalized(ProjectOnPlane(direction, Axis::Up)); }
  void CreateBullet(const Vec3& point);
  void ShowAlert() { onCombat = true; }

  // --- Hits ---
  bool IsAttackHitEnable() const override { return !IsBroken(); }
  bool IsAllowHitAttack(const AttackServer& attack) const override;
  void OnAttackedHit(const AttackServer& attack, std::span<const Ref<Collider>> colliders) override;
  void ApplyAttacked(const AttackParam& attack) override;
  // Replaces the push that it has.
  void Pull(const Vec3& velocity) { forceVelocity = velocity; }

  Ref<BattleServer> battleServer;
  Ref<EnemySpawnArea> enemySpawnArea;
  const BotSettings* botData = nullptr;
  std::unique_ptr<DroneIntelligence> bot;
  int32_t level = 1;
  int32_t attack = 0;
  int32_t defense = 0;

 private:
  void OnDestroy() override;
  void Respawn();
  void SetBrokenState();
  void UpdateSolidity();
  void CheckAutoLevelUp();
  void UpdateIdleState(float deltaTime);
  void UpdateBrokenState(float deltaTime);
  AttackParam CreateAttackParam() const;
  void UpdateDamage();
  void OnDamage(AttackParam& hit);
  void Push(const AttackParam& hit);
  void OnBroken(Ref<PlayerServer> attacker);
  void DropGold();

  Ref<Rigidbody> rigidbody;
  Own<InstancePool> bulletPool;
  Battle::StatusEffectTicker statusEffectTicker;
  Vec3 moveDirection;
  Vec3 moveVelocity;
  Vec3 forceVelocity;  // of pushes
  float respawnTime = -1;
  float brokenElapsedTime = 0;

  // These go into one record only.
  bool onCombat = false;
  bool isAttacking = false;
  Vec3 targetPosition;  // where its last shot went
  Packet::Shared<Packet::DroneSync> sync;
};

}  // namespace Qel
