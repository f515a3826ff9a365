#pragma once

#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// Does work that no call asked for, in one transaction. Returns false if it failed, which is logged.
bool Do(Store& store, const Site& site, const std::function<void(Context&)>& work);

// Runs the steps of the groups that are due, each in its own transaction. Call it a few times a second. All that waits
// lies in the store, so it outlives the server. Doesn't throw: a step that fails is tried again a minute later.
void RunTimetable(Store& store, const Site& site, const Handlers& handlers);

}  // namespace Qel::Serving
