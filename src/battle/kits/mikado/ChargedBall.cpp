// Mikado's special skill scatters full-sized balls ahead of him, one in each sector of a circle.

#include "battle/attack/ShotRay.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/mikado/Balls.h"
#include "battle/weapons/GangSkill.h"
#include "engine/assets/Settings.h"
#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

struct ChargedBallData : SpecialSkillData {
  void Fields(FieldVisitor& f) {
    SpecialSkillData::Fields(f);
    f("numBalls", numBalls);
    f("summonOffset", summonOffset);
    f("summonRadius", summonRadius);
  }

  int32_t numBalls = 0;
  float summonOffset = 0;  // how far ahead the circle's centre lies
  float summonRadius = 0;
};

class SpecialSkillChargedBallServer final : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    const ChargedBallData& data = RecordOf<ChargedBallData>(*this);
    const ChargeBallData& weapon = ChargeBallData::Of(*owner);
    const float scale = weapon.maxChargeEffectScale;
    const Vec3 center = owner->CenterPosition() + owner->GetOwnerRotation() * Vec3(0, 0, data.summonOffset);
    const float sector = 360 / float(data.numBalls);

    for (int32_t i = 0; i < data.numBalls; ++i) {
      const Vec3 outwards = FromEuler({0, sector * (float(i) + Random::Shared().Value()), 0}) * Axis::Forward;
      const float distance = Random::Shared().Range(0.0f, data.summonRadius);
      // Seen from the rim, so that it is placed outside what stands in the circle.
      const RaycastHit wall = Physics::Raycast({center + outwards * data.summonRadius, -outwards}, data.summonRadius,
                                               {ObstacleLayers, *owner->object});
      const Vec3 position =
          wall ? wall.point + outwards * (weapon.chargedBallRadius * scale) : center + outwards * distance;
      BulletExplosionBallServer::Place(
          *owner, {.position = position, .scale = scale, .isSpecial = true, .mostBalls = data.numBalls});
    }
  }
};

class SpecialSkillChargedBallClient final : public GangSkill {
 public:
  void ViewArea(FxFieldArea& area) const override {
    const ChargedBallData& data = RecordOf<ChargedBallData>(*this);
    area.SetLocalPosition(FxFieldArea::HomePosition + Vec3(0, 0, data.summonOffset));
    area.SetCircle(data.summonRadius);
  }
};

const RegisteredSettings<ChargedBallData> chargedBallDataClass;
const GangSkillKind<SpecialSkillChargedBallServer, SpecialSkillChargedBallClient> chargedBallKind(
    GangSkillType::ChargedBall, "chargedBall");

}  // namespace

}  // namespace Qel
