#pragma once

#include <functional>

#include "engine/scene/Search.h"

namespace Qel::Game::Event {

// Calls every component on an active object that implements `Handler`; nobody registers. What one throws ends the
// broadcast and reaches the sender. It allocates, so send changes and not every frame.
//   Game::Event::Broadcast<ISafeAreaEventHandler>(area, &ISafeAreaEventHandler::OnSafeAreaChanged);
template <class Handler, class Data, class Function>
void Broadcast(const Data& data, Function functor) {
  for (const Ref<Handler>& handler : FindObjectsOfType<Handler>()) {
    if (handler) std::invoke(functor, *handler, data);
  }
}

}  // namespace Qel::Game::Event
