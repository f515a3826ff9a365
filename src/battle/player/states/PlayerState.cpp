/*
 * Runs what the player states have in common: entering, the frame and fixed steps, taking over a
 * reported pose, and the usual ways out. UpdateIntel and UpdateAction each advance a timer of
 * their own, and the virtual Decide picks what comes next. The helpers at the end change the state
 * through the owner and, apart from ResumeMoving, return a bool by which the caller knows whether
 * to go on.
 */
#include "battle/player/states/PlayerState.h"

#include "actor/ActorPlayer.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"

namespace Qel {

const ActionSettings::Action& PlayerState::Action() const {
  return owner.actionSettings->GetActionByState(traits.state);
}

void PlayerState::OnEnter(State) {
  // The state object is reused on each entry, so the times of the last stay would otherwise carry
  // over.
  intelTimer = actionTimer = 0;
  ApplyInitialForce();
  if (const Ref<ActorPlayer> gang = owner.actor.As<ActorPlayer>()) {
    gang->FullBodyBipedIKEnabledState = Action().useFootIK;
    gang->UpdateFullBodyBipedIKEnabled();
  }
}

void PlayerState::UpdateIntel(KeyInput& key, float deltaTime) {
  intelTimer += deltaTime;
  Decide(key, deltaTime);
}

void PlayerState::UpdateAction(const KeyInput&, float deltaTime) {
  actionTimer += deltaTime;
  // The cast has no runtime check: a player with the Client role must be a PlayerClient.
  if (owner.ActorRole() == ActorType::Client) static_cast<PlayerClient&>(owner).FollowServer(*this, deltaTime);
}

void PlayerState::UpdateRotation(const KeyInput& key, float deltaTime) {
  if (traits.turns == Turns::ToTargetYaw) TurnToTargetYaw(key, deltaTime);
}

void PlayerState::UpdateMove(const KeyInput& key, float deltaTime) {
  if (traits.moves != Moves::Not) Move(key, deltaTime, traits.moves);
}

void PlayerState::OnChangeSyncTransform() { AdoptReportedTransform(); }

void PlayerState::UpdateSyncTransform(const SyncTarget& target) { SyncTransform(target, traits.sync); }

void PlayerState::AdoptReportedTransform() {
  if (!owner.IsServerObject() || owner.lastSyncTime <= 0) return;
  if (!owner.battle->rule->IsSyncLocalPlayerPositionToPlayerServer()) return;
  // The rates keep their default of 1, so this goes the whole way in one step, except for what
  // traits.sync and the height rule in SyncTransform hold back.
  UpdateSyncTransform({owner.lastSyncPosition, owner.lastSyncRotation});
}

void PlayerState::ApplyInitialForce() {
  const Vec3 force = Action().force;
  // The direction is flattened first, so force.z pushes along the ground even if the body is
  // tilted. Move and Stay zero moveVelocity.y, so the upward part has to go into gravity to have
  // an effect.
  owner.motion.moveVelocity += LookRotation(ProjectOnPlane(GetInitialForceDirection(), Axis::Up)) * force;
  owner.motion.gravity += force.y;
}

Vec3 PlayerState::GetInitialForceDirection() const {
  const Vec3 wanted = owner.localCurrentKey.worldDirection;
  return wanted == Vec3() ? owner.object->Forward() : wanted;
}

// The order of the table is the priority. With cancelAttr 6 (dash 2 + dodge 4) and both inputs
// given, Dodge wins if the owner can dodge.
bool PlayerState::CheckCancelAction(const KeyInput& key, int32_t cancelAttr) {
  const bool wantsSkill = key.reserveGangSkill && owner.status.GangSkillPowerRate() >= 1;
  const std::pair<bool, State> cancels[] = {
      {(cancelAttr & CancelBySkill) && wantsSkill && owner.CanUseGangSkill(), State::GangSkill},
      {(cancelAttr & CancelByGangAction) && key.isInputGangAction && owner.CanUseGangAction(),
       State::GangActionCharging},
      {(cancelAttr & CancelByDodge) && key.trgDodge && owner.CanDodge(), State::Dodge},
      {(cancelAttr & CancelByAim) && key.boolAiming && owner.CanAttack() && owner.CanAim(), State::Aim},
      {(cancelAttr & CancelByDash) && key.isInputDash && owner.CanDash(), State::Dash},
  };
  for (const auto& [isWanted, next] : cancels) {
    if (isWanted) {
      owner.SetState(next);
      return true;
    }
  }
  return false;
}

// While a skill is reserved this returns true even without a change of state, which holds the
// player still.
bool PlayerState::WaitForGangSkill(const KeyInput& key) {
  if (!owner.TrgGangSkill(key) || !owner.CanUseGangSkill()) return key.reserveGangSkill;
  // The server grants no skill without its power. A client's gauge may have emptied ahead of its own entry.
  if (owner.IsServerObject() && owner.status.GangSkillPowerRate() < 1) {
    owner.States().gangSkill.executionId = key.gangSkillRequestId;  // drops the request
    return key.reserveGangSkill;
  }
  owner.SetState(State::GangSkill);
  return true;
}

bool PlayerState::TryGangAction(const KeyInput& key) {
  if (!owner.TrgGangAction(key)) return false;
  if (!owner.CanSpendGangActionCost()) {
    // Drops the request, which would otherwise fire as soon as there is enough stamina.
    owner.States().gangAction.executionId = key.gangActionRequestId;
    return false;
  }
  owner.SetState(State::GangAction);
  return true;
}

void PlayerState::ResumeMoving(const KeyInput& key) {
  // A dash input that CanDash rejects still falls through to Walk if the stick is pushed.
  owner.SetState(key.isInputDash && owner.CanDash()   ? State::Dash
                 : key.isInputWalk && owner.CanWalk() ? State::Walk
                                                      : State::Idle);
}

}  // namespace Qel
