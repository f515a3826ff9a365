#pragma once

#include <string>

#include "engine/task/Task.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

// Sends the text to the developers over the push channel, tells the player whether it went out, and returns that.
Task<bool> SendBugReport(std::string text, UI::Canvas canvas);

}  // namespace Qel
