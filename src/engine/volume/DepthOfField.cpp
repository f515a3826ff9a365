/*
 * Blurs the camera's picture by distance in three passes: it is shrunk to a third, blurred at that
 * size and laid back over the full picture. Both modes come down to the four numbers of one
 * formula and a radius, so the same passes serve them.
 */
#include "engine/volume/DepthOfField.h"

#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {
namespace {

const RegisteredVolumeComponents<DepthOfField> registered;

enum FocusPass { ShrinkForFocus, Gather, Lay };

constexpr int Divisor = 3;
constexpr float Millimetre = 0.001f;
constexpr float FilmHeight = 24 * Millimetre;
// The widest blur's radius, as a share of the picture's height.
constexpr float GaussianRadius = 0.006f;
constexpr float BokehRadius = 0.01f;

}  // namespace

// A point's blur, from 0 to 1, is max(0, x + y * distance) + |z + w / distance|: one term for each mode.
void DepthOfField::Draw(CameraFrame& frame) const {
  if (*mode == DepthOfFieldMode::Off) return;
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/PostProcessing/DepthOfField");
  if (*mode == DepthOfFieldMode::Gaussian) {
    // From 10 to 30 the slope is 0.05 and the blur is 0 at 10, 0.5 at 20 and 1 at 30. An end at or
    // before the start gives a steep step, not a division by zero.
    const float slope = 1 / std::max(*end - *start, Millimetre);
    material.Set("_Focus", Vec4(-*start * slope, slope, 0, 0));
    material.Set("_Radius", GaussianRadius * *maxRadius);
  } else {
    const float focal = *focalLength * Millimetre;
    // The diameter on the film of the circle that an infinitely distant point makes, by the thin
    // lens formula: 50 mm at f/5.6, focused at 10 m, gives about 0.045 mm.
    const float farCircle = focal * focal / (*aperture * std::max(*focusDistance - focal, Millimetre));
    // Its radius as a share of the widest blur, about 0.093 in that example.
    const float farBlur = farCircle / 2 / FilmHeight / BokehRadius;
    // The two terms cancel at the focus distance, so the blur is 0 there.
    material.Set("_Focus", Vec4(0, 0, farBlur, -farBlur * *focusDistance));
    material.Set("_Radius", BokehRadius);
  }

  frame.DepthTexture();
  RenderTexture& shrunk = frame.Temporary(Divisor);
  RenderTexture& blurred = frame.Temporary(Divisor);
  frame.commands.Blit(frame.ColorTarget(), shrunk, material, ShrinkForFocus);
  frame.commands.Blit(shrunk, blurred, material, Gather);
  frame.commands.Blit(blurred, frame.ColorTarget(), material, Lay);
  frame.commands.Release(shrunk);
  frame.commands.Release(blurred);
}

}  // namespace Qel
