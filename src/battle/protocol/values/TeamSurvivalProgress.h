#pragma once

#include <cstdint>

namespace Qel {

// How far a team battle has come.
enum class TeamSurvivalProgress : int32_t {
  Invalid = 0,
  Greeting = 1,
  GreetingAfter = 2,
  StartEvent = 3,
  PlayingRobberyPhase = 4,
  PlayingEscapePhase = 5,
  Finish = 6,
  Exit = 7,
};

}  // namespace Qel
