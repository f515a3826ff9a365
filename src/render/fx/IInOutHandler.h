#pragma once

namespace Qel {

// A part of an effect that has a way in and ways out. With `reset`, a phase starts from its beginning.
class IInOutHandler {
 public:
  virtual void PlayIn(bool reset) = 0;
  // When that phase is over, it destroys its object or switches it off.
  virtual void PlayOut(bool reset, int outIndex) = 0;

 protected:
  ~IInOutHandler() = default;
};

}  // namespace Qel
