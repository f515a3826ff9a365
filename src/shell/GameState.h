#pragma once

#include <utility>

#include "shell/GameManager.h"

namespace Qel {

// One state of the application: a component on the GameManager's object, from its switch-in to the end of the frame
// in which it leaves. It begins its work in OnStart. One that needs data from the state before declares a type
// `Regulation` and a public field `regulation`.
class GameState : public Component {
 public:
  // False before it is entered, while it waits for another state, and once it has exited.
  bool IsRunning() const { return GameManager::I()->currentGameState == this; }

 protected:
  // Releases this state's screens, makes a new Next the running state, and destroys this one together with the states
  // that wait for it. If releasing the screens throws, this state keeps running. Throws std::logic_error if this state
  // isn't the running one.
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

  // Makes a new Next the running state. This one waits for it, disabled and with its screens, until Next calls Return.
  template <class Next>
  Ref<Next> SuspendFor(Next::Regulation regulation) {
    RequireRunning();
    const Ref<Next> next = GameManager::I()->Enter<Next>();
    next->regulation = std::move(regulation);
    next->GameState::waiting = this;
    SetEnabled(false);
    return next;
  }
  // Destroys this state, and makes the one that waits for it the running state again. Throws std::logic_error if none
  // waits.
  void Return();
  // The state that this one has waited for has returned.
  virtual void OnReturn() {}

 private:
  void Claim() final;
  void RequireRunning() const;
  void ReleaseScreens() const;
  void PrepareExit();

  Ref<GameState> waiting;  // for this one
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
