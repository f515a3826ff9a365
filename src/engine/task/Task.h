#pragma once

#include <utility>

#include "engine/task/Flow.h"

namespace Qel {

// Asynchronous work that may take several frames. A function that returns a Task starts when it is called, runs to its
// first `co_await`, and always resumes on the main thread. Several coroutines may await one task; they resume in the
// order in which they began to wait.
//
// A task keeps the memory of the Objects among its parameters valid, `*this` included, and continues even if they are
// destroyed: after a wait, Refs to them may be empty. Parameters that could dangle don't compile. Await into a local
// first: `caption->SetText(co_await Load())` would take the pointer before the wait and use it after.
template <class T = void>
class [[nodiscard]] Task {
 public:
  // An empty task, which counts as done.
  Task() = default;
  Task(Answer& answer, Slot<T>& value) : answer(&answer), value(&value) { answer.AddHolder(); }
  Task(const Task& other) : answer(other.answer), value(other.value) {
    if (answer) answer->AddHolder();
  }
  Task(Task&& other) noexcept : answer(std::exchange(other.answer, nullptr)), value(other.value) {}
  Task& operator=(Task other) noexcept {
    std::swap(answer, other.answer);
    std::swap(value, other.value);
    return *this;
  }
  ~Task() {
    if (answer) answer->RemoveHolder();
  }

  // False for an empty task.
  explicit operator bool() const { return answer; }
  bool IsDone() const { return !answer || answer->IsDone(); }
  bool HasFailed() const { return answer && answer->HasFailed(); }
  // Returns the value of a finished task, or throws its failure. The last holder may take a move-only value.
  T Result() const;

  // Marks the task as deliberately not awaited. A failure is logged.
  void Ignore() const {}
  // Throws Cancelled into the task at its current wait, and into the tasks that only it was waiting for.
  void Cancel() const {
    if (const Task held = *this) held.answer->Cancel();
  }
  // Cancels it if this is its only handle.
  void Abandon() const {
    if (answer) answer->Abandon();
  }
  // Cancels it when `owner` is destroyed: for a flow that makes no sense without it, such as every endless loop.
  Task EndWith(const Object* owner) const& { return Task(*this).EndWith(owner); }
  // Moves the handle out of the temporary. A handle left there would keep the awaiter from cancelling the task.
  Task EndWith(const Object* owner) && {
    if (answer) answer->EndWith(*owner);
    return std::move(*this);
  }

  class Awaiter;
  Awaiter operator co_await() const& { return Awaiter(*this); }
  Awaiter operator co_await() && { return Awaiter(std::move(*this)); }

 private:
  Answer* answer = nullptr;
  Slot<T>* value = nullptr;
};

// A parameter by which the caller promises that `target` outlives the task.
template <class T>
struct Borrowed {
  T* operator->() const { return &target; }
  T& operator*() const { return target; }

  T& target;
};

template <class T>
T Task<T>::Result() const {
  if (!IsDone()) throw std::logic_error("the task is not done");
  if (answer) answer->ThrowIfFailed();
  if constexpr (!std::is_void_v<T>) {
    if (!answer) throw std::logic_error("an empty task has no result");
    if constexpr (std::copy_constructible<T>) {
      return **value;
    } else {
      return std::move(**value);
    }
  }
}

template <class T>
class Task<T>::Awaiter final : public QueuedWait {
 public:
  explicit Awaiter(Task task) : task(std::move(task)) {}

  bool await_ready() { return task.IsDone(); }
  T await_resume() {
    Wait::await_resume();
    if constexpr (!std::is_void_v<T>) {
      if (task.answer && !task.answer->IsShared() && *task.value) return std::move(**task.value);
    }
    return task.Result();
  }

 private:
  void Enlist() override { task.answer->Enqueue(*this); }
  void Withdraw() override {
    task.answer->Dequeue(*this);
    task.Abandon();
  }

  Task task;
};

namespace Detail {

template <class T>
struct Returns {
  template <class U = T>
  void return_value(U&& result) {
    value.emplace(std::forward<U>(result));
  }
  Slot<T> value;
};

template <>
struct Returns<void> {
  void return_void() {}
  Slot<void> value;
};

template <class T>
struct TaskPromise : Flow, Returns<T> {
  template <class... Parameters>
  explicit TaskPromise(Parameters&... parameters) : Flow(parameters...) {
    coroutine = std::coroutine_handle<TaskPromise>::from_promise(*this);
  }
  Task<T> get_return_object() { return {*this, this->value}; }
};

}  // namespace Detail
}  // namespace Qel

template <class T, class... Parameters>
struct std::coroutine_traits<Qel::Task<T>, Parameters...>
    : Qel::Detail::CheckedCoroutine<Qel::Detail::TaskPromise<T>, Parameters...> {};
