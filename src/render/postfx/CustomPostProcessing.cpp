/*
 * Three screen effects are drawn one after another, each on the picture that the one before it
 * left. DrawCustomEffects runs as a camera pass, and RenderIfActive looks up each effect in the
 * camera's volume stack and skips it if it is absent or inactive. The passes put their parameters
 * into shared materials, and the glitch also keeps its running jump time there between frames.
 */
#include "render/postfx/CustomPostProcessing.h"

#include "engine/frame/Time.h"
#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"
#include "engine/volume/VolumeStack.h"

namespace Qel {
namespace {

// A grading term is a colour with an offset to all of its parts in w.
Vec3 Factor(const Vec4& term) { return glm::max(Vec3(term) + term.w, 0.0f); }

void AnalogGlitchPass(CameraFrame& frame, const AnalogGlitchVolume& volume) {
  constexpr float JumpsPerSecond = 11.3f;
  constexpr double DriftPerSecond = 606.11;
  const float jitter = *volume.scanLineJitter;
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/PostProcessing/Custom/AnalogGlitch");
  // The time so far is read back from the material, so this must come before the Set below. A
  // verticalJump of 0 halts it.
  const float jumpTime = material.GetVector("_VerticalJump").y + Time::Delta() * *volume.verticalJump * JumpsPerSecond;
  // A jitter of 0.5 gives 0.00825 and 0.4. From about 0.83 upwards the second value stays at 0.
  material.Set("_ScanLineJitter", Vec2(0.002f + jitter * jitter * jitter * 0.05f, Clamp01(1 - 1.2f * jitter)));
  material.Set("_VerticalJump", Vec2(*volume.verticalJump, jumpTime));
  material.Set("_HorizontalShake", *volume.horizontalShake * 0.2f);
  // The angle is wrapped in double precision before it is narrowed to float, so it stays
  // fine-grained after a long run.
  material.Set("_ColorDrift", Vec2(*volume.colorDrift * 0.04f, std::fmod(Time::Now() * DriftPerSecond, 2.0 * Pi)));
  frame.Filter(material);
}

void GrayscalePass(CameraFrame& frame, const GrayscaleVolume& volume) {
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/Custom/Grayscale");
  material.Set("_Blend", *volume.blend);
  frame.Filter(material);
}

// The chain of pictures shrinks in width only, and is then blended upwards again.
void StreakPass(CameraFrame& frame, const StreakVolume& volume) {
  enum Pass : size_t { Prefilter, Downsample, Upsample, Composition };
  constexpr size_t MaxMipLevel = 4;
  constexpr int NarrowestLevel = 8;
  constexpr float LeastGamma = 0.01f;

  CommandBuffer& commands = frame.commands;
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/Custom/Streak");
  material.Set("_Threshold", *volume.threshold);
  material.Set("_Stretch", *volume.stretch);
  material.Set("_Intensity", *volume.intensity);
  material.Set("_Color", *volume.tint);
  material.Set("_Exposure", *volume.exposure);
  material.Set("_Saturation", *volume.saturation);
  material.Set("_Lift", Factor(*volume.lift) - 1.0f);
  // The neutral term gives 1 here, and 0 for the lift above. The lower bound prevents a division
  // by zero.
  material.Set("_InvGamma", 1.0f / glm::max(Factor(*volume.gamma), LeastGamma));
  material.Set("_Gain", Factor(*volume.gain));

  Vec2Int size = glm::max(frame.ColorTarget().Size() / Vec2Int(1, 2), 1);
  std::array<RenderTexture*, MaxMipLevel> levels{&commands.Temporary({size})};
  commands.Blit(frame.ColorTarget(), *levels[0], material, Prefilter);
  size_t last = 0;
  // A target 1920 wide gives levels of 1920, 960, 480 and 240, and last ends at 3. One 20 wide
  // stops after 10, because 5 is below the limit.
  for (size.x /= 2; last + 1 < MaxMipLevel && size.x >= NarrowestLevel; size.x /= 2, ++last) {
    levels[last + 1] = &commands.Temporary({size});
    commands.Blit(*levels[last], *levels[last + 1], material, Downsample);
  }
  // Each step needs a new texture, since the level it replaces is being read as _HighTex. The loop
  // ends at level 1, so level 0 serves only as the source of the first reduction.
  for (; last > 1; --last) {
    RenderTexture& blended = commands.Temporary({levels[last - 1]->Size()});
    material.Set("_HighTex", *levels[last - 1]);
    commands.Blit(*levels[last], blended, material, Upsample);
    levels[last - 1] = &blended;
  }
  RenderTexture& result = frame.Temporary();
  material.Set("_HighTex", frame.ColorTarget());
  commands.Blit(*levels[last], result, material, Composition);
  // The shared material outlives this pass and must not go on referring to the frame's picture.
  material.properties.Remove("_HighTex");
  frame.SetColor(result);
}

template <class Effect>
void RenderIfActive(CameraFrame& frame, void (*pass)(CameraFrame&, const Effect&)) {
  const Effect* effect = VolumeStack::Of(frame.camera).Find<Effect>();
  if (effect && effect->IsActive()) pass(frame, *effect);
}

void DrawCustomEffects(CameraFrame& frame) {
  if (!frame.camera.postProcessing) return;
  RenderIfActive(frame, &AnalogGlitchPass);
  RenderIfActive(frame, &GrayscalePass);
  RenderIfActive(frame, &StreakPass);
}

const RegisteredVolumeComponents<AnalogGlitchVolume, GrayscaleVolume, StreakVolume> registered;
const CameraPass customEffects(RenderEvent::BeforePostProcessing, "CustomEffects", &DrawCustomEffects);

}  // namespace

bool StreakVolume::IsActive() const {
  // Intensity alone does not decide: a saturation of 0.2 needs the pass too, because it also
  // grades the picture.
  return active && (*threshold != 1 || *stretch != UsualStretch || *intensity != 0 || *tint != UsualTint ||
                    *exposure != 0 || *saturation != 0 || *lift != Neutral || *gamma != Neutral || *gain != Neutral);
}

}  // namespace Qel
