#pragma once

#include "battle/player/states/PlayerState.h"

// Vaulting, sliding and climbing, which the stage's gimmicks offer.
namespace Qel {

class Collider;

// What the three share: they turn the player to face the obstacle, and end with their clip.
class StageActionState : public PlayerState {
 public:
  // Enters the state and sets the trigger, if the action is offered and the player is allowed to take it.
  bool TryBegin(bool isOffered, bool& keyTrigger);
  void UpdateMove(const KeyInput& key, float deltaTime) override;

 protected:
  StageActionState(PlayerShared& owner, State state)
      : PlayerState(owner, {.state = state, .sync = Sync::WithoutHeight, .isDashAction = true}), id(state) {}
  void ApplyInitialForce() override {}

  // The yaw between the running direction and the way into the wall, as the curve says for their angle.
  float FaceWall(const Vec3& direction, const Curve& adjustRate) const;
  // A slow action moves the body by its clip; a fast one keeps its speed and its height.
  void HoldBody(bool isSlow);
  void ReleaseBody();
  // The same after a pass with that smaller collider. A slow body then stands still.
  void ReleaseBody(Collider& smaller);

  float targetRotationYaw = 0;
  bool isLowSpeed = false;  // it began from a stand, or while the player was slowed

 private:
  const State id;
};

class PlayerStateDashGetOver final : public StageActionState {
 public:
  explicit PlayerStateDashGetOver(PlayerShared& owner) : StageActionState(owner, State::DashGetOver) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

class PlayerStateDashSliding final : public StageActionState {
 public:
  explicit PlayerStateDashSliding(PlayerShared& owner) : StageActionState(owner, State::DashSliding) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

class PlayerStateDashClimb final : public StageActionState {
 public:
  explicit PlayerStateDashClimb(PlayerShared& owner) : StageActionState(owner, State::DashClimb) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateMove(const KeyInput& key, float deltaTime) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;

  int32_t approachSteps = 0;  // fixed steps in which the body still runs up to the wall
};

}  // namespace Qel
