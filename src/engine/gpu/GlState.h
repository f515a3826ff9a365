#pragma once

#include <optional>

#include "engine/base/Math.h"
#include "engine/gpu/RenderState.h"

namespace Qel {

// A cache of the current OpenGL context's state, which passes only changes to the driver. The GL device owns it.
class GlState {
 public:
  GlState();

  void Set(const RenderState& wanted);
  void SetScissor(const std::optional<Rect>& pixels);
  const RenderState& Present() const { return present; }
  const std::optional<Rect>& Scissor() const { return scissor; }

 private:
  RenderState present;
  std::optional<Rect> scissor;
};

}  // namespace Qel
