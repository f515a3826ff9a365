/*
 * Checks the wording of a remaining time, which is counted from two moments in seconds.
 */
#include "home/vault/VaultUtility.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

TEST(VaultUtilityTest, TheTimeLeftStandsInItsTwoLargestUnits) {
  // A second unit of zero is dropped, so 3659 seconds give "1h" and not "1h 0m". Hours are the
  // largest unit, hence "25h", and an end that has passed reads "0s".
  const std::pair<int64_t, const char*> texts[] = {{0, "0s"},       {59, "59s"},     {60, "1m"},
                                                   {61, "1m 1s"},   {3600, "1h"},    {3659, "1h"},
                                                   {3660, "1h 1m"}, {90'000, "25h"}, {-5, "0s"}};
  for (const auto& [seconds, text] : texts) EXPECT_EQ(VaultUtility::GetTimeLeftText(1000 + seconds, 1000), text);
}

}  // namespace
}  // namespace Qel
