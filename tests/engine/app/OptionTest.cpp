/*
 * Checks how command line arguments are sorted into the options declared beforehand and the rest,
 * and which mistakes raise a UsageError.
 */
#include <gmock/gmock.h>

#include "engine/app/Option.h"

namespace Qel {
namespace {

using Arguments = std::vector<std::string>;

TEST(OptionTest, ReadsSwitchesValuesAndTheRest) {
  Option loud("loud", "", "");
  Option rate("rate", "N", "");
  Option title("title", "TEXT", "");
  // Only the first equals sign separates name and value, so the title keeps its own.
  EXPECT_THAT(Option::Parse(Arguments{"a", "--rate", "2.5", "--title=x=y", "b"}), testing::ElementsAre("a", "b"));
  EXPECT_FALSE(loud);
  EXPECT_EQ(rate.Number(0), 2.5);
  EXPECT_EQ(title.Text(), "x=y");
  EXPECT_THROW(title.Number(0), UsageError);
  EXPECT_THROW(rate.Whole(0), UsageError);
  for (const char* mistake : {"--lout", "--loud=1", "--rate"}) {
    EXPECT_THROW(Option::Parse(Arguments{mistake}), UsageError) << mistake;
  }
  Option::Parse(Arguments{"--rate=8"});
  // The second argument is the highest number allowed, and it is itself included.
  EXPECT_EQ(rate.Whole(0, 8), 8);
  EXPECT_THROW(rate.Whole(0, 7), UsageError);
}

}  // namespace
}  // namespace Qel
