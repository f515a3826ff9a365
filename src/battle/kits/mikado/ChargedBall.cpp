// Mikado's special skill scatters full-sized balls ahead of him, one in each sector of a circle.

#include "battle/attack/ShotRay.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/mikado/Balls.h"
#include "battle/weapons/GangSkill.h"
#include "engine/assets/Settings.h"
#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"

namespace Qel {

namespace {

struct ChargedBallData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("numBalls", numBalls);
    f("summonOffset", summonOffset);
    f("summonRadius", summonRadius);
  }

  int32_t numBalls = 0;
  float summonOffset = 0;  // how far ahead the circle's centre lies
  float summonRadius = 0;
};

class SpecialSkillChargedBallShared : public GangSkill, public ChargedBallRing {
 public:
  void Setup() override { MakeRing(BallData().numBalls); }

 protected:
  const ChargedBallData& BallData() const { return RecordOf<ChargedBallData>(*this); }
};

class SpecialSkillChargedBallServer final : public SpecialSkillChargedBallShared {
 public:
  // The balls take their size and their time from the main weapon, so it makes none with a weapon of another kind.
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    if (ChargedBallRing::Of(*owner, BallSource::Weapon)) CreateBalls();
  }

 private:
  void CreateBalls() const {
    const Vec3 center = owner->CenterPosition() + owner->GetOwnerRotation() * Vec3(0, 0, BallData().summonOffset);
    for (int32_t i = 0; i < BallData().numBalls; ++i) {
      BulletExplosionBallServer::CreateChargedBall(*owner, {.position = GetBallPosition(i, center),
                                                            .scale = ChargeBallData::Of(*owner).maxChargeEffectScale,
                                                            .source = BallSource::SpecialSkill});
    }
  }

  // Anywhere in the ball's own sector.
  Vec3 GetRandomPosition(int32_t ballIndex, const Vec3& center) const {
    const float sector = 360 / float(BallData().numBalls);
    const float yaw = Random::Shared().Range(sector * float(ballIndex), sector * float(ballIndex + 1));
    return center + FromEuler({0, yaw, 0}) * Vec3(0, 0, Random::Shared().Range(0.0f, BallData().summonRadius));
  }

  // The ray comes from the rim, so that the ball is placed outside what stands in the circle.
  Vec3 GetBallPosition(int32_t ballIndex, const Vec3& center) const {
    const Vec3 position = GetRandomPosition(ballIndex, center);
    const Vec3 outwards = Normalized(position - center);
    const float radius = BallData().summonRadius;
    if (outwards == Vec3()) return position;
    const RaycastHit wall =
        Physics::Raycast({center + outwards * radius, -outwards}, radius, {ObstacleLayers, *owner->object});
    const ChargeBallData& weapon = ChargeBallData::Of(*owner);
    return wall ? wall.point + outwards * (weapon.chargedBallRadius * weapon.maxChargeEffectScale) : position;
  }
};

class SpecialSkillChargedBallClient final : public SpecialSkillChargedBallShared {
 public:
  void ViewArea(FxFieldArea& area) const override {
    ShowCircleAround(area, BallData().summonRadius, {0, 0, BallData().summonOffset});
  }
};

const RegisteredSettings<ChargedBallData> chargedBallDataClass;
const GangSkillKind<SpecialSkillChargedBallServer, SpecialSkillChargedBallClient> chargedBallKind(
    GangSkillType::ChargedBall, "chargedBall");

}  // namespace

}  // namespace Qel
