#include "render/outline/CharaOutline.h"

#include "engine/render/CameraFrame.h"
#include "engine/render/RenderQuality.h"
#include "render/outline/OutlineFx.h"

namespace Qel {

const Registered<CharaOutline> registered;

void CharaOutline::Fields(FieldVisitor& f) { f("outlineMaterial", outlineMaterial); }

void CharaOutline::AddRenderPasses(CameraFrame& frame) {
  if (!outlineMaterial || !RenderQuality::Current().extraGeometryPasses) return;
  frame.Enqueue(RenderEvent::AfterTransparents, [this](CameraFrame& drawn) { Draw(drawn); });
}

void CharaOutline::Draw(CameraFrame& frame) const {
  size_t pass = 0;
  for (const uint32_t layer : {OutlineLayers::CharacterOutline, OutlineLayers::NotOutlined}) {
    frame.DrawRenderers({.tag = OutlineLayers::Tag,
                         .renderingLayers = layer,
                         .overrideMaterial = outlineMaterial.Get(),
                         .overridePass = pass++});
  }
}

}  // namespace Qel
