#pragma once

#include <memory>
#include <string>

#include "engine/base/Math.h"

namespace Qel {

// Holds the OpenGL ES 3 context, in a window or off-screen. Display owns it. Failures throw GpuError.
class Surface {
 public:
  // With `fitsMonitor`, the window is smaller if the monitor has no room for that size.
  static std::unique_ptr<Surface> OpenWindow(const std::string& title, Vec2Int size, bool fitsMonitor);
  static std::unique_ptr<Surface> OpenOffscreen();
  virtual ~Surface() = default;

  // Destroys the previous context with all its resources, and makes a new one current.
  virtual void MakeContext() = 0;

  // The rest is for a window.
  virtual bool IsWindow() const { return false; }
  virtual Vec2Int PixelSize() const { return {}; }
  // In the units of mouse events, which are larger than pixels on a high-DPI screen.
  virtual Vec2Int WindowSize() const { return {}; }
  virtual void Swap() {}
  virtual Vec2Int MonitorSize() const { return {}; }
  virtual float MonitorDpi() const { return 0; }
};

// Returns the largest size of the same shape that fits into `room`, but none above `size`.
Vec2Int ShrinkToFit(Vec2Int size, Vec2Int room);

}  // namespace Qel
