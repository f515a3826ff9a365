#include <gtest/gtest.h>

#include "battle/player/roles/TravelAllowance.h"

namespace Qel {
namespace {

constexpr float FrameSeconds = 1.0f / 60;
constexpr float DashSpeed = 7.6f;

// A player whose client sends an update in each frame, unless it says otherwise.
class TravelAllowanceTest : public testing::Test {
 protected:
  void Pass(float seconds, TravelAllowance::Frame frame) {
    frame.seconds = FrameSeconds;
    for (; seconds > 0; seconds -= FrameSeconds) allowance.Earn(frame);
  }
  // Follows claims that lie far ahead. Returns how far that leads.
  float Race(float seconds, const TravelAllowance::Frame& frame) {
    float way = 0;
    for (; seconds > 0; seconds -= FrameSeconds) {
      Pass(FrameSeconds / 2, frame);
      way += allowance.Reach();
      allowance.Pay(allowance.Reach(), 0);
    }
    return way;
  }

  TravelAllowance allowance;
};

TEST_F(TravelAllowanceTest, AStallIsMadeUpForAtOnceAndCannotBeSaved) {
  constexpr float Stall = 2;
  Pass(5, {.isHeard = true, .topSpeed = DashSpeed});
  Pass(Stall, {.isHeard = false, .topSpeed = DashSpeed});
  EXPECT_GT(allowance.Reach(), Stall * DashSpeed);
  Pass(5, {.isHeard = true, .topSpeed = DashSpeed});
  EXPECT_LT(allowance.Reach(), 3.5f);
}

TEST_F(TravelAllowanceTest, TheLateReportsOfAStallMayComeInSeveralFrames) {
  Pass(2, {.isHeard = false, .topSpeed = DashSpeed});
  float way = 0;
  for (int frame = 0; frame < 10; ++frame) {
    Pass(FrameSeconds / 2, {.isHeard = true, .topSpeed = DashSpeed});
    way += 1.5f;
    ASSERT_GT(allowance.Reach(), 1.5f) << "after " << way << " m";
    allowance.Pay(1.5f, 0);
  }
}

TEST_F(TravelAllowanceTest, ARunnerIsHardlyFasterThanTheOthersWhateverTheyClaim) {
  const TravelAllowance::Frame dash{.isHeard = true, .topSpeed = DashSpeed};
  Race(1, dash);
  EXPECT_NEAR(Race(10, dash), 10 * DashSpeed, 0.03f * 10 * DashSpeed);
}

// The physics steps are rarer than the frames.
TEST_F(TravelAllowanceTest, TheSameWayIsNotEarnedTwice) {
  TravelAllowance::Frame dash{.seconds = FrameSeconds, .isHeard = true, .topSpeed = DashSpeed};
  float way = 0;
  for (int frame = 0; frame < 600; ++frame) {
    dash.moved = frame % 6 == 0 ? 0 : DashSpeed * FrameSeconds * 6 / 5;
    allowance.Earn(dash);
    way += allowance.Reach();
    allowance.Pay(allowance.Reach(), 0);
  }
  EXPECT_NEAR(way, 10 * DashSpeed, 0.03f * 10 * DashSpeed);
}

TEST_F(TravelAllowanceTest, WhoIsStunnedGetsNowhereAndWhoStandsCatchesUp) {
  Race(1, {.isHeard = true});
  EXPECT_EQ(Race(1, {.isHeard = true}), 0);
  EXPECT_GT(Race(1, {.isHeard = true, .topSpeed = 4.6f}), 4);
}

TEST_F(TravelAllowanceTest, AJumpIsPaidOnceAndEndsUnused) {
  constexpr float Jump = 25;
  allowance.AllowJump(Jump);
  EXPECT_TRUE(allowance.IsJump(20));
  allowance.PayJump(20, 0);
  EXPECT_FALSE(allowance.IsJump(20));
  allowance.AllowJump(Jump);
  Pass(4, {.isHeard = true});
  EXPECT_FALSE(allowance.IsJump(20));
}

TEST_F(TravelAllowanceTest, AJumpInSeveralPartsLeadsOntoOneWallOnly) {
  allowance.AllowJump(25);
  EXPECT_TRUE(allowance.IsJump(5));
  allowance.PayJump(5, allowance.Climb());
  EXPECT_EQ(allowance.Climb(), 0);
}

TEST_F(TravelAllowanceTest, NoSilenceIsLongEnoughForTwoWalls) {
  Pass(10, {.isHeard = false, .isOnGround = true, .topSpeed = DashSpeed});
  EXPECT_LT(allowance.Climb(), 3.5f);
}

}  // namespace
}  // namespace Qel
