/*
 * Throws coils, lands them and pairs them on the server, and mirrors this on the client. Releasing
 * the aim raises trgFire, and the weapon's skill event then spends ammunition; on the server it
 * also launches a coil that remembers the one thrown before. That coil flies by physics, takes a
 * field on landing, and takes a beam once both coils wait. Its record carries the launch values
 * and the partner's id to the client's coil, which flies by itself and draws the beam. Both sides
 * keep the weapon's landedCoils current through NoteLanding.
 */
#include "battle/kits/emma/TeslaCoil.h"

#include "battle/attack/AttackServer.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/LastingEffect.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/emma/GrenadeOrbit.h"
#include "core/helpers/Vectors.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ContactListeners.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {

// Wait: it has landed. Energize: it has a partner.
enum class CoilState { None, Move, Wait, Energize, Exit = -1 };

// The time since release that must pass before firing may end or a new aim can ready the next
// throw.
constexpr float ThrowClipTime = 0.45f;
// Within the thrower's own width, so that a coil never starts behind a wall.
constexpr Vec3 LaunchOffset{0.15f, 1.3f, 0};

// Keeps `landedCoils` of the owner's weapon up to date.
void NoteLanding(Bullet& coil, CoilState state) {
  const Ref<PlayerShared> thrower = coil.Owner();
  const auto weapon = thrower ? thrower->status.CurrentWeapon().As<WeaponTeslaCoilShared>() : nullptr;
  if (!weapon) return;
  // The coil is removed before it may be added, so going from Wait to Energize does not enter it
  // twice. Empty references are swept out on the way. An ending coil has a negative state, below
  // Wait, and is not added again.
  std::erase_if(weapon->landedCoils, [&coil](const Ref<Bullet>& other) { return !other || other.Get() == &coil; });
  if (state >= CoilState::Wait) weapon->landedCoils.emplace_back(&coil);
}

class BulletTeslaCoilServer;

class WeaponTeslaCoilServer final : public WeaponTeslaCoilShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override;

  // The damage rules count its hits as a gang action's, and no card acts on them.
  Ref<AttackServer> TakeLightning(const LightningData& lightning, const Vec3& position) {
    AttackParam attack = Equipment::MakeAttack(lightning.hit);
    attack.Add(AttackAttr::GangAction);
    const Ref<AttackServer> volume = TakeVolume(position, {}, std::move(attack));
    lightning.Charge(*volume, *owner);
    return volume;
  }

 private:
  Ref<BulletTeslaCoilServer> lastCoil;
};

class BulletTeslaCoilServer final : public ServerBullet<CoilState>, public ICollisionListener {
 public:
  // The launch velocity and spin are kept apart from the body's, which change in flight, because
  // the record sends them to clients. The state is set last, when the values that its handling may
  // read are in place.
  void Launch(WeaponTeslaCoilServer& thrower, const Vec3& velocity, Ref<BulletTeslaCoilServer> thrownBefore) {
    weapon = &thrower;
    previousCoil = thrownBefore;
    endTime = thrower.CoilData().duration;
    Rigidbody& body = *object->Get<Rigidbody>();
    body.velocity = initialVelocity = velocity;
    body.angularVelocity = initialTorque = object->Rotation() * thrower.CoilData().torque;
    SetState(State::Move);
  }

  // Its layer meets only the stage.
  void OnCollisionEnter(const Collision& collision) override {
    // The contact is only noted here; Update does the landing. If several collisions come before
    // that, the last one counts.
    if (GetState() == State::Move && !collision.contacts.empty()) landing = collision.contacts.back();
  }

 private:
  // Landing comes before joining, so a coil can do both in one step. Both coils must be in Wait,
  // so each joins one pair at most: if coils 1 and 2 have joined, coil 3 finds coil 2 in Energize
  // and stays in Wait until coil 4 lands and joins it. A coil that lands before its predecessor
  // keeps asking in each update.
  void Update(float) override {
    // The early return also keeps Land and JoinPreviousCoil from using a weapon that is gone.
    if (time > endTime || !weapon) return End();
    if (GetState() == State::Move && landing) Land();
    if (GetState() == State::Wait && previousCoil && previousCoil->GetState() == State::Wait) JoinPreviousCoil();
  }

  void Land() {
    // The body is made kinematic first, so that physics no longer moves it away from the pose set
    // next.
    object->Get<Rigidbody>()->isKinematic = true;
    object->SetPose(landing->point, FromToRotation(Axis::Up, landing->normal));
    const LightningData& data = weapon->CoilData().energyField;
    field = weapon->TakeLightning(data, object->Position());
    field->SetShapeSphere(object->Position(), data.radius);
    SetState(State::Wait);
  }

  void JoinPreviousCoil() {
    constexpr float Unlimited = -1;  // each coil ends its own field
    const LightningData& data = weapon->CoilData().lightningBeam;
    for (BulletTeslaCoilServer* coil : {this, previousCoil.Get()}) {
      // Each coil counts from its own time: with a beam duration of 5, coils aged 3 and 8 end at 8
      // and 13, both 5 seconds from now.
      coil->endTime = coil->time + data.duration;
      if (coil->field) coil->field->SetDuration(Unlimited);
      coil->SetState(State::Energize);
    }
    pairId = previousCoil->GetObjectId();
    const Ref<AttackServer> volume = weapon->TakeLightning(data, object->Position());
    data.Stretch(*volume, WeaponTeslaCoilShared::TipOf(*this), WeaponTeslaCoilShared::TipOf(*previousCoil));
    // The newer coil alone holds the beam, and gives it up when it ends.
    beam = volume;
  }

  void OnStateChanged(State state, State) override {
    NoteLanding(*this, state);
    if (!IsEnding()) return;
    field.End();
    beam.End();
  }

  void WriteRecord(Packet::BulletSync& record) override {
    record.initialVelocity = Packet::Pack(initialVelocity);
    record.initialTorque = Packet::Pack(initialTorque);
    // One number is written in either case, -1 without a partner, and the client reads it from the
    // front.
    record.numbers.push_back(pairId);
  }

  Ref<WeaponTeslaCoilServer> weapon;
  Ref<BulletTeslaCoilServer> previousCoil;
  Vec3 initialVelocity;
  Vec3 initialTorque;
  std::optional<ContactPoint> landing;
  float endTime = 0;
  int32_t pairId = -1;  // only the newer coil of a pair names the other
  HeldVolume field;
  HeldVolume beam;
};

void WeaponTeslaCoilServer::OnTimelineEventSkill(const HeroAttackEvent&) {
  if (!SpendAmmo()) return;
  owner->onAttack();
  if (owner->IsBot() && owner->attackTarget && owner->botAimPosition) {
    // To the ground below its aim, which has an error like any bot's.
    const Vec3 aim = *owner->botAimPosition;
    // The aim gives the place on the ground plane, and the target's own position gives the height.
    const Vec3 target(aim.x, owner->attackTarget->GetOwnerPosition().y, aim.z);
    SetAttackRotation({PitchTo(target), YawOf(target - LaunchPosition())});
  }
  const Vec3 velocity = LaunchVelocity(owner->localCurrentKey.attackRotationX, owner->localCurrentKey.attackRotationY);
  SpawnBullet<BulletTeslaCoilServer>(*owner, "Bullet/ThrowingObjectServer", BulletType::TeslaCoil,
                                     {LaunchPosition(), owner->GetOwnerRotation()},
                                     [this, velocity](BulletTeslaCoilServer& coil) {
                                       // lastCoil is passed on before it is replaced; otherwise
                                       // the coil would be its own predecessor. The first throw
                                       // passes an empty reference.
                                       coil.Launch(*this, velocity, lastCoil);
                                       lastCoil = &coil;
                                     });
}

class WeaponTeslaCoilClient final : public WeaponTeslaCoilShared {
 public:
  // A remote player's ammunition comes from the server.
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    if (owner->ActorRole() == ActorType::Client || SpendAmmo()) owner->onAttack();
  }

  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    WeaponTeslaCoilShared::UpdateAimIntel(key, deltaTime);
    const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
    if (!cockpit) return;
    // DeltaAngle brings a camera angle of 350 to -10; less an offset of 15 this is -25, a throw 25
    // degrees above the horizontal.
    const float pitch = DeltaAngle(0, cockpit->lookPointEulerAngles.x) - CoilData().initialAngleOffset;
    SetAttackRotation({pitch, ToEuler(owner->GetOwnerRotation()).y});
  }

  void UpdateAimAction(const KeyInput& key, float deltaTime) override {
    WeaponTeslaCoilShared::UpdateAimAction(key, deltaTime);
    const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
    // The preview is hidden during a throw and with an empty magazine, when a release would throw
    // nothing.
    if (!cockpit || throwTime || ammo < 1) return grenadeOrbit.Stop();
    if (!grenadeOrbit) ShowOrbit();
    // Play may have left the effect empty, so it is tested again before use.
    if (!grenadeOrbit) return;
    GrenadeOrbit& orbit = *grenadeOrbit->Get<GrenadeOrbit>();
    orbit.initialSpeed = CoilData().initialVelocity;
    // This recovers the offset between throw and camera: from -25 to -10 is 15. GrenadeOrbit
    // subtracts the camera's pitch from it, which gives an elevation of 25 again.
    orbit.weaponAngle = DeltaAngle(owner->localCurrentKey.attackRotationX, cockpit->lookPointEulerAngles.x);
  }

  void EndAimState() override { grenadeOrbit.Stop(); }

 private:
  // Sets what stays the same while the preview is shown; UpdateAimAction refreshes the speed and
  // the angle.
  void ShowOrbit() {
    grenadeOrbit.Play(GrenadeOrbit::EffectPath, *owner->object);
    if (!grenadeOrbit) return;
    GrenadeOrbit& orbit = *grenadeOrbit->Get<GrenadeOrbit>();
    orbit.player = owner;
    orbit.positionOffset = LaunchOffset;
    orbit.curveAngleToInitialVelocityRate = &CoilData().curveAngleToInitialVelocityRate;
  }

  LastingEffect grenadeOrbit;
};

// It flies by its own physics, and takes the server's pose once that has landed.
class BulletTeslaCoilClient final : public ReplicaBullet<CoilState> {
  const TeslaCoilData& CoilData() const { return RecordOf<TeslaCoilData>(*Owner()->status.CurrentWeapon()); }

  // The partner's id is read from each record, before the state is looked at. The launch values
  // are used only while this coil is still in None, so a later record in Move does not throw it
  // again.
  void ReadRecord(const Packet::BulletSync& record) override {
    Rigidbody& body = *object->Get<Rigidbody>();
    pairId = record.numbers.empty() ? -1 : record.numbers.front();
    if (State(record.state) >= State::Wait) {
      body.isKinematic = true;
      ReplicaBullet::ReadRecord(record);
    } else if (GetState() == State::None) {
      body.velocity = Unpack(record.initialVelocity);
      body.angularVelocity = Unpack(record.initialTorque);
    }
  }

  void OnStateChanged(State state, State previous) override {
    NoteLanding(*this, state);
    if (IsEnding()) {
      if (field) PlaySeAt("Sound/SE/Actors/ch_011_em/se_ch011em_aim_end00", object->Position());
      field.Stop();
      beam.Stop();
    } else if (state >= State::Wait && previous < State::Wait && Owner()) {
      object->GetInChildren<Animator>()->SetTrigger(NameHash("trg_landing"));
      field.Play(CoilData().energyField.fx.fxPath, *object, CoilData().energyField.fx.sePath);
      PlaySeAt("Sound/SE/Actors/ch_011_em/se_ch011em_aim_landing00", object->Position());
    }
  }

  void Update(float) override {
    // No partner has the id -1. If the partner can no longer be found, the beam stops although
    // this coil remains.
    const Ref<Bullet> pair = pairId > 0 ? battleClient->GetObject<Bullet>(pairId) : nullptr;
    if (!pair) return beam.Stop();
    if (!beam) beam.Play(CoilData().lightningBeam.fx.fxPath, *object);
    beam.Stretch(WeaponTeslaCoilShared::TipOf(*this), WeaponTeslaCoilShared::TipOf(*pair));
  }

  int32_t pairId = -1;
  LastingEffect field;
  LastingEffect beam;
};

const RegisteredSettings<TeslaCoilData> teslaCoilDataClass;
const WeaponKind<WeaponTeslaCoilServer, WeaponTeslaCoilClient> teslaCoilKind(WeaponType::TeslaCoil, "teslaCoil");
const BulletKind<BulletTeslaCoilClient> thrownCoilKind(BulletType::TeslaCoil, "Bullet/ThrowingObjectClient");

}  // namespace

void LightningData::Fields(FieldVisitor& f) {
  f("radius", radius);
  f("duration", duration);
  f("hitInterval", hitInterval);
  f("stunDuration", stunDuration);
  // The hit's fields are visited directly, without a name of their own, so they lie beside radius
  // and the others in the record.
  hit.Fields(f);
  f("fx", fx);
}

// Leaves the shape to the caller, which sets a sphere for a field or calls Stretch for a beam. The
// stun is added to the attack's status effects and replaces none.
void LightningData::Charge(AttackServer& volume, const PlayerShared& owner) const {
  volume.attackParam.range = radius;
  volume.attackParam.hitSpot = HitSpot::DoNotCheck;
  volume.attackParam.statusEffects.push_back(MakeStatusEffect(owner, Game::Skill::Id::Stun, stunDuration));
  volume.hitInterval = hitInterval;
  volume.SetDuration(duration);
}

// The capsule starts at from and runs along z towards to: from the origin to (3, 0, 4) its length
// is 5.
void LightningData::Stretch(AttackServer& volume, const Vec3& from, const Vec3& to) const {
  const Quat rotation = LookRotation(to - from);
  volume.object->SetPose(from, rotation);
  volume.SetShapeCapsuleZ(from, rotation, glm::distance(from, to), radius);
}

void TeslaCoilData::Fields(FieldVisitor& f) {
  WeaponData::Fields(f);
  f("initialVelocity", initialVelocity);
  f("curveAngleToInitialVelocityRate", curveAngleToInitialVelocityRate);
  f("initialAngleOffset", initialAngleOffset);
  f("torque", torque);
  f("duration", duration);
  f("ammo", ammo);
  f("coolTime", coolTime);
  f("range", range);
  f("energyField", energyField);
  f("lightningBeam", lightningBeam);
}

// The tip is one unit along the coil's own up axis, which Land has turned to the surface normal.
// On a floor at height 2 it is at height 3, and on a wall it stands out sideways.
Vec3 WeaponTeslaCoilShared::TipOf(const Bullet& coil) {
  return coil.object->Position() + coil.object->Rotation() * Axis::Up;
}

// A release with ammunition raises trgFire for one call, since throwTime is set from then on.
// Holding the aim released does not throw again: throwTime is cleared only by aiming after the
// clip time. An empty throwTime compares as less than any number, so that check needs no test of
// its own.
void WeaponTeslaCoilShared::UpdateAimAction(const KeyInput& key, float deltaTime) {
  if (throwTime) *throwTime += deltaTime;
  if (key.boolAiming && throwTime >= ThrowClipTime) throwTime.reset();
  trgFire = !key.boolAiming && !throwTime && ammo > 0;
  if (trgFire) throwTime = 0;
}

// Without a throw under way, firing ends only when the magazine is empty, as after a release that
// could throw nothing.
bool WeaponTeslaCoilShared::IsFireEnd() const { return throwTime ? *throwTime >= ThrowClipTime : ammo < 1; }

Vec3 WeaponTeslaCoilShared::LaunchPosition() const {
  // ShowOrbit gives the preview the same offset, so the drawn curve starts where the coil does.
  return owner->GetOwnerPosition() + owner->GetOwnerRotation() * LaunchOffset;
}

Vec3 WeaponTeslaCoilShared::LaunchVelocity(float pitch, float yaw) const {
  // The curve is read by elevation, the negated pitch. At a pitch of -30, a yaw of 0 and a final
  // speed of 10, the velocity is about (0, 5, 8.66).
  const float speed = CoilData().initialVelocity * CoilData().curveAngleToInitialVelocityRate.Evaluate(-pitch);
  return FromEuler({pitch, yaw, 0}) * Vec3(0, 0, speed);
}

float WeaponTeslaCoilShared::PitchTo(const Vec3& target) const {
  constexpr float LowestPitch = 30, HighestPitch = -45;
  const Vec3 way = target - LaunchPosition();
  const float distance = glm::length(ProjectOnPlane(way, Axis::Up));
  // Asks whether the coil is still at or above the target's height when it has covered the
  // horizontal distance. For a distance of 10, a velocity of (0, 5, 10) and gravity of -10, it
  // arrives after 1 second at height 0, which reaches a target 1.3 below the launch. The yaw of 0
  // makes z the whole horizontal speed.
  const auto reaches = [&](float pitch) {
    const Vec3 velocity = LaunchVelocity(pitch, 0);
    const float time = distance / velocity.z;
    return velocity.y * time + Physics::Gravity().y * time * time / 2 >= way.y;
  };

  float tooLow = LowestPitch, highEnough = HighestPitch;
  // Each step halves the range: the first middle is -7.5, and ten steps narrow 75 degrees to about
  // 0.07.
  for (int step = 0; step < 10; ++step) {
    const float middle = (tooLow + highEnough) / 2;
    (reaches(middle) ? highEnough : tooLow) = middle;
  }
  // This bound is a pitch that was found to reach, or the steepest one, -45, if no tested pitch
  // did.
  return highEnough;
}

}  // namespace Qel
