// Voriv's special skill turns him into the giant Zizor, who cuts down everybody around. The giant is a spawned object.
// Clients show its model in place of his own, from one event of his clip to another.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/weapons/GangSkill.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "render/cameras/CameraOverride.h"

namespace Qel {

namespace {

struct TransformZizorData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("slashCamera", slashCamera);
    f("burstCamera", burstCamera);
    f("radius", radius);
    f("height", height);
    f("offset", offset);
    f("duration", duration);
    f("damageStartTime", damageStartTime);
    f("attackDuration", attackDuration);
    f("hitInterval", hitInterval);
    hit.BasicAttackFields(f);
  }

  CameraOverride slashCamera;
  CameraOverride burstCamera;
  float radius = 0;
  float height = 0;
  Vec3 offset;                // where the giant stands, from the owner
  float duration = 0;         // of the giant
  float damageStartTime = 0;  // the slash
  float attackDuration = 0;
  float hitInterval = 0;  // from the slash to the burst
  HitData hit;
};

enum class GiantState { Init, Active, Exit = -1 };

// --- The server ---

class SpecialSkillTransformZizorServer final : public GangSkill {
 public:
  void OnStart() override;
  // A skill broken off in the middle of the slash takes its volume with it.
  void OnEnd() override { blades.End(); }

  // The giant calls this when its slash begins. The volume is held by the skill, not by the giant,
  // so that OnEnd can end it.
  void CreateAttack(const Vec3& position) {
    const TransformZizorData& data = RecordOf<TransformZizorData>(*this);
    AttackParam attack = MakeAttack(data.hit);
    attack.range = data.radius;
    attack.hitSpot = HitSpot::DoNotCheck;
    blades = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
    blades->SetShapeCylinder(position, data.radius, data.height);
    blades->hitInterval = data.hitInterval;
    blades->SetDuration(data.attackDuration);
  }

 private:
  HeldVolume blades;
};

// It is active from its slash on.
class BulletRavovOdudoServer final : public ServerBullet<GiantState> {
  // Strikes once, on the first frame at or after damageStartTime; Active then bars a second
  // volume. The end is tested first, so a giant whose owner has left the skill no longer strikes.
  // With damageStartTime 1.2 and duration 4, a frame at 1.19 waits, one at 1.21 strikes, and the
  // first beyond 4 ends it.
  void Update(float) override {
    // The cast is not checked: the owner's gang skill has to be this one as long as the giant
    // lives.
    auto& skill = static_cast<SpecialSkillTransformZizorServer&>(*Owner()->status.gangSkill);
    const TransformZizorData& data = RecordOf<TransformZizorData>(skill);
    if (time > data.duration || Owner()->GetState() != PlayerStateId::GangSkill) return End();
    if (GetState() == State::Active || time < data.damageStartTime) return;
    SetState(State::Active);
    skill.CreateAttack(object->Position() + Axis::Up);
  }
};

// The offset is turned by his heading, so that one which points ahead stays ahead wherever he
// faces. No blow is made yet, as the giant does that later.
void SpecialSkillTransformZizorServer::OnStart() {
  const Quat heading = owner->GetOwnerRotation();
  const Vec3 position = owner->GetOwnerPosition() + heading * RecordOf<TransformZizorData>(*this).offset;
  SpawnBullet<BulletRavovOdudoServer>(*owner, PlainBulletServer, BulletType::RavovOdudo, {position, heading});
}

// --- The clients ---

class SpecialSkillTransformZizorClient final : public GangSkill {
 public:
  void ViewArea(FxFieldArea& area) const override { ShowCircleAround(area, Tuning().radius, Tuning().offset); }

  // Only notes the wish, which Update carries out. Each value but VorivForm asks for the giant, so
  // the slash and the burst bring it too if the first event was missed.
  void OnTimelineEventAnimation(int32_t motionValue) override {
    enum Moment { ZizorForm, VorivForm, Slash, Burst };
    if (!IsVisualClient() || owner->GetState() != PlayerStateId::GangSkill) return;
    wantsGiant = motionValue != VorivForm;
    if (motionValue == Slash) ShowTransitionCamera(*owner, Tuning().slashCamera);
    if (motionValue == Burst) ShowTransitionCamera(*owner, Tuning().burstCamera);
  }

  // A skill that is cut short has no VorivForm event to turn him back.
  void OnEnd() override { wantsGiant = false; }

  // The giant's model may come late, and may go early.
  void Update(float) override {
    // Acts only on a change. If the wish comes at frame 10 and the model at frame 13, he stays
    // visible until 13. If the model goes first, the test turns false and he is shown again.
    const bool showsGiant = wantsGiant && fxZizor;
    if (std::exchange(isGiantShown, showsGiant) == showsGiant) return;
    owner->actor->SetRendererEnable(!showsGiant, /*includeWeapon=*/true);
    if (fxZizor) fxZizor->object->SetActive(showsGiant);
    // Joins at the owner's point in the clip, so that a model that comes at 0.3 starts at 0.3.
    if (showsGiant) fxZizor->Play(NameHash("special skill"), 0, owner->actor->GetAnimationNormalizedTime());
  }

  Ref<Animator> fxZizor;  // its one clip is as long as the owner's

 private:
  const TransformZizorData& Tuning() const { return RecordOf<TransformZizorData>(*this); }

  bool wantsGiant = false;
  bool isGiantShown = false;
};

class BulletRavovOdudoClient final : public ReplicaBullet<GiantState> {
 public:
  void Fields(FieldVisitor& f) override { f("fxZizor", fxZizor); }

  // Hands over the model only; the skill decides when it shows. If the owner has another skill or
  // none here, nothing is handed over.
  void Setup() override {
    auto* skill = dynamic_cast<SpecialSkillTransformZizorClient*>(Owner()->status.gangSkill.Get());
    if (skill) skill->fxZizor = fxZizor;
  }

 private:
  Ref<Animator> fxZizor;
};

const RegisteredSettings<TransformZizorData> transformZizorDataClass;
const GangSkillKind<SpecialSkillTransformZizorServer, SpecialSkillTransformZizorClient> transformZizorKind(
    GangSkillType::TransformZizor, "transformZizor");
const BulletKind<BulletRavovOdudoClient> giantKind(BulletType::RavovOdudo, "Bullet/BulletRavovOdudoClient");

}  // namespace

}  // namespace Qel
