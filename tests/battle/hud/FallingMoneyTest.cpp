/*
 * Sets amounts of money on the falling money panel and counts the coins that lie in it after three
 * seconds, or 60 frames of 0.05, for each amount.
 */
#include "battle/hud/match/UIBattleFallingMoney.h"
#include "tests/ui/framework/ScreensTest.h"

namespace Qel {
namespace {

using FallingMoneyTest = ScreensTest;

TEST_F(FallingMoneyTest, TheHeapGrowsWithTheMoneyAndDropsWhatIsLost) {
  const Ref<SceneObject> panel =
      Instantiate(BuiltinAssets::I()->LoadNow<Template>("UI/Battle/UIBattleFallingMoney.prefab"),
                  manager->GetCanvas(Battle)->object);
  const Ref<UIBattleFallingMoney> heap = panel->Get<UIBattleFallingMoney>();
  const auto hold = [&](int32_t money) {
    heap->currentValue = money;
    RunFrames(60, 0.05);
    size_t count = 0;
    for (const auto& coin : panel->GetAllInChildren<UIBattleFallingMoneyItem>()) {
      ++count;
      EXPECT_GT(coin->object->LocalPosition().y, 0);
      EXPECT_LT(coin->object->LocalPosition().y, 200);
    }
    return count;
  };
  // Each full thousand shows one coin, so 6'100 leaves 6 of the former 10, while a million is held
  // to 19.
  EXPECT_EQ(hold(999), 0);
  EXPECT_EQ(hold(10'000), 10);
  EXPECT_EQ(hold(6'100), 6);
  EXPECT_EQ(hold(1'000'000), 19);
  EXPECT_EQ(panel->GetAllInChildren<UIBattleFallingMoneyItem>(Inactive::Include).size(), 19) << "coins are used again";
}

}  // namespace
}  // namespace Qel
