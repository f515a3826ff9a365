#pragma once

namespace Qel {

class Object;

// A manager that keeps things in the name of an application state, as the interface keeps screens and templates.
// Implementing this is enough to be called.
class IStateExitHandler {
 public:
  // The state is leaving, and the next is not there yet: drop what it owns.
  virtual void OnStateExit(const Object& state) = 0;

 protected:
  ~IStateExitHandler() = default;
};

}  // namespace Qel
