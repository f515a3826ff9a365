#pragma once

#include "proto/common.pb.h"
#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// Puts it into the player's present box, where it waits for 30 days.
void SendPresent(Context& context, int64_t userId, const std::string& title, const std::string& caption,
                 const ::common::Reward& reward);

}  // namespace Qel::Serving
