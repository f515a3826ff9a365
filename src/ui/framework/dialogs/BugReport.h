#pragma once

#include <string>

#include "engine/task/Task.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

// Sends the text to the developers over the push channel, and tells the player so. Returns false, and the player is
// told, if the channel is closed.
Task<bool> SendBugReport(std::string text, UI::Canvas canvas);

}  // namespace Qel
