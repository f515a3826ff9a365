/*
 * After the opaques, the picture of the camera on the same object is copied into textures that
 * this component owns, and these are published as shader globals. Colour is copied each time,
 * depth only while enable is set.
 */
#include "render/postfx/DepthBufferHooker.h"

#include "engine/fields/Fields.h"
#include "engine/render/CameraFrame.h"

namespace Qel {

const Registered<DepthBufferHooker> registered;

void DepthBufferHooker::Fields(FieldVisitor& f) { f("enable", enable); }

void DepthBufferHooker::AddRenderPasses(CameraFrame& frame) {
  if (frame.camera.object != object) return;
  frame.Enqueue(RenderEvent::AfterOpaques, [this](CameraFrame& drawn) { AddCommand(drawn); });
}

void DepthBufferHooker::AddCommand(CameraFrame& frame) {
  const auto publish = [&](PropertyId name, const RenderTexture& source, AssetRef<RenderTexture>& buffer) {
    // The texture is kept between frames and remade only when the camera's description differs.
    if (!buffer || buffer->Description() != source.Description())
      buffer = MakeAsset<RenderTexture>(source.Description());
    frame.commands.Copy(source, *buffer);
    frame.commands.globals.Set(name, *buffer);
  };
  publish("_CameraColorTexture", frame.ColorTexture(), colorBuffer);
  const RenderTexture& depth = frame.DepthTexture();
  if (enable) publish("_CameraDepthTexture", depth, depthBuffer);
}

}  // namespace Qel
