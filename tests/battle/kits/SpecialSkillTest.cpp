// The rules of single special skills, and of a gang action, which an opponent uses on bystanders.

#include <set>

#include "battle/weapons/GangSkill.h"
#include "tests/battle/kits/OpponentMoves.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using namespace OpponentMoves;

class SpecialSkillTest : public BattleTest {
 protected:
  static constexpr Vec3 Start{8, 0, -30};
  static constexpr int Rate = 30;

  SpecialSkillTest() {
    StartTrial();
    // The trial's own player waits 20 to the side, away from the place where the opponents use
    // their moves.
    Place(Start + Vec3(-20, 0, 0));
  }

  // It looks along z.
  Ref<PlayerServer> Add(int32_t gang, const Vec3& offset = {}) {
    // Stand repeats the position but also sets yaw, stamina and keys. Each call then lets 0.2 s
    // pass, so of several players added in one declaration the earlier ones have stood longer.
    const Ref<PlayerServer> player = AddDummy(Start + offset, Game::CharacterId{gang});
    Stand(*player, Start + offset, 0);
    RunFor(0.2f, Rate);
    return player;
  }

  // UseSkill fills the power each time, so a second use needs no charging.
  void Use(PlayerServer& player, float seconds) {
    UseSkill(player);
    RunFor(seconds, Rate);
  }

  // Compares with the maximum, so a player hurt earlier counts as hurt until the test refills its
  // life.
  static bool IsHurt(const PlayerServer& player) {
    return player.status.hp.Value() < float(player.status.maxHp.Value());
  }

  // The server's objects of that type that have not begun to end.
  static std::vector<Ref<Bullet>> Live(BulletType type) {
    // A copy of the list, so that the erasing below leaves the server's own list whole.
    std::vector<Ref<Bullet>> live = TheBattle().battleServer->bullets;
    std::erase_if(live, [type](const Ref<Bullet>& bullet) {
      const Ref<ServerBulletBase> object = bullet.As<ServerBulletBase>();
      // The null check must come first: a bullet that is no ServerBulletBase has no type to read
      // here.
      return !object || object->type != type || object->IsEnding();
    });
    return live;
  }
};

TEST_F(SpecialSkillTest, OnlyKindsWithAClassAreMade) {
  EXPECT_TRUE(GangSkill::CreateClient(Local(), GangSkillType::TransformZizor));
  EXPECT_FALSE(GangSkill::CreateClient(Local(), GangSkillType{13}));
  EXPECT_FALSE(GangSkill::CreateServer(Server(), GangSkillType::None));
  using enum BulletType;
  constexpr BulletType Unknown{27};
  constexpr std::array Hidden{Invalid, ChargeBall, StealDroneControl, Unknown};
  // The loop includes Unknown itself. Each number must either have a resource name or be one of
  // the four hidden ones.
  for (int32_t number = 0; number <= int32_t(Unknown); ++number) {
    const BulletType type{number};
    const bool isHidden = std::ranges::count(Hidden, type) > 0;
    EXPECT_EQ(Bullet::GetResourceName(type).empty(), isHidden) << number;
    if (isHidden) EXPECT_FALSE(Bullet::CreateClient(type, *TheBattle().battleClient, {}, {})) << number;
  }
}

TEST_F(SpecialSkillTest, AClientStartsAUseThatItHasMissedButNotOneThatItHasJustEnded) {
  GangSkill& skill = *Local().status.gangSkill;
  // The number 1 tells the client of a use it has not started, so it enters the state. The 2
  // arrives right after that use was ended, with no time between, and must not start another.
  skill.OnSyncData(std::array{1});
  EXPECT_EQ(Local().GetState(), PlayerStateId::GangSkill);
  Local().SetState(PlayerStateId::Idle);
  skill.OnSyncData(std::array{2});
  EXPECT_EQ(Local().GetState(), PlayerStateId::Idle);
}

TEST_F(SpecialSkillTest, MikadoPutsABallInEachSectorAndASecondUseReplacesThem) {
  constexpr size_t Balls = 10;
  const Ref<PlayerServer> mikado = Add(4);
  Use(*mikado, 2);
  const std::vector<Ref<Bullet>> first = Live(BulletType::ExplosionBall);
  std::set<int> sectors;
  for (const Ref<Bullet>& ball : first) {
    const float yaw = ToEuler(LookRotation(ball->object->Position() - (Start + Vec3(0, 0, 8)))).y;
    // Yaw is taken about a point 8 ahead of Start and brought into 0 to 360 before it is cut into
    // tenths: -90 becomes 270, then 7.5, thus sector 7. Ten different sectors mean that none is
    // empty.
    sectors.insert(int(std::fmod(yaw + 360, 360) / 360 * Balls));
  }
  EXPECT_EQ(sectors.size(), Balls);

  Use(*mikado, 2);
  const std::vector<Ref<Bullet>> second = Live(BulletType::ExplosionBall);
  EXPECT_EQ(second.size(), Balls);
  // Reaching the end means that no ball of the first use is among the second ten.
  EXPECT_EQ(std::ranges::find_first_of(second, first), second.end());

  // Death must end the balls on the field and also empty the ring that tracks them.
  mikado->SetState(PlayerStateId::Dead);
  RunFor(0.1f, Rate);
  EXPECT_THAT(Live(BulletType::ExplosionBall), testing::IsEmpty());
  EXPECT_FALSE(ChargedBallRing::Of(*mikado, BallSource::SpecialSkill)->HasChargeBall());
}

TEST_F(SpecialSkillTest, ArisaFailsAloneAndElseFreezesAllAndFellsTheNearest) {
  const Ref<PlayerServer> arisa = Add(5);
  Use(*arisa, 1.4f);
  EXPECT_EQ(arisa->GetState(), PlayerStateId::Idle);

  const Ref<PlayerServer> far = Add(1, {-6, 0, 0}), near = Add(1, {0, 0, 4});
  // Sharing her team spares nobody: `near` is frozen and felled all the same, while `far`, at 6
  // instead of 4, is just frozen.
  near->teamId = arisa->teamId;
  Use(*arisa, 1);
  for (const auto& player : {far, near}) EXPECT_EQ(player->GetState(), PlayerStateId::Freezing);
  RunFor(1.1f, Rate);
  // She has moved past `near`, who stands at 4.
  EXPECT_GT(arisa->GetOwnerPosition().z, Start.z + 5);
  EXPECT_TRUE(IsHurt(*near));
  EXPECT_FALSE(IsHurt(*far));
}

TEST_F(SpecialSkillTest, NemosGateOnlySlowsUntilItErupts) {
  const Ref<PlayerServer> nemo = Add(10), victim = Add(1, {0, 0, 9});
  Use(*nemo, 1.9f);
  EXPECT_TRUE(victim->statusEffects.Has(Game::Skill::Id::DownMoveSpeed));
  EXPECT_FALSE(IsHurt(*victim));
  RunFor(0.5f, Rate);
  EXPECT_TRUE(IsHurt(*victim));

  // The gate is round, though its collider is a box.
  Stand(*victim, Start + Vec3(6, 0, 15), 0);
  RunFor(0.1f, Rate);
  // The refill comes after the move has taken effect, since the eruption at the old place had
  // already lowered the life that IsHurt looks at.
  victim->status.hp.SetValue(float(victim->status.maxHp.Value()));
  RunFor(0.5f, Rate);
  EXPECT_FALSE(IsHurt(*victim));
}

TEST_F(SpecialSkillTest, RadivisDronesShareOutThoseWithinHerReach) {
  const Ref<PlayerServer> radivi = Add(6), left = Add(1, {-5, 0, 2}), right = Add(1, {5, 0, 2}),
                          out = Add(1, {0, 0, 16});
  // One target is on her team and one is not. Both stand about 5.4 away and must both be hurt, so
  // the drones may not all pick the same one; `out` is at 16.
  left->teamId = radivi->teamId;
  Use(*radivi, 2.5f);
  EXPECT_TRUE(IsHurt(*left) && IsHurt(*right));
  EXPECT_FALSE(IsHurt(*out));
}

TEST_F(SpecialSkillTest, OnlyOneScoutAtATimeMarksAPlayer) {
  const std::array radivis{Add(6), Add(6, {3, 0, 0})};
  const Ref<PlayerServer> spied = Add(1, {0, 0, 6});
  for (const auto& radivi : radivis) ChargeAction(*radivi);
  // ReleaseAction raises the request number just for a player in the charging state, so both need
  // this time to get there. They then release together, and the count below accepts either as the
  // one who marks.
  RunFor(0.7f, Rate);
  for (const auto& radivi : radivis) ReleaseAction(*radivi);
  RunFor(1.5f, Rate);
  const auto hasMarked = [&](const auto& radivi) {
    return spied->statusEffects.HasDiscoveredBy(radivi->GetObjectId());
  };
  EXPECT_EQ(std::ranges::count_if(radivis, hasMarked), 1);
}

TEST_F(SpecialSkillTest, RosesHelicopterShootsAtTeamMatesToo) {
  const Ref<PlayerServer> rose = Add(7), mate = Add(1, {5, 0, 2});
  mate->teamId = rose->teamId;
  Use(*rose, 5);
  EXPECT_TRUE(IsHurt(*mate));
}

TEST_F(SpecialSkillTest, RosesHelicopterLeavesForASecondOneAndWhenSheFalls) {
  const Ref<PlayerServer> rose = Add(7);
  Use(*rose, 2);
  // Throws if no helicopter has come after 2 s. The reference is kept to tell the first from its
  // successor.
  const Ref<Bullet> first = Live(BulletType::Heli).at(0);
  Use(*rose, 2.5f);
  ASSERT_EQ(Live(BulletType::Heli).size(), 1u);
  EXPECT_NE(Live(BulletType::Heli)[0], first);
  rose->SetState(PlayerStateId::Dead);
  // Live leaves out objects that have begun to end, so this checks that the helicopter is leaving,
  // not that it is gone.
  RunFor(2, Rate);
  EXPECT_THAT(Live(BulletType::Heli), testing::IsEmpty());
}

}  // namespace
}  // namespace Qel
