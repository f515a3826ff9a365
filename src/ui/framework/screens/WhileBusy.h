#pragma once

#include "engine/task/Task.h"

namespace Qel {

class BaseView;

// Runs a flow that a button has started. The view ignores input until `flow` ends, and the flow is cancelled if the
// view is destroyed. A failure is shown to the player, who may press again; an OpenViewCancelledException means that
// they know already.
void WhileBusy(BaseView& view, Task<> flow);

}  // namespace Qel
