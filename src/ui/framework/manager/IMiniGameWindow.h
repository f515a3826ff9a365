#pragma once

namespace Qel {

// The root component of "UI/System/UIMiniGame", which UIManager loads and destroys. The mini game brings both.
class IMiniGameWindow {
 public:
  virtual void Close() = 0;

 protected:
  ~IMiniGameWindow() = default;
};

}  // namespace Qel
