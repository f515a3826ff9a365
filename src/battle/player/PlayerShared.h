#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "actor/IActorOwner.h"
#include "battle/attack/AimTarget.h"
#include "battle/attack/DamageQueue.h"
#include "battle/player/KeyInput.h"
#include "battle/player/PlayerRecords.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "battle/session/UserData.h"
#include "battle/settings/ActionSettings.h"
#include "battle/status/StatusEffectList.h"
#include "core/StepOrder.h"
#include "engine/physics/ContactListeners.h"
#include "engine/scene/Layers.h"

namespace Qel {

class Actor;
class CapsuleCollider;
class Cockpit;
class GangSkill;
class PlayerActionChecker;
class PlayerState;
class Rigidbody;
class StateBattle;
class TimelineEventHandler;
struct HeroAttackEvent;
struct PlayerStates;
namespace Battle {
class Card;
}

// A fighter, whether a user, a bot or an enemy, as all of the battle sees it. Each exists in up to three roles:
// PlayerServer decides, PlayerClient shows what the server sends, and LocalPlayer is the one that this device steers.
// All three run the same states (player/states) and carry the same weapons.
class PlayerShared : public AimTarget, public IActorOwner, public ITriggerListener, public ICollisionListener {
 public:
  using State = PlayerStateId;
  static constexpr int StepOrder = StepPlace::Players;
  static constexpr int32_t NoEnemy = -1;
  static constexpr float FastestFall = -50;  // a vertical speed

  static bool IsKnockOut(State state) { return state == State::Dying || state == State::Dead; }
  static bool IsDashActionState(State state) { return state >= State::Dash && state <= State::DashClimb; }
  // Drawn from the settings, in steps of 50.
  static int32_t GetPlayerInitialGold();
  static int32_t GetEnemyInitialGold();

  PlayerShared();
  ~PlayerShared() override;
  void Fields(FieldVisitor& f) override;
  void FixedStep() override;

  // Once `battle`, `userData` and `actor` are set: takes the gang's settings, cards and weapons, and enters Idle.
  virtual void Setup();

  // --- Role ---
  virtual bool IsClient() const { return false; }
  // Also true for the local player's hidden twin.
  virtual bool IsLocalPlayer() const { return false; }
  virtual bool IsPlayerClientAndLocalPlayer() const { return false; }
  bool IsEnemy() const { return enemyType >= 0; }
  bool IsBot() const { return flag.isBot.Value(); }
  int32_t TeamId() const override { return teamId; }
  // Whether the cockpit shows this player, in any of its roles.
  bool IsCockpitTargetPlayer() const;
  bool IsCockpitTargetPlayerLocal() const override { return IsLocalPlayer() && IsCockpitTargetPlayer(); }
  bool IsCockpitTargetPlayerTeamMember() const;

  // --- State ---
  State GetState() const { return state; }
  State PrevState() const { return prevState; }
  // Runs the exit and the entry at once, also if the state stays the same.
  void SetState(State next);
  int32_t LocalStateChangeCount() const { return localStateChangeCount; }
  PlayerStates& States() const { return *states; }
  // Null for a state that has no behaviour.
  PlayerState* CurrentState() const;
  // Lets the present state decide on `localCurrentKey`. Whoever drives the player calls it once a frame.
  void UpdateStateIntel(float deltaTime);
  const ActionSettings::Action& CurrentActionSetting() const { return actionSettings->GetActionByState(state); }
  float CurrentActionRotateSpeed() const;
  const ActionSettings::Character& CharacterSettings() const { return actionSettings->character; }
  void SetVisible(bool visible);
  // Lets it attack and be hurt, or neither. Enemies and the dead stay as they are.
  void ChangeAttackable(bool attackable);

  // --- What it may do now ---
  bool IsKnockOut() const { return IsKnockOut(state); }
  bool IsDashActionState() const { return IsDashActionState(state); }
  bool IsInvincible() const;
  bool IsWhileHealing() const;
  bool CanWalk() const { return available.isAvailableWalk; }
  bool CanDash() const { return available.isAvailableDash; }
  bool CanSprint() const { return available.isAvailableSprint; }
  bool CanDodge() const { return available.isAvailableDodge && !isFlickUsed; }
  bool CanAim() const { return available.isAvailableAim && status.CurrentWeapon(); }
  bool CanAttack() const { return flag.isCanAttack.Value(); }
  bool CanUseGangAction() const;
  bool CanUseGangSkill() const;
  bool CanUseBullet() const { return CanAttack() && available.isAvailableBullet; }
  bool CanUseCard() const { return CanUseSkill() && !IsKnockOut(); }
  bool CanUseSkill() const { return state != State::Invalid && state != State::Dead && state != State::Invisible; }
  // In stamina; nothing for a player without a gang action.
  std::optional<float> GangActionCost() const;
  bool CanSpendGangActionCost() const;
  // In a team battle: the players together hold the target gold, its team holds some, and it is still in the match.
  bool IsMissionSucceeded() const;
  // Whether the key holds a request that has not been carried out.
  bool TrgGangAction(const KeyInput& key) const;
  virtual bool TrgGangSkill(const KeyInput& key) const;

  // --- Placement ---
  virtual void SetStartPosition(const Vec3& position);
  void SetStartRotation(const Quat& rotation);
  void SetStartDirection(const Vec3& targetPosition);
  // Jumps off the bus, and is safe but unarmed for a while.
  void SetTakeOff(const Quat& busRotation);
  // The same without the jump.
  void SetBusrunTimeout();
  // Moves the body towards that place, as far as no obstacle is in the way.
  void ApplyPullPosition(const Vec3& targetPosition);

  // The stage's gimmicks, and its edge.
  void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
  void OnTriggerStay(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  void OnCollisionEnter(const Collision& collision) override;

  // --- Stats ---
  // Derives life, attack and speed from the gang, its level, its ability and its cards.
  void UpdateChangeableStatus();
  float DodgeIncreaseAttackRate() const;
  // The share that its status effects and a recent dodge add to that attack.
  float AttackBonus(const AttackParam& attack) const {
    return statusEffects.AttackRate(attack.attr) + DodgeIncreaseAttackRate();
  }
  // Null for an empty or unknown slot index.
  Battle::Card* GetCard(int32_t slotIndex) const;
  // Whether cards and their riders act on this attack of the player's.
  bool IsAbleToApplyCardEffect(const AttackParam& attack) const;

  // --- As a target, and what it sees ---
  bool IsValidAimTarget() const override;
  std::string_view GetOwnerName() const override { return userData.name; }
  float GetOwnerHPRate() const override;
  const Battle::StatusEffectList* StatusEffects() const override { return &statusEffects; }
  Vec3 GetOwnerPosition() const override;
  Quat GetOwnerRotation() const;
  Vec3 GetAimTargetOffset() const override;
  Vec3 CenterPosition() const override { return GetOwnerPosition() + CenterPositionOffset(); }
  Vec3 CenterPositionOffset() const;
  Vec3 HeadPosition() const;
  // `sightAngle` is the whole opening, in degrees.
  bool IsTargetInsight(const Vec3& position, float sightAngle, LayerMask obstacles) const;
  bool IsTargetInsight(const Vec3& position, float sightAngle) const;
  bool IsTargetInsight(const AimTarget& target, float sightAngle) const;
  // What it has shot at in the last moments.
  Ref<AimTarget> LastAttackTarget() const;
  void SetLastAttackTarget(Ref<AimTarget> target);
  float AimingCameraSpeedRate() const;
  float AimingGyroSpeedRate() const;

  // --- Hits ---
  // One of its attacks has landed.
  virtual void OnAttackHit(const AttackParam& attack, AimTarget& target);
  // What such a hit sounds like; empty for the common sound.
  std::string_view HitSePath(const AttackParam& attack) const;
  // It was hurt; without an attack, its life has changed in another way.
  virtual void OnDamageFromEnemy(const AttackParam* attack);
  // Plays the flinch for a hit that travels in this direction.
  void SetDamage(const Vec3& direction);
  virtual void OnDie() {}
  virtual void OnRespawn() {}

  // --- Presentation ---
  // Puts the model below the player, with `handler` on it, which hands the events of its clips to the weapons and the
  // states. The caller goes on with the actor's Setup. Throws if the model is not loaded.
  void CreateActor(ComponentClass& handler);
  virtual void CreateGangSkillReserveEffect() {}
  virtual void DeleteGangSkillReserveEffect() {}

  // --- What the actor asks (PlayerSharedActor.cpp) ---
  ActorType ActorRole() const override;
  Ref<Rigidbody> ActorBody() const override { return rigidbody; }
  ActorMotion GetActorMotion() const override;
  ActorAim GetActorAim() const override;
  ActorVelocities ExchangeVelocities(const ActorVelocities& next) override;
  std::optional<float> CharacterHeight() const override;
  bool HasBattleClient() const override;
  bool IsSoloInBattle() const override { return isSolo; }
  bool HasCockpit() const override { return bool(cockpit); }
  std::optional<Vec3> ReticleLookAtPosition() const override;
  OutlineController* ActorOutlineController() const override;
  ActorOutline InitialOutline() const override;
  Ref<Collider> GroundCollider() const override { return motion.groundCollider; }
  void GetFxAdditionalNames(std::vector<std::string>& names) const override;
  void OnEffectPlayed(SceneObject& effect) override;
  const Game::Fx* LoadingFx() const override;
  std::span<float> VoicePlayCooldowns() override { return voicePlayCooldowns; }

  Event<State, State> onStateChanged;  // the new state, the previous one
  Event<PlayerShared&, const AttackParam&> onDamage;
  Event<PlayerShared&, const AttackParam*> onDamageFromEnemy;
  Event<> onAttack;  // a weapon or skill has fired

  // Who it is.
  Ref<StateBattle> battle;
  Battle::UserData userData;
  int32_t teamId = 0;
  bool isSolo = true;         // it came without a team from the lobby
  int32_t teamRemainCnt = 0;  // its living team mates
  int32_t teamMemberCnt = 0;
  int32_t busRouteIndex = 0;
  int32_t enemyType = NoEnemy;
  AssetRef<ActionSettings> actionSettings;  // Setup takes the gang's, unless this is set before

  // What it is made of.
  Ref<Rigidbody> rigidbody;
  Ref<CapsuleCollider> colliderActor;
  Ref<CapsuleCollider> colliderActorPush;
  Ref<Collider> colliderActorSliding;
  Ref<Collider> colliderActorGetOver;
  Ref<Actor> actor;
  Ref<TimelineEventHandler> timelineEventHandler;
  Ref<PlayerActionChecker> actionChecker;  // enemies have none
  Ref<Cockpit> cockpit;                    // only of the player that it steers or watches

  // How it is doing.
  KeyInput localTempKey;     // gathered during the frame
  KeyInput localCurrentKey;  // what this frame acts on
  PlayerFlags flag;
  ActionAvailable available;
  PlayerStatus status;
  PlayerResult result;
  PlayerMotion motion;
  std::vector<Own<Battle::Card>> cards;
  Battle::StatusEffectList statusEffects;
  Ref<AimTarget> attackTarget;
  std::optional<Vec3> botAimPosition;  // where a bot shoots, with its error
  std::optional<AttackParam> causeOfDying;
  bool isAttackable = false;  // its clips set these two
  bool isThrowable = false;
  float dodgeIncreaseAttackTimeCount = 0;
  bool isFlickUsed = false;  // by a dodge; its trigger stays set for a while, and on the server until the next update
  float takeOffTime = -1;    // battle time; negative before it has left the bus
  Vec3 initialPosition;
  Quat initialRotation;

  int32_t localTimeCount = 0;  // its frames so far

  // What the other end of the wire has last reported.
  int32_t lastSyncTime = 0;  // 0 before the first report
  Vec3 lastSyncPosition;
  Quat lastSyncRotation;
  std::optional<Vec2> syncLookPointEulerAngles;
  bool isSyncServerState = true;

 protected:
  void OnCreate() override;
  void OnDestroy() override;

  // It has left the bus. An override calls this first.
  virtual void BeginTakeOffGrace();
  void UpdateWeapons(float deltaTime);
  // What every role does with the frame's key: the state's action and turn, recovery, ability, cards, status effects.
  void UpdateAction(const KeyInput& key, float deltaTime);
  // Counts the time since the last hit. Returns whether healing begins in this step.
  bool AdvanceHealTimer(float deltaTime);

  // Enters the state of a reaction that knocks it off its feet. False for the others.
  bool EnterHitState(AttackReaction reaction);
  virtual void UpdateRecovery(float deltaTime) = 0;
  virtual void UpdateStatusEffect(float deltaTime) = 0;

  // To the copy cards of the players nearby.
  void OfferCardForCopying(const Battle::Card& used) const;

  DamageQueue attackParamBuffer;

 private:
  // The weapon, melee attack or gang action that struck; null for a special skill and for what is no blow.
  Weapon* WeaponOf(const AttackParam& attack) const;

  void SetupCards();
  void UpdateCard(const KeyInput& key, float deltaTime);
  void SetupWeapons();
  void SetupBody();
  void OnChangedLevel();
  void UpdateAbility(float deltaTime);
  void OnTimelineEventSkill(const HeroAttackEvent& event);
  void OnTimelineEventCustom(std::string_view command, std::span<const int32_t> numbers);

  std::unique_ptr<PlayerStates> states;
  State state = State::Invalid;
  State prevState = State::Invalid;
  int32_t localStateChangeCount = 0;
  Ref<AimTarget> lastAttackTarget;
  int32_t lastAttackFrame = 0;
  std::array<float, 3> voicePlayCooldowns{};  // by motion group
};

}  // namespace Qel
