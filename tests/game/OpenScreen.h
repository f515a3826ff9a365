#pragma once

#include "ui/framework/screens/Presenter.h"

namespace Qel {

// Wait for this before the server pushes something to the screen: it listens only once it is open.
template <class Screen>
bool IsOpen() {
  const Ref<Screen> screen = FindObjectOfType<Screen>();
  return screen && screen->View()->IsVisible();
}

}  // namespace Qel
