#pragma once

#include <array>
#include <concepts>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "engine/base/Cancelled.h"
#include "engine/object/Ref.h"

// The implementation of Task, Source and Routine. Read Task.h first; you need this file only to add a new kind of wait.
namespace Qel {

class Flow;

// The thing that a suspended task is waiting for. It is stored in the task's coroutine frame.
class Wait {
 public:
  bool await_ready() { return false; }
  template <class Promise>
  bool await_suspend(std::coroutine_handle<Promise> handle) {
    return Begin(handle.promise());
  }
  void await_resume();

  void Resume() { Continuation().resume(); }
  std::coroutine_handle<> Continuation() const;

 protected:
  Wait() = default;
  ~Wait() = default;

  // Adds this wait to the list that will resume it.
  virtual void Enlist() = 0;
  // Removes it from that list, because the task was cancelled.
  virtual void Withdraw() = 0;

 private:
  friend class Flow;
  bool Begin(Flow& waiting);

  Flow* flow = nullptr;
};

// A wait in the queue of an Answer.
class QueuedWait : public Wait {
 protected:
  ~QueuedWait() = default;

 private:
  friend class Answer;
  QueuedWait* next = nullptr;
};

// The shared state of a future result. Its producer and all Task handles refer to it.
class Answer : public DestroyCallback {
 public:
  void AddHolder() { ++holders; }
  void RemoveHolder() {
    if (--holders == 0) Drop();
  }
  bool IsShared() const { return holders > 1; }

  bool IsDone() const { return done; }
  bool HasFailed() const { return done && failure; }
  void ThrowIfFailed() {
    seen = true;
    if (failure) std::rethrow_exception(failure);
  }

  void Enqueue(QueuedWait& wait);
  void Dequeue(QueuedWait& wait);

  virtual void Cancel() = 0;
  // Cancels the work unless another handle still refers to it.
  void Abandon();
  void EndWith(const Object& owner);

 protected:
  ~Answer() = default;

  // `origin` is used in the log if the failure is never handled.
  void SetFailure(std::exception_ptr error, const Object* origin);
  // Resumes all waiters except the last, and returns that one, so that a long chain of tasks doesn't grow the stack.
  std::coroutine_handle<> Finish();
  virtual void OnAbandoned() { Cancel(); }
  virtual void Free() = 0;

 private:
  void OnWatchedDestroyed() final { Cancel(); }
  void Drop();

  int holders = 1;  // the producer is the first holder
  bool done = false;
  bool seen = false;
  std::exception_ptr failure;
  std::unique_ptr<std::string> failedIn;
  QueuedWait* first = nullptr;
  QueuedWait* last = nullptr;
};

// Where an Answer's value is kept.
template <class T>
using Slot = std::optional<std::conditional_t<std::is_void_v<T>, std::nullptr_t, T>>;

// Keeps the memory of the Objects among a coroutine's parameters, `*this` included.
class ParameterPins {
 public:
  template <class... Parameters>
  explicit ParameterPins(Parameters&... parameters) {
    static_assert((0 + ... + IsPinned<Parameters>) <= Capacity, "at most three objects: pass the others as Ref");
    [[maybe_unused]] size_t count = 0;
    (Add(parameters, count), ...);
  }

  const Object* First() const { return pins[0].Get(); }
  void Release() {
    for (Pin& pin : pins) pin.Reset();
  }

 private:
  static constexpr int Capacity = 3;
  template <class Parameter>
  static constexpr bool IsPinned = std::derived_from<std::remove_cv_t<std::remove_pointer_t<Parameter>>, Object>;

  template <class Parameter>
  void Add(Parameter& parameter, size_t& count) {
    if constexpr (IsPinned<Parameter> && std::is_pointer_v<Parameter>) {
      pins[count++].Reset(parameter);
    } else if constexpr (IsPinned<Parameter>) {
      pins[count++].Reset(&parameter);
    }
  }

  std::array<Pin, Capacity> pins;
};

// Coroutine frames come from a pool, so that a steady frame allocates nothing.
struct PooledFrame {
  static void* operator new(size_t size);
  static void operator delete(void* memory, size_t size);
};

// The Answer that a running coroutine produces.
class Flow : public Answer, public PooledFrame {
 public:
  void Cancel() final;
  static void CancelAll();
  // How many tasks have not ended: for finding leaks.
  static size_t UnfinishedCount();

  std::suspend_never initial_suspend() noexcept { return {}; }
  void unhandled_exception() { SetFailure(std::current_exception(), pins.First()); }
  auto final_suspend() noexcept {
    struct Ending : std::suspend_always {
      std::coroutine_handle<> await_suspend(std::coroutine_handle<>) noexcept { return flow.End(); }
      Flow& flow;
    };
    return Ending{{}, *this};
  }

 protected:
  template <class... Parameters>
  explicit Flow(Parameters&... parameters) : pins(parameters...) {
    Begin();
  }
  ~Flow() = default;

  std::coroutine_handle<> coroutine;

 private:
  friend class Wait;
  enum class Cancellation : uint8_t { None, Asked, Thrown };

  void Begin();
  std::coroutine_handle<> End();
  void Free() final { coroutine.destroy(); }

  Wait* wait = nullptr;
  Cancellation cancellation = Cancellation::None;
  ParameterPins pins;
  Flow* older = nullptr;  // links all unfinished flows
  Flow* newer = nullptr;
};

inline bool Wait::Begin(Flow& waiting) {
  flow = &waiting;
  if (flow->cancellation == Flow::Cancellation::Asked) return false;  // while it ran
  flow->wait = this;
  Enlist();
  return true;
}

inline void Wait::await_resume() {
  if (!flow) return;
  flow->wait = nullptr;
  if (flow->cancellation == Flow::Cancellation::None) return;
  flow->cancellation = Flow::Cancellation::Thrown;
  throw Cancelled();
}

inline std::coroutine_handle<> Wait::Continuation() const { return flow->coroutine; }

namespace Detail {

template <class T>
inline constexpr bool IsView = std::same_as<T, std::string_view>;
template <class T>
inline constexpr bool IsView<std::initializer_list<T>> = true;
template <class T, size_t size>
inline constexpr bool IsView<std::span<T, size>> = true;
template <class T>
inline constexpr bool IsView<std::reference_wrapper<T>> = true;

// Inside its own body a lambda is not.
template <class T>
concept Complete = requires { sizeof(T); };

template <class Parameter>
consteval bool SurvivesWaiting() {
  using Plain = std::remove_cvref_t<Parameter>;
  if constexpr (!Complete<Plain>) {
    return true;  // LambdaPromise looks at it later
  } else if constexpr (std::is_reference_v<Parameter>) {
    return std::derived_from<Plain, Object> || std::is_empty_v<Plain>;  // empty: a lambda without captures
  } else if constexpr (std::is_pointer_v<Plain>) {
    using Target = std::remove_cv_t<std::remove_pointer_t<Plain>>;
    return std::derived_from<Target, Object> || std::is_function_v<Target>;
  } else {
    return !IsView<Plain>;
  }
}

// Rejects coroutine lambdas with captures, because the closure is destroyed before the coroutine ends. The check is
// made here, where the closure type is complete.
template <class Promise, class Lambda>
struct LambdaPromise final : Promise {
  template <class... Parameters>
  explicit LambdaPromise(Parameters&... parameters) : Promise(parameters...) {
    static_assert(std::is_empty_v<Lambda>, "a lambda that waits takes parameters, not captures");
  }
};

template <class Promise, class... Parameters>
struct PromiseFor {
  using Type = Promise;
};
template <class Promise, class First, class... Rest>
  requires(!Complete<std::remove_cvref_t<First>>)
struct PromiseFor<Promise, First, Rest...> {
  using Type = LambdaPromise<Promise, std::remove_cvref_t<First>>;
};

template <class Promise, class... Parameters>
struct CheckedCoroutine {
  static_assert((SurvivesWaiting<Parameters>() && ...),
                "this parameter would dangle after the first wait: pass a value (std::string, Ref<T>) or an Object");
  using promise_type = PromiseFor<Promise, Parameters...>::Type;
};

}  // namespace Detail
}  // namespace Qel
