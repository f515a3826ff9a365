#pragma once

#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// A call that a template asks for: {"target": "Dialog", "function": "GoBack"}. See FieldVisitor::Function.
struct BoundCall {
  void Fields(FieldVisitor& f);
  // Calls the function. A missing function, or an exception from it, is logged.
  void Invoke() const;

  Ref<SceneObject> target;
  std::string function;
};

// An event to which a template can bind calls as well: `f("onClick", onClick.calls)`. They come before the
// listeners, and RemoveAll leaves them.
template <class... Args>
class BoundEvent : public Event<Args...> {
 public:
  void operator()(Args... args) const {
    for (size_t i = 0; i < calls.size(); ++i) calls[i].Invoke();
    Event<Args...>::operator()(args...);
  }

  std::vector<BoundCall> calls;
};

}  // namespace Qel
