#pragma once

#include "engine/task/Task.h"

namespace Qel {

class BaseView;

// What a button has started: the view takes no input until `flow` has ended, and the flow ends with the view.
// If it fails, the player is told, and may press again.
void WhileBusy(BaseView& view, Task<> flow);

}  // namespace Qel
