// Mikado's main weapon charges while he aims, and throws one ball when he lets go. The ball explodes on the target that
// it meets, or else waits where its flight ends.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/mikado/Balls.h"
#include "battle/player/Reticle.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/Trails.h"
#include "render/movers/Movers.h"

namespace Qel {

namespace {

// Charged lasts while the ball grows, ChargedFire from the release until attackInterval has
// passed. Cancel ends the aim in two cases: after a finished throw, and when the ball is dropped
// without one.
enum class ChargePhase { Idle, Charged, ChargedFire, Cancel };

// Runs the charge as a small state machine that both sides share. Advance moves the phases on,
// entering ChargedFire starts the clip, and the clip's event calls Shoot, which each side fills
// in: the server creates the attack and the ball's flight, the client shows the throw.
class WeaponChargeBallShared : public WeaponAutomaticFirearmShared,
                               public StateMachine<ChargePhase>,
                               public ChargedBallRing {
 public:
  void Setup() override {
    WeaponAutomaticFirearmShared::Setup();
    MakeRing(Tuning().numMaxChargedBall);
  }

  float Range() const override { return Buffed(IsCharging() ? Tuning().chargeAttack.range : Tuning().range); }
  float AutoAimCheckRange() const override {
    return Buffed(IsCharging() ? Tuning().chargeAttack.autoAimCheckRange : Tuning().autoAimCheckRange);
  }

  void StartAimState() override { SetState(State::Charged); }
  void EndAimState() override { SetState(State::Idle); }
  // Answers from the phase and not from the key, so it stays true after the release, until the
  // throw has run its time or the ball is dropped.
  bool IsContinuedAim(const KeyInput&) const override { return IsCharging(); }
  bool IsFireEnd() const override { return !IsCharging(); }
  bool IsFireCancelOutsideVirtualPad() const override { return true; }

  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    if (owner->cockpit) owner->attackTarget = Reticle::Target(*owner);
    // A bot lets go when the ball is full.
    const bool isReleased = !key.boolAiming || (owner->IsBot() && ChargeRate() >= 1);
    // Letting go outside drops the ball only while it still charges. Once the phase is
    // ChargedFire, only the gang action below can cut it short.
    const bool isDropped = isReleased && GetState() == State::Charged && key.isInputTouchReleasedOutside;
    // Cancelling comes before Advance, which then finds neither Charged nor ChargedFire. In the
    // other order, the same release would start a throw first.
    if (key.isInputGangAction || isDropped) SetState(State::Cancel);
    Advance(isReleased, deltaTime);
    // Written after Advance, so the key already reports the attack in the frame of the release.
    key.boolAttack = GetState() == State::ChargedFire;
    owner->flag.isAttack.SetValue(key.boolAttack);
  }

  void UpdateAimAction(const KeyInput& key, float deltaTime) override {
    // In this role the release is read from boolAttack, which UpdateAimIntel sets on the key
    // during ChargedFire, so the phase follows the key's outcome and not the raw input.
    if (owner->ActorRole() == ActorType::Client) Advance(key.boolAttack, deltaTime);
  }

  void OnTimelineEventSkill(const HeroAttackEvent& event) final {
    // Each release gives one throw at most. Entering ChargedFire sets the flag and this takes it
    // back, so a second event, or one without a release, does nothing.
    if (!std::exchange(isThrowPending, false)) return;
    owner->status.ResetAllAutoStartTimeRate();
    Shoot(event);
    owner->onAttack();
  }

 protected:
  const ChargeBallData& Tuning() const { return RecordOf<ChargeBallData>(*this); }
  bool IsCharging() const { return GetState() == State::Charged || GetState() == State::ChargedFire; }
  // With a maxChargeTime of 2, a charge of 0.5 seconds gives 0.25, and anything from 2 seconds on
  // gives 1. The rate keeps its last value after the release, because chargedTime changes only in
  // Charged.
  float ChargeRate() const { return Tuning().maxChargeTime > 0 ? Clamp01(chargedTime / Tuning().maxChargeTime) : 1; }

  Vec3 GetEmitPosition() const {
    const Vec3 offset = IsCharging() ? Vec3(0.5f, 1.2f, 1) : Vec3(-0.15f, 1.2f, 0.5f);
    return owner->GetOwnerPosition() + owner->GetOwnerRotation() * offset;
  }

  virtual void Shoot(const HeroAttackEvent& event) = 0;

  bool isThrowPending = false;  // the throw's clip has started, and its event has not come yet

 private:
  void Advance(bool isReleased, float deltaTime) {
    stateTime += deltaTime;
    if (GetState() == State::Charged) {
      // Copied while the ball charges, because from the release on stateTime measures the throw
      // instead. The copy comes before the test of the release, so the last frame counts towards
      // the charge.
      chargedTime = stateTime;
      if (isReleased) SetState(State::ChargedFire);
    } else if (GetState() == State::ChargedFire && stateTime >= Tuning().chargeAttack.attackInterval) {
      SetState(State::Cancel);
    }
  }

  void OnStateChanged(State state, State) override {
    constexpr size_t LegsLayer = 1;
    Actor& actor = *owner->actor;
    // Only the throw takes the weight off this layer. Each other phase gives it back, so a
    // cancelled throw doesn't leave it at 0.
    if (actor.animator) actor.animator->SetLayerWeight(LegsLayer, state == State::ChargedFire ? 0 : 1);
    actor.SetBool(Actor::hash_bool_weapon_charged, state == State::Idle);
    if (state == State::Charged) chargedTime = 0;
    if (state != State::ChargedFire) return;
    // Set before the clip starts, so that the clip's event can't find the flag still down.
    isThrowPending = true;
    actor.Fire();
    owner->rigidbody->velocity = {};
  }

  float chargedTime = 0;
};

// The flight of a charged ball, which only the server knows. It ends by placing the ball.
class BulletChargeballServer final : public Bullet {
 public:
  // The flight is a timer rather than a movement. The object stays at its start, and each step
  // sweeps the whole length again, so a target that enters the path before `duration` is over
  // still gets the ball. If none does, the ball is placed at the far end. Without an owner there
  // is no record to read, and the flight ends without a ball.
  void FrameStep() override {
    const Ref<PlayerShared> thrower = Owner();
    if (!thrower) isDestroyed = true;
    if (isDestroyed) return;
    time += Time::Delta();
    const ChargeBallData& data = ChargeBallData::Of(*thrower);
    const std::optional<Vec3> hitPosition = FindTarget(data.chargeAttack.radius);
    if (!hitPosition && time <= data.chargeAttack.duration) return;

    const float scale = data.BallScale(chargeRate);
    // Pulls the ball back from a wall by a quarter of its scaled radius: a radius of 0.4 at scale
    // 2 gives 0.2. A flight that nothing stopped keeps its full length.
    const float gap = endsAtWall ? data.chargedBallRadius * scale / 4 : 0;
    const Vec3 end = object->Position() + object->Forward() * (length - gap);
    isDestroyed = true;
    BulletExplosionBallServer::CreateChargedBall(
        *thrower, {.position = hitPosition.value_or(end), .scale = scale, .isHit = hitPosition.has_value()});
  }

  float length = 0;
  bool endsAtWall = false;
  float chargeRate = 0;

 private:
  // Gives the place on the flight's line where the first acceptable target was met, not the point
  // touched on its surface. Colliders without an AimTarget, the thrower himself and targets that
  // are not valid at the moment are passed over.
  std::optional<Vec3> FindTarget(float radius) const {
    const LayerMask layers = LayerMask::Of(Game::LayerPlayerHit, Game::LayerObjectServer);
    const Ray ray{object->Position(), object->Forward()};
    std::array<RaycastHit, 16> buffer;
    for (const RaycastHit& hit : Physics::SphereCastAll(ray, radius, length, {layers, *object}, buffer)) {
      const Ref<AimTarget> target = hit.collider->object->GetInParents<AimTarget>();
      if (!target || target->GetObjectId() == ownerId || !target->IsValidAimTarget()) continue;
      return ray.origin + ray.direction * hit.distance;
    }
    return std::nullopt;
  }

  float time = 0;
};

class WeaponChargeBallServer final : public WeaponChargeBallShared {
  void Shoot(const HeroAttackEvent&) override {
    const Vec3 hand = GetEmitPosition();
    const Quat rotation = ServerShotRotation(hand);
    // The start lies ShotSetBack behind the hand, and ShootCharged adds the same length to the
    // reach, so the far end stays at Range() from the hand. For example, a range of 10 with a
    // set-back of 0.5 is cast over 10.5.
    if (IsCharging()) return ShootCharged({hand - rotation * Vec3(0, 0, ShotSetBack), rotation});
    // The event came after the aim had ended. This shot uses the base fields of the record and
    // starts no flight, so it leaves no ball.
    FireVolume(hand, rotation, 0)->isHitOnlyVisibleOne = false;
  }

  void ShootCharged(const RigidPose& start) {
    const ShotData& shot = Tuning().chargeAttack;
    const float reach = Range() + ShotSetBack;
    const Vec3 farthest = start.position + start.rotation * Vec3(0, 0, reach);
    const ShotHit wall = CastShot(start.position, farthest, ShotStopLayers, *owner->object);
    // A shot that penetrates the stage ignores the wall and keeps the full reach. Then endsAtWall
    // below is false too, and the ball isn't pulled back.
    const float length = wall && !shot.penetrateStage ? wall.distance : reach;

    AttackParam attack = MakeAttack(shot.hit);
    attack.power *= Tuning().damageByChargeRate.Evaluate(ChargeRate());
    attack.hitStopTime = 0;
    const Ref<AttackServer> volume = TakeVolume(start.position, start.rotation, std::move(attack));
    volume->SetShape(Tuning().shape, start.position, start.rotation, length, shot.radius);
    volume->hitInterval = shot.hitInterval;
    volume->SetDuration(shot.duration);
    volume->isHitOnlyNearestOne = !shot.penetratePlayer;
    // The volume deals the throw's own damage, while the flight looks for its target separately
    // and places the ball. This callback joins them: a hit by the volume also sets off the newest
    // ball. The thrower is tested at each hit, since he may be gone before the volume is.
    volume->onHitCallback = [thrower = owner](AttackServer&, IAttackTarget&) {
      if (thrower) SetOffNewestBall(*thrower);
    };

    // The rate is captured at the throw. The next aim resets chargedTime, and a flight that asked
    // the weapon later could get the wrong charge.
    SpawnBullet<BulletChargeballServer>(*owner, PlainBulletServer, BulletType::ChargeBall, start,
                                        [length, reach, rate = ChargeRate()](BulletChargeballServer& flight) {
                                          flight.length = length;
                                          flight.endsAtWall = length < reach;
                                          flight.chargeRate = rate;
                                        });
  }

  // Looks at the newest slot alone. If that ball has stopped waiting, no older ball goes off in
  // its place.
  static void SetOffNewestBall(const PlayerShared& thrower) {
    const auto newest =
        ChargedBallRing::Of(thrower, BallSource::Weapon)->LastChargeBall().As<BulletExplosionBallServer>();
    if (newest) newest->ExplodeByContact();
  }
};

class WeaponChargeBallClient final : public WeaponChargeBallShared {
 public:
  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    WeaponChargeBallShared::UpdateAimIntel(key, deltaTime);
    // Comes after the phase is settled, because GetEmitPosition depends on whether he is charging.
    AimAtReticle(GetEmitPosition());
  }

  // The ball in his hand grows with the charge, and is gone from the throw to the end of the aim.
  void UpdateAimAction(const KeyInput& key, float deltaTime) override {
    WeaponChargeBallShared::UpdateAimAction(key, deltaTime);
    // A pending throw counts as in hand, so the ball stays visible between the release and the
    // moment when the clip lets it go.
    const bool isInHand = GetState() == State::Charged || isThrowPending;
    ScaleHandBall(isInHand ? Tuning().BallScale(ChargeRate()) : 0.001f);

    // Remembers the last frame's answer, so the sound plays once, on the step from not full to
    // full. The flag is updated before the return, so that leaving Charged arms the sound for the
    // next charge.
    const bool wasFull = std::exchange(isFull, GetState() == State::Charged && ChargeRate() >= 1);
    if (!isFull || wasFull || !IsVisualClient()) return;
    PlaySeAt("Sound/SE/Actors/ch_004_cb/se_ch004cb_aim_charged00", GetEmitPosition());
  }

  void StartAimState() override {
    WeaponChargeBallShared::StartAimState();
    if (IsVisualClient()) PlaySeAt("Sound/SE/Actors/ch_004_cb/se_ch004cb_aim_start00", GetEmitPosition());
  }

  void EndAimState() override {
    WeaponChargeBallShared::EndAimState();
    // Has to follow ScaleHandBall, which clears applyLast on each call.
    if (const Ref<ScaleOverwriter> scaler = ScaleHandBall(1)) scaler->applyLast = true;
  }

 private:
  // Gives null if this client doesn't show the owner or if the bone is missing, so the result
  // needs a test before use.
  Ref<ScaleOverwriter> ScaleHandBall(float scale) const {
    const Ref<SceneObject> hand = IsVisualClient() ? owner->actor->GetBoneByName("weapon_Right") : nullptr;
    if (!hand) return nullptr;
    const Ref<ScaleOverwriter> scaler = hand->GetOrAdd<ScaleOverwriter>();
    scaler->enable = true;
    scaler->applyLast = false;
    scaler->targetScale = scale;
    return scaler;
  }

  void Shoot(const HeroAttackEvent& event) override {
    if (!IsVisualClient()) return;
    KickCamera();
    if (ChargeRate() >= 1) PlaySeAt("Sound/SE/Actors/ch_004_cb/se_ch004cb_aim_fire01", GetEmitPosition());
    ShowShot(event, GetEmitPosition(), owner->localCurrentKey.GetAttackRotation());
  }

  void OnTracerMade(SceneObject& tracer) override {
    const Ref<TrailCapScaler> trail = tracer.GetInChildren<TrailCapScaler>();
    if (!trail) return;
    const ChargeBallData& data = Tuning();
    const float rate = IsCharging() ? ChargeRate() : 0;
    const float width = Lerp(data.trailDefaultWidth, data.trailMaxWidth, rate);
    trail->SetTrailRendererScale(width, Lerp(data.trailDefaultTime, data.trailMaxTime, rate));
    // The cap grows in proportion to the trail. With a default width of 0.5, a maximum of 1.5 and
    // a rate of 0.5, the width is 1 and the cap's scale 2. An uncharged shot keeps the default
    // width and a cap of 1.
    trail->SetCapScale(width / data.trailDefaultWidth);
  }

  bool isFull = false;
};

const RegisteredSettings<ChargeBallData> chargeBallDataClass;
const WeaponKind<WeaponChargeBallServer, WeaponChargeBallClient> chargeBallKind(WeaponType::ChargeBall, "chargeBall");

}  // namespace

// Meant for a player whose current weapon is this one. The special skill makes sure of that
// through ChargedBallRing::Of before it creates balls.
const ChargeBallData& ChargeBallData::Of(const PlayerShared& player) {
  return RecordOf<ChargeBallData>(*player.status.CurrentWeapon());
}

void ChargeBallData::Fields(FieldVisitor& f) {
  AutomaticFirearmData::Fields(f);
  f("trailDefaultWidth", trailDefaultWidth);
  f("trailDefaultTime", trailDefaultTime);
  f("trailMaxWidth", trailMaxWidth);
  f("trailMaxTime", trailMaxTime);
  f("maxChargeTime", maxChargeTime);
  f("minChargeEffectScale", minChargeEffectScale);
  f("maxChargeEffectScale", maxChargeEffectScale);
  f("damageByChargeRate", damageByChargeRate);
  f("numMaxChargedBall", numMaxChargedBall);
  f("chargedBallDuration", chargedBallDuration);
  f("chargedBallRadius", chargedBallRadius);
  f("chargeAttack", chargeAttack);
}

}  // namespace Qel
