#pragma once

#include "proto/battle.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "tools/homeserver/Assets.h"

// What a battle earns a player. The caller sees to it that each battle is booked once.
namespace Qel::Serving {

// The rank that is held with so many points.
::BattleRank::Item RankAt(const Site& site, int points);
// The points that a player of that rank wins or loses with that place.
int PointsFor(const ::BattleRank::Item& rank, int place);

// Call it when the player does something. A new day begins without dollars that count towards the daily limit.
void MarkActive(const Clock& clock, ::common::User& user);
struct Earnings {
  int64_t won = 0;
  int64_t bonus = 0;  // for the place
  int vaultId = 0;    // the kind of the vaults that they fill; 0 for any
};
// Gives the dollars, up to the daily limit, and the vaults that they fill. Writes both into `result`.
void BookDollars(Assets& assets, const Site& site, Earnings earned, ::Home::GetBattleResult::Res& result);
// Experience and dollars, and rank points if the match is ranked.
::Home::GetBattleResult::Res BookScore(Context& context, const ::Battle::PlayerScore& score, bool isRanked);

}  // namespace Qel::Serving
