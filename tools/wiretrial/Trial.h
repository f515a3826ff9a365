#pragma once

#include <array>

#include "battle/protocol/link/Link.h"

// Plays the test world from a server to three clients, as fast as the machine can, and tells what each of them saw.
namespace Qel {

inline constexpr size_t TrialHistorySize = 32;

// The late spectator joins halfway; the silent one never acknowledges.
enum class TrialRole { Player, LateSpectator, SilentSpectator };

struct TrialReport {
  TrialRole role;
  bool isAdmitted = false;
  int32_t firstFrame = 0;
  int32_t lastFrame = 0;
  int frames = 0;          // that it rebuilt
  int fullFrames = 0;      // those among them that had no baseline
  size_t bytes = 0;        // of all of them
  int wrongSnapshots = 0;  // that differed from the server's world
  Packet::DropCounts drops;
  uint64_t damagedDatagrams = 0;
};

// In the order of TrialRole.
using TrialReports = std::array<TrialReport, 3>;

TrialReports RunTrialInOneProcess(int32_t lastFrame);
// Forks for the server. A third of the datagrams are lost; of the rest some are late, some twice, some damaged.
// Throws if a connection breaks or the server fails.
TrialReports RunTrialInTwoProcesses(int32_t lastFrame);

}  // namespace Qel
