#pragma once

namespace Qel {

// A component that releases resources when UIManager removes the instance that it belongs to. Unlike OnDestroy, it is
// called at once, and even if its object was never active.
class IDisposable {
 public:
  virtual void Dispose() = 0;

 protected:
  ~IDisposable() = default;
};

}  // namespace Qel
