/*
 * Declares the states of a player who is in the air or has just landed. Their constructors hand
 * the state's settings to PlayerState, and their Decide chooses what follows. Only two values are
 * kept between calls: the landing with which a fall was begun, and the yaw at which the bus was
 * left.
 */
#pragma once

#include "battle/player/states/PlayerState.h"

// Leaving the ground and coming back to it.
namespace Qel {

// Off a ledge, while walking.
class PlayerStateJump final : public PlayerState {
 public:
  explicit PlayerStateJump(PlayerShared& owner) : PlayerState(owner, {.state = State::Jump}) {}
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  Vec3 GetInitialForceDirection() const override;
};

// Falling.
class PlayerStateFly final : public PlayerState {
 public:
  enum class LandingType { Default, DashLanding };

  explicit PlayerStateFly(PlayerShared& owner) : PlayerState(owner, {.state = State::Fly}) {}
  // Use this to enter the state. SetState(State::Fly) alone would keep the landing type of an
  // earlier fall.
  void Begin(LandingType landing = LandingType::Default);
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;

  // DashLanding skips the check of the fall's height, while Default lets it choose between Landing
  // and Walk.
  LandingType landingType = LandingType::Default;
};

// The recovery after a high fall.
class PlayerStateLanding final : public PlayerState {
 public:
  explicit PlayerStateLanding(PlayerShared& owner) : PlayerState(owner, {.state = State::Landing}) {}
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

// Off a ledge, while dashing.
class PlayerStateDashLongJump final : public PlayerState {
 public:
  explicit PlayerStateDashLongJump(PlayerShared& owner)
      : PlayerState(owner, {.state = State::DashLongJump, .isDashAction = true}) {}
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

// Ends a long jump, or a fall begun with LandingType::DashLanding, after 0.75 s at the earliest.
class PlayerStateDashLanding final : public PlayerState {
 public:
  explicit PlayerStateDashLanding(PlayerShared& owner)
      : PlayerState(owner, {.state = State::DashLanding, .sync = Sync::None, .isDashAction = true}) {}
  void OnEnter(State previous) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  Vec3 GetInitialForceDirection() const override;
};

// The jump out of the bus, which ends in a long jump.
class PlayerStateTakeOff final : public PlayerState {
 public:
  explicit PlayerStateTakeOff(PlayerShared& owner)
      : PlayerState(owner, {.state = State::TakeOff, .sync = Sync::None}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateAction(const KeyInput& key, float deltaTime) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;

  // The figure's yaw on entry, at which the local player's look point is held until the long jump
  // begins.
  float busYaw = 0;
};

}  // namespace Qel
