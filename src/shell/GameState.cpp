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

void GameState::PrepareExit() {
  // A state's tasks can outlive it, and a late one must not start a second state beside the running one.
  if (IsPendingDestroy()) throw std::logic_error(Class().name + " has left already");
  Game::Event::Broadcast<IStateExitHandler>(*this, &IStateExitHandler::OnStateExit);
}

}  // namespace Qel
