#include "engine/volume/BlurVolume.h"

#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"
#include "engine/volume/VolumeStack.h"

namespace Qel {
namespace {

enum Pass { Shrink, Vertical, Horizontal };

void DrawBlur(CameraFrame& frame) {
  const BlurVolume* blur = frame.camera.postProcessing ? VolumeStack::Of(frame.camera).Find<BlurVolume>() : nullptr;
  if (!blur || !blur->IsActive()) return;
  CommandBuffer& commands = frame.commands;
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/PostProcessing/Custom/Blur");
  const int divisor = 1 << *blur->downsample;
  const auto setSpread = [&](int iteration) {
    const float spread = *blur->blurSize / divisor + iteration;
    material.Set("_Parameter", Vec2(spread, -spread));
  };

  RenderTexture& blurred = frame.Temporary(divisor);
  RenderTexture& halfway = frame.Temporary(divisor);
  setSpread(0);
  commands.Blit(frame.ColorTarget(), blurred, material, Shrink);
  for (int i = 0; i < *blur->blurIteration; ++i) {
    setSpread(i);
    commands.Blit(blurred, halfway, material, Vertical);
    commands.Blit(halfway, blurred, material, Horizontal);
  }
  commands.Copy(blurred, frame.ColorTarget());
  commands.Release(blurred);
  commands.Release(halfway);
}

const RegisteredVolumeComponents<BlurVolume> registered;
const CameraPass blurring(RenderEvent::BeforePostProcessing, "Blur", &DrawBlur);

}  // namespace
}  // namespace Qel
