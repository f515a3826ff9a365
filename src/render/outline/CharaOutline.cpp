/*
 * Queues a second drawing of characters after the transparent objects, and publishes the camera
 * angle that its shader needs. AddRenderPasses registers Execute, which draws two rendering layers
 * with two passes of one material. Separately, the component listens to the pipeline and writes a
 * global shader value when its own camera's angle changes.
 */
#include "render/outline/CharaOutline.h"

#include "engine/gpu/Gpu.h"
#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"
#include "engine/render/RenderQuality.h"
#include "render/outline/OutlineFx.h"

namespace Qel {

const Registered<CharaOutline, SetCameraFovForCharaOutline> registered;

void CharaOutline::Fields(FieldVisitor& f) { f("outlineMaterial", outlineMaterial); }

void CharaOutline::AddRenderPasses(CameraFrame& frame) {
  if (!outlineMaterial || !RenderQuality::Current().extraGeometryPasses) return;
  frame.Enqueue(RenderEvent::AfterTransparents, [this](CameraFrame& drawn) { Execute(drawn); });
}

void CharaOutline::Execute(CameraFrame& frame) const {
  size_t pass = 0;
  // The order of the layers picks the pass: CharacterOutline gets 0, NotOutlined gets 1. OutlineFx
  // takes NotOutlined off the renderers it has drawn, which keeps them out of pass 1.
  for (const uint32_t layer : {OutlineLayers::CharacterOutline, OutlineLayers::NotOutlined}) {
    frame.DrawRenderers({.tag = OutlineLayers::Tag,
                         .renderingLayers = layer,
                         .overrideMaterial = outlineMaterial.Get(),
                         .overridePass = pass++});
  }
}

void SetCameraFovForCharaOutline::Fields(FieldVisitor& f) {
  f("camera", camera);
  f("cameraFovOffset", cameraFovOffset);
}

void SetCameraFovForCharaOutline::OnStart() {
  if (!camera) camera = object->Get<Camera>();
  RenderPipeline::I()->cameraBeginning.Add(this, &SetCameraFovForCharaOutline::OnCameraBeginning);
}

void SetCameraFovForCharaOutline::OnCameraBeginning(Camera& beginning) {
  // The stored angle starts at 0, so the first nonzero one is published.
  if (camera != &beginning || beginning.fieldOfView == preCameraFov) return;
  preCameraFov = beginning.fieldOfView;
  Gpu::I()->globals.Set("_Camera_FOV", preCameraFov + cameraFovOffset);
}

}  // namespace Qel
