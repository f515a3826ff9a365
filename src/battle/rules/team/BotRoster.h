#pragma once

#include <memory>

namespace common {
class BattleInitInfo;
}

namespace Qel::Battle {

// The participants of a match in which bots play every gang; bots that nobody has named wear only the first four.
// It lists enough for any stage, each with random cards and no name. No gang comes again before all have come.
// Bots of the same gang wear different outfits.
std::shared_ptr<const ::common::BattleInitInfo> DrawBotRoster();

}  // namespace Qel::Battle
