#pragma once

#include <utility>

#include "shell/GameManager.h"

namespace Qel {

// One state of the application: a component on the GameManager's object, from its switch-in to the end of the frame
// in which it leaves. It begins its work in OnStart. One that needs data from the state before declares a type
// `Regulation` and a public field `regulation`.
class GameState : public Component {
 protected:
  // Releases this state's screens, makes a new Next the running state, and destroys this one. If releasing the screens
  // throws, this state keeps running. Throws std::logic_error if this state has already exited.
  template <class Next>
  Ref<Next> SwitchTo() {
    PrepareExit();
    const Ref<Next> next = GameManager::I()->Enter<Next>();
    Destroy(this);
    return next;
  }
  template <class Next>
  Ref<Next> SwitchTo(Next::Regulation regulation) {
    const Ref<Next> next = SwitchTo<Next>();
    next->regulation = std::move(regulation);
    return next;
  }
  // The same for a state on a higher floor.
  void SwitchTo(Destination destination);
  // The same without a next state: the application keeps running without one.
  void SwitchToNone();

 private:
  void Claim() final;
  void PrepareExit();
};

// Makes State the one that `destination` leads to. One line in its .cpp file:
//   const RegisteredDestination<StateBoot> destination(Destination::Boot);
template <std::derived_from<GameState> State>
struct RegisteredDestination {
  explicit RegisteredDestination(Destination destination) {
    GameManager::RegisterDestination(destination, ClassOf<State>());
  }
};

}  // namespace Qel
