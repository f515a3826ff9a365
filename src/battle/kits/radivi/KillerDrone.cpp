// Radivi's main weapon is her companion Vazur. While she attacks, it flies to her target and hammers it. It is one
// spawned object for the whole battle, which is hidden while the companion of her own model sits at her shoulder.

#include "actor/Actor.h"
#include "audio/SoundManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/Enchantments.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/radivi/DroneFlight.h"
#include "battle/loot/TreasureChest.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "core/game/Layers.h"
#include "core/helpers/Vectors.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "render/effects/EffectManager.h"
#include "render/movers/Movers.h"

namespace Qel {

namespace {

struct KillerDroneData : AutomaticFirearmData {
  void Fields(FieldVisitor& f) {
    AutomaticFirearmData::Fields(f);
    f("speed", speed);
  }

  float speed = 0;  // the share of its way that it covers in a second
};

// A record's `targetId` carries the weapon's ammunition.
enum class KillerDroneState { Invisible, Visible, MovingReady, Moving, Attack, Exit = -1 };

class WeaponKillerDroneShared : public WeaponAutomaticFirearmShared {
 public:
  const KillerDroneData& Tuning() const { return RecordOf<KillerDroneData>(*this); }

  Vec3 DroneBasePosition() const {
    // The offset turns with her. Server and clients both use this place as the drone's home, so it
    // starts from the same spot on either side.
    constexpr Vec3 DroneOffset{0.95372f, 1.4011f, -0.4f};
    return owner->object->Position() + owner->object->Rotation() * DroneOffset;
  }

  void OnReloadStart() override {
    WeaponAutomaticFirearmShared::OnReloadStart();
    owner->actor->SetTrigger(Actor::hash_trg_state_aim);
  }

  // She never fires herself, so her attack flag stays off. The key tells the others that the drone attacks.
  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    WeaponAutomaticFirearmShared::UpdateAimIntel(key, deltaTime);
    // The key stays set only while the weapon is not overheated and there is a valid target;
    // droneAttacking is a copy of that, and TargetPoint goes by it.
    key.boolAttack = key.boolAttack && !isOverheat && owner->attackTarget && owner->attackTarget->IsValidAimTarget();
    droneAttacking = key.boolAttack;
    owner->flag.isAttack.SetValue(false);
  }

  void UpdateAimAction(const KeyInput&, float) override {}
  // Without this the last value from UpdateAimIntel could outlive the aim, and TargetPoint could
  // still name a target.
  void EndAimState() override { droneAttacking = false; }
  // Asks for the aim to go on until the drone is home, even with the key released. If it ended
  // earlier, the drone would turn invisible on its way, as the server's drone hides itself outside
  // the Aim state.
  bool IsContinuedAim(const KeyInput& key) const override { return key.boolAiming || IsDroneAway(); }

  virtual bool IsDroneAway() const = 0;

  bool droneAttacking = false;
};

// --- The server ---

class BulletKillerDroneServer;

class WeaponKillerDroneServer final : public WeaponKillerDroneShared {
 public:
  void Setup() override;
  void Update(float deltaTime) override {
    // The base update pauses while the drone attacks. Overheating is tested as well, because
    // droneAttacking keeps its value until the next UpdateAimIntel.
    if (!droneAttacking || isOverheat) WeaponAutomaticFirearmShared::Update(deltaTime);
  }
  bool IsDroneAway() const override;

  // Empty while it has nothing to attack. A chest is struck on its surface.
  std::optional<Vec3> TargetPoint() const {
    const Ref<AimTarget> target = owner->attackTarget;
    if (!droneAttacking || !IsTargetWithinLimits()) return std::nullopt;
    const Vec3 point = target->GetAimTargetPosition();
    if (!target.As<TreasureChestShared>()) return point;
    const RaycastHit surface =
        Physics::Linecast(owner->CenterPosition(), point, {LayerMask::Of(Game::LayerObjectServer), *owner->object});
    return surface ? surface.point : point;
  }

  void CreateAttack(const Vec3& position) {
    // A refused shot makes no volume; the drone's interval starts again all the same, as the
    // caller sets it first.
    if (!SpendShot()) return;
    const KillerDroneData& data = Tuning();
    AttackParam attack = MakeAttack(data.hit);
    attack.range = data.radius;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Ref<AttackServer> volume = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
    // The sphere has the radius by which the drone judges its distance, so a target point that it
    // counts as near lies inside.
    volume->SetShapeSphere(position, data.radius);
    volume->isHitOnlyNearestOne = true;
    volume->hitInterval = data.hitInterval;
    volume->SetDuration(data.duration);
    owner->onAttack();
  }

 private:
  Ref<BulletKillerDroneServer> drone;
};

class BulletKillerDroneServer final : public ServerBullet<KillerDroneState> {
  // Needs an owner who holds this weapon, which is why WriteRecord asks for the owner first.
  WeaponKillerDroneServer& Master() const {
    return static_cast<WeaponKillerDroneServer&>(*Owner()->status.CurrentWeapon());
  }

  // Each update takes a step in one cycle: hidden at home, MovingReady for 0.3 seconds at her
  // shoulder once there is a target, then the flight as Moving, the blows in Attack, and the way
  // back as Moving until it is hidden again.
  void Update(float deltaTime) override {
    constexpr float AppearTime = 0.3f;
    constexpr float HomeDistance = 0.1f;
    const std::optional<Vec3> target = Master().TargetPoint();
    const Vec3 home = Master().DroneBasePosition();
    // It counts down in every state, also while the drone is hidden, so going home and out again
    // does not cut the wait short.
    attackInterval -= deltaTime;

    if (Owner()->GetState() != PlayerStateId::Aim) SetState(State::Invisible);
    if (GetState() == State::Invisible || (GetState() == State::MovingReady && stateTime < AppearTime)) {
      object->SetPose(home, Owner()->GetOwnerRotation());
      // MovingReady is set again in each update of the wait, so SetState has to leave stateTime
      // running when the state stays the same, or the wait would not end. A target lost in this
      // time hides the drone at once.
      return SetState(target ? State::MovingReady : State::Invisible);
    }

    const KillerDroneData& data = Master().Tuning();
    // It stays on her side of the target, where she can see it.
    const Vec3 point = target ? MoveTowards(*target, home, data.radius / 2) : home;
    FlyDrone(*this, point, data.speed, deltaTime);
    if (!target) {
      return SetState(IsDistanceLess(object->Position(), home, HomeDistance) ? State::Invisible : State::Moving);
    }
    // The point lies half a radius before the target, well within the share of 0.8 for a strike:
    // with a radius of 2 the drone makes for a point 1 unit away and may strike from 1.6.
    const bool isNear = IsDistanceLess(object->Position(), *target, DroneEngageShare * data.radius);
    // The state is set even when no blow is due, because the clients time their own blows while it
    // is Attack.
    SetState(isNear ? State::Attack : State::Moving);
    if (!isNear || attackInterval > 0) return;
    attackInterval = data.attackInterval;
    Master().CreateAttack(object->Position());
  }

  // Clients take the count from here through TakeServerAmmo. It is 0 when the owner is gone.
  void WriteRecord(Packet::BulletSync& record) override { record.targetId = Owner() ? Master().ammo : 0; }

  float attackInterval = 0;  // the time until it may strike again
};

void WeaponKillerDroneServer::Setup() {
  WeaponKillerDroneShared::Setup();
  // The drone may arrive after this call has returned, so the callback stores it and IsDroneAway
  // copes with an empty reference.
  SpawnBullet<BulletKillerDroneServer>(*owner, PlainBulletServer, BulletType::KillerDrone,
                                       {DroneBasePosition(), owner->GetOwnerRotation()},
                                       [this](BulletKillerDroneServer& spawned) { drone = &spawned; });
}

// Defined here because it needs the complete drone class. Exit is -1 and so does not count as
// away.
bool WeaponKillerDroneServer::IsDroneAway() const { return drone && drone->GetState() > KillerDroneState::Invisible; }

// --- The clients ---

class WeaponKillerDroneClient final : public WeaponKillerDroneShared {
 public:
  bool IsDroneAway() const override { return drone && drone->GetState() > KillerDroneState::Invisible; }

  void Update(float deltaTime) override {
    AwaitServerAmmo(deltaTime);
    // The flag is swapped for the present state and compared with it, so the scale is touched only
    // when the drone leaves or returns. On a client that is not a visual one, the flag stays as it
    // was.
    if (!IsVisualClient() || std::exchange(isCompanionHidden, IsDroneAway()) == IsDroneAway()) return;
    const Ref<SceneObject> companion = owner->actor->object->FindDeepChild("Character2_Reference");
    if (!companion) return;
    ScaleOverwriter& scaler = *companion->GetOrAdd<ScaleOverwriter>();
    scaler.enable = true;
    scaler.targetScale = isCompanionHidden ? 0.001f : 1;
  }

  void ShowAttack(const Vec3& place) {
    owner->status.ResetAllAutoStartTimeRate();
    KickCamera();
    ShowImpact(place, Axis::Up, Game::StageMaterial::Default, {});
    if (owner->GetState() == PlayerStateId::Aim && owner->actor->IsTagAiming()) owner->actor->Fire();
    owner->onAttack();
  }

  Ref<ReplicaBullet<KillerDroneState>> drone;

 private:
  bool isCompanionHidden = false;
};

class BulletKillerDroneClient final : public ReplicaBullet<KillerDroneState> {
 public:
  void Fields(FieldVisitor& f) override {
    f("body", body);
    f("tailNormal", tails.plain);
    f("tailPoison", tails.poison);
    f("tailSlow", tails.slow);
    f("tailPenetrate", tails.penetrate);
    f("tailPaint", tails.paint);
    f("tailDiarrhea", tails.diarrhea);
    f("tailStun", tails.stun);
  }

  void Setup() override {
    // The weapon learns of its drone here; until then IsDroneAway is false.
    Master().drone = this;
    const std::string path = WeaponPartEffectPath("Fx/fx_ch_fh_00/fx_fh_rezur", *Owner());
    const Ref<SceneObject> model = EffectManager::I()->CreateEffect(path, body, /*selfManage=*/true);
    if (model) droneAnimator = model->GetInChildren<Animator>(Inactive::Include);
    body->SetActive(false);
  }

 private:
  WeaponKillerDroneClient& Master() const {
    return dynamic_cast<WeaponKillerDroneClient&>(*Owner()->status.CurrentWeapon());
  }

  void ReadRecord(const Packet::BulletSync& record) override {
    syncPosition = Unpack(record.position);
    if (Owner()) Master().TakeServerAmmo(record.targetId);
  }

  void OnStateChanged(State state, State previous) override {
    body->SetActive(state > State::Invisible);
    if (previous == State::Invisible) OutlineDrone(*this);
    if (state == State::Moving && droneAnimator) droneAnimator->SetTrigger(NameHash("trg_move"));
    if (state == State::MovingReady) PlaySeAt("Sound/SE/Actors/ch_006_fh/se_ch006fh_aim_fire00", object->Position());
  }

  void Update(float deltaTime) override {
    attackInterval -= deltaTime;
    // Before the flight it is pinned to her shoulder and ignores the recorded position, which
    // could trail behind her.
    if (GetState() < State::Moving) return object->SetPose(Master().DroneBasePosition(), Owner()->GetOwnerRotation());
    FollowDroneRecord(*this, syncPosition, deltaTime);
    tails.ForEach(Owner()->statusEffects, [](SceneObject& tail, bool isShown) { tail.SetActive(isShown); });
    // No single blow is read from a record, so the client repeats the server's interval by itself
    // for as long as the state is Attack.
    if (GetState() == State::Attack && attackInterval <= 0) Strike();
  }

  void Strike() {
    attackInterval = Master().Tuning().attackInterval;
    if (droneAnimator) droneAnimator->SetTrigger(NameHash("trg_attack"));
    Master().ShowAttack(object->Position() + object->Forward() * 0.6f);
    SoundManager& sounds = *SoundManager::I();
    sounds.PlayVoice(sounds.GetRandomVoiceFilePath(Game::CharacterId::RadiviVazur, SoundDefine::VoiceGroupId::Aim_Fire),
                     object->Position());
    sounds.PlaySe("Sound/SE/Actors/ch_006_fh/se_ch006fh_rezur_hammer", object->Position());
  }

  Ref<SceneObject> body;  // holds the model and the tails
  Enchantments<SceneObject> tails;

  Ref<Animator> droneAnimator;
  Vec3 syncPosition;
  float attackInterval = 0;
};

const RegisteredSettings<KillerDroneData> killerDroneDataClass;
const WeaponKind<WeaponKillerDroneServer, WeaponKillerDroneClient> killerDroneKind(WeaponType::KillerDrone,
                                                                                   "killerDrone");
const BulletKind<BulletKillerDroneClient> companionKind(BulletType::KillerDrone, "Bullet/BulletKillerDroneClient");

}  // namespace

}  // namespace Qel
