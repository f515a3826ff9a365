#pragma once

#include <utility>

namespace Qel {

// A base for a weapon, a skill or a spawned object that goes through the states of an enumeration. It begins in the
// state with the value 0, without being told so.
template <class StateEnum>
class StateMachine {
 public:
  using State = StateEnum;

  State GetState() const { return state; }
  // Does nothing if the state stays the same. OnStateChanged may set the state again.
  void SetState(State next) {
    if (next == state) return;
    const State previous = std::exchange(state, next);
    stateTime = 0;
    OnStateChanged(next, previous);
  }

 protected:
  ~StateMachine() = default;
  virtual void OnStateChanged(State /*state*/, State /*previous*/) {}

  float stateTime = 0;  // seconds in this state. Spawned objects count it by themselves, other classes in their Update

 private:
  State state{};
};

}  // namespace Qel
