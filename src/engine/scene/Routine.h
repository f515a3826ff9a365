#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <utility>

#include "engine/task/Task.h"

namespace Qel {

// What a routine yields, besides a Task or another Routine.
namespace Yield {
struct Frame {};
struct Seconds {
  float time;  // of game time
};
struct Until {
  std::function<bool()> condition;  // asked once a frame
};
}  // namespace Yield

// A coroutine that Component::Run advances once a frame, in FrameStage::Routines. Unlike a task, it belongs to its
// component and stops with it, without an exception.
//
//   Routine Blinker::Blink() {
//     for (;;) { lamp->Toggle(); co_yield Yield::Seconds{0.5f}; }
//   }
class [[nodiscard]] Routine {
 public:
  class Promise;

  Routine(Routine&& other) noexcept : coroutine(std::exchange(other.coroutine, nullptr)) {}
  ~Routine() {
    if (coroutine) coroutine.destroy();
  }

  // Resumes the routine if its wait is over. Returns false when it has ended, and rethrows its exception.
  bool Step();

 private:
  explicit Routine(std::coroutine_handle<Promise> coroutine) : coroutine(coroutine) {}

  std::coroutine_handle<Promise> coroutine;
};

class Routine::Promise : public PooledFrame {
 public:
  template <class... Parameters>
  explicit Promise(Parameters&... parameters) : pins(parameters...) {}

  Routine get_return_object() { return Routine(std::coroutine_handle<Promise>::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { failure = std::current_exception(); }
  void await_transform() = delete;  // a routine yields a task

  std::suspend_always yield_value(Yield::Frame) { return {}; }
  std::suspend_always yield_value(Yield::Seconds seconds) { return Hold(secondsLeft, seconds.time); }
  std::suspend_always yield_value(Yield::Until until) { return Hold(condition, std::move(until.condition)); }
  std::suspend_always yield_value(Routine routine);
  // The routine goes on however the task ends.
  template <class T>
  std::suspend_always yield_value(Task<T> task) {
    return yield_value(Yield::Until{[task] { return task.IsDone(); }});
  }

 private:
  friend class Routine;
  template <class T>
  static std::suspend_always Hold(T& field, T value) {
    field = std::move(value);
    return {};
  }
  bool IsHeld();

  ParameterPins pins;
  float secondsLeft = 0;
  std::function<bool()> condition;
  std::unique_ptr<Routine> nested;
  std::exception_ptr failure;
};

}  // namespace Qel

template <class... Parameters>
struct std::coroutine_traits<Qel::Routine, Parameters...>
    : Qel::Detail::CheckedCoroutine<Qel::Routine::Promise, Parameters...> {};
