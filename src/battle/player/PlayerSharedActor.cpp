// What passes between a player and its model.

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "assets/ResourceManager.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/Reticle.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/Weapon.h"
#include "engine/scene/Template.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

// Ties a fighter to its animated model in both directions. CreateActor instantiates the model and
// subscribes to the events of its clips, which then reach a weapon, the gang skill or the current
// state. In return the model asks for motion, aim, velocities and outline, and the answers are put
// together on each call from status, motion, states and the settings. Equipment and state are
// looked up when an event arrives, so a change of either needs no new subscription.
ActorMotion::State ActorStateOf(PlayerStateId state) {
  using enum PlayerStateId;
  switch (state) {
    case Idle:
    case Walk: return ActorMotion::State::IdleOrWalk;
    case Dash: return ActorMotion::State::Dash;
    case DashClimb: return ActorMotion::State::DashClimb;
    case Dodge: return ActorMotion::State::Dodge;
    case Aim: return ActorMotion::State::Aim;
    case Reload: return ActorMotion::State::Reload;
    case GangAction: return ActorMotion::State::GangAction;
    default: return ActorMotion::State::Other;
  }
}

// By the number that a clip's event gives it.
Weapon* WeaponNumbered(const PlayerStatus& status, int32_t number) {
  // The gang skill's number is absent because that skill is no Weapon; it gives null here, like an
  // unknown number, and callers must check for it.
  switch (number) {
    case 0: return status.CurrentWeapon().Get();
    case 1: return status.gangAction.Get();
    case 2: return status.meleeAttack.Get();
    default: return nullptr;
  }
}
constexpr int32_t GangSkillNumber = 3;

}  // namespace

// `handler` must be the class of TimelineEventHandler or one derived from it, since the cast of
// the added component is unchecked.
void PlayerShared::CreateActor(ComponentClass& handler) {
  const Game::Character& character = userData.characterCustomData.value();
  const std::string path = character.modelType == Game::CharacterModelType::Combined
                               ? Game::CharacterRoster::At(character.characterId).BattleActorPrefabPath()
                               : character.uniqueModelPath;
  actor = Instantiate(ResourceManager::I()->RequireAsset<Template>(path), object)->Get<Actor>();
  // Player and character are set before the loop below, so that a component can already rely on
  // them in OnSetupComplete.
  actor->player = this;
  actor->character = character;

  // Parts of the model that start inactive are told their role as well; otherwise they would lack
  // it once switched on.
  for (const auto& component : actor->object->GetAllInChildren<IActorComponent>(Inactive::Include)) {
    component->OnSetupComplete(ActorRole());
  }
  timelineEventHandler = &static_cast<TimelineEventHandler&>(actor->object->Add(handler));
  timelineEventHandler->onSkill.Add(this, &PlayerShared::OnTimelineEventSkill);
  // The skill is checked at each event, because a player may carry none while its clips still send
  // the event.
  timelineEventHandler->onSpecialSkill.Add(this, [this](int index, float powerRate, int attr) {
    if (status.gangSkill) status.gangSkill->OnTimelineEventSpecialSkill(index, powerRate, attr);
  });
  timelineEventHandler->onCancelable.Add(this, [this](int cancelAttr) {
    if (PlayerState* current = CurrentState()) current->OnCancelable(cancelAttr);
  });
  // Only the command and its whole numbers go on; the strings and the fractions of the event are
  // dropped.
  timelineEventHandler->onCustomEvent.Add(
      this, [this](std::string_view command, std::span<const std::string>, std::span<const int> numbers,
                   std::span<const float>) { OnTimelineEventCustom(command, numbers); });
}

void PlayerShared::OnTimelineEventSkill(const HeroAttackEvent& event) {
  using enum HeroAttackEvent::AttackType;
  // A legacy event carries the weapon number itself, while the newer types are mapped to the same
  // numbers: Melee becomes 2 and so reaches status.meleeAttack. What is left over gets the gang
  // skill's number, for which WeaponNumbered returns null, so the event ends here.
  const int32_t number = event.attack_type == Legacy       ? event.skill_index
                         : event.attack_type == Weapon     ? 0
                         : event.attack_type == GangAction ? 1
                         : event.attack_type == Melee      ? 2
                                                           : GangSkillNumber;
  if (auto* weapon = WeaponNumbered(status, number)) weapon->OnTimelineEventSkill(event);
}

void PlayerShared::OnTimelineEventCustom(std::string_view command, std::span<const int32_t> numbers) {
  // Missing numbers count as 0. An "attackable" without numbers therefore switches the flag off,
  // and a "cancelable" without numbers goes to the current weapon with the value 0.
  const int32_t first = numbers.empty() ? 0 : numbers[0];
  const int32_t value = numbers.size() < 2 ? 0 : numbers[1];
  // The first number is a weapon only for "cancelable" and "animation". For the two flags it means
  // on or off, and the weapon found here stays unused.
  Weapon* weapon = WeaponNumbered(status, first);

  if (command == "attackable") isAttackable = first != 0;
  if (command == "throwable") isThrowable = first != 0;
  if (command == "cancelable" && weapon) weapon->OnTimelineEventCancelable(value);
  if (command == "animation") {
    // The gang skill needs its own branch, as `weapon` is null for its number. With the numbers 3
    // and 7 the skill gets animation 7; with 2 and 7 the melee attack gets it. The cast gives both
    // branches the common base type.
    Equipment* target = first == GangSkillNumber ? static_cast<Equipment*>(status.gangSkill.Get()) : weapon;
    if (target) target->OnTimelineEventAnimation(value);
  }
}

ActorType PlayerShared::ActorRole() const {
  // The server is asked first, since the other two roles exist only on a client. The local
  // player's twin answers true to both checks below and so counts as Client, which leaves Local to
  // the one that is steered.
  if (IsServerObject()) return ActorType::Server;
  return IsLocalPlayer() && !IsPlayerClientAndLocalPlayer() ? ActorType::Local : ActorType::Client;
}

ActorMotion PlayerShared::GetActorMotion() const {
  // A snapshot by value. Reloading is asked of the aim state too, because a reload can run while
  // the player keeps aiming and `state` alone would not show it. The inputs come from the key that
  // this frame acts on, not from the one still being gathered.
  ActorMotion told{.state = ActorStateOf(state),
                   .isKnockOut = IsKnockOut(),
                   .isAttack = flag.isAttack.Value(),
                   .isCrouch = flag.isCrouch.Value(),
                   .isReloading = state == State::Reload || states->aim.IsReloading(),
                   .isOnSlope = motion.isOnSlope,
                   .isWalkBackward = motion.isWalkBackward,
                   .turnAmount = motion.turnAmount,
                   .moveMagnitude = motion.moveMagnitude,
                   .steeringRotationSpeed = states->dash.steeringRotationSpeed,
                   .groundPosition = motion.groundPosition,
                   .isInputWalk = localCurrentKey.isInputWalk,
                   .isInputDash = localCurrentKey.isInputDash,
                   .isInputRevolver = localCurrentKey.isInputRevolver,
                   .worldDirection = localCurrentKey.worldDirection};
  // Enemies, and players whose settings are not there yet, keep the default speeds of ActorMotion.
  // The list below is filled by position, so its order must match the fields of `speeds`.
  if (actionSettings && !IsEnemy()) {
    const ActionSettings::Walk& walk = actionSettings->walk;
    told.speeds = {walk.walkMotionSpeed, walk.aimingWalkMotionSpeed, walk.crouchWalkMotionSpeed,
                   actionSettings->dash.dashMotionSpeed, actionSettings->dodge.dodgeMotionSpeed};
  }
  return told;
}

ActorAim PlayerShared::GetActorAim() const {
  // Must come before CharacterSettings, which reads through actionSettings without a check.
  if (!actionSettings) return {};
  const ActionSettings::Character& character = CharacterSettings();
  const Ref<Weapon> weapon = status.CurrentWeapon();
  return {.useAimIK = weapon && weapon->Data().useAimIK,
          .isBot = IsBot(),
          .attackTarget = attackTarget ? std::optional(attackTarget->GetAimTargetPosition()) : std::nullopt,
          .centerPosition = CenterPosition(),
          .attackRotation = localCurrentKey.GetAttackRotation(),
          .adjust = {character.aimIKYawAdjustIfLocalPlayer, character.aimIKPitchAdjustIfLocalPlayer,
                     character.aimIKPitchAdjustIfLocalPlayerNearDistanceThreshold,
                     character.aimIKPitchAdjustIfLocalPlayerNearDistanceMaxDegree}};
}

ActorVelocities PlayerShared::ExchangeVelocities(const ActorVelocities& next) {
  // Stores the new velocities and returns the ones they replace, in a single step. If the move
  // velocity was 3 forward and `next` brings 5, the caller gets 3 and motion holds 5.
  return {std::exchange(motion.moveVelocity, next.move), std::exchange(motion.forceVelocity, next.force)};
}

std::optional<float> PlayerShared::CharacterHeight() const {
  // Empty until the settings are set, so the caller can tell an unknown height from a real one.
  return actionSettings ? std::optional(CharacterSettings().height) : std::nullopt;
}

bool PlayerShared::HasBattleClient() const { return battle && battle->battleClient; }

std::optional<Vec3> PlayerShared::ReticleLookAtPosition() const {
  constexpr float UnarmedRange = 100;
  const Ref<Weapon> weapon = status.CurrentWeapon();
  // The weapon's range sets how far the look-at point may be sought; with empty hands the fixed
  // range stands in for it.
  return Reticle::LookAtPosition(*this, weapon ? weapon->Range() : UnarmedRange);
}

OutlineController* PlayerShared::ActorOutlineController() const {
  return Reach(battle, &StateBattle::outlineController);
}

ActorOutline PlayerShared::InitialOutline() const {
  if (IsServerObject()) return {};
  // Only a living team mate of the watched player counts as a friend. The watched player itself is
  // left out, and so is the local player even while the cockpit watches someone else.
  const bool isFriend =
      !IsLocalPlayer() && !IsCockpitTargetPlayer() && IsCockpitTargetPlayerTeamMember() && !IsKnockOut();
  const BattleParamSettings::Common& common = BattleParams().common;
  // Colour and scale are the friend's for both kinds; the kind alone tells the two cases apart.
  return {isFriend ? ActorOutline::Kind::Friend : ActorOutline::Kind::Excluded, common.outlineColorFriend,
          common.outlineScaleFriend};
}

void PlayerShared::GetFxAdditionalNames(std::vector<std::string>& names) const {
  using Set = Game::Skill::AttackSetId;
  using Id = Game::Skill::Id;
  // Names are appended, so several can apply at once and what the list already holds stays.
  // HasOfSet asks for a whole attack set, Has for one single skill id.
  if (statusEffects.HasOfSet(Set::Stun)) names.emplace_back(EffectManager::FxAdditionalStun);
  if (statusEffects.HasOfSet(Set::Poison)) names.emplace_back(EffectManager::FxAdditionalPoison);
  if (statusEffects.Has(Id::IgnoreGuardAttack)) names.emplace_back(EffectManager::FxAdditionalPenetrate);
  if (statusEffects.HasOfSet(Set::DownMoveSpeed)) names.emplace_back(EffectManager::FxAdditionalDebuffSpeed);
  if (statusEffects.Has(Id::PaintAttack)) names.emplace_back(EffectManager::FxAdditionalPaint);
  if (statusEffects.HasOfSet(Set::Diarrhea)) names.emplace_back(EffectManager::FxAdditionalDiarrhea);
}

const Game::Fx* PlayerShared::LoadingFx() const { return &BattleParams().player.fxLoading; }

void PlayerShared::OnEffectPlayed(SceneObject& effect) {
  // A state without behaviour has no object to tell, and the effect then plays without it.
  if (PlayerState* current = CurrentState()) current->OnEffectPlayed(effect);
}

}  // namespace Qel
