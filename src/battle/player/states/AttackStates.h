#pragma once

#include <vector>

#include "battle/player/states/PlayerState.h"
#include "engine/object/Ref.h"
#include "render/effects/HeldEffect.h"

// The states that hand the work to a weapon or to the special skill.
namespace Qel {

class AimTarget;
class Weapon;

// The main weapon aims, fires, reloads and cools down.
class PlayerStateAim final : public PlayerState {
 public:
  explicit PlayerStateAim(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Aim, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateAction(const KeyInput& key, float deltaTime) override;
  void UpdateMove(const KeyInput& key, float deltaTime) override;

  // Whether letting go now would strike.
  bool CanMeleeAttack() const;
  bool IsReloading() const;

  Ref<AimTarget> meleeAttackTarget;

 private:
  // A reload that was interrupted goes on at the next aim.
  enum class Phase { Default, Reload, Overheat };

  void Decide(KeyInput& key, float deltaTime) override;
  void UpdatePhase(Weapon& weapon, float deltaTime);
  void BeginPhase(Weapon& weapon, Phase next);
  void FindMeleeTarget(KeyInput& key);

  Phase phase = Phase::Default;
  float reloadTimer = 0;
};

// A reload outside the aim.
class PlayerStateReload final : public PlayerState {
 public:
  explicit PlayerStateReload(PlayerShared& owner)
      : PlayerState(owner, {.state = State::Reload, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

class PlayerStateMeleeAttack final : public PlayerState {
 public:
  explicit PlayerStateMeleeAttack(PlayerShared& owner)
      : PlayerState(owner, {.state = State::MeleeAttack, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;
  void OnCancelable(int32_t attr) override { cancelAttr = attr; }

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  Vec3 GetInitialForceDirection() const override;

  int32_t cancelAttr = 0;
};

// The gang action's button is held.
class PlayerStateGangActionCharging final : public PlayerState {
 public:
  explicit PlayerStateGangActionCharging(PlayerShared& owner)
      : PlayerState(owner, {.state = State::GangActionCharging, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateAction(const KeyInput& key, float deltaTime) override;
  void UpdateMove(const KeyInput&, float deltaTime) override { Stay(deltaTime); }

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

// The gang action is carried out. Its weapon may take over the movement, the turning and the following of the wire.
class PlayerStateGangAction final : public PlayerState {
 public:
  explicit PlayerStateGangAction(PlayerShared& owner)
      : PlayerState(owner, {.state = State::GangAction, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void OnEffectPlayed(SceneObject& effect) override;
  void OnCancelable(int32_t attr) override { cancelAttr = attr; }
  void UpdateAction(const KeyInput& key, float deltaTime) override;
  void UpdateMove(const KeyInput& key, float deltaTime) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;
  void OnChangeSyncTransform() override;
  void UpdateSyncTransform(const SyncTarget& target) override;
  bool IsFollowPlayer() const override;

  int32_t executionId = 0;  // the last request that was carried out

 private:
  void Decide(KeyInput& key, float deltaTime) override;
  Vec3 GetInitialForceDirection() const override;

  std::vector<HeldEffect> timelineEffects;  // a cancel ends them
  int32_t cancelAttr = 0;
};

class PlayerStateSpecialSkill final : public PlayerState {
 public:
  explicit PlayerStateSpecialSkill(PlayerShared& owner)
      : PlayerState(owner, {.state = State::GangSkill, .turns = Turns::ToTargetYaw}) {}
  void OnEnter(State previous) override;
  void OnExit(State next) override;
  void UpdateMove(const KeyInput& key, float deltaTime) override;
  void UpdateRotation(const KeyInput& key, float deltaTime) override;
  bool IsFollowPlayer() const override;

  int32_t executionId = 0;  // the last request that was carried out

 private:
  void Decide(KeyInput& key, float deltaTime) override;
};

}  // namespace Qel
