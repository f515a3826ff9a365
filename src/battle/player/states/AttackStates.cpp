/*
 * Runs a player's attacks: aiming and firing, reloading, the melee strike, the gang action with
 * its charging, and the special skill. The states keep the order of events, while the weapon or
 * skill object does the work. Aim, the gang action and the skill tell that object of their start
 * and end in OnEnter and OnExit. Decide lets a weapon read the keys before it picks the next
 * state, and UpdateAction then lets the weapon act. Animator tags tell when a clip is over, but
 * count only after a shortest time.
 */
#include "battle/player/states/AttackStates.h"

#include "actor/Actor.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerActionChecker.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/Reticle.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/MeleeAttack.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/DestroyTimer.h"
#include "render/effects/InOutEffect.h"
#include "render/fx/Fx.h"

namespace Qel {

namespace {

// A clip has had the time to begin by then, so that its tag tells its end.
constexpr float ShortestReload = 0.5f;
constexpr float ShortestAttackClip = 0.75f;

void ShowCharge(const PlayerShared& player, float fillAmount) {
  if (player.cockpit && player.cockpit->uiBattleVirtualPad) {
    player.cockpit->uiBattleVirtualPad->SetChargeOverlapFillAmount(fillAmount);
  }
}

// For an effect of an action that was cancelled. One that ends by itself, such as a puff of smoke, may do so.
void CutShort(SceneObject& effect) {
  if (effect.Get<DestroyTimer>()) return;
  const Ref<InOutEffect> phases = effect.Get<InOutEffect>();
  // Without phases there is no ending to play, so the effect is switched off at once. One that is
  // already playing out is left alone, as another PlayOut would start its ending again.
  if (!phases) return effect.SetActive(false);
  if (!phases->IsPlayingOut()) phases->PlayOut(/*reset=*/true, 0);
}

// A strike goes for players and drones, never for chests.
bool IsMeleeCandidate(const PlayerShared& owner, const Ref<AimTarget>& target) {
  return target && target->GetObjectId() != owner.GetObjectId() && target->IsValidAimTarget() &&
         !target.As<TreasureChestShared>();
}

}  // namespace

// --- Aim. Only a player with a main weapon enters it ---

bool PlayerStateAim::CanMeleeAttack() const { return owner.GetState() == State::Aim && meleeAttackTarget; }

bool PlayerStateAim::IsReloading() const {
  // The overheat flag is asked besides the phase, because UpdatePhase leaves an overheated sniper
  // rifle in Default.
  return owner.GetState() == State::Aim && (phase == Phase::Reload || owner.status.CurrentWeapon()->isOverheat);
}

void PlayerStateAim::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  Weapon& weapon = *owner.status.CurrentWeapon();
  // The phase outlasts the state. A reload broken off at 0.3 s goes on from there, since
  // reloadTimer isn't reset, and needs at least 0.2 s more. An overheat that has cooled meanwhile
  // becomes Default. A hot weapon overrides both.
  if (weapon.isOverheat) {
    phase = Phase::Overheat;
  } else if (phase != Phase::Reload) {
    phase = Phase::Default;
  }

  Actor& actor = *owner.actor;
  actor.SetInteger(Actor::hash_int_prev_state_type, previous == State::Reload ? 3 : 0);
  actor.SetTrigger(Actor::hash_trg_state_aim);
  actor.SetInteger(Actor::hash_int_lower_front_leg_type, static_cast<int>(actor.aimFrontLegType));
  actor.SetWeaponType(0);
  actor.InitAimIK();
  weapon.StartAimState();
}

void PlayerStateAim::OnExit(State) {
  owner.flag.isAttack.SetValue(false);
  owner.status.CurrentWeapon()->EndAimState();
}

// The weapon and its phase are updated before the next state is chosen, so that the choice rests
// on this frame's ammo and heat. Aim then lasts while the key asks for it or a shot is under way,
// but flying ends it in either case.
void PlayerStateAim::Decide(KeyInput& key, float deltaTime) {
  if (WaitForGangSkill(key)) return;
  Weapon& weapon = *owner.status.CurrentWeapon();
  weapon.UpdateAimIntel(key, deltaTime);
  UpdatePhase(weapon, deltaTime);
  if (owner.ActorRole() == ActorType::Local || owner.IsBot()) FindMeleeTarget(key);

  if (owner.motion.isFlying.Value()) return owner.States().fly.Begin();
  if (weapon.IsContinuedAim(key) || !weapon.IsFireEnd()) return;
  // Without a heat gauge, this way out restores full ammo. The way to Fly returns earlier and
  // leaves the count as it is.
  if (!weapon.UsesHeatGauge()) weapon.ammo = weapon.AmmoMax();
  owner.SetState(key.boolMeleeAttack && owner.status.meleeAttack ? State::MeleeAttack : State::Idle);
}

// The cast gives null for a missing melee weapon or one of another kind, and then there is no
// target. The result overwrites the key's flag before Decide reads it to choose between
// MeleeAttack and Idle.
void PlayerStateAim::FindMeleeTarget(KeyInput& key) {
  const auto* melee = dynamic_cast<const WeaponMeleeAttackShared*>(owner.status.meleeAttack.Get());
  const Ref<AimTarget> candidate = owner.IsBot() ? owner.attackTarget : Reticle::PreferredTarget(owner);
  meleeAttackTarget = melee && IsMeleeCandidate(owner, candidate) && melee->CanReach(*candidate) ? candidate : nullptr;
  key.boolMeleeAttack = owner.localTempKey.boolMeleeAttack = CanMeleeAttack();
}

void PlayerStateAim::BeginPhase(Weapon& weapon, Phase next) {
  phase = next;
  reloadTimer = 0;
  if (next == Phase::Default) {
    weapon.OnReloadEnd();
    owner.actor->InitAimIK();
  } else {
    owner.actor->SetReloadMotionType(Actor::ReloadMotionType::AimingToAiming);
    weapon.OnReloadStart();
  }
}

// Default turns to Reload when less than one round is left, which is tested before heat. Reload
// lasts at least 0.5 s and until the clip's tag is gone, then fills the ammo. Overheat has no
// timer: it waits for the weapon to cool and the clip to end, and leaves the ammo alone.
void PlayerStateAim::UpdatePhase(Weapon& weapon, float deltaTime) {
  using AimType = WeaponData::AimType;
  const AimType aimType = weapon.Data().aimType;
  switch (phase) {
    case Phase::Default:
      if (aimType == AimType::Throw) return;
      if (weapon.Data().requireReload && weapon.ammo < 1) return BeginPhase(weapon, Phase::Reload);
      if (weapon.isOverheat && aimType != AimType::SniperRifle) BeginPhase(weapon, Phase::Overheat);
      return;
    case Phase::Reload:
      reloadTimer += deltaTime;
      if (reloadTimer < ShortestReload || owner.actor->IsTagReload()) return;
      weapon.ammo = weapon.AmmoMax();
      return BeginPhase(weapon, Phase::Default);
    case Phase::Overheat:
      if (!weapon.isOverheat && !owner.actor->IsTagReload()) BeginPhase(weapon, Phase::Default);
      return;
  }
}

void PlayerStateAim::UpdateAction(const KeyInput& key, float deltaTime) {
  PlayerState::UpdateAction(key, deltaTime);
  Weapon& weapon = *owner.status.CurrentWeapon();
  // Decide makes the same call. If both ran for one player in a frame, reloadTimer would count
  // that frame twice and reach 0.5 s in half the time.
  if (owner.ActorRole() == ActorType::Client) UpdatePhase(weapon, deltaTime);
  weapon.UpdateAimAction(key, deltaTime);
  if (!weapon.trgFire) return;
  owner.actor->Fire();
  if (owner.attackTarget) owner.SetLastAttackTarget(owner.attackTarget);
}

void PlayerStateAim::UpdateMove(const KeyInput& key, float deltaTime) {
  Weapon& weapon = *owner.status.CurrentWeapon();
  weapon.IsOverrideMove() ? weapon.UpdateOverrideMove(key, deltaTime) : Move(key, deltaTime);
}

// --- Reload ---

void PlayerStateReload::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.isAttackable = owner.isThrowable = false;
  owner.actor->SetReloadMotionType(Actor::ReloadMotionType::AimingToAiming);
  owner.actor->SetTrigger(Actor::hash_trg_state_reload);
  owner.actor->SetTrigger(Actor::hash_trg_state_reload_upper);
}

// Refills whichever way the state is left, so Decide only has to change the state. A dash after
// 0.1 s ends with full ammo as well.
void PlayerStateReload::OnExit(State) {
  Weapon& weapon = *owner.status.CurrentWeapon();
  if (weapon.Data().requireReload) weapon.ammo = weapon.AmmoMax();
}

void PlayerStateReload::Decide(KeyInput& key, float) {
  if (WaitForGangSkill(key)) return;
  // The order of these tests is their precedence: with walk and aim both held, walk wins. Aim
  // breaks the reload off only while rounds are left. With none, a held aim key takes effect when
  // the clip has ended.
  if (owner.actionChecker && owner.actionChecker->crouch) return owner.SetState(State::Idle);
  if (key.isInputWalk) return owner.SetState(State::Walk);
  if (key.isInputDash) return owner.SetState(State::Dash);
  if (key.trgDodge && owner.CanDodge()) return owner.SetState(State::Dodge);
  if (key.boolAiming && owner.status.CurrentWeapon()->ammo > 0) return owner.SetState(State::Aim);
  if (key.trgEmotion) return owner.SetState(State::Emotion);
  if (actionTimer >= ShortestReload && !owner.actor->IsTagReload()) {
    owner.SetState(key.boolAiming ? State::Aim : State::Idle);
  }
}

// --- Melee ---

void PlayerStateMeleeAttack::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_melee_attack);
  cancelAttr = 0;
  if (owner.IsServerObject()) ++owner.result.meleeAttackCount;
}

Vec3 PlayerStateMeleeAttack::GetInitialForceDirection() const { return owner.object->Forward(); }

void PlayerStateMeleeAttack::Decide(KeyInput& key, float deltaTime) {
  owner.status.meleeAttack->UpdateAimIntel(key, deltaTime);
  // The weapon's update may have changed the state itself. Without the first test, Idle could
  // replace what it has chosen.
  if (owner.GetState() != State::MeleeAttack || CheckCancelAction(key, cancelAttr)) return;
  if (actionTimer >= ShortestAttackClip && !owner.actor->IsTagMeleeAttack()) owner.SetState(State::Idle);
}

// --- Gang action. Only a player who has one enters these ---

void PlayerStateGangActionCharging::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.status.gangAction->StartAimState();
  Actor& actor = *owner.actor;
  actor.SetTrigger(Actor::hash_trg_state_gang_action_charging);
  actor.SetInteger(Actor::hash_int_lower_front_leg_type, static_cast<int>(actor.actionFrontLegType));
  actor.SetInteger(Actor::hash_int_action_type, 0);
  actor.SetWeaponType(1);
}

void PlayerStateGangActionCharging::OnExit(State) {
  owner.status.gangAction->EndAimState();
  ShowCharge(owner, 0);
}

void PlayerStateGangActionCharging::Decide(KeyInput& key, float deltaTime) {
  if (WaitForGangSkill(key)) return;
  owner.status.gangAction->UpdateAimIntel(key, deltaTime);
  // Tried before the release is looked at, so that a frame in which the key is let go can still
  // start the action.
  if (TryGangAction(key)) return;
  if (!key.isInputGangAction) owner.SetState(State::Idle);
}

void PlayerStateGangActionCharging::UpdateAction(const KeyInput& key, float deltaTime) {
  PlayerState::UpdateAction(key, deltaTime);
  owner.status.gangAction->UpdateAimAction(key, deltaTime);
  ShowCharge(owner, owner.status.gangAction->chargeTime.FillAmount());
}

void PlayerStateGangAction::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  Weapon& action = *owner.status.gangAction;
  action.StartFireState();
  ++action.executionCount;

  PlayerStatus& status = owner.status;
  // A missing cost counts as 0, and the result stops at empty: 30 stamina less a cost of 40 leaves
  // 0, not -10.
  status.stamina.SetValue(std::max(0.0f, status.stamina.Value() - owner.GangActionCost().value_or(0)));
  status.autoStaminaRepairStartTime.value = 0;
  if (!action.IsOverrideAnimation()) owner.actor->SetTrigger(Actor::hash_trg_state_gang_action);
  if (owner.IsServerObject()) ++owner.result.gangActionUsedCount;

  cancelAttr = 0;
  // Forgets the effects of an earlier use, so that cancelling this one doesn't cut them short.
  timelineEffects.clear();
  executionId = owner.localCurrentKey.gangActionRequestId;
}

void PlayerStateGangAction::OnExit(State) { owner.status.gangAction->EndFireState(); }

Vec3 PlayerStateGangAction::GetInitialForceDirection() const { return owner.object->Forward(); }
bool PlayerStateGangAction::IsFollowPlayer() const { return owner.status.gangAction->IsFollowPlayer(); }

void PlayerStateGangAction::OnEffectPlayed(SceneObject& effect) {
  constexpr size_t MostKept = 8;
  // A cancel reaches only the first eight effects. Later ones play on without regard to it.
  if (timelineEffects.size() < MostKept) timelineEffects.emplace_back(effect);
}

void PlayerStateGangAction::Decide(KeyInput& key, float deltaTime) {
  Weapon& action = *owner.status.gangAction;
  action.UpdateFireIntel(key, deltaTime);
  // If the action has changed the state itself, its effects are left alone. They are cut short
  // only by a cancel below, not by a normal end.
  if (owner.GetState() != State::GangAction) return;
  if (CheckCancelAction(key, cancelAttr)) {
    for (const HeldEffect& held : timelineEffects) {
      if (const Ref<SceneObject> effect = held.Get()) CutShort(*effect);
    }
  } else if (action.IsFireEnd()) {
    owner.SetState(State::Idle);
  }
}

void PlayerStateGangAction::UpdateAction(const KeyInput& key, float deltaTime) {
  PlayerState::UpdateAction(key, deltaTime);
  owner.status.gangAction->UpdateFireAction(key, deltaTime);
}

void PlayerStateGangAction::UpdateMove(const KeyInput& key, float deltaTime) {
  Weapon& action = *owner.status.gangAction;
  action.IsOverrideMove() ? action.UpdateOverrideMove(key, deltaTime) : Move(key, deltaTime);
}

void PlayerStateGangAction::UpdateRotation(const KeyInput& key, float deltaTime) {
  Weapon& action = *owner.status.gangAction;
  action.IsOverrideRotation() ? action.UpdateOverrideRotation(key, deltaTime) : TurnToTargetYaw(key, deltaTime);
}

// Asks the same question as UpdateSyncTransform, so that either the weapon or the state handles
// both halves of the sync. Keep the two conditions alike.
void PlayerStateGangAction::OnChangeSyncTransform() {
  Weapon& action = *owner.status.gangAction;
  action.IsOverrideSync() ? action.OnChangeSyncTransform() : AdoptReportedTransform();
}

void PlayerStateGangAction::UpdateSyncTransform(const SyncTarget& target) {
  Weapon& action = *owner.status.gangAction;
  action.IsOverrideSync() ? action.OverrideSyncPositionAndRotation(target) : SyncTransform(target, Sync::Full);
}

// --- Special skill. Only a player who has one enters it ---

void PlayerStateSpecialSkill::OnEnter(State previous) {
  constexpr float ReserveAfterStart = 0.5f;
  PlayerState::OnEnter(previous);
  // Decide reads the clip's tag to find its end, so the animator has to run even out of view.
  // OnExit lets it be culled again for the Client role only.
  owner.actor->ChangeAnimatorCullingMode(/*alwaysAnimate=*/true);
  owner.status.gangSkillPower.SetValue(0);
  owner.status.gangSkill->OnStart();
  ++owner.status.gangSkill->executionCount;
  owner.actor->SetTrigger(Actor::hash_trg_state_special_skill);

  // Clears the speed brought along from the previous state, which could otherwise carry the player
  // on during the skill.
  owner.rigidbody->velocity = owner.motion.moveVelocity = owner.motion.forceVelocity = {};
  owner.localTempKey.reserveGangSkillTimeCount = ReserveAfterStart;
  if (owner.cockpit) owner.DeleteGangSkillReserveEffect();
  if (owner.IsServerObject()) ++owner.result.gangSkillUsedCount;
  executionId = owner.localCurrentKey.gangSkillRequestId;
}

void PlayerStateSpecialSkill::OnExit(State) {
  owner.status.gangSkill->OnEnd();
  owner.DeleteGangSkillReserveEffect();
  owner.actor->ChangeAnimatorCullingMode(owner.ActorRole() != ActorType::Client);
}

bool PlayerStateSpecialSkill::IsFollowPlayer() const { return owner.status.gangSkill->IsFollowPlayer(); }

void PlayerStateSpecialSkill::Decide(KeyInput&, float) {
  // Either end is enough. The skill may report its own after 0.3 s, but a missing tag counts only
  // from 0.75 s, so that a clip which hasn't begun doesn't end the skill.
  const bool isClipOver = actionTimer >= ShortestAttackClip && !owner.actor->IsTagGangSkill();
  if (owner.status.gangSkill->IsEnd() || isClipOver) owner.SetState(State::Idle);
}

void PlayerStateSpecialSkill::UpdateMove(const KeyInput& key, float deltaTime) {
  GangSkill& skill = *owner.status.gangSkill;
  // Root motion takes precedence: neither the skill's own movement nor the keys are asked then.
  if (skill.IsRootMotion()) return MoveMotionTransformDelta(deltaTime);
  skill.IsOverrideMove() ? skill.OverrideMove(key, deltaTime) : Move(key, deltaTime);
}

void PlayerStateSpecialSkill::UpdateRotation(const KeyInput& key, float deltaTime) {
  GangSkill& skill = *owner.status.gangSkill;
  skill.IsOverrideRotate() ? skill.OverrideRotate(key, deltaTime) : TurnToTargetYaw(key, deltaTime);
}

}  // namespace Qel
