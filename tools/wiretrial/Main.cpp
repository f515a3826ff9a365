/*
 * Plays the trial twice, first in one process and then in two with a bad network between them, and
 * prints a line for every client. The exit status is a success if no client saw a wrong snapshot
 * and all of them reached the last frame.
 */
#include <fmt/format.h>

#include "tools/wiretrial/TestWorld.h"
#include "tools/wiretrial/Trial.h"

namespace {

// 10 * 60 * 20 gives 12000 frames.
constexpr int32_t TenMinutes = 10 * 60 * Qel::TestWorld::FramesPerSecond;

// Returns whether every client saw the server's world up to its end.
bool Show(std::string_view title, const Qel::TrialReports& reports) {
  constexpr std::string_view Roles[] = {"player", "late spectator", "silent spectator"};
  fmt::print("{}\n", title);
  bool isRight = true;
  for (const Qel::TrialReport& report : reports) {
    fmt::print("  {:<16} {:>5} of frames {}-{}, {} full, {} wrong, {} bytes each; dropped {} outdated, {} damaged\n",
               Roles[static_cast<size_t>(report.role)], report.frames, report.firstFrame, report.lastFrame,
               report.fullFrames, report.wrongSnapshots, report.bytes / std::max(report.frames, 1),
               report.drops.outdated, report.damagedDatagrams);
    isRight &= report.wrongSnapshots == 0 && report.lastFrame == TenMinutes;
  }
  return isRight;
}

}  // namespace

int main() {
  // Both results are stored before they are combined, so a failure here doesn't skip the second
  // run.
  const bool local = Show("One process", Qel::RunTrialInOneProcess(TenMinutes));
  const bool remote = Show("Two processes on a bad network", Qel::RunTrialInTwoProcesses(TenMinutes));
  return local && remote ? EXIT_SUCCESS : EXIT_FAILURE;
}
