/*
 * Checks that the debug log collects lines from several threads, keeps a limited number of them
 * and attaches a stack trace to errors. Lines arrive through Log, and Update() takes them over and
 * tells what kind of news there was.
 */
#include <thread>

#include <gmock/gmock.h>

#include "devtools/debug/DebugLog.h"
#include "devtools/debug/ReadOuts.h"
#include "engine/base/Finally.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;
using DebugLogTest = EngineTest;

TEST_F(DebugLogTest, ItKeepsTheNewestLinesOfAnyThread) {
  DebugLog log;
  EXPECT_EQ(log.Update(), DebugLog::News::None);
  Log::Warning("the first");
  EXPECT_EQ(log.Update(), DebugLog::News::Lines);
  EXPECT_EQ(log.Logs().front().message, "the first");  // without the server's time, as there is none
  EXPECT_EQ(log.Logs().front().type, DebugLogFilter::Warning);

  Log::SetThreshold(Log::Level::Nothing);
  // Restores the threshold even if a check ends the test early, as it is shared by all tests.
  const Finally printAgain([] { Log::SetThreshold(Log::Level::Info); });
  Log::Error("an error that the others push out");
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([] {
      for (int line = 0; line < 100; ++line) Log::Info("line {}", line);
    });
  }
  // Destroying a jthread joins it, so all 400 lines are logged before the checks begin.
  threads.clear();
  EXPECT_EQ(TakeErrors().size(), 1);
  // The error still counts as news although later lines have displaced it.
  EXPECT_EQ(log.Update(), DebugLog::News::Errors);
  EXPECT_EQ(log.Logs().size(), DebugLog::MaxKeepLog);
  // Whichever thread comes last, its final line is number 99.
  EXPECT_THAT(log.Logs().back().message, EndsWith("line 99"));
}

TEST_F(DebugLogTest, AnErrorTellsTheFunctionsThatLedToIt) {
  DebugLog log;
  Log::Warning("none");
  Log::Error("some");
  TakeErrors();
  log.Update();
  EXPECT_EQ(log.Logs().front().stackTrace, "");
  EXPECT_THAT(log.Logs().back().stackTrace, HasSubstr("testing::Test::Run()"));
  EXPECT_THAT(log.Logs().back().stackTrace, Not(HasSubstr("Log::")));
}

TEST(ReadOutsTest, AnglesAreRegulated) {
  EXPECT_EQ(UIDebugShow::RegulateAngle(0.0004f), 0);
  // 270 degrees wrap to -90, while 180 itself stays positive.
  EXPECT_EQ(UIDebugShow::RegulateAngle(270), -90);
  EXPECT_EQ(UIDebugShow::RegulateAngle(180), 180);
}

}  // namespace
}  // namespace Qel
