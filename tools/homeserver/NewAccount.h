#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "tools/homeserver/Assets.h"

namespace Qel::Serving {

// Adds an account with what every player starts with, and returns its user id. Every id in it is taken from the master
// data, where the client will look it up: the first gang in its default costume, the default magazine, the lowest
// rank, and the first greetings and emotions.
int64_t OpenAccount(Context& context, const std::string& name, int iconId);

// For who has only one, so that the players of a team can choose different ones. Call it at a login.
void GiveSecondGang(const Site& site, Assets& assets);

// At its next login, every account gets this gang as its main one, and these cards if any are given. Until then the
// client and the server agree on the old ones. Returns the number of accounts. Throws std::invalid_argument for an id
// that the master data lacks, and then changes nothing.
int EquipAccounts(Store& store, const Site& site, int gangId, std::span<const int> bulletIds);
// Call it at a login.
void WearEquipment(Store& store, Assets& assets);

}  // namespace Qel::Serving
