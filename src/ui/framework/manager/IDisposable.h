#pragma once

namespace Qel {

// A component that has something to give back when UIManager removes the instance that it is part of. Unlike
// OnDestroy, this comes at once, and also if its object was never active.
class IDisposable {
 public:
  virtual void Dispose() = 0;

 protected:
  ~IDisposable() = default;
};

}  // namespace Qel
