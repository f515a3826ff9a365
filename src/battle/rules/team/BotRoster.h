#pragma once

#include <memory>
#include <span>

#include "core/game/Character.h"

namespace common {
class BattleInitInfo;
}

namespace Qel::Battle {

// The participants of a match in which bots play every gang; bots that nobody has named wear only the first four.
// It lists enough for any stage, each with random cards and no name. No gang comes again before all have come.
// The first bots, who become the user's team mates, play gangs that leave no hazards behind.
// Bots of the same gang wear different outfits, and none that one of the given users wears.
std::shared_ptr<const ::common::BattleInitInfo> DrawBotRoster(std::span<const Game::Character> users = {});

}  // namespace Qel::Battle
