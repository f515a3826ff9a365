/*
 * Checks the arithmetic of damage and of split gold without a battle. FinalPower turns an attack
 * and its buffs into whole points, LifeLost limits what those points take away, and SplitGold
 * divides a sum into pieces.
 */
#include <numeric>

#include <gtest/gtest.h>

#include "battle/attack/AttackParam.h"
#include "battle/attack/DamageRules.h"
#include "engine/base/Random.h"

namespace Qel::DamageRules {
namespace {

TEST(DamageRules, FinalPowerCountsBuffsGuardAndTheSpot) {
  const ActionSettings::Character victim{.headshotDamageRate = 2, .backAttackDamageRate = 1.5f};
  const auto attr = [](AttackAttr bit) { return static_cast<int32_t>(bit); };
  const struct {
    const char* name;
    AttackParam attack;
    Buffs buffs;
    int32_t power;
  } cases[] = {
      {"a buff that is not asked for", {.power = 100}, {.attackRate = 1}, 100},
      {"buffs add up",
       {.power = 100, .addAtkBuff = 0.25f, .attr = attr(AttackAttr::NeedCalculateAtkBuff)},
       {.attackRate = 0.5f},
       175},
      {"head and back",
       {.power = 100, .hitSpot = HitSpot::Headshot, .hitDirection = HitDirection::BackAttack},
       {},
       300},
      {"a full guard", {.power = 100}, {.guardRate = 1.5f}, 1},
      {"poison",
       {.power = 10, .attr = attr(AttackAttr::NotCalculateGuardBuff), .hitSpot = HitSpot::Headshot},
       {.guardRate = 1},
       10},
      {"a rider",
       {.power = 100, .hitSpot = HitSpot::Headshot, .isAdditional = true, .distanceToDamageRate = 0.1f},
       {.guardRate = 0.5f},
       50},
  };
  // Buffs are added before they multiply, so 100 * (1 + 0.25 + 0.5) is 175, while the spots
  // multiply each other: 100 * 2 * 1.5 is 300. A guard above 1 still leaves 1 point.
  for (const auto& [name, attack, buffs, power] : cases) EXPECT_EQ(FinalPower(attack, victim, buffs), power) << name;
}

TEST(DamageRules, AHitStopsAtTheDamageStopPointOnlyFromAbove) {
  // The stop point is 0.3 * 100 = 30, so a life of 35 loses only 5.
  EXPECT_EQ(LifeLost(1000, 35, 100, 0.3f).amount, 5);
  EXPECT_TRUE(LifeLost(5, 35, 100, 0.3f).isStopped);
  EXPECT_FALSE(LifeLost(4, 35, 100, 0.3f).isStopped);
  // A life already at 30 is no longer above the point and can be lost whole.
  EXPECT_EQ(LifeLost(1000, 30, 100, 0.3f).amount, 30);
}

TEST(DamageRules, SplittingNeitherMakesNorLosesGold) {
  Random random(1);
  for (const int32_t total : {1, 7, 100, 12345}) {
    // A count of 0 must still return the whole sum, and 1 in 50 pieces leaves empty ones, so zero
    // is allowed.
    for (const int32_t count : {0, 1, 3, 50}) {
      const RecycledVector<int32_t> pieces = SplitGold(total, count, 0.9f, random);
      EXPECT_EQ(std::accumulate(pieces.begin(), pieces.end(), 0), total);
      EXPECT_GE(std::ranges::min(pieces), 0);
    }
  }
}

}  // namespace
}  // namespace Qel::DamageRules
