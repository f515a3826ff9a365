/*
 * Runs a player on the server, where its hp, experience, power and place are decided. Each frame
 * first takes input, from the bot's control or from the updates its client sent, then settles the
 * hits and lets the player act, and last raises localTimeCount. That count stamps what goes out: a
 * full record from CreateSyncPacket, and a short notice from TakeStateChange when the state has
 * changed since it was last asked. Clients order both by it, so it must not go back.
 */
#include "battle/player/roles/PlayerServer.h"

#include "battle/ai/bots/PlayerIntelligenceBotControl.h"
#include "battle/attack/AttackServer.h"
#include "battle/player/roles/ReportedWay.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/session/UserDataPacket.h"
#include "battle/status/Card.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Numbers.h"
#include "core/pools/InstancePool.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Rigidbody.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {

namespace {

const Registered<PlayerServer> playerServerClass;

// Returns whether the timer is full.
bool Advance(RangedFloat& timer, float deltaTime) {
  // The clamp holds a full timer at its end, so this stays true in later frames until something
  // resets the timer.
  timer.value += deltaTime;
  return timer.Clamp() >= timer.max;
}

// Rounded down to a gauge's steps. The exact value changes in every frame, and would travel in every snapshot.
float EnergyToSend(const Battle::Card& card) {
  constexpr float Steps = 32;
  if (!card.data || card.IsInfinity()) return card.energy;
  // A card that lasts 16 seconds has steps of 0.5, so an energy of 7.3 is sent as 7. Cards without
  // data or without an end were sent exactly above, as they have no duration to divide.
  const float step = float(card.data->durationtime()) / Steps;
  return std::floor(card.energy / step) * step;
}

}  // namespace

PlayerServer::PlayerServer() : reportedWay(std::make_unique<ReportedWay>(*this)) {}
// Defined here, where ReportedWay is a complete type, which its unique_ptr needs in order to
// delete it.
PlayerServer::~PlayerServer() = default;

void PlayerServer::Fields(FieldVisitor& f) {
  PlayerShared::Fields(f);
  f("syncPositionThreshold", syncPositionThreshold);
}

void PlayerServer::Setup() {
  PlayerShared::Setup();
  // Packed once and shared by all records. A later change to userData reaches clients only if this
  // copy is renewed too.
  sentUserData = Battle::ToPacket(userData);
  status.gold.ValueChangedWithPrevious.Add(this, &PlayerServer::OnChangedGold);
  status.exp.ValueChanged.Add(this, [this](float) { OnChangedExp(); });
  motion.isFlying.ValueChangedWithPrevious.Add(this, &PlayerServer::OnChangedFlying);
  // The handlers run on changes, so the level for the starting experience has to be worked out
  // once by hand.
  OnChangedExp();
}

// --- The frame ---

void PlayerServer::FrameStep() {
  if (!CurrentState()) return;
  const float deltaTime = Time::Delta();
  EndTakeOffGrace();
  if (IsEnemy()) UpdateEnemy();
  UpdateWeapons(deltaTime);
  // A bot whose control is missing takes the other path. OnEvent refuses updates for bots, so its
  // queue is empty, but its state still gets its time.
  if (IsBot() && intelligenceBotControl) {
    intelligenceBotControl->Update(deltaTime);
  } else {
    ApplyUpdates(deltaTime);
  }
  // A copy, taken once the input is settled: whatever the hits do to localCurrentKey, this frame's
  // action goes by the key as it was before them.
  const KeyInput key = localCurrentKey;
  ResolveHits();
  UpdateAction(key, deltaTime);
  ++localTimeCount;
}

void PlayerServer::FixedStep() {
  PlayerShared::FixedStep();
  if (!lastCountedPosition) return;
  constexpr float SmallestStep = 0.001f;
  const float moved = glm::distance(*lastCountedPosition, GetOwnerPosition());
  // The counted position stays behind as well, so slow movement adds up instead of being lost: at
  // 0.0004 a step, the third step makes 0.0012 and is counted.
  if (moved <= SmallestStep) return;
  result.movedDistance += moved;
  lastCountedPosition = GetOwnerPosition();
}

void PlayerServer::EndTakeOffGrace() {
  // A negative time means that no take-off has begun. The two limits below run from the same
  // moment but end separately.
  if (takeOffTime < 0 || battle->rule->IsKingpinMode()) return;
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  const float elapsed = battle->Time() - takeOffTime;
  if (!CanAttack() && elapsed >= rules.takeOffNoAttackTime) flag.isCanAttack.SetValue(true);
  if (flag.isInvincible.Value() && elapsed >= rules.takeOffInvincibleTime) flag.isInvincible.SetValue(false);
}

void PlayerServer::UpdateRecovery(float deltaTime) {
  if (IsKnockOut()) return;
  const ActionSettings::Character& character = CharacterSettings();
  const StateBattleRule& rule = *battle->rule;

  if (rule.CanAutoHeal()) {
    AdvanceHealTimer(deltaTime);
    // The timer's fullness is asked for, and not the call's result. With autoHeal 2, a rate of
    // 0.01 and 1000 maximum hp this gives 12 hp a second, or 18 with an UpHeal total of 0.5.
    if (status.autoHealStartTime.FillAmount() >= 1) {
      const float perSecond = character.autoHeal + character.autoHealRate * float(status.maxHp.Value());
      Heal(deltaTime * perSecond * (1 + statusEffects.Total(Game::Skill::Id::UpHeal)));
    }
    if (Advance(status.autoStaminaRepairStartTime, deltaTime)) {
      status.AddStamina(deltaTime * (character.autoStaminaRepair +
                                     character.autoStaminaRepairRate * float(status.maxStamina.Value())));
    }
  }

  const BattleParamSettings& params = BattleParams();
  // This charge is an allowance of time: the seconds add up while the rule permits it, and once
  // they reach the duration it ends. The charge below has no such limit, but ChargeGangSkill asks
  // CanChargeGangSkillPower for both.
  if (rule.CanChargeGangSkillPower() &&
      status.autoGangSkillPowerRepairTime < params.teamBattle.autoSkillPowerDuration) {
    status.autoGangSkillPowerRepairTime += deltaTime;
    ChargeGangSkill(params.teamBattle.autoSkillPower * deltaTime);
  }
  if (rule.CanAutoChargeGangSkillPower() && !IsEnemy()) ChargeGangSkill(params.trialRoom.autoSkillPower * deltaTime);

  if (Advance(status.autoGoldDropPowerDecreaseStartTime, deltaTime)) {
    goldDropRatePower = std::max(0.0f, goldDropRatePower - character.autoGoldDropRateDecrease * deltaTime);
  }
}

void PlayerServer::UpdateStatusEffect(float deltaTime) { statusEffectTicker.Update(*this, deltaTime); }

Ref<AttackServer> PlayerServer::TakeVolume(AttackParam attack) {
  // Made on first use, so players without such attacks carry no pool.
  if (!circleSkillBulletPool) circleSkillBulletPool = MakeOwn<InstancePool>();
  return AttackServer::Take(*circleSkillBulletPool, *battle, GetOwnerPosition(), GetOwnerRotation(), std::move(attack));
}

// --- The wire ---

void PlayerServer::OnEvent(const Packet::Shared<Packet::PlayerUpdate>& update) {
  constexpr size_t MostUpdatesInAFrame = 512;
  // The bound limits what one client can make the server hold and sort. Further updates are
  // dropped until ApplyUpdates empties the queue.
  if (!IsBot() && receivedPlayerUpdates.size() < MostUpdatesInAFrame) receivedPlayerUpdates.push_back(update);
}

void PlayerServer::ApplyUpdates(float deltaTime) {
  // Must come before the loop and its clean-up, as it is told whether anything has arrived in this
  // frame.
  reportedWay->BeginFrame(deltaTime, !receivedPlayerUpdates.empty());
  std::ranges::sort(receivedPlayerUpdates, {}, [](const auto& update) { return update->localTimeCount; });
  const Finally clear([this] { receivedPlayerUpdates.clear(); });
  // The state sees the key of each update, so that no trigger is lost when several come in one frame.
  bool isFirst = true;
  bool reservesThroughout = true;
  for (const auto& update : receivedPlayerUpdates) {
    // Shows the state the previous key before it is replaced, with no time passing. For keys A, B,
    // B it sees A here, and B once in the call after the loop. The first update is skipped,
    // because the last frame ended by showing its key.
    if (!std::exchange(isFirst, false) && update->key.OrDefault().flag != localCurrentKey.ToPacket().flag) {
      UpdateStateIntel(0);
    }
    ApplyUpdate(*update);
    reservesThroughout &= localCurrentKey.reserveGangSkill;
  }
  reportedWay->EndFrame();
  LimitSkillReservation(deltaTime);
  UpdateStateIntel(deltaTime);
  // One update that lets go ends the reservation for the rest of the frame, even if a later one
  // takes it up again. Without updates the key stays as it was.
  if (!reservesThroughout) localCurrentKey.reserveGangSkill = false;
}

// Reserving the special skill protects a player, who can't act meanwhile. So a client that never lets go mustn't stay
// protected, nor one that acts in the same frame.
void PlayerServer::LimitSkillReservation(float deltaTime) {
  constexpr float MostSecondsForOneGauge = 10;
  if (status.GangSkillPowerRate() < 1) {
    reservedSeconds = 0;
  } else if (localCurrentKey.reserveGangSkill && (reservedSeconds += deltaTime) > MostSecondsForOneGauge) {
    localCurrentKey.reserveGangSkill = localTempKey.reserveGangSkill = false;
  }
}

void PlayerServer::ApplyUpdate(const Packet::PlayerUpdate& update) {
  localCurrentKey = localTempKey = KeyInput::FromPacket(update.key.OrDefault());
  if (update.position && battle->rule->IsSyncLocalPlayerPositionToPlayerServer()) {
    const Vec3 reported = Unpack(update.position);
    // Online, a reported place goes through ReportedWay, which returns the one to use. Offline it
    // is taken as it stands.
    lastSyncPosition = battle->regulation.isOnline ? reportedWay->Follow(reported) : reported;
    lastSyncRotation = FromEuler({0, Unpack(update.rotation).y, 0});
    // Small differences are left alone, so that the body isn't reset for each report. From the
    // threshold on it is put in the reported place.
    if (!IsDistanceLess(GetOwnerPosition(), lastSyncPosition, syncPositionThreshold)) {
      motion.groundPosition = lastSyncPosition;
    }
    CurrentState()->OnChangeSyncTransform();
  } else {
    reportedWay->FollowServer();
  }
  receivedBattleProgress = update.battleProgress;
  receivedFlag = update.flag;
  attackTarget = battleServer->GetObject<AimTarget>(update.attackTargetId);
  syncLookPointEulerAngles =
      update.lookPointEulerAngles ? std::optional(Unpack(update.lookPointEulerAngles)) : std::nullopt;
  // The exchange comes last in the condition, so the mark is set only for a knocked out player who
  // leaves, and the rule hears of it once.
  if (update.isDeadLeaveRoom && IsKnockOut() && !std::exchange(isDeadLeaveRoom, true))
    battle->rule->OnPlayerLeft(*this);
  lastSyncTime = update.localTimeCount;
}

const Packet::Shared<Packet::PlayerSync>& PlayerServer::CreateSyncPacket() {
  // The record has to come in empty: the lists in WriteEquipment are appended to, and the optional
  // fields are written only when there is something to say.
  return sync.Refill([this](Packet::PlayerSync& record) {
    record.objectId = GetObjectId();
    record.localTimeCount = localTimeCount;
    record.userData = sentUserData;
    record.teamId = teamId;
    record.teamRemainCnt = teamRemainCnt;
    record.teamMemberCnt = teamMemberCnt;
    record.busRouteIndex = busRouteIndex;
    record.enemyType = enemyType;

    record.state = GetState();
    record.stateCount = LocalStateChangeCount();
    record.flag = flag.ToInt32();
    record.position = Packet::Pack(GetOwnerPosition());
    record.rotationY = Packet::Half::From(ToEuler(GetOwnerRotation()).y);
    record.key = localCurrentKey.ToPacket();
    record.attackTargetId = ObjectIdOf(attackTarget);
    if (syncLookPointEulerAngles) record.lookPointEulerAngles = Packet::Pack(*syncLookPointEulerAngles);
    if (IsKnockOut() && causeOfDying) causeOfDying->ToPacket(record.causeOfDying.Edit());

    // Fractions are cut off, so 57.9 goes out as 57, and slow healing doesn't alter the record in
    // every frame.
    record.hp = int32_t(status.hp.Value());
    record.maxHp = status.maxHp.Value();
    record.stamina = int32_t(status.stamina.Value());
    record.level = status.level.Value();
    record.specialSkillPower = int32_t(status.gangSkillPower.Value());
    record.gold = status.gold.Value();
    record.highestGold = result.maxGetGold;
    record.realtimeRank = status.realtimeRank;
    WriteEquipment(record);
  });
}

void PlayerServer::WriteEquipment(Packet::PlayerSync& record) {
  if (const Ref<Weapon> weapon = status.CurrentWeapon()) {
    record.ammo = weapon->ammo;
    weapon->ToSyncData(record.weaponParams);
  }
  if (status.gangAction) status.gangAction->ToSyncData(record.gangActionParams);
  if (status.gangSkill) status.gangSkill->ToSyncData(record.specialSkillParams);
  // The three lists run in parallel, and the client matches them to its own cards by slot, so each
  // card must add to all of them in this order.
  for (const Own<Battle::Card>& card : cards) {
    record.cardStates.push_back(card->state.Value());
    record.cardEnergies.push_back(EnergyToSend(*card));
    record.cardSeals.push_back(card->isSealed);
  }
  for (const Battle::StatusEffect& effect : statusEffects) {
    Packet::Shared<Packet::StatusEffect>& packet = record.statusEffects.emplace_back();
    effect.ToPacket(packet.Edit(), GetObjectId());
    // An unchanged one stays shared, so that no viewer's delta has to look into it.
    const size_t place = record.statusEffects.size() - 1;
    // While the record is being filled, sync still gives the one before. Effects are compared by
    // place: if the first of two ends, the second moves up, no longer matches and is sent as new.
    const Packet::List<Packet::Shared<Packet::StatusEffect>>& previous = sync.OrDefault().statusEffects;
    if (place < previous.size() && previous[place] == packet) packet = previous[place];
  }
}

Packet::Shared<Packet::PlayerStateChange> PlayerServer::TakeStateChange() {
  // Stores the present count and compares the old one with it. Several changes between two calls
  // therefore give one notice, which carries the latest state.
  if (std::exchange(sentStateChangeCount, LocalStateChangeCount()) == LocalStateChangeCount()) return {};
  Packet::Shared<Packet::PlayerStateChange> shared;
  Packet::PlayerStateChange& change = shared.Edit();
  change.objectId = GetObjectId();
  // The same count as in the records, by which a client tells whether a record or this change is
  // the later.
  change.frame = localTimeCount;
  change.state = GetState();
  change.stateChangeCount = LocalStateChangeCount();
  change.flags = flag.ToInt32();
  change.position = Packet::Pack(GetOwnerPosition());
  change.rotationY = Packet::Half::From(ToEuler(GetOwnerRotation()).y);
  change.targetId = ObjectIdOf(attackTarget);
  change.keyInput = localCurrentKey.ToPacket();
  if (syncLookPointEulerAngles) change.lookPointEulerAngles = Packet::Pack(*syncLookPointEulerAngles);
  if (IsKnockOut() && causeOfDying) causeOfDying->ToPacket(change.causeOfDying.Edit());
  return shared;
}

// --- Placement ---

void PlayerServer::SetStartPosition(const Vec3& position) {
  // A start closer than the threshold is ignored, and the player stays where it is.
  if (!IsDistanceLess(GetOwnerPosition(), position, syncPositionThreshold)) PlayerShared::SetStartPosition(position);
}

void PlayerServer::BeginTakeOffGrace() {
  PlayerShared::BeginTakeOffGrace();
  // Distance counts from here, so the way travelled before isn't part of the result. Without a
  // stored position FixedStep counts nothing.
  InitRecordPosition(/*enable=*/true);
}

void PlayerServer::InitRecordPosition(bool enable) {
  lastCountedPosition = enable ? std::optional(GetOwnerPosition()) : std::nullopt;
}

// --- Life, experience and power ---

void PlayerServer::Heal(float amount) {
  // Only what fits below the maximum counts: at 95 of 100 hp, a heal of 20 adds 5 to both hp and
  // totalRecovery. A negative amount or a full gauge ends below.
  const float healed = std::min(amount, float(status.maxHp.Value()) - status.hp.Value());
  if (healed <= 0 || IsKnockOut()) return;
  status.hp.SetValue(status.hp.Value() + healed);
  result.totalRecovery += healed;
}

void PlayerServer::AddExp(float exp) {
  // Setting the value raises the level too, through the handler that Setup added.
  if (exp > 0 && !IsEnemy()) status.exp.SetValue(status.exp.Value() + exp);
}

void PlayerServer::OnChangedExp() {
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  // The table gives a fractional level, which is rounded down and then capped: 3.7 is level 3.
  status.level.SetValue(std::min(Floor(rules.expTable.Evaluate(status.exp.Value())), rules.maxLevel));
}

void PlayerServer::ChargeGangSkill(float power) {
  if (battle->rule->CanChargeGangSkillPower()) status.AddGangSkillPower(power);
}

}  // namespace Qel
