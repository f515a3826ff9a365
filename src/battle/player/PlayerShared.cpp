/*
 * Runs a player's life in the battle: it sets up the body, weapons and start values, drives the
 * current state, and answers what the player may do. UpdateStateIntel and UpdateAction hand the
 * key to the current state, which may switch to another through SetState, while FixedStep lets the
 * state move the body. The flags, gauges and motion are shared by the states, the weapons and the
 * queries here. Setup must come before the updates, since they read the action settings that it
 * loads.
 */
#include "battle/player/PlayerShared.h"

#include "actor/Actor.h"
#include "assets/ResourceManager.h"
#include "battle/attack/ShotRay.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerActionChecker.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/stage/StageGimmicks.h"
#include "battle/status/Card.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/Weapon.h"
#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Template.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

int32_t DrawInitialGold(const BattleParamSettings::GoldRange& range) {
  constexpr int32_t Step = 50;
  // The integer division drops the remainder, so that gold comes in steps of 50: a draw of 130
  // gives 100.
  return Random::Shared().Range(range.min, range.max) / Step * Step;
}

}  // namespace

int32_t PlayerShared::GetPlayerInitialGold() { return DrawInitialGold(BattleParams().teamBattle.playerInitialGold); }
int32_t PlayerShared::GetEnemyInitialGold() { return DrawInitialGold(BattleParams().teamBattle.enemyGold); }

// --- Set-up ---

PlayerShared::PlayerShared() : states(new PlayerStates{*this}) {}
// Defined here because the states, weapons and skills that it destroys are complete types in this
// file.
PlayerShared::~PlayerShared() = default;

void PlayerShared::Fields(FieldVisitor& f) {
  f("colliderActor", colliderActor);
  f("colliderActorPush", colliderActorPush);
  f("colliderActorSliding", colliderActorSliding);
  f("colliderActorGetOver", colliderActorGetOver);
}

void PlayerShared::OnCreate() {
  rigidbody = object->Get<Rigidbody>();
  initialPosition = motion.lastStandingGroundPosition = object->Position();
  initialRotation = object->Rotation();
  motion.isFlying.ValueChangedWithPrevious.Add(this, [this](bool isFlying, bool wasFlying) {
    // Remembers where the body was when flying began. Later changes in the air don't overwrite it.
    if (isFlying && !wasFlying) motion.lastStandingGroundPosition = rigidbody->Position();
  });
}

// The weapons and the skill were created with a reference to this player, so they are released
// while the player is still whole.
void PlayerShared::OnDestroy() {
  status.weapons.clear();
  status.meleeAttack.Reset();
  status.gangAction.Reset();
  status.gangSkill.Reset();
  cards.clear();
}

void PlayerShared::Setup() {
  // Settings that were assigned beforehand are kept. Otherwise the user data must already name a
  // character.
  if (!actionSettings) {
    const Game::CharacterRecord& gang = Game::CharacterRoster::At(userData.characterCustomData.value().characterId);
    actionSettings = ResourceManager::I()->RequireAsset<ActionSettings>(gang.ActionSettingsPath());
  }
  SetupBody();
  SetupCards();
  SetState(State::Idle);

  UpdateChangeableStatus();
  // The gauges start full, from the maxima as they stand after UpdateChangeableStatus.
  status.hp.SetValue(float(status.maxHp.Value()));
  status.stamina.SetValue(float(status.maxStamina.Value()));
  status.level.ValueChangedWithPrevious.Add(this, [this](int32_t level, int32_t previous) {
    if (level != previous) OnChangedLevel();
  });
  status.gold.ValueChangedWithPrevious.Add(this, [this](int32_t gold, int32_t previous) {
    // Each gain of gold starts the ability's time afresh. Losing gold leaves it alone.
    if (gold > previous) status.abilityLeftTime = actionSettings->ability.duration;
  });
  SetupWeapons();

  // Enemies get no checker, which is why the other methods test actionChecker before they use it.
  if (!IsEnemy()) {
    const auto checker = ResourceManager::I()->RequireAsset<Template>("Actors/Common/PlayerActionChecker");
    actionChecker = Instantiate(checker, object)->Get<PlayerActionChecker>();
  }
}

void PlayerShared::SetupBody() {
  const ActionSettings::Character& character = CharacterSettings();
  colliderActor->SetHeight(character.height);
  colliderActor->SetCenter(CenterPositionOffset());
  // The radius is at most half the height: with a height of 1.8, a radius of 1.2 becomes 0.9.
  // std::clamp needs its limits in order, so the height must be at least 0.02.
  colliderActor->SetRadius(std::clamp(character.colliderRadius, 0.01f, character.height / 2));
  rigidbody->mass = character.weight;
}

void PlayerShared::SetupWeapons() {
  for (const WeaponType type : actionSettings->weapon.types) status.weapons.push_back(Weapon::Create(*this, type));
  status.meleeAttack = Weapon::Create(*this, actionSettings->weapon.meleeAttack);
  status.gangAction = Weapon::Create(*this, actionSettings->weapon.gangAction);
  const GangSkillType skillType = actionSettings->specialSkill.type;
  status.gangSkill =
      IsServerObject() ? GangSkill::CreateServer(*this, skillType) : GangSkill::CreateClient(*this, skillType);
  // Without a skill the maximum stays 0, the power rate is 0 too, and no skill can be reserved.
  if (status.gangSkill) status.gangSkillPowerMax = status.gangSkill->Data().requiredPower;
}

// --- The frame ---

void PlayerShared::FixedStep() {
  // The state gets a copy of the key, so a change to localCurrentKey during the move doesn't reach
  // it.
  if (PlayerState* current = CurrentState()) current->UpdateMove(KeyInput(localCurrentKey), Time::Delta());
  // Root motion that no state has used is dropped.
  if (actor) actor->object->SetLocalPose({}, {});
}

void PlayerShared::UpdateWeapons(float deltaTime) {
  for (const Own<Weapon>& weapon : status.weapons) {
    if (weapon) weapon->Update(deltaTime);
  }
  if (status.meleeAttack) status.meleeAttack->Update(deltaTime);
  if (status.gangAction) status.gangAction->Update(deltaTime);
  if (status.gangSkill) status.gangSkill->Update(deltaTime);
}

void PlayerShared::UpdateStateIntel(float deltaTime) {
  // A crouch begins only while standing, and lasts while walking and reloading.
  const bool keepsCrouch = flag.isCrouch.Value() && (state == State::Walk || state == State::Reload);
  if (actionChecker) flag.isCrouch.SetValue((state == State::Idle || keepsCrouch) && actionChecker->crouch);

  // One frame without trgDodge clears this mark. KeyInput::Dodge holds the trigger back for that
  // frame, after which a new flick counts as unused.
  isFlickUsed &= localCurrentKey.trgDodge;
  if (PlayerState* current = CurrentState()) current->UpdateIntel(localCurrentKey, deltaTime);
}

void PlayerShared::UpdateAction(const KeyInput& key, float deltaTime) {
  if (!CurrentState()) return;
  CurrentState()->UpdateAction(key, deltaTime);
  states->dodge.UpdateActionAlways(deltaTime);
  UpdateRecovery(deltaTime);

  motion.turnAmount = 0;
  motion.isWalkBackward = false;
  // The state is looked up again, because UpdateAction may have switched to another one.
  if (PlayerState* current = CurrentState()) current->UpdateRotation(key, deltaTime);

  // A slow frame counts as several, or a jump would begin too late to clear its gap.
  const int32_t frames = std::max(1, int32_t(deltaTime * 60));
  // A frame of 0.055 s adds 3, and one of 1/120 s still adds 1. A single frame without a fall
  // starts the count over.
  motion.flyingFrameCount = motion.isFall ? motion.flyingFrameCount + frames : 0;
  // When this turns true, the listener from OnCreate stores the last standing position.
  motion.isFlying.SetValue(motion.flyingFrameCount >= BattleParams().player.groundCheck.floorAirCountThreshold);

  UpdateAbility(deltaTime);
  UpdateCard(key, deltaTime);
  UpdateStatusEffect(deltaTime);
  // The checker follows the wanted direction rather than the body's, so its jump box and wall test
  // look where the player wants to go.
  if (actionChecker) actionChecker->object->SetRotation(FromEuler({0, key.actionRotationY, 0}));
  dodgeIncreaseAttackTimeCount = std::max(0.0f, dodgeIncreaseAttackTimeCount - deltaTime);
  for (float& cooldown : voicePlayCooldowns) cooldown = std::max(0.0f, cooldown - deltaTime);
}

// --- State ---

void PlayerShared::SetState(State next) {
  // The new state is already in place when the old one's OnExit runs. Setting the same state again
  // still leaves and re-enters it, and raises the count. The listeners come last, after both
  // states have done their part.
  const State previous = prevState = std::exchange(state, next);
  ++localStateChangeCount;
  if (PlayerState* left = states->Find(previous)) left->OnExit(next);
  if (PlayerState* entered = states->Find(next)) entered->OnEnter(previous);
  if (actor) actor->OnChangedPlayerState(next, previous);
  onStateChanged(next, previous);
}

PlayerState* PlayerShared::CurrentState() const { return states->Find(state); }

float PlayerShared::CurrentActionRotateSpeed() const {
  return CurrentActionSetting().rotateSpeed * (flag.isCrouch.Value() ? actionSettings->crouch.rotateSpeedRate : 1);
}

void PlayerShared::SetVisible(bool visible) {
  // The state changes only if it disagrees with the request: an invisible player who is to be seen
  // goes to Idle, and a visible one who is to hide goes to Invisible. Otherwise the current action
  // goes on.
  if (visible == (state == State::Invisible)) SetState(visible ? State::Idle : State::Invisible);
  flag.isInvisible.SetValue(!visible);
}

// The two flags move as opposites: a player who can't attack can't be hurt either. Enemies and
// knocked-out players keep what they have.
void PlayerShared::ChangeAttackable(bool attackable) {
  if (IsEnemy() || IsKnockOut()) return;
  flag.isCanAttack.SetValue(attackable);
  flag.isInvincible.SetValue(!attackable);
}

bool PlayerShared::IsCockpitTargetPlayer() const {
  const PlayerShared* target = Reach(battle, &StateBattle::cockpit, &Cockpit::targetPlayer);
  // Comparing ids rather than pointers also accepts another object that stands for the same
  // player.
  return target && target->GetObjectId() == GetObjectId();
}

bool PlayerShared::IsCockpitTargetPlayerTeamMember() const {
  const PlayerShared* target = Reach(battle, &StateBattle::cockpit, &Cockpit::targetPlayer);
  return target && target->teamId == teamId;
}

// --- What it may do ---

bool PlayerShared::IsInvincible() const {
  constexpr float DeathClipSeconds = 2;
  if (!battle->rule->CanGiveDamage() || state == State::GangSkill || state == State::Respawn) return true;
  // A dead player can still be hit until the state's timer passes 2 seconds. Being tag dead keeps
  // this protection away.
  if (state == State::Dead && states->dead.actionTimer > DeathClipSeconds && !actor->IsTagDead()) return true;
  // A reservation protects only a player who has the power for it, whatever a client claims.
  const bool awaitsSkill = localCurrentKey.reserveGangSkill && (status.GangSkillPowerRate() >= 1 || !IsServerObject());
  return awaitsSkill || flag.isInvincible.Value();
}

bool PlayerShared::IsWhileHealing() const {
  return status.hp.Value() < float(status.maxHp.Value()) &&
         (status.autoHealStartTime.Rate() >= 1 || statusEffects.Has(Game::Skill::Id::HpHeal));
}

bool PlayerShared::CanUseGangAction() const {
  return CanAttack() && status.gangAction && status.gangAction->CanUseGangAction() && available.isAvailableGangAction &&
         state != State::Stun;
}

bool PlayerShared::CanUseGangSkill() const {
  return CanAttack() && status.gangSkill && available.isAvailableGangSkill && state != State::Stun && battle->rule &&
         battle->rule->CanUseSkill();
}

std::optional<float> PlayerShared::GangActionCost() const {
  const GangActionData* data = status.gangAction ? status.gangAction->DataAs<GangActionData>() : nullptr;
  if (!data) return std::nullopt;
  // With a rate of 0.5, a maximum stamina of 100 and a value of 10, the cost is 60.
  return data->costShieldRate * float(status.maxStamina.Value()) + data->costShieldValue;
}

bool PlayerShared::CanSpendGangActionCost() const {
  const std::optional<float> cost = GangActionCost();
  // An unknown cost counts as unaffordable, and a cost of zero or less is granted whatever the
  // stamina.
  return cost && (*cost <= 0 || *cost <= status.stamina.Value());
}

bool PlayerShared::IsMissionSucceeded() const {
  const Ref<StateBattleTeamSurvival> match = battle->RuleAs<StateBattleTeamSurvival>();
  if (!match || match->totalGetGold.Value().Rate() < 1 || flag.isGameOver.Value()) return false;
  const auto hasGold = [](const auto& mate) { return mate->status.gold.Value() > 0; };
  // Somebody on the team must still hold gold, so an empty team hasn't succeeded. The client's
  // list is used if there is a client; otherwise the server must exist.
  return battle->battleClient ? std::ranges::any_of(battle->battleClient->GetPlayersByTeamId(teamId), hasGold)
                              : std::ranges::any_of(battle->battleServer->GetPlayersByTeamId(teamId), hasGold);
}

bool PlayerShared::TrgGangAction(const KeyInput& key) const {
  // True for as long as the numbers differ, so the request stands until the state's executionId
  // matches it.
  return key.gangActionRequestId != states->gangAction.executionId;
}

bool PlayerShared::TrgGangSkill(const KeyInput& key) const {
  return key.gangSkillRequestId != states->gangSkill.executionId;
}

// --- Placement ---

void PlayerShared::SetStartPosition(const Vec3& position) {
  rigidbody->SetPosition(position);
  initialPosition = motion.lastStandingGroundPosition = position;
}

void PlayerShared::SetStartRotation(const Quat& rotation) {
  rigidbody->SetRotation(rotation);
  initialRotation = rotation;
}

void PlayerShared::SetStartDirection(const Vec3& targetPosition) {
  // Projecting onto the ground plane removes the difference in height and keeps the player
  // upright. A target straight above or below leaves no direction to face.
  SetStartRotation(LookRotation(ProjectOnPlane(targetPosition - GetOwnerPosition(), Axis::Up)));
}

void PlayerShared::SetTakeOff(const Quat& busRotation) {
  SetStartRotation(busRotation);
  SetState(State::TakeOff);
  BeginTakeOffGrace();
}

void PlayerShared::SetBusrunTimeout() {
  SetState(State::Idle);
  BeginTakeOffGrace();
}

// Sets the same pair of flags as ChangeAttackable(false), but without its exceptions for enemies
// and knocked-out players. The time is stored so that the grace can be measured from here.
void PlayerShared::BeginTakeOffGrace() {
  flag.isInvisible.SetValue(false);
  takeOffTime = battle->Time();
  flag.isCanAttack.SetValue(false);
  flag.isInvincible.SetValue(true);
}

void PlayerShared::OnTriggerStay(Collider& other) {
  if (!actionChecker || other.object->Layer() != Game::LayerBattleArea) return;
  // The collider may sit on a child of the gimmick, hence the search through the parents.
  if (const auto gimmick = other.object->GetInParents<StageGimmickBase>())
    actionChecker->OnGimmickStay(*gimmick, *this);
}

void PlayerShared::OnTriggerExit(Collider& other) {
  if (!actionChecker || other.object->Layer() != Game::LayerBattleArea) return;
  // Leaving the trigger clears the flag at once instead of letting it run out.
  if (const auto gimmick = other.object->GetInParents<StageGimmickBase>()) actionChecker->OnGimmickExit(*gimmick);
}

void PlayerShared::OnCollisionEnter(const Collision& collision) {
  constexpr float EffectDepth = 0.15f;
  // Only a client's view of other players goes on from here; server objects and the local player
  // show no effect.
  if (IsServerObject() || IsPlayerClientAndLocalPlayer() || collision.contacts.empty()) return;
  if (!collision.other.object->Get<StageInvisibleWall>()) return;
  const ContactPoint& contact = collision.contacts.front();
  const Vec3 point = contact.point + contact.normal * EffectDepth;
  EffectManager::I()->CreateEffect({.path = EffectManager::FxPathWall,
                                    .position = {point.x, CenterPosition().y, point.z},
                                    .rotation = LookRotation(contact.normal)});
}

void PlayerShared::ApplyPullPosition(const Vec3& targetPosition) {
  const Vec3 way = targetPosition - GetOwnerPosition();
  // Two rays, at the body's centre and one unit above it, look for obstacles on the way. The first
  // one that hits decides.
  for (const Vec3& height : {CenterPositionOffset(), CenterPositionOffset() + Axis::Up}) {
    const Ray ray{GetOwnerPosition() + height, Normalized(way)};
    if (const RaycastHit hit = Physics::Raycast(ray, glm::length(way), {ObstacleLayers, *object})) {
      // Taking the height off turns the hit point back into a position for the body, and the
      // radius keeps it out of the wall. A hit 6 units along the way with a radius of 0.5 stops
      // the pull at 5.5.
      return rigidbody->MovePosition(hit.point - height - ray.direction * colliderActor->Radius());
    }
  }
  rigidbody->MovePosition(targetPosition);
}

}  // namespace Qel
