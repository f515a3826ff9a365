#pragma once

namespace Qel {

// A part of an effect that has an in phase and out phases. With `reset`, a phase starts from its beginning.
class IInOutHandler {
 public:
  virtual void PlayIn(bool reset) = 0;
  // When the out phase is over, the handler destroys or deactivates its object.
  virtual void PlayOut(bool reset, int outIndex) = 0;

 protected:
  ~IInOutHandler() = default;
};

}  // namespace Qel
