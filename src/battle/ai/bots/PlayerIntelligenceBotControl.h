#pragma once

#include <vector>

#include "battle/ai/EnemySettings.h"
#include "battle/ai/PlayerIntelligence.h"
#include "battle/player/KeyInput.h"

namespace Qel {

class AimTarget;
class PlayerServer;

// The base of a driver that plays a server's player without a human. It knows the bot's team and leader, and has its
// "hands": the few ways in which a bot works the same keys as a pad. Keys stay held until they are changed.
// By itself it walks at random, and shoots at whom it sees on the way (BotRandomWalk.cpp).
class PlayerIntelligenceBotControl : public PlayerIntelligence {
 public:
  PlayerIntelligenceBotControl(PlayerServer& owner, const BotSettings& botData);

  // Finds its team mates and its leader. Until then the bot does nothing.
  void PostInit();
  void Update(float deltaTime) final;
  // A leader decides where the team goes. A bot whose leader is knocked out leads itself.
  bool IsLeader() const;
  // Empty for a leader.
  Ref<PlayerServer> Leader() const;
  const BotSettings& BotData() const { return botData; }

 protected:
  enum class Pace { Walk, Dash };
  enum class Trigger { Released, Pulled };
  static constexpr size_t MaxTeammates = 3;

  // Sets the keys of this frame. It is not called while the bot can't act.
  virtual void UpdateInternal(float deltaTime);
  // It has been hurt; the attacker may be empty.
  virtual void OnDamage(Ref<AimTarget> /*attacker*/) {}
  // One of its attacks has landed.
  virtual void OnAttack() {}

  Vec3 Position() const;
  float DistanceTo(const Vec3& point) const { return glm::distance(Position(), point); }

  // --- The hands ---
  KeyInput& Key() const;
  void ReleaseKeys();
  void Stand();
  void Walk(const Vec3& direction);
  // Walks, or dashes if that is allowed and the point lies ahead.
  void MoveToPosition(const Vec3& position, Pace pace);
  // Steers a special skill that carries the bot along.
  void SteerTo(const Vec3& position);
  void RotateToPosition(const Vec3& position);
  void Dodge(const Vec3& direction);
  void HoldAim(Trigger trigger);
  void ReleaseAim();
  // Turns the body and the weapons to that point, in this frame.
  void AimAt(const Vec3& point);
  // Whether a few steps in that direction meet neither a wall nor a drop.
  bool IsWayFree(const Vec3& direction, float distance) const;
  // A free way, if a few tries find one.
  Vec3 GetRandomMoveDirection() const;

  PlayerServer& player;  // it owns this driver
  const BotSettings& botData;
  std::vector<Ref<PlayerServer>> teammates;
  Ref<PlayerServer> leader;     // also while that is knocked out
  float randomActionTimer = 0;  // what is left of the present state
  Vec3 randomMoveDirection;
  Vec3 targetPosition;  // where the target was when it last took aim

 private:
  enum class WalkerState { Walk, Attack, AttackAfter };

  void SearchTeammate();
  // A dash runs straight on, and only the stick's sideways drag bends it. `error` is the angle that is left to turn.
  void DragSideways(float error);

  void UpdateBotInit();
  void UpdateBotRandomMoveDirection();
  void UpdateBotRandomAttack();
  void UpdateBotRandomAttackAfter();
  Ref<PlayerServer> FindVisibleEnemy() const;

  bool isInitialized = false;
  bool isBotInited = false;  // the random walk has begun
  WalkerState walkerState = WalkerState::Walk;
  int32_t randomActionCount = 0;  // the shots that are left of a burst
};

}  // namespace Qel
