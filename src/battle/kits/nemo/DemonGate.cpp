// Nemo's special skill: a gate opens in the ground ahead. It slows down all who stand on it, and then erupts.

#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/weapons/GangSkill.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {

// Two phases share one cylinder: until `damageStartTime` the gate only slows, then `hit` strikes
// for `attackDuration`. `radius`, `height`, `hitInterval` and the slow values serve both phases.
struct DemonGateData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("radius", radius);
    f("height", height);
    f("offset", offset);
    f("duration", duration);
    f("slowRate", slowRate);
    f("slowDuration", slowDuration);
    f("damageStartTime", damageStartTime);
    hit.BasicAttackFields(f);
    f("attackDuration", attackDuration);
    f("hitInterval", hitInterval);
  }

  float radius = 0;
  float height = 0;
  Vec3 offset;
  float duration = 0;  // of the gate
  float slowRate = 0;
  float slowDuration = 0;
  float damageStartTime = 0;
  HitData hit;
  float attackDuration = 0;
  float hitInterval = 0;
};

enum class GateState { Init, Active, Exit = -1 };

// Reads the record through the owner's current gang skill, so it may be called only while that
// skill is a DemonGate. Server and client code both get their numbers here.
const DemonGateData& GateOf(const PlayerShared& owner) { return RecordOf<DemonGateData>(*owner.status.gangSkill); }

// Keeps only the gate's time and state. The attack volumes belong to the skill below.
class BulletDemonGateServer final : public ServerBullet<GateState> {
  void Update(float) override {
    // This test comes first, so a gate past its duration ends without another change of state.
    if (time > GateOf(*Owner()).duration) return End();
    if (time >= EndingTime()) SetState(State::Active);
  }
};

class SpecialSkillDemonGateServer final : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    const DemonGateData& data = GateOf(*owner);
    // The offset turns with the owner. The result is kept because the eruption comes later, when
    // the owner may have walked away, and must still rise from the gate. It is set before the
    // spawn, whose callback already uses it.
    emitPosition = owner->GetOwnerPosition() + owner->GetOwnerRotation() * data.offset;
    attackLeftTime = data.damageStartTime;
    SpawnBullet<BulletDemonGateServer>(*owner, PlainBulletServer, BulletType::DemonGate,
                                       {emitPosition, owner->GetOwnerRotation()},
                                       [this](BulletDemonGateServer&) { CreateSlowAttack(); });
  }

  void Update(float deltaTime) override {
    // An empty timer means that no eruption is due. With a start time of 1.5 and steps of 0.5, the
    // timer goes 1, 0.5, 0, and the third step erupts.
    if (!attackLeftTime || (*attackLeftTime -= deltaTime) > 0) return;
    // Without the reset, each later update would start another eruption.
    attackLeftTime.reset();
    CreateDamageAttack();
  }

 private:
  void CreateSlowAttack() {
    AttackParam attack{.ownerObjectId = owner->GetObjectId(),
                       .senderObjectId = owner->GetObjectId(),
                       .damageReaction = AttackReaction::NoReaction};
    attack.Add(AttackAttr::GangSkill);
    // The slowing volume lasts just until the eruption is due, so the two volumes follow each
    // other.
    FillGate(std::move(attack), GateOf(*owner).damageStartTime);
  }

  void CreateDamageAttack() { FillGate(MakeAttack(GateOf(*owner).hit), GateOf(*owner).attackDuration); }

  // Both attacks slow their victims down.
  void FillGate(AttackParam attack, float duration) {
    const DemonGateData& data = GateOf(*owner);
    attack.range = 1;
    attack.hitSpot = HitSpot::DoNotCheck;
    // The effect is added here, after the caller has built its attack, so that neither phase can
    // miss it.
    attack.statusEffects.push_back(
        MakeStatusEffect(*owner, Game::Skill::Id::DownMoveSpeed, data.slowDuration, {data.slowRate}));
    const Ref<AttackServer> volume = TakeVolume(emitPosition, {}, std::move(attack));
    volume->SetShapeCylinder(emitPosition, data.radius, data.height);
    volume->hitInterval = data.hitInterval;
    volume->SetDuration(duration);
  }

  Vec3 emitPosition;
  std::optional<float> attackLeftTime;  // until the eruption
};

class SpecialSkillDemonGateClient final : public GangSkill {
 public:
  void ViewArea(FxFieldArea& area) const override {
    // Uses the same radius and offset as the server's volumes, so the shown circle matches the
    // area that is struck.
    ShowCircleAround(area, GateOf(*owner).radius, GateOf(*owner).offset);
  }
};

class BulletDemonGateClient final : public ReplicaBullet<GateState> {
 public:
  void Fields(FieldVisitor& f) override { f("eruption", eruption); }

  void Setup() override {
    // A radius of 4 gives a scale of 4 on each axis, so the gate's height grows along with its
    // width.
    object->SetLocalScale(Vec3(GateOf(*Owner()).radius));
    PlayLoop("Sound/SE/Actors/ch_010_nm/se_ch010nm_skill_loop00");
  }

 private:
  void Update(float) override {
    // The effect's own active flag marks the eruption as done, so the sound plays once. The object
    // has to start inactive for this to work.
    if (time < GateOf(*Owner()).damageStartTime || eruption->IsActiveSelf()) return;
    eruption->SetActive(true);
    PlaySeAt("Sound/SE/Actors/ch_010_nm/se_ch010nm_skill_hit00", object->Position());
  }

  void PlayEnding() override {
    ReplicaBullet::PlayEnding();
    PlaySeAt("Sound/SE/Actors/ch_010_nm/se_ch010nm_skill_end00", object->Position());
  }

  Ref<SceneObject> eruption;  // the template is 1 m in radius
};

const RegisteredSettings<DemonGateData> demonGateDataClass;
const GangSkillKind<SpecialSkillDemonGateServer, SpecialSkillDemonGateClient> demonGateSkillKind(
    GangSkillType::DemonGate, "demonGate");
const BulletKind<BulletDemonGateClient> demonGateKind(BulletType::DemonGate, "Bullet/BulletDemonGateClient");

}  // namespace

}  // namespace Qel
