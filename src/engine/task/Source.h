#pragma once

#include <functional>
#include <utility>

#include "engine/base/Recycled.h"
#include "engine/task/Task.h"

namespace Qel {

// Completes a task from outside, like std::promise: from a button, a socket or a job. Only the first result counts, and
// waiting tasks resume inside the call that sets it. If the Source or its owner is destroyed first, they get Cancelled.
template <class T = void>
class Source {
 public:
  // `owner` may be null if the Source itself is certain to be destroyed when the result is no longer possible.
  explicit Source(const Object* owner) : state(new State) {
    state->owner = owner;
    if (owner) state->EndWith(*owner);
  }
  Source(Source&& other) noexcept : state(std::exchange(other.state, nullptr)) {}
  Source& operator=(Source other) noexcept {
    std::swap(state, other.state);
    return *this;
  }
  ~Source() {
    if (!state) return;
    state->onCancel = nullptr;
    state->Cancel();
    state->RemoveHolder();
  }

  Task<T> Answer() const { return {*state, state->value}; }
  bool IsDone() const { return state->IsDone(); }

  // Each returns false if a result had already been set.
  template <class... Value>
  bool Set(Value&&... value) {
    if (IsDone()) return false;
    state->value.emplace(std::forward<Value>(value)...);
    state->Deliver();
    return true;
  }
  bool Fail(std::exception_ptr failure) { return state->Fail(std::move(failure)); }

  // Sets the function that stops the underlying work. Once it is set, cancelling the last waiter also cancels this.
  void OnCancel(std::function<void()> stop) { state->onCancel = std::move(stop); }

 private:
  struct State final : Qel::Answer, RecycledObject {
    void Deliver() {
      onCancel = nullptr;
      Finish().resume();
    }
    bool Fail(std::exception_ptr error) {
      if (IsDone()) return false;
      SetFailure(std::move(error), owner.Get());
      Deliver();
      return true;
    }
    void Cancel() override {
      if (IsDone()) return;
      AddHolder();  // `stop` may well drop the Source
      if (const auto stop = std::exchange(onCancel, nullptr)) stop();
      Fail(std::make_exception_ptr(Cancelled()));
      RemoveHolder();
    }
    void OnAbandoned() override {
      if (onCancel) Cancel();
    }
    void Free() override { delete this; }

    Slot<T> value;
    Ref<const Object> owner;
    std::function<void()> onCancel;
  };

  State* state;
};

}  // namespace Qel
