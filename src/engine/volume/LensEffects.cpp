/*
 * Hands distortion, aberration, vignette and grain to the combined pass's material. Each has a
 * keyword that follows its intensity, and its values are written only while it is on.
 */
#include "engine/volume/LensEffects.h"

#include "engine/frame/Time.h"
#include "engine/gpu/Material.h"
#include "engine/volume/VolumeStack.h"

namespace Qel {
namespace {

const RegisteredVolumeComponents<LensDistortion, ChromaticAberration, Vignette, FilmGrain> registered;

constexpr int GrainPatterns = 61;

}  // namespace

bool SetUpLensEffects(VolumeStack& stack, Material& combined, float aspect) {
  bool any = false;
  const auto use = [&](const std::string& keyword, float intensity) {
    // Set both ways, since a material that is used again would otherwise keep an effect that has
    // ended. The test is for 0, not for above 0, because a distortion may be negative.
    combined.SetKeyword(keyword, intensity != 0);
    any = any || intensity != 0;
    return intensity != 0;
  };

  if (const auto& lens = stack.Get<LensDistortion>(); use("DISTORTION", *lens.intensity)) {
    combined.Set("_Distortion", Vec4(Vec2(*lens.xMultiplier, *lens.yMultiplier) * *lens.intensity, *lens.center));
    combined.Set("_DistortionScale", *lens.scale);
  }
  if (const auto& aberration = stack.Get<ChromaticAberration>(); use("ABERRATION", *aberration.intensity)) {
    combined.Set("_Aberration", *aberration.intensity);
  }
  if (const auto& vignette = stack.Get<Vignette>(); use("VIGNETTE", *vignette.intensity)) {
    // Rounded, at an aspect of 2 and an intensity of 0.5, this is (1, 0.5): x counts double, as
    // the picture is twice as wide as high.
    combined.Set("_Vignette", Vec4(Vec2(*vignette.rounded ? aspect : 1, 1) * *vignette.intensity, *vignette.center));
    combined.Set("_VignetteColor", vignette.color.Value().WithAlpha(*vignette.smoothness));
  }
  if (const auto& grain = stack.Get<FilmGrain>(); use("GRAIN", *grain.intensity)) {
    // The last part runs from 0 to 60 and starts again, so the grain changes from frame to frame.
    combined.Set("_Grain", Vec3(*grain.intensity, *grain.response, Time::FrameCount() % GrainPatterns));
  }
  return any;
}

}  // namespace Qel
