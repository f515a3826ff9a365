#pragma once

#include <functional>

#include "engine/scene/Search.h"

namespace Qel::Game::Event {

// Calls every component on an active object that implements `Handler`; no registration is needed. An exception ends the
// broadcast and reaches the sender. It allocates, so use it for changes and not in every frame.
//   Game::Event::Broadcast<ISafeAreaEventHandler>(area, &ISafeAreaEventHandler::OnSafeAreaChanged);
template <class Handler, class Data, class Function>
void Broadcast(const Data& data, Function functor) {
  for (const Ref<Handler>& handler : FindObjectsOfType<Handler>()) {
    if (handler) std::invoke(functor, *handler, data);
  }
}

}  // namespace Qel::Game::Event
