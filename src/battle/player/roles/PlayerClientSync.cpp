// How a client's player takes over the server's records.

#include "actor/ActorPlayer.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/protocol/records/BattleResult.h"
#include "battle/protocol/records/PlayerStateChanges.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Numbers.h"
#include "online/masterdata/texts/Texts.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

// A server may name a state for which this client's copy has no weapon, action or skill.
bool IsEquippedFor(PlayerStateId state, const PlayerStatus& status) {
  using enum PlayerStateId;
  // Aiming and reloading need a weapon in hand, and the other listed states the piece of gear that
  // carries them out. States not listed need nothing and pass.
  switch (state) {
    case Aim:
    case Reload: return bool(status.CurrentWeapon());
    case MeleeAttack: return bool(status.meleeAttack);
    case GangActionCharging:
    case GangAction: return bool(status.gangAction);
    case GangSkill: return bool(status.gangSkill);
    default: return true;
  }
}

// Reload is left out: ApplyState asks this for a player out of view, and breaks off just these
// states.
bool IsAttackState(PlayerStateId state) {
  using enum PlayerStateId;
  return state == Aim || state == MeleeAttack || state == GangActionCharging || state == GangAction ||
         state == GangSkill;
}

}  // namespace

void PlayerClient::ApplySync(const Packet::PlayerSync& sync) {
  lastSyncPosition = Unpack(sync.position);
  lastSyncRotation = FromEuler({0, sync.rotationY.ToFloat(), 0});
  // Hidden means out of view wherever the body stands: no player may be controlled, or the cockpit
  // is showing a greeting that leaves this one out.
  const bool isHidden = !battle->rule->CanPlayerControl() ||
                        (battle->cockpit && battle->cockpit->IsGreetingInvisiblePlayerAndGreeting(*this));
  isCullingSync = isHidden || !IsInView();

  // Keys are taken from an overtaken record too, while pose, flags, target and state are not.
  ApplyKey(sync.key);
  // A state change that has overtaken this record knows better.
  const bool isNewest = sync.localTimeCount > syncedStateChangeFrame;
  if (isNewest) {
    // Read before the target is replaced, so that the exclamation marks an enemy going from no
    // target to one, and not each later record.
    const bool hadTarget = bool(attackTarget);
    ApplyReport(lastSyncPosition, lastSyncRotation, sync.flag, sync.lookPointEulerAngles, sync.causeOfDying);
    attackTarget = FindValidTarget(sync.attackTargetId);
    if (IsEnemy() && !isCullingSync && !hadTarget && attackTarget) PlayEffect(EffectManager::FxPathEliteExclamation);
  }
  CurrentState()->OnChangeSyncTransform();
  if (!isHidden) statusEffectDisplay.Merge(sync);
  if (!isCullingSync) ApplyCards(sync);
  ShowHitsInView();
  // Comes after ApplyReport, so that a state entered here starts with the pose, flags and target
  // of the same record.
  ApplyState(sync, isNewest);
  ApplyValues(sync);

  if (!isCullingSync && !isLocalPlayerMode && !actor->isPartsCombineStarted && !IsKnockOut()) {
    actor->CombineParts(Actor::CombineQuality::Remote()).Ignore();
  }
  localTimeCount = lastSyncTime = sync.localTimeCount;
  // Keeps the later of the two frames. After a change of frame 120, records up to 120 are not the
  // newest and the record of 121 is.
  syncedStateChangeFrame = std::max(syncedStateChangeFrame, sync.localTimeCount);
}

void PlayerClient::ApplyStateChange(const Packet::PlayerStateChange& change) {
  // Records raise syncedStateChangeFrame as well, so a change that arrives after a record of its
  // own frame or a later one is dropped.
  if (isCullingSync || !isSyncServerState || isDoNotSyncAll || change.frame <= syncedStateChangeFrame) return;
  ApplyKey(change.keyInput);
  ApplyReport(Unpack(change.position), FromEuler({0, change.rotationY.ToFloat(), 0}), change.flags,
              change.lookPointEulerAngles, change.causeOfDying);
  // Unlike a record, a change without a valid target leaves the present one in place.
  if (const Ref<AimTarget> target = FindValidTarget(change.targetId)) attackTarget = target;
  EnterServerState(change.state, change.stateChangeCount);
  syncedStateChangeFrame = change.frame;
}

void PlayerClient::ApplyKey(const Packet::Maybe<Packet::KeyInput>& key) {
  // The effect follows the edges of the reservation, so the old value must be read before the key
  // is overwritten. A missing key counts as the default input.
  const bool wasReserved = localCurrentKey.reserveGangSkill;
  localCurrentKey = localTempKey = KeyInput::FromPacket(key.OrDefault());
  if (localCurrentKey.reserveGangSkill == wasReserved) return;
  wasReserved ? DeleteGangSkillReserveEffect() : CreateGangSkillReserveEffect();
}

void PlayerClient::ApplyReport(const Vec3& position, const Quat& rotation, int32_t flags,
                               const Packet::Maybe<Packet::Vec2>& lookAngles,
                               const Packet::Shared<Packet::AttackParam>& cause) {
  calcedSyncPosition = position;
  calcedSyncRotation = rotation;
  flag.FromInt32(flags);
  // Missing look angles clear the old ones, whereas a missing cause of dying leaves the last one
  // standing.
  syncLookPointEulerAngles = lookAngles ? std::optional(Unpack(lookAngles)) : std::nullopt;
  if (cause) causeOfDying = AttackParam::FromPacket(*cause);
}

Ref<AimTarget> PlayerClient::FindValidTarget(int32_t objectId) const {
  const Ref<AimTarget> target = battleClient->GetObject<AimTarget>(objectId);
  return target && target->IsValidAimTarget() ? target : nullptr;
}

void PlayerClient::ApplyState(const Packet::PlayerSync& sync, bool isNewest) {
  if (!isSyncServerState) return;
  if (!isCullingSync) {
    if (isNewest) EnterServerState(sync.state, sync.stateCount);
  } else if (sync.state == GetState()) {
    return;
  } else if (sync.state == State::Dead || sync.state == State::TakeOff) {
    // Out of view, only what others depend on is followed.
    EnterServerState(sync.state, sync.stateCount);
  } else if (IsAttackState(GetState())) {
    SetState(State::Idle);  // or the attack's effects and sounds would go on until the player is in view again
  }
}

void PlayerClient::EnterServerState(State next, int32_t stateChangeCount) {
  // A count is applied once: after 7, another 7 is ignored and 8 is entered. A state refused for
  // want of gear doesn't store its count, so the next record that names it tries again.
  if (stateChangeCount <= syncedStateChangeCount || !States().Find(next) || !IsEquippedFor(next, status)) return;
  syncedStateChangeCount = stateChangeCount;
  SetState(next);
}

void PlayerClient::ApplyCards(const Packet::PlayerSync& sync) {
  // The lists may differ in length. With three cards and two states sent, the first two slots are
  // updated and the third keeps its values.
  const size_t count =
      std::min({cards.size(), sync.cardStates.size(), sync.cardEnergies.size(), sync.cardSeals.size()});
  for (size_t slot = 0; slot < count; ++slot) {
    Battle::Card& card = *cards[slot];
    card.energy = sync.cardEnergies[slot];
    card.isSealed = sync.cardSeals[slot];
    // Energy and seal are set before this test, since they change while the state stays the same.
    // Past it the state is new, so a card is offered for copying once for each use.
    if (card.state.Value() == sync.cardStates[slot]) continue;
    card.state.SetValue(sync.cardStates[slot]);
    if (sync.cardStates[slot] == CardState::InUse && !IsLocalPlayer()) OfferCardForCopying(card);
  }
}

void PlayerClient::ApplyValues(const Packet::PlayerSync& sync) {
  status.gold.SetValue(sync.gold);
  status.realtimeRank = sync.realtimeRank;
  status.level.SetValue(sync.level);
  result.maxGetGold = sync.highestGold;
  // Zero stands for no value here, and the maximum known so far is kept.
  if (sync.maxHp != 0) status.maxHp.SetValue(sync.maxHp);
  // Runs for a rise in hp as well as a fall. No attack is at hand, hence the null.
  if (float(sync.hp) != status.hp.Value()) {
    status.hp.SetValue(float(sync.hp));
    OnDamageFromEnemy(nullptr);
  }
  status.stamina.SetValue(float(sync.stamina));
  status.gangSkillPower.SetValue(float(sync.specialSkillPower));
  if (const Ref<Weapon> weapon = status.CurrentWeapon()) weapon->ammo = sync.ammo;
  ApplyWeaponParams(sync);
  teamRemainCnt = sync.teamRemainCnt;
  teamMemberCnt = sync.teamMemberCnt;
}

void PlayerClient::SyncResultValue(const Packet::PlayerResult& received) {
  Battle::CopyCounters(received, result);
  result.latestGetGoldTime = received.goldGetTime;
  result.maxGetGold = received.highestGold;
  result.gold = received.gold;
  result.selfDroppedGold = received.selfDroppedGold;
  // A time of zero is ambiguous, and gold settles it: zero with 50 gold becomes Never, while zero
  // without gold stays zero.
  result.deadTime = ApproximatelyZero(received.deadTime) && received.gold > 0 ? PlayerResult::Never : received.deadTime;
  isResultReceived = true;
}

}  // namespace Qel
