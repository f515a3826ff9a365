/*
 * Creates weapons from a table of kinds and gives them their shared handling of hits, triggers,
 * ammunition and aim. Each WeaponKindEntry enters itself in the table when it is constructed;
 * Weapon::Create looks the type up there, and the entry builds the class for the owner's role. The
 * aim travels in the owner's keys: AimAtReticle writes pitch and yaw into them, and
 * ServerShotRotation reads them back. Attacks start in MakeAttack, and TakeCut then adapts one to
 * a single cut.
 */
#include "battle/weapons/Weapon.h"

#include <map>

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/cockpit/CameraEffect.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/Reticle.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerState.h"
#include "battle/status/Riders.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"

namespace Qel {

namespace {

// The map is built on first use, because entries that are static objects of other files may be
// constructed in any order.
std::map<WeaponType, const WeaponKindEntry*>& WeaponKinds() {
  static std::map<WeaponType, const WeaponKindEntry*> kinds;
  return kinds;
}

}  // namespace

WeaponKindEntry::WeaponKindEntry(WeaponType type, std::string_view recordName, Start start, Make makeServer,
                                 Make makeClient)
    : type(type), recordName(recordName), start(start), makeServer(makeServer), makeClient(makeClient) {
  // The table keeps only a pointer, so an entry has to outlive every lookup. A second entry for
  // the same type replaces the first.
  WeaponKinds()[type] = this;
}

// Setup comes last, so that a kind finds its owner, type and record already filled in. A record
// that is missing or of the wrong type throws before the weapon listens to the owner's state.
Own<Weapon> WeaponKindEntry::Create(PlayerShared& owner) const {
  Own<Weapon> weapon = owner.IsServerObject() ? makeServer() : makeClient();
  weapon->owner = &owner;
  weapon->type = type;
  weapon->weaponData = &WeaponSettings::Record<WeaponData>(recordName);
  weapon->isGangAction = start == Start::Replayed;
  owner.onStateChanged.Add(weapon.Get(), &Weapon::OnChangedPlayerState);
  weapon->Setup();
  return weapon;
}

Own<Weapon> Weapon::Create(PlayerShared& owner, Type type) {
  const auto found = WeaponKinds().find(type);
  return found == WeaponKinds().end() ? Own<Weapon>() : found->second->Create(owner);
}

void Weapon::OnAttackHit(const AttackParam&, AimTarget&) {
  if (Data().useHitStop) owner->actor->SetHitStop(Data().selfHitStopTime, Data().selfHitStopSpeed);
}

void Weapon::OnReloadStart() {
  // While effects of an earlier start are still held, another start plays none on top of them.
  if (!Data().useReloadEffect || !IsVisualClient() || !reloadEffects.empty()) return;
  reloadEffects = Data().reloadEffect.Play(owner->actor.Get(), /*selfManageFx=*/false);
}

void Weapon::OnReloadEnd() { Game::Fx::Stop(reloadEffects, /*moveSceneRoot=*/false); }

void Weapon::UpdateOverrideMove(const KeyInput& key, float deltaTime) { owner->CurrentState()->Move(key, deltaTime); }

void Weapon::OnChangeSyncTransform() { owner->CurrentState()->AdoptReportedTransform(); }

void Weapon::ToSyncData(Packet::List<int32_t>& numbers) {
  if (isGangAction && owner->GetState() == PlayerStateId::GangAction) numbers.push_back(executionCount);
}

void Weapon::OnSyncData(std::span<const int32_t> numbers) {
  // The count only moves forward, so a repeated or late packet starts nothing. With 2 here and 5
  // received, the action starts once and the count becomes 5; the next 5 is ignored. A knocked out
  // owner takes the count over without changing state.
  if (!isGangAction || numbers.empty() || executionCount >= numbers.front()) return;
  if (owner->GetState() != PlayerStateId::GangAction && !owner->IsKnockOut())
    owner->SetState(PlayerStateId::GangAction);
  // Uses that it has missed, as when it was out of view, are not made up for.
  executionCount = numbers.front();
}

float Weapon::Buffed(float range) const {
  // A range of 10 with a strongest buff of 0.2 gives 12. Weaker buffs of the same kind don't add
  // up with it.
  return range * (1 + owner->statusEffects.Strongest(Game::Skill::Id::UpRange));
}

AttackParam Weapon::MakeAttack(const HitData& hit) const {
  AttackParam attack = Equipment::MakeAttack(hit);
  attack.range = Range();
  attack.hitStopTime = Data().enemyHitStopTime;
  attack.hitStopSpeed = Data().enemyHitStopSpeed;
  // The attribute goes by the slot as well as by the kind, so a replayed weapon counts as a gang
  // action even outside the gang action slot.
  if (isGangAction || this == owner->status.gangAction.Get()) attack.Add(AttackAttr::GangAction);
  if (this == owner->status.meleeAttack.Get()) attack.Add(AttackAttr::MeleeAttack);
  const Ref<PlayerServer> server = owner.As<PlayerServer>();
  // The cast is null for an owner that is no PlayerServer, so riders are marked on the server
  // only. It comes last because the check reads the finished attack, attributes included.
  if (server && server->IsAbleToApplyCardEffect(attack)) Battle::Riders::Mark(attack, *server);
  return attack;
}

Ref<AttackServer> Weapon::TakeCut(const CutData& cut, const Vec3& position, const Quat& rotation) {
  AttackParam attack = MakeAttack(cut.hit);
  // MakeAttack has filled in the weapon's hit stop; the cut's own values must replace it before
  // the attack is moved into the volume.
  attack.hitStopTime = cut.enemyHitStopTime;
  attack.hitStopSpeed = cut.enemyHitStopSpeed;
  const Ref<AttackServer> volume = TakeVolume(position, rotation, std::move(attack));
  volume->hitInterval = cut.hitInterval;
  volume->SetDuration(cut.duration);
  return volume;
}

bool Weapon::WantsAttack(const KeyInput& key, float playerReach) {
  if (!IsRaised() && !owner->isAttackable) return false;
  // The target is refreshed before the key is looked at, so it follows the reticle even while the
  // player isn't aiming. An owner without a cockpit keeps the target that was set elsewhere.
  if (owner->cockpit) owner->attackTarget = Reticle::Target(*owner);
  if (!key.boolAiming) return false;
  if (key.bool3DTouch || (key.boolAutoAttackAlways && !owner->IsBot() && !owner->IsEnemy())) return true;

  const Ref<AimTarget> target = owner->attackTarget;
  if (!key.boolAutoAttack || !target || !target->IsValidAimTarget()) return false;
  // Only players are held to the reach; for another target its validity is enough.
  return !target.As<PlayerShared>() ||
         glm::distance(owner->GetOwnerPosition(), target->GetOwnerPosition()) <= playerReach;
}

bool Weapon::IsRaised() const { return owner->actor->IsTagAiming() || owner->actor->IsTagFire(); }

bool Weapon::IsTargetWithinLimits() const {
  // The client sees a player a little in the past, and it aims at a large chest's surface.
  constexpr float PlayerMargin = 3, ObjectMargin = 8, AllAround = 360;
  const Ref<AimTarget> target = owner->attackTarget;
  if (!target || target == owner || !target->IsValidAimTarget()) return false;
  // With a range of 10, a player is accepted up to 13 away and another target up to 18.
  const float reach = Range() + (target.As<PlayerShared>() ? PlayerMargin : ObjectMargin);
  return glm::distance(owner->CenterPosition(), target->GetAimTargetPosition()) <= reach &&
         owner->IsTargetInsight(*target, AllAround);
}

bool Weapon::SpendAmmo() {
  if (ammo < 1) return false;
  // The last shot still counts: ammo goes from 1 to 0, a heat gauge overheats, and the result is
  // true.
  if (--ammo < 1 && UsesHeatGauge()) Overheat();
  return true;
}

void Weapon::Overheat() {
  // The exchange lets only the first call set the timer, so a repeated one doesn't prolong the
  // cooling.
  if (!std::exchange(isOverheat, true)) overheatCoolingTime = OverheatCoolingTimeMax();
}

bool Weapon::CoolDown(float deltaTime) {
  // The timer runs only while overheated, since the first condition keeps the subtraction from
  // being reached otherwise.
  if (!isOverheat || (overheatCoolingTime -= deltaTime) > 0) return false;
  isOverheat = false;
  ammo = AmmoMax();
  return true;
}

bool Weapon::IsClipOver(float shortestTime) const {
  // The tag alone isn't enough, as it is also absent before the clip has begun; the shortest time
  // bridges that gap.
  return owner->CurrentState()->actionTimer >= shortestTime && !owner->actor->IsTagGangAction();
}

void Weapon::KickCamera() const {
  if (owner->IsCockpitTargetPlayerLocal() && owner->cockpit->cameraEffect)
    owner->cockpit->cameraEffect->RequestAttack();
}

Quat Weapon::GetGroundRotation(const Vec3& position) const {
  const RaycastHit ground =
      Physics::Raycast({position + Axis::Up, -Axis::Up}, 2, {GroundLayers | ShotStopLayers, *owner->object});
  return ground ? FromToRotation(Axis::Up, ground.normal) : owner->GetOwnerRotation();
}

Vec2 Weapon::GetAttackRotation(const Vec3& emitPosition) const {
  const std::optional<Vec3> point = Reticle::LookAtPosition(*owner, Range());
  if (!point) return {0, ToEuler(owner->GetOwnerRotation()).y};
  // Next to a wall the point may lie behind the muzzle.
  const Vec3 view = owner->cockpit->camera->object->Forward();
  // A positive dot product means that the point lies in front of the muzzle; otherwise the shot
  // takes the camera's direction, as it would fly backwards.
  return ToEuler(LookRotation(glm::dot(*point - emitPosition, view) > 0 ? *point - emitPosition : view));
}

Quat Weapon::ServerShotRotation(const Vec3& muzzle) {
  // A bot's aim is first written into the keys, so that the return below serves bots and players
  // alike.
  if (owner->IsBot() && owner->botAimPosition)
    SetAttackRotation(ToEuler(LookRotation(*owner->botAimPosition - muzzle)));
  return owner->localCurrentKey.GetAttackRotation();
}

void Weapon::AimAtReticle(const Vec3& muzzle) {
  if (owner->cockpit) SetAttackRotation(GetAttackRotation(muzzle));
}

void Weapon::SetAttackRotation(const Vec2& pitchAndYaw) {
  // Half floats carry it to the server, and they are finest near 0.
  for (KeyInput* key : {&owner->localCurrentKey, &owner->localTempKey}) {
    // DeltaAngle from 0 turns 350 into -10, the same direction with a smaller number.
    key->attackRotationX = DeltaAngle(0, pitchAndYaw.x);
    key->attackRotationY = DeltaAngle(0, pitchAndYaw.y);
  }
}

}  // namespace Qel
