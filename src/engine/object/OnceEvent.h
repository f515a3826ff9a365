#pragma once

#include "engine/object/Event.h"

namespace Qel {

// An event that removes its listeners when it is raised. A listener added during a raise is called by the next one.
template <class... Args>
class OnceEvent : public Event<Args...> {
 public:
  void operator()(Args... args) {
    OnceEvent taken;
    taken.listeners = std::exchange(this->listeners, nullptr);
    taken.Event<Args...>::operator()(args...);
  }
};

}  // namespace Qel
