#pragma once

#include "ui/framework/screens/Presenter.h"

namespace Qel {

// From then on the screen hears what the server pushes.
template <class Screen>
bool IsOpen() {
  const Ref<Screen> screen = FindObjectOfType<Screen>();
  return screen && screen->View()->IsVisible();
}

}  // namespace Qel
