#pragma once

namespace Qel {

class Object;

// A manager that holds resources on behalf of an application state, as the UIManager holds screens and templates. It is
// called without having to register.
class IStateExitHandler {
 public:
  // Called when `state` exits, before the next state exists. Release what was held for it.
  virtual void OnStateExit(const Object& state) = 0;

 protected:
  ~IStateExitHandler() = default;
};

}  // namespace Qel
