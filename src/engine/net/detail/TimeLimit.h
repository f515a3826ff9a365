#pragma once

#include "engine/frame/Time.h"
#include "engine/net/NetError.h"
#include "engine/task/Combine.h"

namespace Qel {

// Cancels the task and fails with NetError when `seconds` of real time have passed since `start`. 0 is no limit.
template <class T>
Task<T> WithinLimit(Task<T> task, double seconds, double start) {
  if (seconds <= 0) co_return co_await std::move(task);
  try {
    co_return co_await WithTimeout(std::move(task), start + seconds - Time::Real());
  } catch (const TimedOut&) {
    throw NetError(NetError::Kind::TimedOut, "the server didn't answer in time");
  }
}

}  // namespace Qel
