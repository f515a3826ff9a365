// The placed balls, and the gang action that sets them all off, one after another.

#include "battle/attack/AttackServer.h"
#include "battle/client/BattleClient.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/mikado/Balls.h"
#include "battle/session/StateBattle.h"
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

template <class Ball>
class WeaponExplosionBallShared : public ChargedAction {
 public:
  bool IsFireEnd() const override { return IsClipOver(0.75f); }
  // It charges in both steps, and so at twice the speed.
  void UpdateAimAction(const KeyInput&, float deltaTime) override { Charge(deltaTime); }

  bool CanUseGangAction() const override {
    bool hasBall = false;
    ForEachBall([&hasBall](Ball&) { hasBall = true; });
    return hasBall;
  }

 protected:
  const ExplosionBallData& Tuning() const { return RecordOf<ExplosionBallData>(*this); }
  virtual const std::vector<Ref<Bullet>>& SpawnedObjects() const = 0;
  void ForEachBall(auto visit) const { ForEachWaitingBall<Ball>(SpawnedObjects(), owner->GetObjectId(), visit); }

  bool HasBurstAll() const { return owner->actionSettings->ability.type == GangAbilityType::BurstAll; }
  float BaseCost() const { return owner->GangActionCost().value_or(0); }

  // From 0 to 1: how much of the stamina beyond the action's cost goes into the explosions.
  float BurstRate(float stamina) const {
    const float capacity = float(owner->CharacterSettings().stamina);
    return HasBurstAll() ? std::max(0.0f, (stamina + 1) / std::max(1.0f, capacity - BaseCost() + 1)) : 0;
  }
};

class WeaponExplosionBallServer final : public WeaponExplosionBallShared<BulletExplosionBallServer> {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    const float burst = BurstRate(owner->status.stamina.Value());
    if (HasBurstAll()) owner->status.stamina.SetValue(0);
    float wait = 0;
    for (const bool isSpecial : {false, true}) {
      ForEachBall([&](BulletExplosionBallServer& ball) {
        if (ball.isSpecial != isSpecial) return;
        ball.SetExplode(burst * Tuning().abilityDamageRate, 1 + burst * Tuning().abilityScaleRate, wait);
        wait += Tuning().explosionTimeGap;
      });
    }
  }

  void CreateExplosion(const BulletExplosionBallServer& ball, float damageRate) {
    AttackParam attack = MakeAttack(ball.isSpecial ? Tuning().bySpecialSkill : Tuning().byChargeAttack);
    attack.addAtkBuff = damageRate;
    attack.range = Tuning().explosionRadius;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Vec3 position = ball.object->Position();
    const Ref<AttackServer> volume = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
    volume->SetShapeSphere(position, Tuning().explosionRadius * ball.scale);
    volume->isHitOnlyVisibleOne = true;
    volume->SetDuration(Tuning().explosionDuration);
  }

 private:
  const std::vector<Ref<Bullet>>& SpawnedObjects() const override { return ServerOf(*owner).bullets; }
};

class WeaponExplosionBallClient final : public WeaponExplosionBallShared<BulletExplosionBallClient> {
 public:
  void EndAimState() override {
    ChargedAction::EndAimState();
    ForEachBall([](BulletExplosionBallClient& ball) { ball.PreviewExplosion(0); });
  }

 private:
  const std::vector<Ref<Bullet>>& SpawnedObjects() const override { return owner->battle->battleClient->bullets; }

  void UpdatePreview(FxFieldArea&) override {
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

void BulletExplosionBallServer::Place(PlayerShared& owner, const Placement& placement) {
  const auto onSpawned = [placement](BulletExplosionBallServer& ball) {
    ball.scale = placement.scale;
    ball.isSpecial = placement.isSpecial;
    ball.SetState(ball.isSpecial ? State::InitFromSpecial : State::InitFromNormal);
    if (placement.isHit) return ball.ExplodeByContact();

    const auto forEachOfSort = [&ball](auto visit) {
      ForEachWaitingBall<BulletExplosionBallServer>(ball.battleServer->bullets, ball.ownerId, [&](auto& other) {
        if (other.isSpecial == ball.isSpecial) visit(other);
      });
    };
    int32_t surplus = -placement.mostBalls;
    forEachOfSort([&surplus](BulletExplosionBallServer&) { ++surplus; });
    forEachOfSort([&surplus](BulletExplosionBallServer& oldest) {
      if (surplus-- > 0) oldest.End();
    });
  };
  SpawnBullet<BulletExplosionBallServer>(owner, PlainBulletServer, BulletType::ExplosionBall,
                                         {placement.position, owner.GetOwnerRotation()}, onSpawned);
}

void BulletExplosionBallServer::SetExplode(float extraDamageRate, float scaleRate, float waitTime) {
  if (!IsWaiting(GetState())) return;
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
    if (stateTime >= EndingTime()) End();
  } else if (GetState() != State::Wait) {
    if (stateTime >= ArmingTime) SetState(State::Wait);
  } else if (stateTime > ChargeBallData::Of(*Owner()).chargedBallDuration || Owner()->IsKnockOut()) {
    End();
  } else if (IsTouched()) {
    ExplodeByContact();
  }
}

bool BulletExplosionBallServer::IsTouched() const {
  constexpr float Radius = 0.25f;
  const LayerMask layers = LayerMask::Of(Game::LayerPlayer, Game::LayerPlayerHit, Game::LayerObjectServer);
  std::array<Ref<Collider>, 16> buffer;
  return std::ranges::any_of(Physics::OverlapSphere(object->Position(), Radius * scale, {layers, *object}, buffer),
                             [this](const Ref<Collider>& collider) {
                               const Ref<AimTarget> target = collider->object->GetInParents<AimTarget>();
                               return target && target->GetObjectId() != ownerId && target->IsValidAimTarget();
                             });
}

void BulletExplosionBallServer::OnStateChanged(State state, State) {
  if (state != State::Explode && state != State::ExplodeByContact) return;
  auto* action = dynamic_cast<WeaponExplosionBallServer*>(Owner()->status.gangAction.Get());
  if (action) action->CreateExplosion(*this, damageRate);
}

void BulletExplosionBallServer::WriteRecord(Packet::BulletSync& record) {
  record.rotation = Packet::Pack(IsWaiting(GetState()) ? Vec3(scale, isSpecial, 0) : Vec3(explodeWaitTime, scale, 0));
}

// --- A ball on a client ---

void BulletExplosionBallClient::Fields(FieldVisitor& f) {
  f("previewSphere", previewSphere);
  f("fxExplode", fxExplode);
  f("fxStart", fxStart);
}

void BulletExplosionBallClient::Setup() {
  object->SetRotation({});
  const std::string path = WeaponPartEffectPath("Fx/fx_ch_cb_00/fx_cb_attack_00_bulletstay", *Owner());
  fxBullet = EffectManager::I()->CreateEffect(path, object, true);
}

void BulletExplosionBallClient::PreviewExplosion(float radius) const {
  previewSphere->SetActive(radius > 0);
  if (radius > 0) previewSphere->SetLocalScale(Vec3(2 * radius));
}

void BulletExplosionBallClient::ReadRecord(const Packet::BulletSync& record) {
  const Vec3 numbers = Unpack(record.rotation);
  const bool isWaiting = IsWaiting(static_cast<State>(record.state));
  scale = isWaiting ? numbers.x : numbers.y;
  if (isWaiting) object->SetLocalScale(Vec3(scale));
}

void BulletExplosionBallClient::OnStateChanged(State state, State) {
  if (!IsWaiting(state)) PreviewExplosion(0);
  if (state == State::InitFromSpecial) EffectManager::I()->CreateEffect({fxStart, object->Position()});
  if (state == State::ExplodeByContact) SetState(State::Explode);
  if (state != State::Explode || !Owner()) return;

  const float radius = RecordOf<ExplosionBallData>(*Owner()->status.gangAction).explosionRadius * scale;
  Destroy(fxBullet);
  EffectManager::I()->CreateEffect({.path = fxExplode, .position = object->Position(), .scale = Vec3(radius)});
  PlaySeAt("Sound/SE/Actors/ch_004_cb/se_ch004cb_action_fire00", object->Position());
}

}  // namespace Qel
