/*
 * Plays the states outside the fight: emotes, being hidden and the poses of a battle event.
 * Entering one changes the actor, by a trigger and the shadow's attachment or by switching its
 * object off, and leaving it undoes the shadow or the hiding. The two animated states end in
 * Decide once the animator has dropped their tag, with a minimum time before the tag is read. The
 * hidden state has no such end here: its Decide only presses the take-off key for some bots.
 */
#include "battle/player/states/EventStates.h"

#include "actor/Actor.h"
#include "battle/ai/bots/PlayerIntelligenceBotControl.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Random.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

// --- Emotion ---

void PlayerStateEmotion::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  damaged = false;
  owner.actor->SetShadowAttachType(Actor::ShadowAttachType::Hip);
  // Ids count from one and the animator's index from zero: id 3 plays index 2, while 0 and 1 both
  // play index 0.
  owner.actor->SetEmotion(std::max(owner.localCurrentKey.emotionId, 1) - 1);
  owner.actor->SetTrigger(Actor::hash_trg_state_emotion);
  if (owner.IsServerObject() && owner.battle->rule->TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase) {
    ++owner.result.emoteCount;
  }
}

void PlayerStateEmotion::OnExit(State) { owner.actor->SetShadowAttachType(Actor::ShadowAttachType::Foot); }

// A hit that knocks the player over leaves the state by itself.
void PlayerStateEmotion::OnDamage(const AttackParam& attack) {
  // The flag is only ever added to, so a later hit that knocks back can't erase an earlier one
  // before Decide reads it.
  damaged |= attack.damageReaction != AttackReaction::KnockBack && attack.damageReaction != AttackReaction::Down;
}

void PlayerStateEmotion::Decide(KeyInput& key, float) {
  constexpr float NextEmotionDelay = 0.5f;
  if (damaged) return owner.SetState(State::Idle);
  if (key.trgEmotion && intelTimer > NextEmotionDelay) return owner.SetState(State::Emotion);
  // The trigger takes a moment to reach the tagged clip. Without the minimum time the missing tag
  // would end the emote at once.
  if (actionTimer >= 0.75f && !owner.actor->IsTagEmotion()) owner.SetState(State::Idle);
}

// --- Invisible ---

void PlayerStateInvisible::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->object->SetActive(false);
  owner.rigidbody->isKinematic = true;
  if (owner.IsServerObject()) minInvisibleTime = float(Random::Shared().Range(3, 15));
}

void PlayerStateInvisible::OnExit(State) {
  owner.actor->object->SetActive(true);
  owner.rigidbody->isKinematic = false;
  const auto* remote = dynamic_cast<const PlayerClient*>(&owner);
  // A client's copy that has been synced reappears at the computed sync position, not where the
  // body was left.
  if (remote && remote->lastSyncTime > 0) owner.rigidbody->SetPosition(remote->calcedSyncPosition);
}

void PlayerStateInvisible::UpdateSyncTransform(const SyncTarget& target) {
  owner.rigidbody->SetPosition(target.position);
  owner.rigidbody->SetRotation(target.rotation);
}

// A bot that leads its team jumps off the bus when it likes. The others ride to the end.
void PlayerStateInvisible::Decide(KeyInput& key, float deltaTime) {
  constexpr float JumpsPerSecond = 1.2f;
  const auto* server = dynamic_cast<const PlayerServer*>(&owner);
  if (!server || !owner.IsBot() || !owner.battle->rule->CanLeaveBus()) return;
  if (server->intelligenceBotControl->Leader()) return;
  minInvisibleTime -= deltaTime;
  // The chance is scaled by the frame time, so the frame rate hardly matters: a step of 0.02 s
  // gives 1.2 * 0.02 = 0.024.
  if (minInvisibleTime <= 0 && Random::Shared().Value() < JumpsPerSecond * deltaTime) key.trgBusTakeOff = true;
}

// --- Poses ---

void PlayerStateGameEvent::Begin(Type pose) {
  // The pose has to be stored first, since OnEnter passes it to the animator.
  type = pose;
  owner.SetState(State::GameEvent);
}

void PlayerStateGameEvent::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetInteger(Actor::hash_int_game_event_type, static_cast<int>(type));
  owner.actor->SetTrigger(Actor::hash_trg_state_game_event);
  owner.actor->SetShadowAttachType(Actor::ShadowAttachType::Hip);
}

void PlayerStateGameEvent::OnExit(State) { owner.actor->SetShadowAttachType(Actor::ShadowAttachType::Foot); }

void PlayerStateGameEvent::Decide(KeyInput&, float) {
  if (actionTimer >= 0.5f && !owner.actor->IsTagGameEvent()) owner.SetState(State::Idle);
}

}  // namespace Qel
