/*
 * Queues a fullscreen pass that inks lines over a camera's colour once its opaque things are
 * drawn.
 */
#include "engine/render/InkLines.h"

#include "engine/fields/Fields.h"
#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"
#include "engine/render/RenderQuality.h"

namespace Qel {
namespace {

const Registered<InkLines> registered;

}  // namespace

void InkLines::Fields(FieldVisitor& f) {
  f("color", color);
  f("fadeDistance", fadeDistance);
}

void InkLines::AddRenderPasses(CameraFrame& frame) {
  if (frame.camera.clear == CameraClear::Depth || frame.camera.orthographic || !RenderQuality::Current().inkLines)
    return;
  // The pass keeps `this` and runs later in the frame, so the feature must live until then.
  frame.Enqueue(RenderEvent::AfterOpaques, [this](CameraFrame& drawn) { Draw(drawn); });
}

void InkLines::Draw(CameraFrame& frame) const {
  // Everyone who asks for this name gets the same material, so both values are set before each
  // draw.
  Material& ink = RenderPipeline::I()->SharedMaterial("Hidden/InkLines");
  ink.Set("_Color", color);
  ink.Set("_FadeDistance", fadeDistance);
  frame.LendDepth();
  frame.commands.SetTarget(&frame.ColorTarget(), nullptr);
  frame.commands.DrawFullscreen(ink);
}

}  // namespace Qel
