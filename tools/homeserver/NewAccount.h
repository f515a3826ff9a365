#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// Adds an account with what every player starts with, and returns its user id. Every id in it is taken from the master
// data, where the client will look it up: the first gang in its default costume, the default magazine, the lowest
// rank, and the first greetings and emotions.
int64_t OpenAccount(Call& call, const std::string& name, int iconId);

// At its next login, every account gets this gang as its main one, and these cards if any are given. Until then the
// client and the server agree on the old ones. Returns the number of accounts. Throws std::invalid_argument for an id
// that the master data lacks, and then changes nothing.
int EquipAccounts(Store& store, const Site& site, int gangId, std::span<const int> bulletIds);
// Call it at a login, and save the user afterwards.
void WearEquipment(Store& store, const Site& site, ::common::User& user);

}  // namespace Qel::Serving
