/*
 * Checks the order of passes within a frame and the number of fixed steps for a stretch of scaled
 * time.
 */
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using FrameTest = EngineTest;

TEST_F(FrameTest, PassesRunByStageOrderAndNameWhateverOneThrows) {
  std::string trace;
  // Declared in the reverse of the expected order, so registration order can't pass. The first
  // pass notes its turn and then throws, which must not stop the others.
  const FramePass draw(FrameStage::Draw, "A", [&] { trace += "4"; });
  const FramePass late(FrameStage::Layout, "A", [&] { trace += "3"; }, 1);
  const FramePass second(FrameStage::Layout, "C", [&] { trace += "2"; });
  const FramePass first(FrameStage::Layout, "B", [&] { throw std::runtime_error(trace += "1"); });
  RunFrames();
  EXPECT_EQ(trace, "1234");
  EXPECT_THAT(TakeErrors(), testing::ElementsAre("B: 1"));
  EXPECT_THAT(Frame::Describe(), testing::HasSubstr("Layout\n    B\n    C\n    A\n"));
}

TEST_F(FrameTest, FixedStepsKeepUpWithScaledTime) {
  int steps = 0;
  const FramePass counting(FrameStage::Physics, "Count", [&] {
    ++steps;
    EXPECT_EQ(Time::Delta(), Time::FixedDelta());
  });
  RunFor(1);
  EXPECT_EQ(steps, 50);
  Time::SetScale(3);
  RunFor(1);
  // Fifty steps from the first second, then 3 * 50.
  EXPECT_EQ(steps, 200);
  EXPECT_FLOAT_EQ(Time::Delta(), 3 * Time::UnscaledDelta());
}

}  // namespace
}  // namespace Qel
