#pragma once

#include "engine/base/Math.h"
#include "engine/render/RenderPass.h"

namespace Qel {

// Draws a comic's pen lines along the corners and outlines of all solid things, for each camera that shows the sky.
class InkLines : public RendererFeature {
 public:
  void Fields(FieldVisitor& f) override;
  void AddRenderPasses(CameraFrame& frame) override;

  Color color = Color::Hex(0x1c1433, 0.85f);
  float fadeDistance = 45;  // no lines beyond it

 private:
  void Draw(CameraFrame& frame) const;
};

}  // namespace Qel
