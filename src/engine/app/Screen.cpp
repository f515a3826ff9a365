/*
 * Stores the new geometry before raising reshaped, so that listeners read the new values.
 */
#include "engine/app/Screen.h"

namespace Qel {

void Screen::Reshape(Vec2Int newSize, Rect newSafeArea) {
  if (newSize == size && newSafeArea == safeArea) return;
  size = newSize;
  safeArea = newSafeArea;
  reshaped();
}

}  // namespace Qel
