#pragma once

#include "battle/player/states/PlayerState.h"
#include "engine/object/Ref.h"

// What hits do to a player, up to death.
namespace Qel {

// It lasts as long as the stun effect, and seals the cards.
class PlayerStateStun final : public PlayerState {
 public:
  explicit PlayerStateStun(PlayerShared& owner) : PlayerState(owner, {.state = State::Stun}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

// KnockBack and Knockdown, which differ in their clip. A second hit doesn't restart a reaction that is still playing.
class PlayerStateKnock final : public PlayerState {
 public:
  PlayerStateKnock(PlayerShared& owner, State state)
      : PlayerState(owner, {.state = state, .moves = Moves::Pushed}), id(state) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  bool IsPlaying() const;

  const State id;
};

// Thrown into the air.
class PlayerStateUpper final : public PlayerState {
 public:
  explicit PlayerStateUpper(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Upper, .sync = Sync::None, .moves = Moves::Pushed}) {}
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

// Held still for as long as the actor's hit stop lasts.
class PlayerStateFreezing final : public PlayerState {
 public:
  explicit PlayerStateFreezing(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Freezing, .moves = Moves::Not}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;

  Ref<SceneObject> screenEffect;
};

class PlayerStateDead final : public PlayerState {
 public:
  explicit PlayerStateDead(PlayerShared& owner) : PlayerState(owner, {.state = State::Dead}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateAction(const KeyInput& key, float deltaTime) override;

  float respawnTime = -1;  // negative: never. Only enemies come back

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

class PlayerStateRespawn final : public PlayerState {
 public:
  explicit PlayerStateRespawn(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Respawn, .sync = Sync::None, .moves = Moves::Pushed}) {}
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

}  // namespace Qel
