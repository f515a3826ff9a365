#pragma once

#include "engine/object/Event.h"

namespace Qel {

// An event that drops its listeners when it is raised. One that is added during the raise hears the next.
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
