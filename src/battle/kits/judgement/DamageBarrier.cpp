// Judgement's special skill: a dome that moves with him, takes every hit in his place, and burns whoever stands in it.
// It ends when its shield or its time is used up.

#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ShieldBullet.h"
#include "battle/weapons/GangSkill.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Colliders.h"
#include "render/effects/InOutEffect.h"

namespace Qel {

namespace {

// Puts a shielded sphere around its owner and ties a damaging volume of the same radius to it. The
// skill's timeline event spawns the server's dome and hands it the volume; from then on the dome
// moves both, drains its shield and decides when and how it ends. The replica places itself from
// the owner's position, shows the look that fits the state, and draws an effect for each hit it is
// told of. Both sides read their numbers from the record of the owner's current gang skill, so
// that skill must be there while a dome lives.
struct DamageBarrierData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("radius", radius);
    f("height", height);
    f("duration", duration);
    f("shieldReduceAmount", shieldReduceAmount);
    f("shield", shield);
    hit.BasicAttackFields(f);
    f("hitInterval", hitInterval);
    f("fxBarrierHit", fxBarrierHit);
  }

  float radius = 0;
  float height = 0;  // of its centre above the owner's feet
  float duration = 0;
  // The shield drains even when nothing hits it: 1000 with 50 a second is gone after 20 seconds,
  // unless the duration ends sooner.
  float shieldReduceAmount = 0;  // a second
  float shield = 0;
  HitData hit;
  float hitInterval = 0;
  Game::Fx fxBarrierHit;
};

// The damaged states begin at a half and at a quarter of the shield.
enum class DomeState { Active = 1, Damaged01, Damaged02, TimeOut = -1, Broken = -2 };

const DamageBarrierData& DomeOf(const PlayerShared& owner) {
  return RecordOf<DamageBarrierData>(*owner.status.gangSkill);
}

Vec3 DomeCenter(const PlayerShared& owner) { return owner.object->Position() + Axis::Up * DomeOf(owner).height; }

class BulletDamageBarrierServer final : public ShieldBullet<DomeState> {
 public:
  void Setup() override {
    const PlayerShared& owner = *Owner();
    object->Get<SphereCollider>()->SetRadius(DomeOf(owner).radius);
    Protect(Game::Skill::Id::DamageBarriered, DomeOf(owner).shield, DomeOf(owner).duration);
    SetState(State::Active);
  }

  HeldVolume burningVolume;

 private:
  void Update(float deltaTime) override {
    const PlayerShared& owner = *Owner();
    const DamageBarrierData& data = DomeOf(owner);
    object->SetPosition(DomeCenter(owner));
    // The volume doesn't follow the dome by itself, so its object and both ends of its attack are
    // moved along at each update.
    if (burningVolume) {
      burningVolume->object->SetPosition(object->Position());
      burningVolume->attackParam.from = burningVolume->attackParam.to = object->Position();
    }
    ResolveHits();
    // The drain comes before the checks below, so a shield that it empties breaks the dome in this
    // same update.
    shield -= data.shieldReduceAmount * deltaTime;

    // Time is tested first: if time and shield run out in the same update, the dome ends by End
    // and not by Break.
    if (time > data.duration) return End();
    if (shield <= 0 || owner.IsKnockOut() || owner.GetState() == PlayerStateId::GameEvent) return Break();
    // With a full shield of 200, 100 left gives 0.5 and Damaged01, and 50 left gives 0.25 and
    // Damaged02. A record without a shield gives 1, which avoids a division by zero.
    const float shieldRate = data.shield != 0 ? shield / data.shield : 1;
    if (shieldRate <= 0.5f) SetState(shieldRate <= 0.25f ? State::Damaged02 : State::Damaged01);
  }

  void OnStateChanged(State state, State previous) override {
    ShieldBullet::OnStateChanged(state, previous);
    // The volume has a duration of its own, but a dome that breaks early must take it along, or
    // the burning would go on without a dome.
    if (IsEnding()) burningVolume.End();
  }
};

class SpecialSkillDamageBarrierServer final : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    SpawnBullet<BulletDamageBarrierServer>(*owner, "Bullet/DamageBarrierObjectServer", BulletType::DamageBarrier,
                                           {DomeCenter(*owner), {}}, [this](BulletDamageBarrierServer& spawned) {
                                             // A dome left from an earlier use is broken before
                                             // the reference to it is replaced, since this skill
                                             // keeps hold of one dome only.
                                             if (bulletBarrier) bulletBarrier->Break();
                                             bulletBarrier = &spawned;
                                             spawned.burningVolume = TakeBurningVolume();
                                           });
  }

 private:
  Ref<AttackServer> TakeBurningVolume() {
    const DamageBarrierData& data = DomeOf(*owner);
    AttackParam attack = MakeAttack(data.hit);
    attack.range = data.radius;
    // Those inside take the damage without a reaction, so the burning alone doesn't throw them
    // about.
    attack.damageReaction = AttackReaction::NoReaction;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Ref<AttackServer> volume = TakeVolume(DomeCenter(*owner), {}, std::move(attack));
    volume->SetShapeSphere(DomeCenter(*owner), data.radius);
    volume->hitInterval = data.hitInterval;
    // This is the same duration as the dome's, so the volume lasts as long as a dome that isn't
    // broken.
    volume->SetDuration(data.duration);
    return volume;
  }

  Ref<BulletDamageBarrierServer> bulletBarrier;
};

class SpecialSkillDamageBarrierClient final : public GangSkill {
 public:
  void ViewArea(FxFieldArea& area) const override { ShowCircleAround(area, DomeOf(*owner).radius); }
};

class BulletDamageBarrierClient final : public ReplicaBullet<DomeState>, public IDamageReceiver {
 public:
  void Fields(FieldVisitor& f) override {
    f("fxBase", fxBase);
    f("fxDamage01", fxDamage01);
    f("fxDamage02", fxDamage02);
  }

  void Setup() override {
    // The looks have a radius of 1, so the radius serves as the scale: a radius of 4 gives a scale
    // of 4.
    object->SetLocalScale(Vec3(DomeOf(*Owner()).radius));
    PlayLoop("Sound/SE/Actors/ch_008_pm/se_ch008pm_GS_loop");
  }

  void LateStep() override {
    if (const Ref<PlayerShared> owner = Owner()) object->SetPosition(DomeCenter(*owner));
  }

  void OnDamagePacket(const Packet::Damage& damage) override { hits.Add(damage); }

 private:
  // Nothing is taken from the record here, because LateStep works out the position from the owner.
  void ReadRecord(const Packet::BulletSync&) override {}

  void Update(float) override {
    const DamageBarrierData& data = DomeOf(*Owner());
    hits.Drain([&](const AttackParam& attack) {
      // The effect is put on the surface, wherever the hit was reported. With the centre at the
      // origin and a radius of 5, a hit at (0, 0, 2) shows at (0, 0, 5), facing outwards. A hit
      // without a position uses the point the attack came from.
      const Vec3 outward = Normalized(attack.hitPosition.value_or(attack.from) - object->Position());
      data.fxBarrierHit.Play(object->Position() + outward * data.radius, LookRotation(outward), {});
    });
  }

  void OnStateChanged(State state, State) override {
    fxBase->SetActive(state == State::Active);
    fxDamage01->SetActive(state == State::Damaged01);
    // The last look stays on during the ending, even if the dome was never damaged, because
    // PlayEnding runs its effect.
    fxDamage02->SetActive(state == State::Damaged02 || IsEnding());
  }

  void PlayEnding() override {
    const bool isBroken = GetState() == State::Broken;
    fxDamage02->Get<InOutEffect>()->PlayOut(/*reset=*/true, isBroken ? 1 : 0);
    PlaySeAt(isBroken ? "Sound/SE/Actors/ch_008_pm/se_ch008pm_skill_break00"
                      : "Sound/SE/Actors/ch_008_pm/se_ch008pm_skill_end00",
             object->Position());
  }

  // The three looks, each 1 m in radius. The last one has the two endings.
  Ref<SceneObject> fxBase;
  Ref<SceneObject> fxDamage01;
  Ref<SceneObject> fxDamage02;
  DamageQueue hits;
};

const RegisteredSettings<DamageBarrierData> domeDataClass;
const GangSkillKind<SpecialSkillDamageBarrierServer, SpecialSkillDamageBarrierClient> domeSkillKind(
    GangSkillType::DamageBarrier, "damageBarrier");
const BulletKind<BulletDamageBarrierClient> domeKind(BulletType::DamageBarrier, "Bullet/DamageBarrierObjectClient");

}  // namespace

}  // namespace Qel
