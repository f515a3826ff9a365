/*
 * Carries a player through the effects of hits, from a stun or a knock to death and respawn. The
 * animated reactions wait for a minimum time and then for the animator to drop their tag, while
 * stun and freezing last as long as the effect or the hit stop behind them. Reactions that end
 * during a stun lead into the stun state and not to idle. What entry switches off, such as cards
 * or the push collider, is switched on again by OnExit, so these states must be left through it.
 */
#include "battle/player/states/HitStates.h"

#include "actor/ActorEnemy.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/stage/SpawnAreas.h"
#include "battle/status/Card.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Camera.h"
#include "render/effects/EffectManager.h"
#include "shell/GameManager.h"

namespace Qel {

namespace {

// Until this time has passed the animator may not have reached the triggered clip, so a missing
// tag proves nothing yet.
constexpr float ShortestReaction = 0.5f;

bool IsStunned(const PlayerShared& player) { return player.statusEffects.Has(Game::Skill::Id::Stun); }

// Only a client's copy of an enemy falls limp.
void SetRagdoll(PlayerShared& player, bool on) {
  const Ref<ActorEnemy> enemy = player.actor.As<ActorEnemy>();
  if (enemy && player.IsClient()) enemy->SetRagdoll(on);
}

}  // namespace

// --- Stun ---

void PlayerStateStun::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_stun);
  if (!owner.IsServerObject()) return;
  // Cards that heal a bad status stay usable, so a stunned player can still get out of it. Sealing
  // is done on the server object only, and so is the unsealing.
  for (const Own<Battle::Card>& card : owner.cards) card->isSealed = !card->HasBadStatusHealSkill();
}

void PlayerStateStun::OnExit(State) {
  if (!owner.IsServerObject()) return;
  for (const Own<Battle::Card>& card : owner.cards) card->isSealed = false;
}

void PlayerStateStun::Decide(KeyInput&, float) {
  if (!IsStunned(owner)) owner.SetState(State::Idle);
}

// --- Knocked back, down or up ---

bool PlayerStateKnock::IsPlaying() const {
  return id == State::Knockdown ? owner.actor->IsTagKnockdown() : owner.actor->IsTagKnockBack();
}

void PlayerStateKnock::OnEnter(State previous) {
  // The timer must be read before the base OnEnter, which starts the state afresh.
  const float timeSoFar = actionTimer;
  PlayerState::OnEnter(previous);
  // A repeated hit 0.3 s into the reaction keeps the timer at 0.3 and sends no trigger, so a
  // series of hits can't hold the player for longer. Once the time is over and the clip has ended,
  // the same hit starts a new reaction.
  if (previous == id && (timeSoFar < ShortestReaction || IsPlaying())) {
    actionTimer = timeSoFar;
  } else {
    owner.actor->SetTrigger(id == State::Knockdown ? Actor::hash_trg_state_knockdown : Actor::hash_trg_state_knockback);
  }
  if (id == State::Knockdown) owner.actor->SetShadowAttachType(Actor::ShadowAttachType::Hip);
}

void PlayerStateKnock::OnExit(State) { owner.actor->SetShadowAttachType(Actor::ShadowAttachType::Foot); }

void PlayerStateKnock::Decide(KeyInput& key, float) {
  if (actionTimer < ShortestReaction) return;
  // The stick cuts the clip's fade short.
  if (IsPlaying() && !(key.isInputWalk && owner.actor->IsAnimatorTransition(0))) return;
  // A stun that is still running goes before the stick, or the player could walk out of it.
  owner.SetState(IsStunned(owner) ? State::Stun : key.isInputWalk ? State::Walk : State::Idle);
}

void PlayerStateUpper::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_upper);
}

void PlayerStateUpper::Decide(KeyInput&, float) {
  if (actionTimer >= 0.75f && !owner.actor->IsTagUpper()) owner.SetState(IsStunned(owner) ? State::Stun : State::Idle);
}

// --- Frozen ---

void PlayerStateFreezing::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.rigidbody->velocity = {};
  // Entering again while already frozen finds the effect in place, so there is one at most. It is
  // made for the local player alone, as it hangs on the main camera.
  if (owner.ActorRole() != ActorType::Local || screenEffect) return;
  const Ref<SceneObject> camera = GameManager::I()->mainCamera->object;
  screenEffect = EffectManager::I()->CreatePlayerEffect(
      &owner, {.path = "Fx/fx_ch_sg_00/fx_sg_gs_area_postEF", .position = camera->Position(), .parent = camera});
}

void PlayerStateFreezing::OnExit(State next) {
  // A freeze that follows a freeze keeps the hit stop, the colour and the screen effect. Undoing
  // them here would end the new freeze too.
  if (next == State::Freezing) return;
  owner.actor->RestoreHitStop();
  if (owner.IsClient()) owner.actor->RestoreColor();
  // The field is emptied along with it, so that the next freeze creates a new effect.
  Destroy(std::exchange(screenEffect, nullptr));
}

void PlayerStateFreezing::Decide(KeyInput&, float) {
  if (owner.actor->hitstopTimeLeft <= 0) owner.SetState(State::Idle);
}

// --- Death and return ---

void PlayerStateDead::OnEnter(State previous) {
  constexpr int HeadshotDirection = 4;
  PlayerState::OnEnter(previous);
  Actor& actor = *owner.actor;
  // For other causes the direction set earlier stays as it is.
  if (owner.causeOfDying && owner.causeOfDying->hitSpot == HitSpot::Headshot) {
    actor.SetInteger(Actor::hash_int_damage_direction_type, HeadshotDirection);
  }
  actor.SetTrigger(Actor::hash_trg_state_dead);
  actor.SetShadowAttachType(Actor::ShadowAttachType::Hip);
  owner.OnDie();
  SetRagdoll(owner, true);
  owner.colliderActorPush->SetEnabled(false);
}

void PlayerStateDead::OnExit(State) {
  owner.colliderActorPush->SetEnabled(true);
  SetRagdoll(owner, false);
  owner.OnRespawn();
  owner.actor->SetShadowAttachType(Actor::ShadowAttachType::Foot);
  // UpdateAction may have hidden the body in the meantime, and without this the player would come
  // back invisible.
  owner.actor->object->SetActive(true);
}

void PlayerStateDead::Decide(KeyInput&, float) {
  // The server object alone decides on the return. With a respawnTime of 5 it comes once
  // intelTimer reaches 5, and the default of -1 never passes the test.
  if (owner.IsServerObject() && respawnTime >= 0 && intelTimer >= respawnTime) owner.SetState(State::Respawn);
}

void PlayerStateDead::UpdateAction(const KeyInput& key, float deltaTime) {
  PlayerState::UpdateAction(key, deltaTime);
  // The check for an active object makes the hiding and the destruction of the mesh happen once
  // per death, not on each later update.
  if (actionTimer < BattleParams().player.deadVisibleDuration || !owner.actor->object->IsActiveSelf()) return;
  owner.actor->object->SetActive(false);
  owner.actor->DestroyCombinedMesh();
}

void PlayerStateRespawn::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  const float maxHp = float(owner.status.maxHp.Value());
  owner.status.hp.SetValue(maxHp);
  owner.OnDamageFromEnemy(nullptr);
  owner.actor->SetTrigger(Actor::hash_trg_state_respawn);

  const auto* server = dynamic_cast<const PlayerServer*>(&owner);
  if (!server) return;
  owner.result.totalRecovery += maxHp;
  // Up to here every respawn is alike. The new place, the cleared speed and the starting gold are
  // for enemies on the server.
  if (!owner.IsEnemy()) return;
  // Without a spawn area the enemy returns to where it first stood.
  owner.SetStartPosition(server->enemySpawnArea ? server->enemySpawnArea->DrawPose().position : owner.initialPosition);
  owner.rigidbody->SetRotation(owner.initialRotation);
  owner.rigidbody->velocity = {};
  owner.status.AddGold(PlayerShared::GetEnemyInitialGold());
}

void PlayerStateRespawn::Decide(KeyInput&, float) {
  if (actionTimer >= ShortestReaction && !owner.actor->IsTagRespawn()) owner.SetState(State::Idle);
}

}  // namespace Qel
