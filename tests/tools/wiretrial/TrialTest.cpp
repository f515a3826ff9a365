/*
 * Runs the same trial of ten minutes, counted in frames, once within one process and once across
 * two over a bad network. One shared check holds the reports of both runs to what a bad network
 * must not change, and each test then adds its own counts: exact ones in the first run, bounds in
 * the second.
 */
#include <gtest/gtest.h>

#include "tools/wiretrial/TestWorld.h"
#include "tools/wiretrial/Trial.h"

namespace Qel {
namespace {

constexpr int32_t TenMinutes = 10 * 60 * TestWorld::FramesPerSecond;

void ExpectEverybodyServed(const TrialReports& reports) {
  for (const TrialReport& report : reports) {
    SCOPED_TRACE(static_cast<int>(report.role));
    EXPECT_TRUE(report.isAdmitted);
    EXPECT_EQ(report.lastFrame, TenMinutes);
    EXPECT_EQ(report.wrongSnapshots, 0);
    EXPECT_EQ(report.drops.malformed + report.drops.failed, 0u);
  }
  // Bound by position, so the reports must come in the order player, late, silent.
  const auto& [player, late, silent] = reports;
  EXPECT_GE(late.firstFrame, TenMinutes / 2);
  EXPECT_EQ(silent.fullFrames, silent.frames);
}

TEST(Trial, TenMinutesInOneProcess) {
  const TrialReports reports = RunTrialInOneProcess(TenMinutes);
  ExpectEverybodyServed(reports);
  const auto& [player, late, silent] = reports;
  EXPECT_EQ(player.frames, TenMinutes);
  EXPECT_EQ(player.fullFrames, 1);
  EXPECT_EQ(late.fullFrames, 1);
  EXPECT_EQ(silent.frames, TenMinutes);
}

TEST(Trial, TenMinutesInTwoProcessesOnABadNetwork) {
  const TrialReports reports = RunTrialInTwoProcesses(TenMinutes);
  ExpectEverybodyServed(reports);
  const TrialReport& player = reports.front();
  // Full snapshots stay the exception even with losses.
  EXPECT_LT(player.fullFrames, player.frames / 10);
  EXPECT_LT(player.frames, TenMinutes * 3 / 4) << "lost snapshots must not be sent again";
  EXPECT_GT(player.drops.outdated, 0u);
  EXPECT_GT(player.damagedDatagrams, 0u);
}

}  // namespace
}  // namespace Qel
