#include "battle/attack/AttackParam.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/weapons/Weapon.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using State = PlayerStateId;

class TrialTest : public BattleTest {
 protected:
  static Ref<TreasureChestServer> NearestChest() {
    return *std::ranges::min_element(TheBattle().battleServer->treasureChests, {}, [](const auto& chest) {
      return glm::distance(chest->GetOwnerPosition(), Local().GetOwnerPosition());
    });
  }
  static void HoldFire(bool isHeld) { Keys().boolAiming = Keys().bool3DTouch = isHeld; }
};

TEST_F(TrialTest, ThePlayerShootsAChestOpenAndTakesItsGold) {
  StartTrial();
  const Ref<TreasureChestServer> chest = NearestChest();
  Place(chest->GetOwnerPosition() - Vec3(0.3f, 0, 6));
  const int32_t goldBefore = Server().status.gold.Value();

  HoldFire(true);
  ASSERT_TRUE(RunUntil([&] { return chest->IsUnlocked(); })) << "life left: " << chest->hp;
  HoldFire(false);
  RunFor(2);
  EXPECT_TRUE(TheBattle().battleClient->GetObject<TreasureChestClient>(chest->GetObjectId())->IsUnlocked());
  EXPECT_EQ(Server().result.atmDestroyedCount, 1);

  for (const Ref<ItemServer>& pile : std::vector(TheBattle().battleServer->items)) {
    const bool isFromChest = glm::distance(pile->object->Position(), chest->GetOwnerPosition()) < 6;
    if (pile->IsActive() && isFromChest) Place(pile->object->Position());
  }
  RunFor(1);
  EXPECT_GE(Server().status.gold.Value(), goldBefore + chest->goldValue);
  EXPECT_EQ(Local().status.gold.Value(), Server().status.gold.Value());
}

TEST_F(TrialTest, AnAttackKnocksThePlayerDownAndThePlayerGetsUp) {
  StartTrial();
  const float life = Local().status.hp.Value();
  Server().ApplyAttacked(
      {.power = 100, .damageReaction = AttackReaction::Down, .force = {0, 0, 5}, .hitSpot = HitSpot::DoNotCheck});

  ASSERT_TRUE(RunUntil([] { return Local().GetState() == State::Knockdown; }, 0.2f));
  RunFor(0.6f);
  EXPECT_EQ(Local().GetState(), State::Knockdown);
  EXPECT_EQ(Local().status.hp.Value(), life - 100);
  EXPECT_TRUE(RunUntil([] { return Local().GetState() == State::Idle && Server().GetState() == State::Idle; }, 4));
}

TEST_F(TrialTest, AKnockedOutPlayerDropsAllItsGoldAndCountsForTheShooter) {
  StartTrial();
  const Vec3 start = Local().GetOwnerPosition();
  const Ref<PlayerServer> victim = AddDummy(start + Vec3(0.3f, 0, 4));
  victim->status.AddGold(12345);
  Place(start);

  HoldFire(true);
  ASSERT_TRUE(RunUntil([&] { return victim->IsKnockOut(); }, 20)) << "life left: " << victim->status.hp.Value();
  RunFor(0.3f);
  EXPECT_EQ(victim->status.gold.Value(), 0);
  EXPECT_EQ(Server().result.killNum, 1);
  EXPECT_GE(Server().result.enemyDroppedGold, 12345);  // more, if it has picked some up again
  EXPECT_TRUE(TheBattle().battleClient->GetPlayer(victim->GetObjectId())->IsKnockOut());
}

TEST_F(TrialTest, MovementIsTheSameAtEveryFrameRateAndOnTheServer) {
  StartTrial();
  RunFor(10);  // the gang's ability may make it faster at first
  const Vec3 start = Local().GetOwnerPosition();
  std::vector<float> distances;
  for (const int framesPerSecond : {60, 15, 144}) {
    Place(start);
    HoldWalk(Axis::Right);
    RunFrames(1, 1.0 / framesPerSecond);
    EXPECT_EQ(Local().GetState(), State::Walk);
    RunFor(2 - 1.0f / float(framesPerSecond), framesPerSecond);
    HoldWalk({});
    RunFor(1, framesPerSecond);

    distances.push_back(glm::distance(Local().GetOwnerPosition(), start));
    EXPECT_NEAR(distances.back(), distances.front(), distances.front() * 0.04f) << framesPerSecond;
    EXPECT_NEAR(ToEuler(Local().GetOwnerRotation()).y, 90, 1) << framesPerSecond;
    EXPECT_LT(glm::distance(Server().GetOwnerPosition(), Local().GetOwnerPosition()), 0.05f) << framesPerSecond;
    EXPECT_EQ(Server().GetState(), State::Idle);
  }
  EXPECT_GT(distances.front(), 8);
}

TEST_F(TrialTest, TrialsLeaveNothingBehind) {
  const auto objectsAfterATrial = [this] {
    StartTrial();
    HoldFire(true);
    RunFor(1);
    LeaveBattle();
    RunFor(3, 10);
    return Lifetime::ObjectCount();
  };
  objectsAfterATrial();
  const size_t objects = objectsAfterATrial();
  EXPECT_LE(objectsAfterATrial(), objects);
}

}  // namespace
}  // namespace Qel
