#pragma once

#include "battle/player/states/PlayerState.h"

// The states outside the fight.
namespace Qel {

class PlayerStateEmotion final : public PlayerState {
 public:
  explicit PlayerStateEmotion(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Emotion, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void OnDamage(const AttackParam& attack) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;

  bool damaged = false;
};

// Hidden, as on the bus.
class PlayerStateInvisible final : public PlayerState {
 public:
  explicit PlayerStateInvisible(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Invisible, .moves = Moves::Not}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateSyncTransform(const SyncTarget& target) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;

  float minInvisibleTime = 0;  // a bot stays on the bus for this long at least
};

// The poses at the start and at the end of a battle.
class PlayerStateGameEvent final : public PlayerState {
 public:
  enum class Type {
    BattleStart,
    BattleEnd_Success,
    BattleEnd_Fail,
    BattleWin,
    BattleWin_AllianceDiscard,
    BattleWin_MVPTeammate
  };

  explicit PlayerStateGameEvent(PlayerShared& owner)
      : PlayerState(owner, {.state = State::GameEvent, .sync = Sync::None, .turns = Turns::ToTargetYaw}) {}
  void Begin(Type pose);
  void OnEnter(State previous) override;
  void OnExit(State next) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;

  Type type = Type::BattleStart;
};

}  // namespace Qel
