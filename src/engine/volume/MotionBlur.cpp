/*
 * Smears the picture by the camera's motion since the last frame, and draws nothing if the
 * camera's matrices are unchanged or the intensity is 0.
 */
#include "engine/volume/MotionBlur.h"

#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {
namespace {

const RegisteredVolumeComponents<MotionBlur> registered;

}  // namespace

void MotionBlur::Draw(CameraFrame& frame, const Mat4& lastViewProjection) const {
  const Mat4 viewProjection = frame.projection * frame.view;
  if (*intensity == 0 || viewProjection == lastViewProjection) return;
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/PostProcessing/MotionBlur");
  // The inverse acts first: from this frame's screen back to the world, then to the last frame's
  // screen.
  material.Set("_ToLastFrame", lastViewProjection * glm::inverse(viewProjection));
  material.Set("_Smear", Vec2(*intensity, *clamp));
  frame.DepthTexture();
  frame.Filter(material);
}

}  // namespace Qel
