/*
 * Checks when reactive values tell their listeners of a change, and how ranged numbers turn a
 * value into a share of their range.
 */
#include "core/Ranged.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;
using ReactiveTest = EngineTest;

TEST_F(ReactiveTest, TellsOfEveryAssignmentAlsoFromWithinAListener) {
  ReactiveInt number;
  std::vector<std::pair<int, int>> changes;
  number.ValueChanged.Add(listener.Get(), [&](int value) {
    if (value == 5) number.SetValue(6);
  });
  number.ValueChangedWithPrevious.Add(listener.Get(), [&](int now, int before) { changes.emplace_back(now, before); });
  // The 5 sets off a nested SetValue(6), which reports (6, 5) first. The outer call then reports
  // the value held by now with its own previous one, (6, 1).
  for (const int value : {1, 1, 5}) number.SetValue(value);
  EXPECT_THAT(changes, ElementsAre(Pair(1, 0), Pair(1, 1), Pair(6, 5), Pair(6, 1)));
}

TEST_F(ReactiveTest, AddLeavesTheRange) {
  ReactiveRangedInt gauge;
  gauge.SetValue({.value = 2, .max = 10});
  int told = 0;
  gauge.ValueChanged.Add(listener.Get(), [&] { ++told; });
  gauge.Add(-5);
  EXPECT_EQ(gauge.Value(), (RangedInt{.value = -3, .max = 10}));
  EXPECT_EQ(told, 1);
}

TEST(RangedTest, AnEmptyRangeHasNoRateAndIsFull) {
  EXPECT_EQ((RangedInt{4, 4, 4}).Rate(), 0);
  EXPECT_FLOAT_EQ((RangedInt{.value = 2, .max = 3}).Rate(), 2.0f / 3);
  const RangedFloat empty{4, 4, 4};
  EXPECT_EQ(empty.Rate01(), 0);
  EXPECT_EQ(empty.FillAmount01(), 1);

  RangedFloat gauge{.min = 10, .max = 20};
  // On 10 to 20 a rate of 1.5 means 25. FillAmount passes the excess on, Rate01 stops at 1, and
  // Clamp writes 20 back into the value.
  gauge.SetRate(1.5f);
  EXPECT_EQ(gauge.FillAmount(), 1.5f);
  EXPECT_EQ(gauge.Rate01(), 1);
  EXPECT_EQ(gauge.Clamp(), 20);
  EXPECT_EQ(gauge.value, 20);
}

}  // namespace
}  // namespace Qel
