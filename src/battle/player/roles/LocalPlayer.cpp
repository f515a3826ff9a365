/*
 * Runs the player steered from this device. Each frame it takes in the server's records, updates
 * weapons and pad, reports its input and then acts on that same input. Records write into reactive
 * values, and the handlers that Setup attaches to them play the sounds, voices and auras. So the
 * order in which a record is applied matters: several steps compare it with the old values before
 * overwriting them.
 */
#include "battle/player/roles/LocalPlayer.h"

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "audio/CharacterVoicePlayer.h"
#include "audio/SeEmitter.h"
#include "audio/SoundManager.h"
#include "battle/ai/PlayerIntelligence.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "engine/frame/Time.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

const Registered<LocalPlayer> localPlayerClass;

using Voice = SoundDefine::VoiceGroupId;

// OnHealingBegins starts this sound, and full life or damage stops it. Start and stop find each
// other by this path, so they must share it.
constexpr std::string_view RecoverySound = "Sound/SE/Battle/se_game_liferecovery";

// What the gang says when its gold first reaches the amount.
struct MaxGetGoldVoice {
  int32_t thresholdValue;
  std::string_view voiceFilePath;
};
constexpr MaxGetGoldVoice MaxGetGoldVoices[] = {{100'000, "get_money00_01"},
                                                {200'000, "get_money00_02"},
                                                {400'000, "get_money00_03"},
                                                {700'000, "get_money00_04"},
                                                {1'000'000, "get_money00_05"}};

}  // namespace

LocalPlayer::LocalPlayer() = default;
LocalPlayer::~LocalPlayer() = default;

void LocalPlayer::Setup() {
  PlayerOnClient::Setup();
  flag.isCanAttack.ValueChangedWithPrevious.Add(this, &LocalPlayer::OnChangedCanAttack);
  status.gold.ValueChangedWithPrevious.Add(this, &LocalPlayer::OnChangedGold);
  status.gangSkillPower.ValueChangedWithPrevious.Add(this, &LocalPlayer::OnChangedGangSkillPower);
  // The first rise from 0 to 1 is the start of the battle and stays silent.
  status.level.ValueChangedWithPrevious.Add(this, [](int32_t level, int32_t previous) {
    if (level > previous && level > 1) SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_level_up");
  });
  onStateChanged.Add(this, [](State next, State) {
    if (next == State::GangSkill) SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_gangskill_fire");
  });

  if (const std::string& hum = CharacterSettings().idleLoopSePath; !hum.empty()) {
    const Ref<SeEmitter> emitter = object->Add<SeEmitter>();
    emitter->option.enableWorldPosition = true;
    emitter->Reserve(hum, /*isLoop=*/true);
  }
}

void LocalPlayer::FrameStep() {
  // Without a state nothing is sent either, and the frame isn't counted.
  if (!CurrentState()) return;
  const float deltaTime = Time::Delta();
  ApplySyncs();
  UpdateWeapons(deltaTime);
  if (intelligencePadControl) intelligencePadControl->Update(deltaTime);

  // The hit goes out with as many frames as SetLocalHitInfo asked for, then the id is -1 again. A
  // count of 3 covers this frame and the next two. The count also falls while isDoNotSyncAll holds
  // the updates back.
  localCurrentKey.localHitObjectId = localHitSendFrame > 0 ? localHitObjectId : -1;
  localHitSendFrame = std::max(0, localHitSendFrame - 1);
  // The action below works on this copy, taken just before the report, so the player does here
  // what the server is told it did.
  const KeyInput key = localCurrentKey;
  if (!isDoNotSyncAll) SendPlayerUpdate();
  ShowHits();
  UpdateAction(key, deltaTime);
  // Counted last, so that the report and the action of one frame belong to the same number.
  ++localTimeCount;
}

// Once the server has seen the request with the current execution id, the same press no longer
// triggers the skill.
bool LocalPlayer::TrgGangSkill(const KeyInput& key) const {
  return PlayerShared::TrgGangSkill(key) && serverGangSkillId != States().gangSkill.executionId;
}

// --- To the server ---

void LocalPlayer::SendPlayerUpdate() {
  // The time that the viewer is given to load the other players.
  constexpr float SecondsUntilReady = 10;
  // A negative change time means not ready. With a change at 5 seconds, the flag is set from 15
  // seconds on.
  const bool isReady =
      cockpit && cockpit->playerChangeTime >= 0 && battle->Time() - cockpit->playerChangeTime >= SecondsUntilReady;

  // Only the turn about the vertical axis is sent as rotation. The pitch of the view goes
  // separately, in the look point, and only with a cockpit.
  Packet::PlayerUpdate update{.objectId = GetObjectId(),
                              .localTimeCount = localTimeCount,
                              .position = Packet::Pack(GetOwnerPosition()),
                              .rotation = Packet::Pack(Vec2(0, ToEuler(GetOwnerRotation()).y)),
                              .attackTargetId = ObjectIdOf(attackTarget),
                              .key = localCurrentKey.ToPacket(),
                              .battleProgress = battle->rule->TeamProgress(),
                              .flag = isReady ? static_cast<int32_t>(ClientFlag::Ready) : 0,
                              .isDeadLeaveRoom = isDeadLeaveRoom};
  if (cockpit) update.lookPointEulerAngles = Packet::Pack(cockpit->lookPointEulerAngles);
  battleClient->SendPlayerUpdate(update);
}

void LocalPlayer::SetLocalHitInfo(int32_t hitObjectId, int32_t sendFrameCount) {
  localHitObjectId = hitObjectId;
  localHitSendFrame = sendFrameCount;
}

// --- From the server ---

void LocalPlayer::ApplySync(const Packet::PlayerSync& sync) {
  // The cause must be in place before ApplyState can set Dead. A record without one keeps the
  // earlier cause.
  if (sync.causeOfDying) causeOfDying = AttackParam::FromPacket(*sync.causeOfDying);
  flag.FromInt32(sync.flag);
  statusEffectDisplay.Merge(sync);
  ApplyCards(sync);
  // Hits are shown before the record's state and life are taken over. OnDamage reacts only while
  // the life held here is above zero, so with the new life first, a deadly hit would get no
  // reaction. A stun or death set afterwards also wins over a knock-back.
  ShowHits();
  if (isSyncServerState) ApplyState(sync.state);
  ApplyValues(sync);
  ApplyWeaponParams(sync);
  serverGangSkillId = sync.key.OrDefault().gangSkillRequestId;
  lastSyncTime = sync.localTimeCount;
}

void LocalPlayer::ApplyState(State serverState) {
  if (serverState == GetState()) return;
  // Only death, stun and a respawn from knock-out are taken over. Records lag behind the pad, so
  // taking over a walk or dash would throw the player back into what it did earlier.
  if (serverState == State::Dead || serverState == State::Stun || (serverState == State::Respawn && IsKnockOut())) {
    SetState(serverState);
  }
}

// The player starts a use itself. The server ends it, and the cool-down after it.
void LocalPlayer::ApplyCards(const Packet::PlayerSync& sync) {
  using enum CardState;
  // A record with shorter lists leaves the remaining slots as they are.
  const size_t count =
      std::min({cards.size(), sync.cardStates.size(), sync.cardEnergies.size(), sync.cardSeals.size()});
  for (size_t slot = 0; slot < count; ++slot) {
    Battle::Card& card = *cards[slot];
    const CardState here = card.state.Value(), there = sync.cardStates[slot];
    card.isSealed = sync.cardSeals[slot];
    // Only these two steps forward are accepted. If the card is InUse here and still Standby in
    // the record, the server hasn't seen the use yet, and the record must not undo it.
    if ((here == InUse && there == CoolTime) || (here == CoolTime && there == Standby)) {
      // The energy is set first, so that whoever listens to the state finds the matching energy.
      card.energy = sync.cardEnergies[slot];
      card.state.SetValue(there);
    }
  }
}

void LocalPlayer::ApplyValues(const Packet::PlayerSync& sync) {
  // This needs the old life and level, so it stands before the assignments. It holds in the record
  // that fills the life, not in later ones. A level-up can fill life as well, and then the voice
  // keeps quiet.
  if (sync.hp >= sync.maxHp && status.hp.Value() < float(sync.hp)) {
    SoundManager::I()->StopSe(RecoverySound);
    if (sync.level == status.level.Value()) Say(Voice::Idle_Recovery);
  }
  status.level.SetValue(sync.level);
  status.maxHp.SetValue(sync.maxHp);
  status.hp.SetValue(float(sync.hp));
  status.stamina.SetValue(float(sync.stamina));
  status.gangSkillPower.SetValue(float(sync.specialSkillPower));

  // A threshold counts when the best amount passes it, so gold lost and won again doesn't repeat
  // the voice. From 90,000 to 250,000 both the first and the second file are asked for, in that
  // order.
  const int32_t previousBest = std::exchange(result.maxGetGold, sync.highestGold);
  for (const auto& [threshold, file] : MaxGetGoldVoices) {
    if (previousBest < threshold && threshold <= sync.highestGold) SayFile(file);
  }
  status.gold.SetValue(sync.gold);
  status.realtimeRank = sync.realtimeRank;
  teamRemainCnt = sync.teamRemainCnt;
  teamMemberCnt = sync.teamMemberCnt;
}

// --- Hits ---

void LocalPlayer::OnDamage(AttackParam& attack) {
  onDamage(*this, attack);
  // The player's own attacks stop here unless they are suicides, but the listeners above have
  // already been told.
  if (attack.ownerObjectId == GetObjectId() && !attack.Has(AttackAttr::Suicide)) return;
  // A hit without power on an invincible player shows only the block: no force, no reaction and no
  // restart of healing.
  if (IsInvincible() && attack.finalPower <= 0) return PlayBlockedHit(attack.hitPosition);

  OnDamageFromEnemy(&attack);
  if (status.hp.Value() > 0) {
    // This has to come before EnterHitState, which may leave the dash.
    if (GetState() == State::Dash) States().dash.accumulatedDamage += attack.finalPower;
    ApplyDamageForce(attack);
    EnterHitState(attack.damageReaction);
    PlayDamageReaction(attack);
  }

  const Vec3 position = attack.hitPosition.value_or(GetAimTargetPosition());
  PlayDamage(attack, position);
  if (attack.Has(AttackAttr::DamageStop)) {
    SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_shieldbreak", position);
    Say(Voice::Idle_HpLow);
  }
  // A hit that takes no life leaves the wait for healing and its sound alone.
  if (attack.finalPower > 0) {
    status.autoHealStartTime.SetRate(0);
    SoundManager::I()->StopSe(RecoverySound);
  }
}

void LocalPlayer::OnHealingBegins() {
  PlayerOnClient::OnHealingBegins();
  SoundManager::I()->PlaySe(RecoverySound);
}

void LocalPlayer::OnDie() {
  if (status.gold.Value() > 0) PlayEffect(EffectManager::FxPathBattleCommonBill01);
  status.hp.SetValue(0);
}

// --- Sounds and voices ---

void LocalPlayer::SayFile(std::string_view fileName) const {
  if (const Ref<CharacterVoicePlayer> voice = timelineEventHandler->voicePlayer) {
    voice->Play(voice->MakeGangVoiceFilePath(fileName, /*isBattle=*/true));
  }
}

void LocalPlayer::OnChangedGold(int32_t gold, int32_t previous) {
  // Gains are ignored; from here on gold has been lost.
  if (gold >= previous) return;
  const BattleParamSettings::Common& common = BattleParams().common;
  const float now = battle->Time();
  // Losses that follow each other closely share one sound, but each still counts for the voice
  // below.
  if (now - lastLostMoneySePlayedTime >= common.dropMoneySeInterval) {
    SoundManager::I()->PlaySe("Sound/SE/Battle/se_game_money_drop00", CenterPosition());
    lastLostMoneySePlayedTime = now;
  }

  // The voice depends on the losses within a sliding window. With a window of 5 seconds and an
  // amount of 1000, losses of 400 at 0, 300 at 2 and 500 at 6 seconds leave 800, since the first
  // has dropped out, and nothing is said.
  std::erase_if(lostMoneyLog, [&](const Loss& loss) { return now - loss.time > common.lostMoneyVoiceWindow; });
  lostMoneyLog.push_back({previous - gold, now});
  int32_t lost = 0;
  for (const Loss& loss : lostMoneyLog) lost += loss.amount;
  if (lost < common.lostMoneyVoiceAmount) return;
  Say(Voice::Lost_Money);
  // The log starts afresh, or the next small loss would set off the voice again.
  lostMoneyLog.clear();
}

void LocalPlayer::OnChangedRank(int32_t rank, int32_t previous) {
  if (battle->rule->TeamProgress() != TeamSurvivalProgress::PlayingRobberyPhase) return;
  // The flag is set only after both rank tests have passed, so each voice is spent on a real
  // change of the lead and plays once. A previous rank of 0 counts as no change.
  if (rank == 1 && previous > 1 && !std::exchange(isPlayedGetFirstRankVoice, true)) Say(Voice::Get_FirstRank);
  if (rank > 1 && previous == 1 && !std::exchange(isPlayedFallFirstRankVoice, true)) Say(Voice::Fall_FirstRank);
}

void LocalPlayer::OnChangedGangSkillPower(float power, float previous) {
  const bool isFull = power >= status.gangSkillPowerMax;
  // Only crossing the full mark matters. With a maximum of 100, going from 95 to 100 announces the
  // skill, 40 to 60 does nothing, and 100 to 0 clears the outline.
  if (!status.gangSkill || isFull == (previous >= status.gangSkillPowerMax)) return;
  if (isFull) {
    ShowGangSkillReady();
    SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_gangskill_charge");
    SayFile("skill_charge_end00");
  } else if (actor->DisableOutline()) {
    RefreshOutlines();
  }
}

// --- Auras ---

void LocalPlayer::BeginTakeOffGrace() {
  PlayerShared::BeginTakeOffGrace();
  // The first aura holds: neither this one nor the kingpin's replaces one that is already there.
  if (aura != Aura::None) return;
  aura = Aura::Ready;
  PlayAura(BattleParams().player.fxTakeOffInvincible);
}

void LocalPlayer::CreateKingpinEffect() {
  if (aura != Aura::None) return;
  aura = Aura::Kingpin;
  PlayAura(BattleParams().player.fxKingpin);
}

void LocalPlayer::OnChangedCanAttack(bool canAttack, bool previous) {
  // For a moment after the jump, the records still come from before the server has heard of it.
  constexpr float ShortestReadyAura = 1;
  if (!canAttack) return;
  // A Ready aura younger than a second fails this test, falls into the branch below and stays.
  if (aura == Aura::Ready && battle->Time() - takeOffTime > ShortestReadyAura) {
    SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_gamestart_readyfire");
    Say(Voice::Game_Start);
  } else if (aura != Aura::Kingpin || previous) {
    return;
  }
  StopAura();
  aura = Aura::None;
}

}  // namespace Qel
