#pragma once

#include <vector>

#include "engine/base/Finally.h"
#include "engine/task/Awaiters.h"

// Tasks made of other tasks.
namespace Qel {

// How a task ended. True if it succeeded.
template <class T>
struct Outcome {
  explicit operator bool() const { return !failure; }
  // The failure, if it is an Error; it lives as long as this does.
  template <class Error>
  const Error* FailedWith() const {
    try {
      if (failure) std::rethrow_exception(failure);
    } catch (const Error& error) {
      return &error;
    } catch (...) {
      return nullptr;
    }
    return nullptr;
  }

  Slot<T> value;
  std::exception_ptr failure;
};

// Never fails. C++ can't wait inside `catch`, so: `if (const auto result = co_await Try(Load()); !result) ...`
template <class T>
Task<Outcome<T>> Try(Task<T> task) {
  Outcome<T> outcome;
  try {
    if constexpr (std::is_void_v<T>) {
      co_await std::move(task);
    } else {
      outcome.value.emplace(co_await std::move(task));
    }
  } catch (...) {
    outcome.failure = std::current_exception();
  }
  co_return outcome;
}

// Waits until all tasks have ended and returns their values. If any failed, it throws the first failure in the list.
template <class T>
auto All(std::vector<Task<T>> tasks) -> Task<std::conditional_t<std::is_void_v<T>, void, std::vector<T>>> {
  const Finally ifCancelled([&] {
    for (const Task<T>& task : tasks) task.Abandon();
  });
  std::vector<Outcome<T>> outcomes;
  for (Task<T>& task : tasks) outcomes.push_back(co_await Try(std::move(task)));

  for (const Outcome<T>& outcome : outcomes) {
    if (!outcome) std::rethrow_exception(outcome.failure);
  }
  if constexpr (!std::is_void_v<T>) {
    std::vector<T> values;
    for (Outcome<T>& outcome : outcomes) values.push_back(std::move(*outcome.value));
    co_return values;
  }
}

// The same for tasks of any kinds, without their values: `co_await All(FadeOut(), LoadStage());`
template <class... T>
Task<> All(Task<T>... tasks) {
  const auto withoutValue = []<class U>(Task<U> task) -> Task<> { co_await std::move(task); };
  std::vector<Task<>> list;
  (list.push_back(withoutValue(std::move(tasks))), ...);
  return All(std::move(list));
}

struct TimedOut : std::runtime_error {
  TimedOut() : runtime_error("timed out") {}
};

// Fails with TimedOut after `seconds` of real time. The task is then cancelled, unless somebody else holds it.
template <class T>
Task<T> WithTimeout(Task<T> task, double seconds) {
  const Task<T> waiting = [](Task<T> task) -> Task<T> { co_return co_await std::move(task); }(std::move(task));
  bool expired = false;
  const Task<> timer = [](Task<T> waiting, double seconds, Borrowed<bool> expired) -> Task<> {
    co_await Delay(seconds);
    *expired = true;
    waiting.Cancel();
  }(waiting, seconds, {expired});
  const Finally stop([&] {
    timer.Cancel();
    waiting.Cancel();
  });
  try {
    co_return co_await waiting;
  } catch (const Cancelled&) {
    if (expired) throw TimedOut();
    throw;
  }
}

// Returns `convert(value)` when the task has succeeded, and passes a failure or a cancellation on.
template <class T, class Convert>
Task<std::invoke_result_t<Convert, T>> OnSuccess(Task<T> task, Convert convert) {
  co_return convert(co_await std::move(task));
}

}  // namespace Qel
