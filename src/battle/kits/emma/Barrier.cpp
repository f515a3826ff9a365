// Emma's gang action: a bubble that takes her hits. The longer she charges it, the stronger and longer-lived it is.

#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ShieldBullet.h"
#include "battle/weapons/Weapon.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "render/effects/InOutEffect.h"

namespace Qel {

namespace {

struct BarrierData : GangActionData {
  struct Charge {
    void Fields(FieldVisitor& f) {
      f("requiredChargeTime", requiredChargeTime);
      f("duration", duration);
      f("shield", shield);
      f("fxChargings", fxChargings);
    }

    float requiredChargeTime = 0;  // from the level before
    float duration = 0;
    float shield = 0;
    std::vector<Game::Fx> fxChargings;
  };

  void Fields(FieldVisitor& f) {
    GangActionData::Fields(f);
    f("charges", charges);
    f("fxHit", fxHit);
  }

  std::vector<Charge> charges;  // level 1 first
  Game::Fx fxHit;
};

// The negative values are the two endings. The client's PlayEnding compares with Broken to choose
// the closing effect and to add a sound.
enum class BarrierState { Inactive, Active, TimeOut = -1, Broken = -2 };

class BulletBarrierServer final : public ShieldBullet<BarrierState> {
 public:
  void Raise(const BarrierData::Charge& charge) {
    // The duration is kept here for the check in Update as well as handed to Protect, so the
    // bubble and the protection are given the same length of time.
    duration = charge.duration;
    Protect(Game::Skill::Id::Barriered, charge.shield, duration);
    SetState(State::Active);
  }

 private:
  // The hits are resolved before shield is read, so a shield they use up breaks in the same step.
  // The time check returns first: if the time is over and the shield is gone together, the barrier
  // goes through End and not through Break.
  void Update(float) override {
    object->SetPosition(Owner()->GetOwnerPosition());
    ResolveHits();
    if (time > duration) return End();
    if (shield <= 0 || Owner()->IsKnockOut()) Break();
  }

  float duration = 0;
};

class WeaponBarrierShared : public Weapon {
 public:
  // Fresh gauges drop what an earlier aim had gathered. With no charges both maxima are 0, and
  // UpdateAimIntel returns before it would index the empty list.
  void StartAimState() override {
    chargeLevel = {.max = int32_t(Charges().size())};
    chargeTime = {.max = Charges().empty() ? 0 : Charges().front().requiredChargeTime};
  }

  // Raises at most one level in a call and keeps the surplus time. With required times of 1 and 2
  // seconds, a value of 1.1 raises level 0 to 1, reports charges[0], and leaves 0.1 of the next 2
  // seconds done.
  void UpdateAimIntel(KeyInput&, float deltaTime) override {
    if (chargeLevel.value >= chargeLevel.max) return;
    chargeTime.value += deltaTime;
    if (chargeTime.value < chargeTime.max) return;
    OnChangeChargeLevel(Charges()[chargeLevel.value++]);
    if (chargeLevel.value < chargeLevel.max) {
      // The exchange installs the next level's requirement and returns the finished one, which is
      // the amount to subtract.
      chargeTime.value -= std::exchange(chargeTime.max, Charges()[chargeLevel.value].requiredChargeTime);
    } else {
      chargeTime.Clamp();
    }
  }

  // The level is saved as it is cleared, because the server's skill event reads it after the aim
  // has ended.
  void EndAimState() override { lastChargeLevel = std::exchange(chargeLevel.value, 0); }

  bool IsFireEnd() const override { return IsClipOver(0.75f); }

 protected:
  const std::vector<BarrierData::Charge>& Charges() const { return RecordOf<BarrierData>(*this).charges; }
  virtual void OnChangeChargeLevel(const BarrierData::Charge&) {}

  int32_t lastChargeLevel = 0;
};

class WeaponBarrierServer final : public WeaponBarrierShared {
 public:
  // Level n uses entry n - 1: level 3 takes index 2, while levels 0 and 1 both take index 0.
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    if (Charges().empty()) return;
    // The client releases only a charged action, but its keys may reach the server in a shorter time.
    const BarrierData::Charge* charge = &Charges()[std::max(lastChargeLevel, 1) - 1];
    SpawnBullet<BulletBarrierServer>(*owner, "Bullet/BarrierObjectServer", BulletType::Barrier,
                                     {owner->GetOwnerPosition(), {}}, [this, charge](BulletBarrierServer& spawned) {
                                       // The old bubble must break before the reference moves on;
                                       // in the other order, Break would strike the new one. So
                                       // the weapon holds one bubble at a time.
                                       if (barrier) barrier->Break();
                                       barrier = &spawned;
                                       barrier->Raise(*charge);
                                     });
  }

 private:
  Ref<BulletBarrierServer> barrier;
};

class WeaponBarrierClient final : public WeaponBarrierShared {
 public:
  void EndAimState() override {
    WeaponBarrierShared::EndAimState();
    // The list gathers the effects of each level reached during the aim, so they stop together
    // here.
    Game::Fx::Stop(fxChargingObjects, /*moveSceneRoot=*/false);
  }

 private:
  void OnChangeChargeLevel(const BarrierData::Charge& charge) override {
    if (!IsVisualClient()) return;
    for (const Game::Fx& fx : charge.fxChargings) {
      fxChargingObjects.push_back(fx.Play(*owner->object, {.player = owner.Get()}));
    }
  }

  Game::Effects fxChargingObjects;
};

class BulletBarrierClient final : public ReplicaBullet<BarrierState>, public IDamageReceiver {
 public:
  void Setup() override { PlayLoop("Sound/SE/Actors/ch_011_em/se_ch011em_action_loop00"); }
  void OnDamagePacket(const Packet::Damage& damage) override { hits.Add(damage); }

  void LateStep() override {
    if (const Ref<PlayerShared> owner = Owner()) object->SetPosition(owner->object->Position());
  }

 private:
  // The record is ignored on purpose of position: LateStep places the bubble at its owner instead.
  void ReadRecord(const Packet::BulletSync&) override {}

  // Hits queued by OnDamagePacket are shown here. The effect stands one unit from the centre,
  // however far away the attack began: for a bubble at the origin and a hit at (0, 1.12, 5),
  // outward is (0, 0, 1) and the effect plays at (0, 1.12, 1), facing away from her.
  void Update(float) override {
    const Vec3 center = object->Position() + Axis::Up * 1.12f;
    hits.Drain([&](const AttackParam& attack) {
      const Vec3 outward = Normalized(attack.hitPosition.value_or(attack.from) - center);
      RecordOf<BarrierData>(*Owner()->status.gangAction).fxHit.Play(center + outward, LookRotation(outward), {});
    });
  }

  void PlayEnding() override {
    const bool isBroken = GetState() == State::Broken;
    object->GetInChildren<InOutEffect>()->PlayOut(/*reset=*/true, isBroken ? 1 : 0);
    if (isBroken) PlaySeAt("Sound/SE/Actors/ch_011_em/se_ch011em_action_break00", object->Position());
  }

  DamageQueue hits;
};

const RegisteredSettings<BarrierData> barrierDataClass;
const WeaponKind<WeaponBarrierServer, WeaponBarrierClient> barrierKind(WeaponType::Barrier, "barrier");
const BulletKind<BulletBarrierClient> bubbleKind(BulletType::Barrier, "Bullet/BarrierObjectClient");

}  // namespace

}  // namespace Qel
