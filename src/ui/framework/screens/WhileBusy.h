#pragma once

#include "engine/task/Task.h"

namespace Qel {

class BaseView;
class Component;

// Runs a flow that a button has started. The view ignores input until `flow` ends, and the flow is cancelled if the
// view is destroyed. A failure is shown to the player, who may press again; an OpenViewCancelledException means that
// they know already.
void WhileBusy(BaseView& view, Task<> flow);
// The same for a part of a view: a panel, a row.
void WhileBusy(const Component& part, Task<> flow);

}  // namespace Qel
