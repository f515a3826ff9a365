// Anti's main weapon. It charges while the player aims through the scope, and fires when the aim is let go. The fuller
// the charge, the harder the shot.

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "audio/SoundManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/kits/anti/BlackholeBullet.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/player/Reticle.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/rig/FollowTransform.h"
#include "render/cameras/VirtualCameraController.h"
#include "render/movers/MoveToTarget.h"

namespace Qel {

namespace {

struct SniperRifleData : AutomaticFirearmData {
  void Fields(FieldVisitor& f) {
    AutomaticFirearmData::Fields(f);
    f("cameraFov", cameraFov);
    f("zoominTime", zoominTime);
    f("aimExitTime", aimExitTime);
    f("damageByChargeRate", damageByChargeRate);
  }

  float cameraFov = 30;
  float zoominTime = 0;   // until the charge is full
  float aimExitTime = 0;  // the wait after the magazine's last shot
  Curve damageByChargeRate = Curve::Constant(1);
};

// Ready: it charges. Aim: it is fully charged. Cancel: the aim was let go outside the pad.
enum class ShotCycle { Ready, Aim, Fired, Cancel };

constexpr Vec3 ScopeOffset{0, 1.1f, 0.1f};

// The server and the steering device each run the cycle from their keys. The other clients are told of each shot.
class WeaponSniperRifleShared : public WeaponAutomaticFirearmShared, public StateMachine<ShotCycle> {
 public:
  bool IsFireCancelOutsideVirtualPad() const override { return true; }

  // Each aim starts with a full magazine and an empty charge. Nothing of an earlier aim may
  // survive, or a shot reserved then could go off now.
  void StartAimState() override {
    SetState(State::Ready);
    chargeTime = {.max = Rifle().zoominTime};
    isAimed = fireReserved = false;
    attackIntervalTime = Rifle().firstAttackDelay;
    ammo = AmmoMax();
    owner->actor->SetBool(Actor::hash_bool_reload, false);
  }

  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    // Latched, because the step in which the key is let go must still know that it was held.
    isAimed |= key.boolAiming;
    attackIntervalTime = std::max(0.0f, attackIntervalTime - deltaTime);
    if (GetState() == State::Fired) {
      // Leaving Fired takes both the end of the wait and a shot left. With an empty magazine the
      // cycle stays in Fired until the next aim, and Cancel likewise lasts until then.
      if (attackIntervalTime <= 0 && ammo > 0) SetState(State::Ready);
    } else if (GetState() != State::Cancel && ammo > 0) {
      Charge(key, deltaTime);
    }
    owner->flag.isAttack.SetValue(GetState() == State::Fired && ammo > 0);
  }
  void UpdateAimAction(const KeyInput&, float) override {}

  // Tells whether the aiming state goes on. In Aim, isAimed keeps it alive after the key is let
  // go, while a reserved shot waits for its time. In Fired, it lasts until both the wait and the
  // firing clip are over. Cancel ends it at once. A bot is judged by its wait, key and ammunition
  // alone.
  bool IsContinuedAim(const KeyInput& key) const override {
    if (owner->IsBot()) return attackIntervalTime > 0 || (key.boolAiming && ammo > 0);
    switch (GetState()) {
      case State::Ready: return key.boolAiming;
      case State::Aim: return isAimed || key.boolAiming;
      case State::Fired: return attackIntervalTime > 0 || owner->actor->IsTagFire();
      case State::Cancel: break;
    }
    return false;
  }

 protected:
  const SniperRifleData& Rifle() const { return RecordOf<SniperRifleData>(*this); }

  // Where a shot of that pitch starts. It is the same on every side, whatever the clip does.
  Vec3 EmitPosition(float pitch) const {
    constexpr Vec3 MuzzleFromScope{0.12f, 0.25f, 0.92f};
    // The pitch turns the muzzle about the scope, and the owner's rotation then turns both. At a
    // pitch of 0 the muzzle lies 0.12 to the side, 1.35 up and 1.02 ahead of the owner's position.
    return owner->GetOwnerPosition() +
           owner->GetOwnerRotation() * (ScopeOffset + FromEuler({pitch, 0, 0}) * MuzzleFromScope);
  }

  void OnStateChanged(State state, State) override {
    if (state == State::Ready) chargeTime.value = 0;
    if (state != State::Fired) return;
    isAimed = fireReserved = false;
    // This shot is not yet taken from the magazine, which happens in the timeline event, so a
    // count of 1 means that it is the last.
    attackIntervalTime = ammo < 2 ? Rifle().aimExitTime : Rifle().attackInterval;
    // Kept apart from chargeTime, which goes back to 0 on the return to Ready. With a zoominTime
    // of 2, letting go after 1.5 seconds gives 0.75.
    attackChargeRate = chargeTime.FillAmount01();
    // The server sends this count, and the other clients play a shot when it rises.
    ++executionCount;
    owner->actor->Fire();
  }

  float attackChargeRate = 0;

 private:
  void Charge(const KeyInput& key, float deltaTime) {
    chargeTime.value += deltaTime;
    if (chargeTime.FillAmount() >= 1) SetState(State::Aim);

    // A bot never lets go: it pulls the trigger, and waits for the full charge.
    const bool isFull = GetState() == State::Aim;
    const bool isReleased = owner->IsBot() ? isFull && key.boolAttack : !key.boolAiming;
    // Without a held aim there is nothing to let go, so an idle key neither fires nor cancels.
    if (isReleased && isAimed) {
      if (key.isInputTouchReleasedOutside) return SetState(State::Cancel);
      fireReserved = true;
    }
    // A shot let go before the charge is full leaves at once, with the charge it has. A full one
    // still waits for attackIntervalTime: with 0.2 seconds of it left, it stays reserved and
    // leaves when they have passed.
    if (fireReserved && (!isFull || attackIntervalTime <= 0)) SetState(State::Fired);
  }

  bool isAimed = false;       // the aim has been held since the last shot
  bool fireReserved = false;  // it was let go, and fires when its wait is over
};

class WeaponSniperRifleServer final : public WeaponSniperRifleShared {
 public:
  void ToSyncData(Packet::List<int32_t>& numbers) override { numbers.push_back(executionCount); }

  // Decides what the shot does, while the client's method of the same name shows it. Both start
  // from EmitPosition with the owner's pitch, so the two shots share a muzzle.
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    if (!SpendShot()) return;
    const Vec3 muzzle = EmitPosition(owner->localCurrentKey.attackRotationX);
    const Quat rotation = CorrectByClient(muzzle, ServerShotRotation(muzzle));
    // Asked before anything is fired, since opening the hole removes the status effect that this
    // looks for.
    if (const BlackholeBulletData* blackhole = LoadedBlackhole(*owner)) {
      FireBlackhole(muzzle, rotation * Axis::Forward, blackhole->range);
    } else {
      ShootNormal(muzzle, rotation);
    }
    owner->onAttack();
  }

 private:
  void ShootNormal(const Vec3& muzzle, const Quat& rotation) {
    constexpr float BarrelLength = 1.2f;
    const Ref<AttackServer> volume = FireVolume(muzzle, rotation, BarrelLength);
    // The curve turns the charge kept at the moment of firing into a factor on the power. The
    // default curve is 1 throughout and changes nothing.
    volume->attackParam.power *= Rifle().damageByChargeRate.Evaluate(attackChargeRate);
    volume->isHitOnlyVisibleOne = false;
  }

  // The shooter sees its target a little in the past. A near miss of what its device has hit counts as a hit.
  Quat CorrectByClient(const Vec3& muzzle, const Quat& rotation) const {
    constexpr float WidestMiss = 2.5f;
    const Ref<AimTarget> target = ServerOf(*owner).GetObject<AimTarget>(owner->localCurrentKey.localHitObjectId);
    // Without a reported target, or with the shooter named as its own, the server's rotation
    // stands.
    if (!target || target == owner) return rotation;
    const Vec3 direction = rotation * Axis::Forward;
    // A shot that already meets a player is left alone, so the correction can only turn a miss
    // into a hit.
    if (CastShot(muzzle, muzzle + direction * Range(), LayerMask::Of(Game::LayerPlayer), *owner->object))
      return rotation;
    const Vec3 way = target->GetAimTargetPosition() - muzzle;
    // The projection drops the part along the shot and leaves the distance from its line. A target
    // 40 m ahead and 2 m aside is a near miss, and the shot is turned to it; at 3 m aside it is
    // not. The dot product rules out targets behind the muzzle, which may also lie close to that
    // line.
    const bool isNearMiss = glm::dot(way, direction) > 0 && glm::length(ProjectOnPlane(way, direction)) <= WidestMiss;
    return isNearMiss ? LookRotation(way) : rotation;
  }

  void FireBlackhole(const Vec3& muzzle, const Vec3& direction, float range) const {
    // A hole inside the surface would see nobody.
    constexpr float Clearance = 0.5f;
    const Vec3 farthest = muzzle + direction * range;
    // The cast starts ShotSetBack behind the muzzle, but its end is measured from the muzzle, so
    // the shot keeps its full range.
    const ShotHit hit =
        CastShot(muzzle - direction * ShotSetBack, farthest,
                 ObstacleLayers | LayerMask::Of(Game::LayerPlayer, Game::LayerPlayerHit), *owner->object);
    // The cast relies on the caller having found a loaded black hole, which proves the kind of the
    // owner's skill. A shot that meets nothing opens the hole at the end of its range.
    static_cast<SpecialSkillBlackholeBulletServer&>(*owner->status.gangSkill)
        .Fire(hit ? hit.point + hit.normal * Clearance : farthest);
  }
};

class WeaponSniperRifleClient final : public WeaponSniperRifleShared {
 public:
  void OnSyncData(std::span<const int32_t> numbers) override {
    // The steering device runs the cycle itself, and would show its shots twice if it also
    // followed the count.
    if (owner->ActorRole() != ActorType::Client || numbers.empty()) return;
    const std::optional<int32_t> known = std::exchange(serverShotCount, numbers.front());
    // The first count is only stored, so that shots fired earlier are not replayed. A jump from 3
    // to 5 plays one shot, and a rise outside the aiming state is noted but not shown.
    if (known && *known < numbers.front() && owner->GetState() == PlayerStateId::Aim) owner->actor->Fire();
  }

  void StartAimState() override {
    WeaponSniperRifleShared::StartAimState();
    // Rotations left from the last aim would otherwise steer the first steps of this one.
    attackRotationQueue.clear();
    UseScope(true);
  }
  void EndAimState() override { UseScope(false); }

  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    WeaponSniperRifleShared::UpdateAimIntel(key, deltaTime);
    if (!owner->cockpit) return;
    owner->attackTarget = Reticle::Target(*owner);
    // After a shot chargeTime holds its value until Ready, so the reticle is told 0 by hand.
    if (UIBattleHUD* hud = Hud())
      hud->SetSniperReticleChargeRate(GetState() == State::Fired ? 0 : chargeTime.FillAmount01());

    // The keys trail the reticle, as the picture that the player aims by does.
    attackRotationQueue.push_back(GetAttackRotation(EmitPosition(key.attackRotationX)));
    SetAttackRotation(attackRotationQueue.front());
    // The length of the queue sets the delay. With a setting of 3, the first three steps use the
    // first rotation, and the fourth uses the second, two steps old. With 1, each step uses its
    // own.
    if (std::ssize(attackRotationQueue) >= BattleParams().sniperRifleAttackRotationDelay) {
      attackRotationQueue.erase(attackRotationQueue.begin());
    }
  }

  void OnTimelineEventSkill(const HeroAttackEvent& event) override {
    if (!SpendShot()) return;
    const Vec3 muzzle = EmitPosition(owner->localCurrentKey.attackRotationX);
    AimAtReticle(muzzle);
    const Quat rotation = owner->localCurrentKey.GetAttackRotation();
    if (const BlackholeBulletData* blackhole = LoadedBlackhole(*owner)) {
      ShowBlackholeShot(*blackhole, event, muzzle, rotation);
    } else {
      ShowShot(event, muzzle, rotation);
    }
    KickCamera();
    // Only the device that steers the shooter reports a hit; the server weighs it in
    // CorrectByClient.
    if (SteeringCockpit(*owner)) ReportHit();
    owner->onAttack();
  }

 private:
  void OnStateChanged(State state, State previous) override {
    WeaponSniperRifleShared::OnStateChanged(state, previous);
    if (state == State::Aim) SoundManager::I()->PlaySe("Sound/SE/Battle/se_gang_an_charge");
    if (state == State::Fired && Hud()) Hud()->SetReticleFadeTime(0);
  }

  UIBattleHUD* Hud() const { return owner->cockpit ? owner->cockpit->uiBattleHud.Get() : nullptr; }

  void UseScope(bool isOn) const {
    const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
    if (!cockpit) return;
    // The look point moves to the same offset from which EmitPosition measures the muzzle.
    // EndAimState must follow, as it puts back the character's own offset and drops the field of
    // view set below.
    cockpit->lookPointFollowTransform->positionOffset = isOn ? ScopeOffset : owner->CharacterSettings().lookPointOffset;
    const auto camera =
        VirtualCameraController::Named(owner->actionSettings->GetActionByState(PlayerStateId::Aim).camera);
    if (camera) camera->weaponFov = isOn ? std::optional(Rifle().cameraFov) : std::nullopt;
    if (isOn && Hud()) Hud()->SetReticleFadeIn(Rifle().zoominTime);
  }

  void ReportHit() const {
    constexpr int32_t FramesReported = 60;
    const Ref<PlayerShared> victim = Reticle::Target(*owner).As<PlayerShared>();
    // A target that is not a player gives null here, and nothing is reported.
    if (victim) owner.As<LocalPlayer>()->SetLocalHitInfo(victim->GetObjectId(), FramesReported);
  }

  void ShowBlackholeShot(const BlackholeBulletData& blackhole, const HeroAttackEvent& event, const Vec3& muzzle,
                         const Quat& rotation) const {
    // Only picks where the effect flies to. The hole itself is placed by the server's own cast.
    const Vec3 farthest = muzzle + rotation * Vec3(0, 0, blackhole.range);
    const ShotHit hit =
        CastShot(muzzle, farthest, ObstacleLayers | LayerMask::Of(Game::LayerPlayerHit), *owner->object);
    MoveToTarget::Launch(owner->timelineEventHandler->CreateEffect(event, blackhole.fxBullet.fxPath),
                         hit ? hit.point : farthest);
    blackhole.fxMuzzle.Play(owner->actor.Get(), /*selfManageFx=*/false);
  }

  // Empty until the first count arrives, which tells an unknown count from 0.
  std::optional<int32_t> serverShotCount;
  std::vector<Vec2> attackRotationQueue;  // pitch and yaw, the oldest first
};

// The types above are local to this file, so these two registrations are how the rest of the
// program reaches them.
const RegisteredSettings<SniperRifleData> rifleDataClass;
const WeaponKind<WeaponSniperRifleServer, WeaponSniperRifleClient> rifleKind(WeaponType::SniperRifle, "sniperRifle");

}  // namespace

}  // namespace Qel
