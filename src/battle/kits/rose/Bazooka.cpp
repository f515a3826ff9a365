// Majestic Rose's gang action lobs a rocket as far as the camera's pitch chooses. It explodes on whatever it touches.

#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/Flight.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/rose/RocketArc.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "render/effects/EffectManager.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

struct BazookaData : ChargedActionData, BazookaBallistics {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("speed", speed);
    f("maxAngle", maxAngle);
    f("minDistance", minDistance);
    f("maxDistance", maxDistance);
    f("indicatorOuterRadius", indicatorOuterRadius);
    f("indicatorInnerRadius", indicatorInnerRadius);
    f("bulletRadius", bulletRadius);
    f("bulletDuration", bulletDuration);
    f("explosionRadius", explosionRadius);
    f("explosionDuration", explosionDuration);
    f("hitInterval", hitInterval);
    hit.Fields(f);
  }

  float minDistance = 0;
  float indicatorOuterRadius = 0;
  float indicatorInnerRadius = 0;
  float bulletRadius = 0;
  float bulletDuration = 0;
  float explosionRadius = 0;
  float explosionDuration = 0;
  float hitInterval = 0;
  HitData hit;
};

constexpr Vec3 BazookaOffset{0.16f, BazookaBallistics::BazookaShootHeight, 0.6f};
// The muzzle may stick in a wall, so the way of a rocket is searched from here on.
constexpr float BarrelLength = 0.5f;

class WeaponBazookaShared : public ChargedAction {
 public:
  const BazookaData& Tuning() const { return RecordOf<BazookaData>(*this); }
  float Range() const override { return Tuning().maxDistance; }
  bool IsFireEnd() const override { return IsClipOver(0.75f); }
  void StartFireState() override { owner->onAttack(); }

 protected:
  void UpdateAim(KeyInput& key) override {
    targetDistance = UpdateRange(key, Tuning().minDistance, Tuning().maxDistance);
  }

  float UpdateRangeByCamera(const CockpitBattle& cockpit, float, float) const override {
    constexpr float NearestShotPitch = 25;
    return cockpit.GetCameraAngleRate(NearestShotPitch);
  }

  // Preview and shot both take their flight from here, out of the owner's present pose and the
  // chosen distance. With maxAngle 45 and the distance at maxDistance, the drop is 0 and the angle
  // comes out as 45 degrees, so a speed of 20 becomes about 14.1 up and 14.1 forward.
  RocketArc Arc() const {
    const BazookaData& data = Tuning();
    const float angle = data.CalcAngleRadByDistance(targetDistance);
    const Quat heading = owner->GetOwnerRotation();
    return {owner->GetOwnerPosition() + heading * BazookaOffset,
            heading * Vec3(0, std::sin(angle), std::cos(angle)) * data.speed, data.ShootGravity()};
  }

 private:
  float targetDistance = 0;
};

class WeaponBazookaServer final : public WeaponBazookaShared {
 public:
  void StartFireState() override;

  // The rocket calls this when its flight ends. The attack has to be filled in before it is moved
  // into the volume; shape, interval and duration are then set on the volume itself.
  void CreateExplosion(const Vec3& position) {
    AttackParam attack = MakeAttack(Tuning().hit);
    attack.range = Tuning().explosionRadius;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Ref<AttackServer> volume = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
    volume->SetShapeSphere(position, Tuning().explosionRadius);
    volume->isHitOnlyVisibleOne = true;
    volume->hitInterval = Tuning().hitInterval;
    volume->SetDuration(Tuning().explosionDuration);
  }
};

class WeaponBazookaClient final : public WeaponBazookaShared {
  void BeginPreview(FxFieldArea& area) override {
    area.SetCircle(Tuning().indicatorOuterRadius);
    area.SetSphere(Tuning().indicatorInnerRadius, /*turnOffOthers=*/false);
    area.SetSphereColor({1, 0, 0, 1});
    area.EnableLine();
  }

  // Twelve points cut the flight into eleven equal spans, so the last one is the landing point and
  // can place the marker. A flight of 1.1 seconds is sampled every 0.1; a flight time of 0 shrinks
  // the trail to the muzzle.
  void UpdatePreview(FxFieldArea& area) override {
    const RocketArc arc = Arc();
    const float flightTime = FlightTime(arc);
    std::array<Vec3, 12> trailPositions;
    for (size_t i = 0; i < trailPositions.size(); ++i) {
      trailPositions[i] = arc.PositionAt(flightTime * float(i) / float(trailPositions.size() - 1));
    }
    area.SetPosition(trailPositions.back() + FxFieldArea::HomePositionOffset);
    area.UpdateCircleRotation(GetGroundRotation(trailPositions.back()));
    area.ApplyLine(trailPositions);
  }

  // Walks along the arc in straight chords of 0.1 seconds until one meets an obstacle, and
  // estimates the time within that chord from the share of its length before the hit. A chord from
  // 0.4 to 0.5 that is 1.2 long and is hit at 0.3 gives 0.4 + 0.1 * 0.25 = 0.425.
  float FlightTime(const RocketArc& arc) const {
    constexpr float Step = 0.1f;
    const QueryFilter obstacles(ShotStopLayers | LayerMask::Of(Game::LayerObjectClient), *owner->object);
    // The loop below starts at the muzzle and would miss a wall that the barrel already sticks
    // through, so such a wall ends the flight at once.
    if (Physics::Linecast(arc.start - Normalized(arc.velocity) * BarrelLength, arc.start, obstacles)) return 0;
    for (float time = 0; time < Tuning().bulletDuration; time += Step) {
      const Vec3 from = arc.PositionAt(time), to = arc.PositionAt(time + Step);
      const RaycastHit hit = Physics::Linecast(from, to, obstacles);
      if (hit) return time + Step * hit.distance / glm::distance(from, to);
    }
    return Tuning().bulletDuration;
  }
};

enum class RocketState { Init, Fly, Explode, Destroy = -1 };

// It waits in the muzzle for its first record, so that the clients see all of its flight.
class BulletBazookaServer final : public ServerBullet<RocketState> {
 public:
  RocketArc arc;

 private:
  // The cast is unchecked: it needs the owner's gang action to be the bazooka for as long as the
  // rocket uses it.
  WeaponBazookaServer& Launcher() const { return static_cast<WeaponBazookaServer&>(*Owner()->status.gangAction); }

  // The first record's rotation holds the yaw, and the launch angle in radians.
  void WriteRecord(Packet::BulletSync& record) override {
    if (GetState() != State::Init) return;
    const float shootAngleRad = std::asin(Normalized(arc.velocity).y);
    record.rotation = Packet::Pack(Vec3(0, ToEuler(object->Rotation()).y, shootAngleRad));
    SetState(State::Fly);
  }

  // If no record is written within EndingTime, the rocket leaves the muzzle anyway. The same wait
  // after the explosion gives the Explode state time to be sent before the rocket is destroyed.
  void Update(float) override {
    if (GetState() == State::Fly) return Fly();
    if (stateTime >= ServerBullet::EndingTime()) SetState(GetState() == State::Init ? State::Fly : State::Destroy);
  }

  // The position follows from the time in this state, not from added steps, so waiting in the
  // muzzle costs no distance and the frame rate doesn't bend the path. The sweep covers the whole
  // way since the last update, which keeps a fast rocket from jumping over a thin wall.
  void Fly() {
    constexpr float DeepestGround = 50;
    const BazookaData& data = Launcher().Tuning();
    // On the first step hasLeft is still false, which moves the start of the sweep back by the
    // barrel's length. Later steps start where the last one ended.
    const Vec3 from = object->Position() - (std::exchange(hasLeft, true) ? Vec3() : object->Forward() * BarrelLength);
    const Vec3 to = arc.PositionAt(stateTime);
    const std::optional<Vec3> contact = SweepProjectile(*this, from, to, data.bulletRadius);
    object->SetPose(contact.value_or(to), LookRotation(arc.VelocityAt(stateTime)));

    // Without ground within 50 below there is nothing to land on, so the rocket explodes in the
    // air.
    const bool isOverVoid = !Physics::Raycast({to, -Axis::Up}, DeepestGround, {ObstacleLayers, *object});
    if (!contact && !isOverVoid && stateTime <= data.bulletDuration) return;
    Launcher().CreateExplosion(object->Position());
    SetState(State::Explode);
  }

  bool hasLeft = false;
};

// The arc is fixed here and copied into the rocket, so the owner's later movement doesn't change
// it. The rocket is spawned facing along its velocity, which Fly relies on when it steps back into
// the barrel.
void WeaponBazookaServer::StartFireState() {
  WeaponBazookaShared::StartFireState();
  const RocketArc arc = Arc();
  SpawnBullet<BulletBazookaServer>(*owner, PlainBulletServer, BulletType::Bazooka,
                                   {arc.start, LookRotation(arc.velocity)},
                                   [arc](BulletBazookaServer& rocket) { rocket.arc = arc; });
}

class BulletBazookaClient final : public ReplicaBullet<RocketState> {
 public:
  void Fields(FieldVisitor& f) override {
    f("fxBullet", fxBullet);
    f("fxExplode", fxExplode);
  }

 private:
  void ReadRecord(const Packet::BulletSync& record) override {
    syncPose = {Unpack(record.position), FromEuler(Unpack(record.rotation))};
    // The explosion is shown at the object's position, which lags behind while it glides, so the
    // final position is taken over at once.
    if (record.state == static_cast<int32_t>(State::Explode)) object->SetPosition(syncPose.position);
  }

  void Update(float deltaTime) override {
    if (time > RecordOf<BazookaData>(*Owner()->status.gangAction).bulletDuration) return SetState(State::Explode);
    const float share = FollowShare(deltaTime);
    object->SetPose(Lerp(object->Position(), syncPose.position, share),
                    Slerp(object->Rotation(), syncPose.rotation, share));
  }

  void OnStateChanged(State state, State) override {
    if (IsEnding()) return fxBullet->SetActive(false);
    if (state != State::Explode || !Owner()) return;
    const float radius = RecordOf<BazookaData>(*Owner()->status.gangAction).explosionRadius;
    // The effect is drawn with a radius of 2, so an explosionRadius of 3 needs a scale of 1.5.
    EffectManager::I()->CreateEffect({.path = fxExplode, .position = object->Position(), .scale = Vec3(radius / 2)});
    PlaySeAt("Sound/SE/Actors/ch_007_mr/se_ch007mr_action_fire00_explosion", object->Position());
    End();
  }

  Ref<SceneObject> fxBullet;
  std::string fxExplode;  // an effect with a radius of 2
  RigidPose syncPose;
};

const RegisteredSettings<BazookaData> bazookaDataClass;
const WeaponKind<WeaponBazookaServer, WeaponBazookaClient> bazookaKind(WeaponType::Bazooka, "bazooka",
                                                                       WeaponKindEntry::Start::Replayed);
// The bullet type links the rocket that the server spawns to the class that draws it, so both must
// use the same one.
const BulletKind<BulletBazookaClient> rocketKind(BulletType::Bazooka, "Bullet/BulletBazookaClient");

}  // namespace

}  // namespace Qel
