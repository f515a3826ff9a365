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

}  // namespace Qel::Serving
