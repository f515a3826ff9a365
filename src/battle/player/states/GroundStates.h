#pragma once

#include "battle/player/states/PlayerState.h"
#include "engine/physics/RaycastHit.h"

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

  // Where the player steers. The dash leaves that way only to get round an obstacle.
  float SteeredYaw() const { return moveDirectionYaw - detour; }
  // The turn, in degrees, that leads along or round whatever is ahead. Empty in a dead end.
  std::optional<float> FindDetour(float steeredYaw) const;

  float steeringRotationSpeed = 0;  // degrees a second
  float moveDirectionYaw = 0;
  int32_t accumulatedDamage = 0;  // since the player last stood still
  bool isInDeadEnd = false;       // the last step found no way on. Only for the local player

 private:
  // The detour grows while something is ahead, and shrinks as soon as the way back is free.
  float NextDetour(float steeredYaw, float deltaTime);
  // The smallest turn to that side, 1 or -1, after which the way is free.
  std::optional<float> FindTurn(float steeredYaw, float side) const;
  // What blocks a dash in that direction. Slopes don't.
  RaycastHit ObstacleAhead(float yaw) const;
  // Positive if the way round the obstacle is to the right.
  float SideRound(const RaycastHit& obstacle, float yaw) const;
  void Decide(KeyInput& key, float deltaTime) override;

  float detour = 0;  // in degrees; a part of `moveDirectionYaw`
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
