/*
 * Shows a fighter on a client by following the server's records. FrameStep updates the weapons,
 * applies the records, shows or drops the waiting hits, and then moves the body from the last
 * known keys. Between records the expected position is carried on, and the body is drawn towards
 * it, or set there if it gets stuck. One such object also doubles the local player. Effects that
 * LocalPlayer plays itself are left out here, so that they don't appear twice.
 */
#include "battle/player/roles/PlayerClient.h"

#include "actor/ActorPlayer.h"
#include "battle/attack/ShotRay.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/drones/DroneClient.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/protocol/records/Damages.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Numbers.h"
#include "core/helpers/Vectors.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Camera.h"
#include "engine/render/Frustum.h"
#include "online/masterdata/texts/Texts.h"
#include "render/culling/CustomCulling.h"
#include "render/effects/EffectManager.h"
#include "render/movers/MoveToTarget.h"
#include "shell/GameManager.h"

namespace Qel {

namespace {

const Registered<PlayerClient> playerClientClass;

// The distance is measured to the nearest point of the box and is 0 inside it. Within `testRadius`
// the box counts even behind the camera; beyond it, it must touch the view and lie within
// `testDistance`. With 10 and 40, a box at 30 counts if it is in view, and one at 50 doesn't. A
// negative radius accepts everything, a negative distance lifts only the outer limit.
bool IsWithinCameraArea(const Camera& camera, const Bounds& bounds, float testRadius, float testDistance) {
  const Vec3 eye = camera.object->Position();
  const float distance = glm::distance(eye, glm::clamp(eye, bounds.Min(), bounds.Max()));
  if (testRadius < 0 || distance <= testRadius) return true;
  return (testDistance < 0 || distance <= testDistance) &&
         Frustum::Of(camera.Projection() * camera.View()).Touches(bounds);
}

}  // namespace

void PlayerClient::Fields(FieldVisitor& f) {
  PlayerShared::Fields(f);
  f("curveDistanceToSyncTransformInterpolation", curveDistanceToSyncTransformInterpolation);
  f("curveSpeedToSyncTransformInterpolationRate", curveSpeedToSyncTransformInterpolationRate);
  f("curveHeightDeltaToSyncYPositionInterpolation", curveHeightDeltaToSyncYPositionInterpolation);
  f("rotationInterpolation", rotationInterpolation);
  f("forceSyncTransformCheckRadius", forceSyncTransformCheckRadius);
  f("forceSyncTransformCheckSpeed", forceSyncTransformCheckSpeed);
  f("forceSyncTransformTime", forceSyncTransformTime);
}

void PlayerClient::Setup() {
  PlayerOnClient::Setup();
  // Until a record arrives, the expected place is where the body stands.
  calcedSyncPosition = GetOwnerPosition();
  calcedSyncRotation = GetOwnerRotation();
  // Set before the handler is attached, so that this assignment starts nothing. A later false is
  // then a real change and brings up the aura.
  flag.isCanAttack.SetValue(true);
  flag.isCanAttack.ValueChangedWithPrevious.Add(this, &PlayerClient::OnChangedCanAttack);
  status.gangSkillPower.ValueChangedWithPrevious.Add(this, &PlayerClient::OnChangedGangSkillPower);
}

// True for the double of the local player, which is a different object from
// battleClient->localPlayer.
bool PlayerClient::IsLocalPlayer() const { return battleClient && battleClient->IsLocalPlayer(GetObjectId()); }

void PlayerClient::FrameStep() {
  if (!CurrentState()) return;
  const float deltaTime = Time::Delta();
  UpdateWeapons(deltaTime);
  ApplySyncs();
  ShowHitsInView();
  ++localTimeCount;
  // Once the result has started the body no longer acts, though records and weapons are still
  // updated.
  if (!battle->IsResultStarted()) UpdateAction(KeyInput(localCurrentKey), deltaTime);
}

// --- Following the server ---

void PlayerClient::FollowServer(PlayerState& current, float deltaTime) {
  // Before the first record there is no server position to follow.
  if (lastSyncTime <= 0 || !battle->rule->IsSyncPlayerServerPositionToPlayerClient()) return;

  // Between two records a walker is thought to go on as it does here.
  if (GetState() == State::Walk || GetState() == State::Dash || GetState() == State::Aim) {
    // Only the level part of the velocity is carried on; height comes from the records.
    calcedSyncPosition += ProjectOnPlane(rigidbody->velocity, Axis::Up) * deltaTime;
    // Someone walking backwards faces against the movement. While aiming, the direction of
    // movement says nothing about the facing, so the rotation stays as recorded.
    const Vec3 heading = localCurrentKey.worldDirection * (localCurrentKey.isWalkBackward ? -1.0f : 1.0f);
    if (heading != Vec3() && GetState() != State::Aim) {
      calcedSyncRotation =
          RotateTowards(calcedSyncRotation, LookRotation(heading), CurrentActionRotateSpeed() * deltaTime);
    }
  }

  const Vec3 way = calcedSyncPosition - GetOwnerPosition();
  const float distance = glm::length(way);
  // The rate depends on the gap and on the speed of forced movement, multiplied, so a 0 from
  // either curve stops the pull. Height has a rate of its own from the vertical gap, so steps and
  // falls can be followed differently from the way along the ground.
  const float positionRate = curveDistanceToSyncTransformInterpolation.Evaluate(distance) *
                             curveSpeedToSyncTransformInterpolationRate.Evaluate(glm::length(motion.forceVelocity));
  current.UpdateSyncTransform(
      {calcedSyncPosition, calcedSyncRotation, ShareOfStep(positionRate, deltaTime),
       ShareOfStep(curveHeightDeltaToSyncYPositionInterpolation.Evaluate(std::abs(way.y)), deltaTime),
       ShareOfStep(rotationInterpolation, deltaTime)});

  // Stuck means far from the expected place and yet hardly moving, as behind a wall. A single
  // frame that fails the test starts the count again. With a radius of 1 and a time of 0.5, a body
  // held 2 away is set to its place after half a second. A kinematic body doesn't count.
  const bool isStuck = !rigidbody->isKinematic && distance > forceSyncTransformCheckRadius &&
                       glm::length(rigidbody->velocity) < forceSyncTransformCheckSpeed;
  forceSyncTransformTimeCount = isStuck ? forceSyncTransformTimeCount + deltaTime : 0;
  if (isStuck && forceSyncTransformTimeCount >= forceSyncTransformTime) {
    rigidbody->SetPosition(calcedSyncPosition);
    forceSyncTransformTimeCount = 0;
  }
}

void PlayerClient::SetStartPosition(const Vec3& position) {
  PlayerShared::SetStartPosition(position);
  // Without this, FollowServer would pull the player back to its old place.
  calcedSyncPosition = position;
}

// --- What is in view ---

bool PlayerClient::IsInView() const {
  if (!battle->cockpit) return false;
  // These two are in view wherever the cameras look.
  if (IsLocalPlayer() || battleClient->topPlayer == this) return true;
  if (battle->cockpit->GetOrAddOutlineDisplayInfo(GetObjectId()).isMarking) return true;

  // A player who could shoot at the viewer is followed, from wherever it is.
  constexpr float FrontAngle = 90, RangeMargin = 2;
  const Vec3 toCamera = battle->cockpit->camera->object->Position() - GetOwnerPosition();
  const Ref<Weapon> weapon = status.CurrentWeapon();
  // The angle is split to both sides: 45 degrees left or right of the facing. A weapon with a
  // range of 30 counts up to 32 from the camera.
  if (weapon && glm::length(toCamera) <= weapon->Range() + RangeMargin &&
      Angle(GetOwnerRotation() * Axis::Forward, toCamera) <= FrontAngle / 2) {
    return true;
  }

  const BattleParamSettings::Environment& limits = BattleParams().environment;
  const Vec3 extents = actor->RotationInvariantBounds.extents;
  // The body may lag behind its last record, so either place is enough. The centre is lifted by
  // half the height because both are positions of the feet.
  return std::ranges::any_of(std::array{lastSyncPosition, GetOwnerPosition()}, [&](const Vec3& foot) {
    return TestWithinCameraArea({foot + Axis::Up * extents.y, extents}, limits.playerUpdateTestRadius,
                                limits.playerUpdateTestDistanceWithinFrustum);
  });
}

bool PlayerClient::TestWithinCameraArea(const Bounds& bounds, float testRadius, float testDistance) const {
  // One of the two cameras is enough. A missing or disabled one is skipped.
  return std::ranges::any_of(
      std::array{battle->cockpit->camera, battle->topPlayerCamera}, [&](const Ref<Camera>& camera) {
        return camera && camera->IsEnabled() && IsWithinCameraArea(*camera, bounds, testRadius, testDistance);
      });
}

// Each step here has its reverse, so a call with false brings back the body, its shadow, its IK
// and its push.
void PlayerClient::SetLocalPlayerMode(bool on) {
  isLocalPlayerMode = on;
  actor->SetHidden(on);
  actor->SetShadowType(on ? Actor::ShadowType::None : Actor::ShadowType::Effect);
  // The hidden twin needs no IK and no level of detail.
  if (const Ref<CustomCulling> culling = actor->object->Get<CustomCulling>()) culling->SetEnabled(!on);
  if (const Ref<ActorPlayer> gang = actor.As<ActorPlayer>()) {
    gang->LookAtIKEnabledLocalClient = gang->FullBodyBipedIKEnabledLocalClient = !on;
    gang->UpdateLookAtIKEnabled();
    gang->UpdateFullBodyBipedIKEnabled();
  }
  // The twin stands where the local player does, and must not push it away.
  colliderActorPush->object->SetActive(!on);
}

// --- Hits ---

void PlayerClient::OnDamagePacket(const Packet::Damage& damage) {
  PlayerOnClient::OnDamagePacket(damage);
  // The damage is addressed to this object's id, so the double hands it on to the player that the
  // pad steers.
  if (IsLocalPlayer()) battleClient->localPlayer->OnDamagePacket(damage);
}

// Hits on a culled player are dropped; kept, they would all play at once when it came back into
// view.
void PlayerClient::ShowHitsInView() { isCullingSync ? attackParamBuffer.Clear() : ShowHits(); }

void PlayerClient::OnDamage(AttackParam& attack) {
  onDamage(*this, attack);
  const Ref<PlayerClient> attacker = battleClient->GetPlayer(attack.ownerObjectId);
  // An attacker that isn't found counts as someone else, so the hit is still handled.
  if (attacker != this || attack.Has(AttackAttr::Suicide)) {
    // The local player shows its own hits.
    const bool isShown = !IsCockpitTargetPlayerLocal();
    if (IsInvincible() && attack.finalPower <= 0) {
      if (isShown) PlayBlockedHit(RecalculateHitPosition(attack));
    } else {
      // Force, reaction and the healing timer follow every such hit, even if its effect is left to
      // the local player; otherwise this body would drift from the server's.
      OnDamageFromEnemy(&attack);
      ApplyDamageForce(attack);
      PlayDamageReaction(attack);
      if (isShown) PlayDamage(attack, RecalculateHitPosition(attack));
      if (attack.finalPower > 0) status.autoHealStartTime.SetRate(0);
    }
  }

  // An attack that carries gold sends an effect from the attacker to this player. It depends
  // neither on the hit being shown nor on the attacker being someone else.
  if (!attacker || attack.gold <= 0) return;
  const Ref<SceneObject> effect = EffectManager::I()->CreateEffect(
      {.path = EffectManager::FxPathBattleCommonGoldRemittance, .position = attacker->CenterPosition()});
  MoveToTarget::Launch(effect, CenterPosition());
}

// The body has moved since the server judged the hit.
Vec3 PlayerClient::RecalculateHitPosition(const AttackParam& attack) const {
  constexpr float Reach = 150;
  // The line of the shot is cast against the body first and the head second, and the first part
  // struck gives the point. A shot whose ends are equal has no direction to cast. If both miss,
  // the server's point serves, and after it the aim target.
  for (const Ref<Collider>& part : {Ref<Collider>(actor->bodyHitCollider), actor->headHitCollider}) {
    if (!part || attack.from == attack.to) continue;
    if (const RaycastHit hit = part->Raycast({attack.from, attack.Direction()}, Reach)) return hit.point;
  }
  return attack.hitPosition.value_or(GetAimTargetPosition());
}

void PlayerClient::OnDamageFromEnemy(const AttackParam* attack) {
  PlayerShared::OnDamageFromEnemy(attack);
  // Damage without an attack has nobody to credit or outline.
  if (!attack) return;
  const Ref<PlayerShared> attacker = battleClient->GetPlayerOrLocalPlayer(attack->ownerObjectId);
  if (!attacker) return;
  attacker->OnAttackHit(*attack, *this);

  // Whoever exchanges blows with the viewer's team is outlined for a while.
  const bool isFriend = IsCockpitTargetPlayerTeamMember();
  // Two on the same side change nothing. If a friend is hit, the attacker gets the outline; if a
  // friend hits someone, this player gets it.
  if (isFriend == attacker->IsCockpitTargetPlayerTeamMember()) return;
  float& secondsLeft = battle->cockpit->GetOrAddOutlineDisplayInfo(isFriend ? attacker->GetObjectId() : GetObjectId())
                           .forceVisibleDuration;
  // The longer time wins, so a new hit never shortens an outline set for longer.
  secondsLeft = std::max(secondsLeft, BattleParams().common.outlineTimeAfterDamage);
}

void PlayerClient::OnDie() {
  if (!IsLocalPlayer() && IsCockpitTargetPlayerTeamMember() && battle->cockpit->uiBattleAnnounce) {
    battle->cockpit->uiBattleAnnounce->PlayTeamMemberDeath(*this);
  }
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  const float dropRate = IsEnemy() ? rules.enemyGoldDropRate : rules.playerDeathGoldDropRate;
  // The local player scatters notes of its own.
  if (!IsLocalPlayer() && status.gold.Value() > 0 && dropRate > 0) {
    PlayEffect(EffectManager::FxPathBattleCommonBill01);
  }
  // The body stays where it fell and no longer blocks anyone. OnRespawn must undo both this and
  // the kinematic flag.
  colliderActor->SetEnabled(false);
  rigidbody->isKinematic = true;
  actor->ForceDisableOutline();
  RefreshOutlines();
  StopAura();
  status.hp.SetValue(0);

  // The cause can be missing, and the killer may have gone; then nobody speaks.
  const Ref<PlayerShared> killer =
      causeOfDying ? battleClient->GetPlayerOrLocalPlayer(causeOfDying->ownerObjectId) : nullptr;
  if (killer) killer.As<PlayerOnClient>()->Say(SoundDefine::VoiceGroupId::Kill);
}

void PlayerClient::OnRespawn() {
  colliderActor->SetEnabled(true);
  rigidbody->isKinematic = false;
  // The body is set to the server's position at once rather than gliding there from where it died.
  rigidbody->SetPosition(calcedSyncPosition);
}

// --- Auras ---

void PlayerClient::OnChangedCanAttack(bool canAttack, bool previous) {
  // The local player runs its own aura in LocalPlayer, and enemies have none.
  if (canAttack == previous || IsLocalPlayer() || IsEnemy()) return;
  // Someone knocked out can't attack either, but must not get the aura for it.
  if (canAttack || IsKnockOut()) return StopAura();
  const BattleParamSettings::Player& look = BattleParams().player;
  PlayAura(battle->rule->IsKingpinMode() ? look.fxKingpin : look.fxTakeOffInvincible);
}

// Shows the skill as ready when the power is full, and tells the caller whether it was.
bool PlayerClient::CheckAndDoGangSkillAura() {
  const bool isReady = status.GangSkillPowerRate() >= 1;
  if (isReady) ShowGangSkillReady();
  return isReady;
}

void PlayerClient::OnChangedGangSkillPower(float power, float previous) {
  // The last test also acts: with full power it shows the skill as ready and ends the handler
  // here.
  if (power == previous || IsEnemy() || IsLocalPlayer() || CheckAndDoGangSkillAura()) return;
  // From here on the power has fallen from full, so the outline that marked the ready skill is
  // taken back. The watched player loses it, and others return to the plain colour of their side.
  if (previous < status.gangSkillPowerMax || !actor->isVisibleOutline) return;
  const BattleParamSettings::Common& look = BattleParams().common;
  if (IsCockpitTargetPlayer()) {
    actor->DisableOutline();
  } else {
    actor->SetOutlineBlink(
        /*isBlink=*/false, IsCockpitTargetPlayerTeamMember() ? look.outlineColorFriend : look.outlineColorOtherTeam,
        /*isUpdateImmediately=*/true);
  }
  RefreshOutlines();
}

void PlayerClient::CreateGangSkillReserveEffect() {
  if (!IsLocalPlayer()) PlayerOnClient::CreateGangSkillReserveEffect();
}

void PlayerClient::OnHealingBegins() {
  // When the viewer watches the local player, LocalPlayer plays this itself, and a culled player
  // needs no effect.
  if (!IsCockpitTargetPlayerLocal() && !isCullingSync) PlayerOnClient::OnHealingBegins();
}

}  // namespace Qel
