/*
 * Tests whether the game's current state implements IHomeState; without a GameManager it is false.
 */
#include "ui/framework/manager/IHomeState.h"

#include "shell/GameState.h"

namespace Qel {

bool IHomeState::IsRunning() {
  const Ref<GameManager> game = GameManager::I();
  return game && game->currentGameState.As<IHomeState>();
}

}  // namespace Qel
