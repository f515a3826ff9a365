#pragma once

#include "engine/base/Math.h"

namespace Qel {

// A component that is notified of the screen's safe area once the game is set up, and then of every change.
class ISafeAreaEventHandler {
 public:
  virtual void OnSafeAreaChanged(const Rect& safeArea) = 0;

 protected:
  ~ISafeAreaEventHandler() = default;
};

}  // namespace Qel
