#pragma once

#include <span>
#include <string>

#include "tools/homeserver/Handlers.h"

// The search for ranked and free matches. Whoever searches is a member of a Group with a `MatchingTicket`.
namespace Qel::Serving {

struct Match;

// Refuses the call unless the server offers that match, and the player has reached its rank.
void CheckMatch(Call& call, ::enm::BattleMode mode, int matchId);
// Starts a search for these players, and returns its ticket. `teamId` is 0 for a player who is alone.
std::string OpenTicket(Context& context, ::enm::BattleMode mode, std::span<const int64_t> userIds, int teamId);
// The same for a match that is there already: the players' screens open, and then they are sent to it.
void OpenTicket(Context& context, const Match& match);
// Opens the screen of whoever waits with that ticket.
::Push StartOfSearch(::enm::BattleMode mode, const std::string& ticket, int teamId);
// Tells a player whose push channel is open again of the match that awaits them: their game may have been started anew.
void RemindOfMatch(Context& context, int64_t userId);
// Ends the player's search, also for team mates, who are told. Does nothing if there is none, or if it has succeeded.
void LeaveSearch(Context& context, int64_t userId);

}  // namespace Qel::Serving
