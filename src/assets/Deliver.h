#pragma once

#include <functional>

#include "engine/task/Task.h"

namespace Qel {

// Hands what a load gives to `handler`. Cancelling this stops the call, not the load, whose asset still reaches its
// cache.
template <class T>
Task<> Deliver(Task<T> loading, std::function<void(T)> handler) {
  const T result = co_await loading;  // not moved: the last holder's cancellation would end the load
  handler(result);
}

}  // namespace Qel
