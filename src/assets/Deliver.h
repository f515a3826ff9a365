#pragma once

#include <functional>

#include "engine/task/Task.h"

namespace Qel {

// Passes the result of a load to `handler`. Cancelling this task prevents the call, but the load continues and its
// asset is still cached.
template <class T>
Task<> Deliver(Task<T> loading, std::function<void(T)> handler) {
  const T result = co_await loading;  // not moved: the last holder's cancellation would end the load
  handler(result);
}

}  // namespace Qel
