// Diesel's gang action: he leaps to the place that he has aimed at, and strikes the ground as he lands.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/diesel/Leap.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerState.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

// The record of the leap, the strike and their effects. hit.Fields passes the same visitor on, so
// the HitData's entries stand beside the record's own and must not share a name with them.
struct ChargePunchData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("maxDistance", maxDistance);
    f("minDistance", minDistance);
    f("activateHeight", activateHeight);
    f("elapsedTime", elapsedTime);
    f("gravityRate", gravityRate);
    f("hitCamera", hitCamera);
    f("hitInterval", hitInterval);
    f("duration", duration);
    f("indicatorRadius", indicatorRadius);
    f("damageRadius", damageRadius);
    f("damageHeight", damageHeight);
    hit.Fields(f);
    f("fxSmokeStay", fxSmokeStay);
    f("fxSmokeFollow", fxSmokeFollow);
    f("fxAttack", fxAttack);
  }

  float maxDistance = 0;
  float minDistance = 0;
  float activateHeight = 0;  // he strikes when he falls below it
  // Must be above 0, because Leap divides the distance by it.
  float elapsedTime = 1;     // of the flight
  float gravityRate = 0;     // 0 counts as 1
  CameraOverride hitCamera;
  float hitInterval = 0;
  float duration = 0;
  float indicatorRadius = 0;
  float damageRadius = 0;
  float damageHeight = 0;
  HitData hit;
  Game::Fx fxSmokeStay;
  Game::Fx fxSmokeFollow;
  Game::Fx fxAttack;  // made for a radius of 10 m
};

// Runs the phases Rise, Falling, Attack and End in UpdateOverrideMove, with the same code on the
// server and on the clients. The subclasses supply OnStrike: the server's makes the attack, the
// client's shows it.
class WeaponChargePunchShared : public ChargedAction {
 public:
  float Range() const override { return Punch().maxDistance; }

  // The distance stays at the maximum until an aim changes it. With an elapsedTime of 1 and a pull
  // of 20, he takes off at 20 * 0.5 = 10 m/s upwards and is at his highest after 0.5 s, at 2.5 m.
  void Setup() override {
    const float rate = Punch().gravityRate != 0 ? Punch().gravityRate : 1;
    leap = {Punch().maxDistance, Punch().elapsedTime, glm::length(Physics::Gravity()) * rate};
  }

  // Sets back the clock from which Fly reads the velocity. A time left over from the last strike
  // would start him in the middle of the arc.
  void StartFireState() override {
    owner->actor->SetTrigger(Actor::hash_trg_state_dash_jump);
    phase = Phase::Rise;
    phaseTime = 0;
  }
  bool IsFireEnd() const override { return phase == Phase::End; }
  void EndFireState() override { Halt(); }

  bool IsOverrideAnimation() const override { return true; }
  bool IsOverrideMove() const override { return true; }
  // Each side flies by itself.
  bool IsOverrideSync() const override { return IsFlying(); }

  // Flies until the strike, then stands for RecoveryTime. Fly sets phaseTime back to 0 at the
  // strike, so the 1.5 s count from there and not from the jump.
  void UpdateOverrideMove(const KeyInput&, float deltaTime) override {
    constexpr float RecoveryTime = 1.5f;
    phaseTime += deltaTime;
    if (IsFlying()) return Fly();
    owner->CurrentState()->Stay(deltaTime);
    if (phaseTime >= RecoveryTime) phase = Phase::End;
  }

 protected:
  const ChargePunchData& Punch() const { return RecordOf<ChargePunchData>(*this); }
  virtual void OnStrike() = 0;

  void UpdateAim(KeyInput& key) override { leap.distance = UpdateRange(key, Punch().minDistance, Punch().maxDistance); }

  Leap leap;

 private:
  enum class Phase { Rise, Falling, Attack, End };

  bool IsFlying() const { return phase == Phase::Rise || phase == Phase::Falling; }

  void Fly() {
    // A body that has come to rest on an edge finds no ground below its middle.
    constexpr float LongestFlight = 4;
    // The velocity comes from the clock alone and replaces what the last step left in the body.
    // Its forward part stays distance / flightTime as long as he flies: 8 m in 1 s give 8 m/s, and
    // a fall that lasts 0.25 s longer carries him 2 m further.
    Vec3 velocity = owner->GetOwnerRotation() * leap.VelocityAt(phaseTime);
    velocity.y = std::max(velocity.y, PlayerShared::FastestFall);
    owner->rigidbody->velocity = velocity;
    // The ground counts only once he falls. At the take-off it can be nearer than activateHeight,
    // and he would strike on the spot.
    if (phase == Phase::Rise) {
      if (velocity.y < 0) phase = Phase::Falling;
    } else if (owner->motion.groundDistance < Punch().activateHeight || phaseTime > LongestFlight) {
      phase = Phase::Attack;
      phaseTime = 0;
      Halt();
      owner->actor->SetTrigger(Actor::hash_trg_state_gang_action);
      OnStrike();
      owner->onAttack();
    }
  }

  void Halt() const { owner->rigidbody->velocity = owner->motion.moveVelocity = {}; }

  Phase phase = Phase::End;
  float phaseTime = 0;  // since the jump, then since the strike
};

class WeaponChargePunchServer final : public WeaponChargePunchShared {
  // The volume is placed once, where he lands. The weapon keeps no hold of it, so EndFireState
  // does not end it; its duration is set here. The attack must be complete before it is moved into
  // TakeVolume.
  void OnStrike() override {
    const Vec3 position = owner->GetOwnerPosition();
    AttackParam attack = MakeAttack(Punch().hit);
    attack.range = Punch().damageRadius;
    const Ref<AttackServer> volume = TakeVolume(position, GetGroundRotation(position), std::move(attack));
    volume->SetShapeCylinder(position, Punch().damageRadius, Punch().damageHeight);
    volume->hitInterval = Punch().hitInterval;
    volume->SetDuration(Punch().duration);
  }
};

class WeaponChargePunchClient final : public WeaponChargePunchShared {
 public:
  void UpdateAimAction(const KeyInput& key, float) override {
    if (owner->ActorRole() != ActorType::Client) return;
    leap.distance = ChosenDistance(key, Punch().minDistance, Punch().maxDistance);
  }

  void StartFireState() override {
    WeaponChargePunchShared::StartFireState();
    if (!IsVisualClient()) return;
    Punch().fxSmokeStay.Play(owner->actor.Get(), /*selfManageFx=*/false);
    Punch().fxSmokeFollow.Play(owner->actor.Get(), /*selfManageFx=*/false);
    PlaySeAt("Sound/SE/Actors/ch_002_ds/se_ch002ds_ga_landing", owner->GetOwnerPosition());
  }

 private:
  void BeginPreview(FxFieldArea& area) override {
    area.SetCircle(Punch().indicatorRadius);
    area.EnableLine();
  }

  void UpdatePreview(FxFieldArea& area) override {
    constexpr float GroundSearch = 10;  // up and down
    std::array<Vec3, 11> path;
    // Ten equal steps of time along the arc: with a flight of 1 s, point 5 is the top at 0.5 s,
    // and point 10 is the landing at the height of the take-off.
    for (size_t i = 0; i < path.size(); ++i) {
      const float time = leap.flightTime * float(i) / float(path.size() - 1);
      path[i] = owner->GetOwnerPosition() + owner->GetOwnerRotation() * leap.OffsetAt(time);
    }
    // A reference into the path, so the ground found below also moves the end of the line. The ray
    // starts 10 m above the point and reaches 10 m below it; if it meets nothing, the point keeps
    // its height.
    Vec3& landing = path.back();
    const Ray down{landing + Axis::Up * GroundSearch, -Axis::Up};
    if (const RaycastHit ground = Physics::Raycast(down, 2 * GroundSearch, {ObstacleLayers, *owner->object})) {
      landing = ground.point;
    }
    area.SetPosition(landing + FxFieldArea::HomePositionOffset);
    area.UpdateCircleRotation(GetGroundRotation(landing));
    area.ApplyLine(path);
  }

  void OnStrike() override {
    ShowTransitionCamera(*owner, Punch().hitCamera);
    if (!IsVisualClient()) return;
    // A radius of 5 m gives a scale of 0.5 across, while the height stays as made.
    const float scale = Punch().damageRadius / 10;
    for (const Ref<SceneObject>& effect : Punch().fxAttack.Play(owner->actor.Get(), /*selfManageFx=*/false)) {
      effect->SetLocalScale({scale, 1, scale});
      effect->SetRotation(GetGroundRotation(owner->GetOwnerPosition()));
    }
  }
};

const RegisteredSettings<ChargePunchData> chargePunchDataClass;
const WeaponKind<WeaponChargePunchServer, WeaponChargePunchClient> chargePunchKind(WeaponType::ChargePunch,
                                                                                   "chargePunch",
                                                                                   WeaponKindEntry::Start::Replayed);

}  // namespace

}  // namespace Qel
