#pragma once

#include "battle/player/states/PlayerState.h"

// Standing, walking, dashing and dodging: the states from which the key leads into every action.
namespace Qel {

class PlayerStateIdle final : public PlayerState {
 public:
  explicit PlayerStateIdle(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Idle, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  bool IsCanAddSpeed() const override;
};

class PlayerStateWalk final : public PlayerState {
 public:
  explicit PlayerStateWalk(PlayerShared& owner) : PlayerState(owner, {.state = State::Walk}) {}
  void OnEnter(State previous) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  void ChooseAction(KeyInput& key);
  bool IsCanAddSpeed() const override;
};

// The sprint. The stick only steers its direction, and it vaults, slides and climbs by itself.
class PlayerStateDash final : public PlayerState {
 public:
  explicit PlayerStateDash(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Dash, .sync = Sync::PositionOnly, .isDashAction = true}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateAction(const KeyInput& key, float deltaTime) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;
  void OnChangeSyncTransform() override;

  float steeringRotationSpeed = 0;  // degrees a second
  float moveDirectionYaw = 0;
  int32_t accumulatedDamage = 0;  // since the player last stood still

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

// A quick step in the direction of a flick. Dodges that follow each other closely get weaker.
class PlayerStateDodge final : public PlayerState {
 public:
  explicit PlayerStateDodge(PlayerShared& owner) : PlayerState(owner, {.state = State::Dodge, .sync = Sync::None}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;
  // In every state.
  void UpdateActionAlways(float deltaTime) { continuousDodgeTimer += deltaTime; }
  bool CanInputDodge() const;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  void ApplyInitialForce() override;

  float facingYaw = 0;
  int32_t continuousDodgeCount = 0;
  float continuousDodgeTimer = std::numeric_limits<float>::infinity();
};

}  // namespace Qel
