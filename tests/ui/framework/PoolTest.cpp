/*
 * Checks that the pools reuse what is given back.
 */
#include <gmock/gmock.h>

#include "ui/framework/widgets/UIObjectPool.h"

namespace Qel {
namespace {

TEST(UIObjectPoolTest, HandsOutTheLastGivenBackAndMakesOnlyWhatIsMissing) {
  UIObjectPool<std::string> pool([](std::string& text) { text += "+"; }, [](std::string& text) { text += "-"; });
  std::string first = pool.Get() + "a";
  std::string second = pool.Get() + "b";
  pool.Release(std::move(first));
  pool.Release(std::move(second));
  // The last released text was "+b". Releasing adds "-" and taking it again adds "+", while two
  // texts were made in total.
  EXPECT_EQ(pool.Get(), "+b-+");
  EXPECT_EQ(pool.CountAll(), 2);
}

TEST(UIObjectPoolTest, AListComesBackEmptyWithItsCapacity) {
  UIListPool<int>::Release(std::vector<int>(100));
  const std::vector<int> list = UIListPool<int>::Get();
  // The hundred elements are gone but their memory is kept.
  EXPECT_TRUE(list.empty());
  EXPECT_GE(list.capacity(), 100u);
}

}  // namespace
}  // namespace Qel
