// Diesel's special skill: a blow on the ground that hurts and stuns everyone around him.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/player/PlayerShared.h"
#include "battle/weapons/GangSkill.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {

struct PunchData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    hit.BasicAttackFields(f);
    f("radius", radius);
    f("height", height);
    f("duration", duration);
    f("hitInterval", hitInterval);
    f("stunDuration", stunDuration);
    f("fx", fx);
  }

  HitData hit;
  float radius = 0;
  float height = 0;
  float duration = 0;
  float hitInterval = 0;
  float stunDuration = 0;
  Game::Fx fx;
};

// Holds no state between two events; both sides read the same record through Punch().
class SpecialSkillPunchShared : public GangSkill {
 protected:
  const PunchData& Punch() const { return RecordOf<PunchData>(*this); }
};

class SpecialSkillPunchServer final : public SpecialSkillPunchShared {
 public:
  // Puts one cylinder around the point where his centre is when the clip's event comes. The skill
  // keeps no hold of the volume afterwards, so everything that shapes it, its hit interval and its
  // duration are set here.
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    const PunchData& punch = Punch();
    AttackParam attack = MakeAttack(punch.hit);
    attack.range = punch.radius;
    attack.hitSpot = HitSpot::DoNotCheck;
    // Has to be added before the attack is moved into TakeVolume below; after that, attack must
    // not be read or changed.
    attack.statusEffects.push_back(MakeStatusEffect(*owner, Game::Skill::Id::Stun, punch.stunDuration));

    const Vec3 center = owner->CenterPosition();
    const Ref<AttackServer> volume = TakeVolume(center, owner->GetOwnerRotation(), std::move(attack));
    volume->SetShapeCylinder(center, punch.radius, punch.height);
    volume->hitInterval = punch.hitInterval;
    volume->SetDuration(punch.duration);
  }
};

class SpecialSkillPunchClient final : public SpecialSkillPunchShared {
 public:
  // Shows the blow and makes no volume; the damage comes from the server class's handler of the
  // same event.
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    Punch().fx.Play(owner->actor.Get(), /*selfManageFx=*/false);
  }
  // Takes the radius of the server's cylinder, so the circle that is shown and the ground that is
  // hit agree.
  void ViewArea(FxFieldArea& area) const override { ShowCircleAround(area, Punch().radius); }
};

const RegisteredSettings<PunchData> punchDataClass;
const GangSkillKind<SpecialSkillPunchServer, SpecialSkillPunchClient> punchKind(GangSkillType::Punch, "punch");

}  // namespace

}  // namespace Qel
