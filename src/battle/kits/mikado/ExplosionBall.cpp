// The placed balls, and the gang action that sets them all off, one after another.

#include "battle/attack/AttackServer.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/mikado/Balls.h"
#include "core/game/Layers.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

struct ExplosionBallData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("explosionTimeGap", explosionTimeGap);
    f("explosionRadius", explosionRadius);
    f("explosionDuration", explosionDuration);
    f("byChargeAttack", byChargeAttack);
    f("bySpecialSkill", bySpecialSkill);
    f("abilityDamageRate", abilityDamageRate);
    f("abilityScaleRate", abilityScaleRate);
  }

  float explosionTimeGap = 0;
  float explosionRadius = 0;  // times the ball's scale
  float explosionDuration = 0;
  HitData byChargeAttack;
  HitData bySpecialSkill;
  float abilityDamageRate = 0;  // what a full gauge adds under the ability BurstAll
  float abilityScaleRate = 0;
};

// `Ball` is the ball type of the side that uses this class. The rings store only the shared base
// and ForEachBall casts down to `Ball`, so a side's rings must hold that side's balls alone.
template <class Ball>
class WeaponExplosionBallShared : public ChargedAction {
 public:
  bool IsFireEnd() const override { return IsClipOver(0.75f); }

  // A ball that already counts down to its explosion has left its ring, so it doesn't make the
  // action usable again.
  bool CanUseGangAction() const override {
    return std::ranges::any_of(Rings(), [](const ChargedBallRing* ring) { return ring && ring->HasChargeBall(); });
  }

 protected:
  const ExplosionBallData& Tuning() const { return RecordOf<ExplosionBallData>(*this); }

  // Either may be null.
  std::array<ChargedBallRing*, 2> Rings() const {
    return {ChargedBallRing::Of(*owner, BallSource::Weapon), ChargedBallRing::Of(*owner, BallSource::SpecialSkill)};
  }
  // Visits the weapon's balls first and the special skill's after them, which is also the order in
  // which they explode.
  void ForEachBall(auto visit) const {
    for (const ChargedBallRing* ring : Rings()) {
      if (ring) ring->ForEachBall<Ball>(visit);
    }
  }

  bool HasBurstAll() const { return owner->actionSettings->ability.type == GangAbilityType::BurstAll; }
  float BaseCost() const { return owner->GangActionCost().value_or(0); }

  // From 0 to 1: how much of the stamina beyond the action's cost goes into the explosions.
  float BurstRate(float stamina) const {
    const float capacity = float(owner->CharacterSettings().stamina);
    // Expects the stamina with the action's cost already taken off. With a capacity of 100 and a
    // cost of 20, a full gauge leaves 80, and 81 / 81 gives 1; a rest of 39 gives 40 / 81, about
    // 0.49. Stamina below the cost gives 0, and so does any other ability.
    return HasBurstAll() ? std::max(0.0f, (stamina + 1) / std::max(1.0f, capacity - BaseCost() + 1)) : 0;
  }
};

class WeaponExplosionBallServer final : public WeaponExplosionBallShared<BulletExplosionBallServer> {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    // Read before the next line empties the gauge.
    const float burst = BurstRate(owner->status.stamina.Value());
    if (HasBurstAll()) owner->status.stamina.SetValue(0);
    float wait = 0;
    ForEachBall([&](BulletExplosionBallServer& ball) {
      // With a gap of 0.2 the balls get 0, 0.2, 0.4 and so on. The first explodes within this call
      // and clears its slot during the loop, which the ring allows: its slots are emptied but not
      // removed.
      ball.SetExplode(burst * Tuning().abilityDamageRate, 1 + burst * Tuning().abilityScaleRate, wait);
      wait += Tuning().explosionTimeGap;
    });
  }

  // Called by the ball itself as it explodes. The action owns the hit data, so a ball that was
  // merely touched takes its damage from here as well, with a damageRate of 0.
  void CreateExplosion(const BulletExplosionBallServer& ball, float damageRate) {
    AttackParam attack =
        MakeAttack(ball.source == BallSource::SpecialSkill ? Tuning().bySpecialSkill : Tuning().byChargeAttack);
    attack.addAtkBuff = damageRate;
    attack.range = Tuning().explosionRadius;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Vec3 position = ball.object->Position();
    const Ref<AttackServer> volume = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
    // The ball's scale already includes the share of the burst that SetExplode multiplied in.
    volume->SetShapeSphere(position, Tuning().explosionRadius * ball.scale);
    volume->isHitOnlyVisibleOne = true;
    volume->SetDuration(Tuning().explosionDuration);
  }
};

class WeaponExplosionBallClient final : public WeaponExplosionBallShared<BulletExplosionBallClient> {
 public:
  void EndAimState() override {
    ChargedAction::EndAimState();
    // Hides the previews of the balls that still wait. One that stops waiting hides its own in
    // OnStateChanged.
    ForEachBall([](BulletExplosionBallClient& ball) { ball.PreviewExplosion(0); });
  }

 private:
  void UpdatePreview(FxFieldArea&) override {
    // The cost is taken off here because the aim is only a preview of the action. With an
    // explosionRadius of 3, a full burst and an abilityScaleRate of 0.5, each ball shows 4.5 for
    // each unit of its scale.
    const float scaleRate = 1 + BurstRate(owner->status.stamina.Value() - BaseCost()) * Tuning().abilityScaleRate;
    ForEachBall([&](BulletExplosionBallClient& ball) { ball.PreviewExplosion(Tuning().explosionRadius * scaleRate); });
  }
};

const RegisteredSettings<ExplosionBallData> explosionBallDataClass;
const WeaponKind<WeaponExplosionBallServer, WeaponExplosionBallClient> explosionBallKind(
    WeaponType::ExplosionBall, "explosionBall", WeaponKindEntry::Start::Replayed);
const BulletKind<BulletExplosionBallClient> placedBallKind(BulletType::ExplosionBall, "Bullet/ExplosionBallClient");

}  // namespace

// --- A ball on the server ---

void BulletExplosionBallServer::CreateChargedBall(PlayerShared& owner, const Placement& placement) {
  const auto onSpawned = [placement](BulletExplosionBallServer& ball) {
    // Scale and source must be set before the state, since the change of state picks the ring by
    // the source, and a ball that explodes at once sizes its blast by the scale.
    ball.scale = placement.scale;
    ball.source = placement.source;
    // A ball that explodes at once takes no slot from one that waits.
    if (placement.isHit) return ball.SetState(State::ExplodeByContact);
    ball.SetState(ball.source == BallSource::Weapon ? State::InitFromNormal : State::InitFromSpecial);
  };
  SpawnBullet<BulletExplosionBallServer>(owner, PlainBulletServer, BulletType::ExplosionBall,
                                         {placement.position, owner.GetOwnerRotation()}, onSpawned);
}

void BulletExplosionBallServer::SetTimeout() {
  if (IsWaiting(GetState())) SetState(State::Timeout);
}

void BulletExplosionBallServer::SetExplode(float extraDamageRate, float scaleRate, float waitTime) {
  if (!IsWaiting(GetState())) return;
  // All three values are stored before the change of state, because a wait of 0 goes straight to
  // Explode and creates the explosion inside SetState. A scale of 2 with a scaleRate of 1.5
  // explodes as 3.
  damageRate = extraDamageRate;
  scale *= scaleRate;
  explodeWaitTime = waitTime;
  SetState(waitTime > 0 ? State::ExplodeWaiting : State::Explode);
}

void BulletExplosionBallServer::ExplodeByContact() {
  if (IsWaiting(GetState())) SetState(State::ExplodeByContact);
}

void BulletExplosionBallServer::Update(float) {
  constexpr float ArmingTime = 0.5f;
  if (GetState() == State::ExplodeWaiting) {
    if (stateTime >= explodeWaitTime) SetState(State::Explode);
  } else if (GetState() == State::ExplodeByContact) {
    // The explosion was created on entering this state, so all that is left is to end the ball
    // after EndingTime.
    if (stateTime >= EndingTime()) End();
  } else if (GetState() != State::Wait) {
    // Touching has no effect during this first half second. The ball is in its ring already,
    // though, so the gang action, a newer ball or a hit by the weapon's volume can still reach it.
    if (stateTime >= ArmingTime) SetState(State::Wait);
  } else if (stateTime > ChargeBallData::Of(*Owner()).chargedBallDuration || Owner()->IsKnockOut()) {
    SetTimeout();
  } else if (IsTouched()) {
    ExplodeByContact();
  }
}

bool BulletExplosionBallServer::IsTouched() const {
  constexpr float Radius = 0.25f;
  const LayerMask layers = LayerMask::Of(Game::LayerPlayer, Game::LayerPlayerHit, Game::LayerObjectServer);
  std::array<Ref<Collider>, 16> buffer;
  // The reach of a touch grows with the ball: 0.25 at scale 1, 0.5 at scale 2. It is separate from
  // the radius of the blast.
  return std::ranges::any_of(Physics::OverlapSphere(object->Position(), Radius * scale, {layers, *object}, buffer),
                             [this](const Ref<Collider>& collider) {
                               const Ref<AimTarget> target = collider->object->GetInParents<AimTarget>();
                               return target && target->GetObjectId() != ownerId && target->IsValidAimTarget();
                             });
}

void BulletExplosionBallServer::OnStateChanged(State state, State previous) {
  // The ring comes first, so the ball has left it before its explosion can hit anything.
  UpdateRing(*this, state, previous);
  if (state != State::Explode && state != State::ExplodeByContact) return;
  auto* action = dynamic_cast<WeaponExplosionBallServer*>(Owner()->status.gangAction.Get());
  // The explosion needs the owner's gang action to be this kind. With another one the ball changes
  // its state but deals no damage.
  if (action) action->CreateExplosion(*this, damageRate);
}

void BulletExplosionBallServer::WriteRecord(Packet::BulletSync& record) {
  // ReadRecord takes no numbers from a timeout, so none are written.
  if (GetState() == State::Timeout) return;
  const float waitLeft = GetState() == State::ExplodeWaiting ? explodeWaitTime - stateTime : 0;
  const bool isSpecial = source == BallSource::SpecialSkill;
  // A special ball that waits at scale 2 is sent as (2, 1, 0). One with 0.3 seconds left before it
  // explodes is sent as (0.3, 2, 0). ReadRecord must keep to the same layout.
  record.rotation = Packet::Pack(IsWaiting(GetState()) ? Vec3(scale, isSpecial, 0) : Vec3(waitLeft, scale, 0));
}

// --- A ball on a client ---

void BulletExplosionBallClient::Fields(FieldVisitor& f) {
  f("previewSphere", previewSphere);
  f("fxExplode", fxExplode);
  f("fxStart", fxStart);
  f("fxStartDuration", fxStartDuration);
}

void BulletExplosionBallClient::Setup() {
  // The rotation in the records carries numbers and not a turn, so the object is set upright.
  object->SetRotation({});
  const std::string path = WeaponPartEffectPath("Fx/fx_ch_cb_00/fx_cb_attack_00_bulletstay", *Owner());
  fxBullet = EffectManager::I()->CreateEffect(path, object, /*selfManage=*/true);
}

void BulletExplosionBallClient::PreviewExplosion(float radius) const {
  previewSphere->SetActive(radius > 0);
  // The sphere is one metre across, so a radius of 3 needs a scale of 6.
  if (radius > 0) previewSphere->SetLocalScale(Vec3(2 * radius));
}

void BulletExplosionBallClient::ReadRecord(const Packet::BulletSync& record) {
  const Vec3 numbers = Unpack(record.rotation);
  const auto state = static_cast<State>(record.state);
  if (IsWaiting(state)) {
    // A scale of 0 is taken as not given and becomes 1, so the ball doesn't vanish.
    scale = numbers.x != 0 ? numbers.x : 1;
    source = numbers.y != 0 ? BallSource::SpecialSkill : BallSource::Weapon;
    object->SetLocalScale(Vec3(scale));
  } else if (state != State::Timeout) {
    // The wait is taken only from the first record of a new state, because stateTime counts from
    // there. If a later record replaced 0.3 with the 0.2 still left, the time already passed would
    // be taken off twice.
    if (state != GetState()) explodeWaitTime = numbers.x;
    scale = numbers.y;
  }
}

void BulletExplosionBallClient::Update(float) {
  if (fxBullet && time > fxStartDuration) fxBullet->SetActive(true);
  // The client ends the countdown by its own clock, without needing another record.
  if (GetState() == State::ExplodeWaiting && stateTime >= explodeWaitTime) SetState(State::Explode);
}

void BulletExplosionBallClient::OnStateChanged(State state, State previous) {
  // Registering here can push out an older ball as on the server, but a replica's SetTimeout does
  // nothing: that ball changes when its own record comes.
  UpdateRing(*this, state, previous);
  if (!IsWaiting(state)) PreviewExplosion(0);
  if (previous == State::Init && IsWaiting(state) && source == BallSource::SpecialSkill) {
    EffectManager::I()->CreateEffect({fxStart, object->Position()});
    if (fxBullet) fxBullet->SetActive(false);
  }
  // The nested call shows the explosion. Back here `state` is still ExplodeByContact, so the next
  // line returns and nothing is shown twice.
  if (state == State::ExplodeByContact) SetState(State::Explode);
  if (state != State::Explode || !Owner()) return;

  const float radius = RecordOf<ExplosionBallData>(*Owner()->status.gangAction).explosionRadius * scale;
  Destroy(fxBullet);
  // The effect is made for a radius of one metre, so the radius serves directly as its scale.
  EffectManager::I()->CreateEffect({.path = fxExplode, .position = object->Position(), .scale = Vec3(radius)});
  PlaySeAt(source == BallSource::SpecialSkill ? "Sound/SE/Actors/ch_004_cb/se_ch004cb_skill_hit00"
                                              : "Sound/SE/Actors/ch_004_cb/se_ch004cb_action_fire00",
           object->Position());
}

}  // namespace Qel
