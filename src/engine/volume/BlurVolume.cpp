/*
 * Shrinks the camera's picture into a temporary target, blurs it there by going back and forth
 * between two such targets, and copies the result over the camera's colour target.
 */
#include "engine/volume/BlurVolume.h"

#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {
namespace {

const RegisteredVolumeComponents<BlurVolume> registered;

enum BlurPass { ShrinkForBlur, Vertical, Horizontal };

}  // namespace

void BlurVolume::Draw(CameraFrame& frame) const {
  if (!IsActive()) return;
  CommandBuffer& commands = frame.commands;
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/PostProcessing/Custom/Blur");
  const int divisor = 1 << *downsample;
  const auto setSpread = [&](int iteration) {
    // With a downsample of 1 and a blurSize of 3 the divisor is 2, so the rounds get 1.5, 2.5, 3.5
    // and so on.
    const float spread = *blurSize / divisor + iteration;
    material.Set("_Parameter", Vec2(spread, -spread));
  };

  RenderTexture& blurred = frame.Temporary(divisor);
  RenderTexture& halfway = frame.Temporary(divisor);
  setSpread(0);
  commands.Blit(frame.ColorTarget(), blurred, material, ShrinkForBlur);
  // Each round ends in `blurred`, so that holds the result even after no rounds, when the picture
  // was only shrunk.
  for (int i = 0; i < *blurIteration; ++i) {
    setSpread(i);
    commands.Blit(blurred, halfway, material, Vertical);
    commands.Blit(halfway, blurred, material, Horizontal);
  }
  commands.Copy(blurred, frame.ColorTarget());
  commands.Release(blurred);
  commands.Release(halfway);
}

}  // namespace Qel
