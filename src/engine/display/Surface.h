#pragma once

#include <memory>
#include <string>

#include "engine/base/Math.h"

namespace Qel {

// What holds the OpenGL ES 3 context: a window, or nothing that can be seen. Display owns it. Failures are GpuError.
class Surface {
 public:
  static std::unique_ptr<Surface> OpenWindow(const std::string& title, Vec2Int size);
  static std::unique_ptr<Surface> OpenOffscreen();
  virtual ~Surface() = default;

  // Ends the context before it, with all that was made in that, and makes the new one current.
  virtual void MakeContext() = 0;

  // The rest is for a window.
  virtual bool IsWindow() const { return false; }
  virtual Vec2Int PixelSize() const { return {}; }
  // In the units of mouse events, which are larger than pixels on a fine screen.
  virtual Vec2Int WindowSize() const { return {}; }
  virtual void Swap() {}
};

}  // namespace Qel
