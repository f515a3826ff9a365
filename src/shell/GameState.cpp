#include "shell/GameState.h"

#include <stdexcept>

#include "core/IStateExitHandler.h"
#include "core/game/Broadcast.h"
#include "engine/base/Log.h"

namespace Qel {

void GameState::Claim() { Log::Info("entering {}", Class().name); }

void GameState::SwitchTo(Destination destination) {
  PrepareExit();
  GameManager::I()->Enter(destination);
  Destroy(this);
}

void GameState::SwitchToNone() {
  PrepareExit();
  GameManager::I()->currentGameState = nullptr;
  Destroy(this);
}

void GameState::Return() {
  RequireRunning();
  if (!waiting) throw std::logic_error("no state waits for " + Class().name);
  ReleaseScreens();
  Log::Info("returning to {}", waiting->Class().name);
  GameManager::I()->currentGameState = waiting;
  Destroy(this);
  waiting->SetEnabled(true);
  waiting->OnReturn();
}

// A state's tasks can outlive it or go on while it waits, and a late one must not start a second state beside the
// running one.
void GameState::RequireRunning() const {
  if (!IsRunning()) throw std::logic_error(Class().name + " isn't the running state");
}

void GameState::ReleaseScreens() const {
  Game::Event::Broadcast<IStateExitHandler>(*this, &IStateExitHandler::OnStateExit);
}

void GameState::PrepareExit() {
  RequireRunning();
  ReleaseScreens();
  for (Ref<GameState> state = waiting; state; state = state->waiting) {
    state->ReleaseScreens();
    Destroy(state);
  }
}

}  // namespace Qel
