/*
 * Runs the drone that decides: its values, movement, shots, damage, end and return. Init comes
 * before InitBot, because the bot reads what Init sets. In each frame the bot picks a direction
 * and may fire, then status effects tick and the collected hits are resolved; FixedStep turns the
 * direction into velocity. A drone without hp goes from Idle to Broken, where only the respawn
 * clock runs. CreateSyncPacket reports all this to the clients and clears the flags of single
 * events.
 */
#include "battle/drones/DroneServer.h"

#include "battle/ai/Draws.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/DamageRules.h"
#include "battle/attack/ShotRay.h"
#include "battle/drones/DroneIntelligence.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Riders.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "core/helpers/Numbers.h"
#include "core/helpers/Vectors.h"
#include "core/pools/InstancePool.h"
#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {
const Registered<DroneServer> droneServerClass;
}

// Defined here, where DroneIntelligence is a complete type, as the unique_ptr that holds the bot
// requires.
DroneServer::DroneServer() = default;
DroneServer::~DroneServer() = default;

void DroneServer::OnDestroy() { bulletPool.Reset(); }

void DroneServer::Init(BattleServer& server, int32_t typeIndex, Ref<EnemySpawnArea> area, float secondsToRespawn) {
  // SetKind comes first because enemyData is read below, and Respawn comes last because it needs
  // the bot data and the rigidbody. A negative respawn time means that the drone never returns.
  SetKind(*server.battle, typeIndex);
  battleServer = &server;
  enemySpawnArea = area;
  botData = &EnemySettings::Current().GetBot(enemyData->botTypeIndex);
  respawnTime = secondsToRespawn;
  rigidbody = object->Get<Rigidbody>();
  bulletPool = MakeOwn<InstancePool>();
  Respawn();
}

// Optional: without a bot the drone stays where it is, but can still be hit and broken.
void DroneServer::InitBot() { bot = std::make_unique<DroneIntelligence>(*this); }

void DroneServer::Respawn() {
  constexpr int32_t GoldStep = 50;
  CalcParameter();
  hp = maxHp;
  const BattleParamSettings::GoldRange& range = BattleParams().teamBattle.droneGold;
  // Rounds down to a multiple of 50: a draw of 137 gives 100, and one below 50 gives none.
  gold = Random::Shared().Range(range.min, range.max) / GoldStep * GoldStep;
  // Without an area it comes back where it broke.
  if (enemySpawnArea) {
    const RigidPose pose = enemySpawnArea->DrawPose();
    rigidbody->SetPosition(pose.position);
    rigidbody->SetRotation(pose.rotation);
  }
  state = State::Idle;
  // Needs the new state, which decides whether the colliders and gravity come back on.
  UpdateSolidity();
  if (bot) bot->Reset();
  onDamage(nullptr);
}

// A broken drone neither falls nor touches anything.
void DroneServer::UpdateSolidity() {
  const bool isSolid = !IsBroken();
  rigidbody->useGravity = isSolid;
  // Cleared both on breaking and on returning, so that no old push carries over.
  rigidbody->velocity = moveVelocity = forceVelocity = {};
  for (const Ref<Collider>& collider : object->GetAllInChildren<Collider>(Inactive::Include))
    collider->SetEnabled(isSolid);
}

void DroneServer::CalcParameter() {
  const float rate = botData->ParameterRate(level);
  // Taken before maxHp changes, to keep the share of life across a new level.
  const float hpRate = GetOwnerHPRate();
  const EnemyBalanceSetting* band = battleServer->enemyBalanceSetting;
  // A balance setting replaces the rate of the level for hp alone; attack and defense still follow
  // the level.
  maxHp = Floor((band ? band->enemy.hp : rate) * float(actionSettings->hp));
  // 30 of 100 becomes 45 of 150. The second term keeps rounding from killing a living drone: a
  // share of 0.001 of 300 rounds down to 0 and is raised to 1, while a drone at 0 stays at 0.
  hp = std::max(Floor(hpRate * float(maxHp)), std::min(hp, 1));
  attack = Floor(rate * float(actionSettings->attack));
  defense = Floor(rate * float(actionSettings->defense));
}

// --- The frame ---

void DroneServer::FrameStep() {
  const float deltaTime = Time::Delta();
  if (IsBroken()) {
    UpdateBrokenState(deltaTime);
  } else if (state == State::Idle && battle->rule) {
    UpdateIdleState(deltaTime);
  }
}

void DroneServer::UpdateBrokenState(float deltaTime) {
  brokenElapsedTime += deltaTime;
  // A time of 0 brings it back in the next frame.
  if (respawnTime >= 0 && brokenElapsedTime >= respawnTime) Respawn();
}

void DroneServer::CheckAutoLevelUp() {
  // The new level is stored before CalcParameter reads it, and an unchanged level costs no
  // recalculation.
  if (const int32_t due = botData->LevelAt(battle->ElapsedTime()); std::exchange(level, due) != due) CalcParameter();
}

void DroneServer::UpdateIdleState(float deltaTime) {
  CheckAutoLevelUp();
  // The bot has to ask for movement anew in each frame; otherwise FixedStep brakes.
  moveDirection = {};
  // While players can't act, the bot and its timers stand still, but status effects and hits go
  // on.
  if (bot && battle->rule->CanPlayerControl()) bot->UpdateIntelligence(deltaTime);
  statusEffectTicker.Update(*this, deltaTime);
  UpdateDamage();
}

void DroneServer::FixedStep() {
  if (state != State::Idle) return;
  const float deltaTime = Time::Delta();
  const DroneActionSettings& settings = *actionSettings;
  moveVelocity += moveDirection * (settings.accel * deltaTime);
  const float speed = glm::length(moveVelocity) - (moveDirection == Vec3() ? settings.brake * deltaTime : 0);
  // The lower bound catches a brake step greater than the speed: 0.3 less 0.4 gives -0.1, which is
  // raised to minSpeed.
  moveVelocity = Normalized(moveVelocity) * std::min(std::max(speed, settings.minSpeed), settings.maxSpeed);
  // Pushes fade separately, so maxSpeed doesn't limit them.
  forceVelocity = MoveTowards(forceVelocity, {}, BattleParams().player.forceBrake * deltaTime);
  // Falling speed is kept, but any upward speed from the physics is dropped.
  rigidbody->velocity = moveVelocity + forceVelocity + Axis::Up * std::min(rigidbody->velocity.y, 0.0f);
}

void DroneServer::Rotate(float targetYaw, float deltaTime) {
  // The share is clamped to 1, so a long frame can't turn it past its goal.
  rigidbody->MoveRotation(
      Lerp(rigidbody->Rotation(), FromEuler({0, targetYaw, 0}), Clamp01(actionSettings->rotateSpeed * deltaTime)));
}

AttackParam DroneServer::CreateAttackParam() const {
  const AutomaticFirearmData& gun = *weaponData;
  return {.ownerObjectId = GetObjectId(),
          .senderObjectId = GetObjectId(),
          .power = float(attack),
          .goldDropRate = actionSettings->attackGoldDropRate,
          .damageReaction = gun.hit.damageReaction,
          .force = gun.hit.force,
          .curveDistanceToDamageRate = &gun.hit.curveDistanceToDamageRate};
}

void DroneServer::CreateBullet(const Vec3& point) {
  const AutomaticFirearmData& gun = *weaponData;
  const Vec3 muzzle = NextMuzzlePosition();
  const Quat rotation = LookRotation(point - muzzle);
  // The given point only sets the direction; the shot goes on to the full range. The record
  // carries this end point to the clients.
  targetPosition = muzzle + rotation * Axis::Forward * gun.range;
  // A wall shortens the volume: with a range of 50 and a wall at 12, it reaches 12. A gun that
  // penetrates the stage skips the ray and keeps its range.
  const ShotHit wall = gun.penetrateStage ? ShotHit{} : CastShot(muzzle, targetPosition, ShotStopLayers, *object);

  const Ref<AttackServer> volume = AttackServer::Take(*bulletPool, *battle, muzzle, rotation, CreateAttackParam());
  volume->SetShape(gun.shape, muzzle, rotation, wall ? wall.distance : gun.range, gun.radius);
  volume->SetDuration(gun.duration);
  volume->hitInterval = gun.hitInterval;
  volume->isHitOnlyNearestOne = !gun.penetratePlayer;
  // Stays set until the next record, so several shots between two records are reported as one,
  // with the last end point.
  isAttacking = true;
  onAttack();
}

Packet::Shared<Packet::DroneSync> DroneServer::CreateSyncPacket() {
  return sync.Refill([this](Packet::DroneSync& record) {
    record.objectId = GetObjectId();
    record.enemyTypeIndex = enemyTypeIndex;
    record.position = Packet::Pack(GetOwnerPosition());
    record.rotationY = Packet::Half::From(ToEuler(rigidbody->Rotation()).y);
    record.state = state;
    record.hp = hp;
    record.maxHp = maxHp;
    record.gold = gold;
    // Building the record clears both flags, so a record that is built but not sent loses its
    // alert or shot.
    record.onCombat = std::exchange(onCombat, false);
    record.isAttacking = std::exchange(isAttacking, false);
    record.targetPosition = Packet::Pack(targetPosition);
    for (const Battle::StatusEffect& effect : statusEffects) {
      effect.ToPacket(record.statusEffects.emplace_back().Edit(), GetObjectId());
    }
  });
}

// --- Hits ---

bool DroneServer::IsAllowHitAttack(const AttackServer& volume) const {
  // Refuses only its own shots; teams aren't compared here.
  return volume.attackParam.ownerObjectId != GetObjectId();
}

void DroneServer::OnAttackedHit(const AttackServer& volume, std::span<const Ref<Collider>> colliders) {
  // A copy, so the hit position set here belongs to this drone alone.
  AttackParam hit = volume.attackParam;
  hit.SetHitPosition(colliders.empty() ? GetAimTargetPosition()
                                       : colliders.front()->ClosestPoint(hit.CurrentPosition()));
  ApplyAttacked(hit);
}

void DroneServer::ApplyAttacked(const AttackParam& hit) {
  // Hits only wait here until UpdateDamage. One that comes after hp is gone is dropped.
  if (hp > 0) attackParamBuffer.Add(hit);
}

void DroneServer::UpdateDamage() {
  battleServer->ResolveHits(GetObjectId(), attackParamBuffer, [this](AttackParam& hit) { OnDamage(hit); });
}

void DroneServer::OnDamage(AttackParam& hit) {
  // Several hits can be resolved in one frame, and those after the breaking one have no effect.
  if (IsBroken()) return;
  const Ref<PlayerServer> attacker = battleServer->GetPlayer(hit.ownerObjectId);
  // Told before the damage is worked out, so that a hit without power is noticed too.
  if (attacker) attacker->OnAttackHit(hit, *this);
  onDamage(&hit);

  const float power = DamageRules::BasePower(hit, attacker ? attacker->AttackBonus(hit) : 0);
  if (power <= 0 && !hit.isAdditional) return;
  const bool cardsApply = attacker && attacker->IsAbleToApplyCardEffect(hit);
  const float ignoredShare = cardsApply ? Clamp01(Battle::Riders::IgnoreGuardRate(hit, *attacker)) : 0;
  // Power 40 against defense 30, half of it ignored, does 40 - 15 = 25. A hit that defense would
  // swallow still does 1. An additional hit brings its own final power and skips defense.
  if (!hit.isAdditional)
    hit.finalPower = Floor(std::max(1.0f, power - std::floor(float(defense) * (1 - ignoredShare))));
  // Limited to what is left, so hp never goes below zero and the attacker's total doesn't count
  // the excess: 80 against 30 counts as 30.
  hit.attackerDoHpDamage = std::min(hit.finalPower, hp);
  hp -= hit.attackerDoHpDamage;
  if (attacker) attacker->result.totalDoDamage += hit.attackerDoHpDamage;
  if (cardsApply)
    Battle::Riders::AfterDamage(hit, *attacker, Battle::Riders::Life{float(hp), float(maxHp)}, attackParamBuffer);

  // The breaking hit neither pushes the drone nor reaches its bot.
  if (hp <= 0) return OnBroken(attacker);
  Push(hit);
  if (bot && attacker) bot->OnDamage(*attacker);
}

// Pushes blend in direction, and the stronger one gives the strength.
void DroneServer::Push(const AttackParam& hit) {
  if (hit.force == Vec3()) return;
  Vec3 direction = ProjectOnPlane(hit.to - hit.from, Axis::Up);
  // A vertical attack has no direction along the ground, so the line from its origin to the drone
  // is used, and the drone's own forward if that is zero too.
  if (direction == Vec3()) direction = ProjectOnPlane(CenterPosition() - hit.from, Axis::Up);
  const Vec3 force =
      ProjectOnPlane(LookRotation(direction == Vec3() ? object->Forward() : direction) * hit.force, Axis::Up);
  // A push of (3, 0, 0) met by (0, 0, 4) becomes (2.4, 0, 3.2), of length 4, so quick hits don't
  // add up to a huge one.
  forceVelocity = Normalized(forceVelocity + force) * std::max(glm::length(force), glm::length(forceVelocity));
}

void DroneServer::OnBroken(Ref<PlayerServer> attacker) {
  // Only a player who isn't an enemy is rewarded, but the gold drops whoever broke it.
  if (attacker && !attacker->IsEnemy()) {
    const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
    attacker->status.AddGangSkillPower(float(rules.skillPowerForDrone));
    attacker->AddExp(rules.expForDrone * botData->ExpRate(level));
    ++attacker->result.droneKillNum;
  }
  DropGold();
  SetBrokenState();
}

void DroneServer::SetBrokenState() {
  state = State::Broken;
  brokenElapsedTime = 0;
  statusEffects.Clear();
  // Comes after the change of state, which it reads.
  UpdateSolidity();
}

void DroneServer::DropGold() {
  constexpr float JumpSpeed = 2;
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  const int32_t total = Ceil(rules.enemyGoldDropRate * float(gold));
  const int32_t count = rules.droneGoldPieces == 0 ? 1 : rules.droneGoldPieces;
  for (int32_t i = 0; i < count; ++i) {
    // The last piece takes the remainder: 103 in 5 pieces gives four of 20 and one of 23. With a
    // total of 3, four pieces are worth nothing and are skipped, and the last holds 3.
    const int32_t value = total / count + (i == count - 1 ? total % count : 0);
    if (value < 1) continue;
    // A single piece jumps straight up; several scatter sideways.
    const float spread = count == 1 ? 0 : 2;
    const Vec3 offset{Draws::Between(-spread, spread), 1, Draws::Between(-spread, spread)};
    // Each piece starts at the drone, so that none starts within a wall.
    battleServer->AddItem({.value = value,
                           .placement = {GetOwnerPosition() + Axis::Up, FromEuler({0, Draws::Between(0, 360), 0})},
                           .jumpVelocity = Normalized(offset) * JumpSpeed + Axis::Up * JumpSpeed});
  }
}

}  // namespace Qel
