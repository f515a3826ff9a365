#pragma once

#include "tools/homeserver/Handlers.h"

// What becomes of players whose push channel is closed, be it for good or for a moment.
namespace Qel::Serving {

// Ends the player's search at once. After half a minute without a push channel they leave their team and their room.
void StartAbsence(Context& context, int64_t userId);
void EndAbsence(Context& context, int64_t userId);

}  // namespace Qel::Serving
