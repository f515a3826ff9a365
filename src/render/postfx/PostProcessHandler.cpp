/*
 * Records of plain values are bound to the effects of a volume's profile, then written back to
 * them late in each frame. EachRecord is the one list of records, and visiting, filling and
 * writing all go through it. Its callbacks are generic, so each call picks the record's own Init,
 * Apply or Fields where it has one, and the shared version otherwise.
 */
#include "render/postfx/PostProcessHandler.h"

#include "engine/volume/Volume.h"

namespace Qel {

const Registered<PostProcessHandler> registered;

void PostProcessHandler::EachRecord(auto visit) {
  visit("bloom", bloom);
  visit("channelMixer", channelMixer);
  visit("chromatic", chromatic);
  visit("colorAdjust", colorAdjust);
  visit("dof", dof);
  visit("lensDistortion", lensDistortion);
  visit("liftGammaGain", liftGammaGain);
  visit("motionBlur", motionBlur);
  visit("vignette", vignette);
  visit("whiteBalance", whiteBalance);
  visit("blur", blur);
  visit("grayScale", grayScale);
  visit("analogGlitch", analogGlitch);
}

void PostProcessHandler::Fields(FieldVisitor& f) {
  EachRecord([&f](const char* name, auto& record) { f(name, record); });
}

void PostProcessHandler::Init() {
  const Ref<Volume> volume = object->Get<Volume>();
  // Without a volume or profile the flag stays clear, so a later call can try again.
  if (initialized || !volume || !volume->ProfileInUse()) return;
  profile = volume->Profile();
  EachRecord([this]<class Record>(const char*, Record& record) {
    // A record whose effect the profile lacks is not bound here, and LateStep passes over records
    // without a target.
    if (const auto effect = profile->Get<typename Record::Target>()) record.Init(*effect);
  });
  initialized = true;
}

// Late, so that what a clip has animated shows in the same frame.
void PostProcessHandler::LateStep() {
  if (!initialized) return;
  EachRecord([](const char*, auto& record) {
    if (record.IsValid() && record.enable) record.Apply();
  });
}

void PostProcessHandler::DOFOverride::Apply() {
  target->mode.Set(depthOfFieldMode);
  // In any other mode, only the mode itself is written.
  if (depthOfFieldMode == DepthOfFieldMode::Bokeh) {
    target->focusDistance.Set(focusDistance);
    target->focalLength.Set(focalLength);
    target->aperture.Set(aperture);
  } else if (depthOfFieldMode == DepthOfFieldMode::Gaussian) {
    target->start.Set(start);
    target->end.Set(end);
    target->maxRadius.Set(maxRadius);
  }
}

void PostProcessHandler::LiftGammaGainOverride::Fields(FieldVisitor& f) {
  f("enable", enable);
  f("liftColor", liftColor);
  f("liftBalance", liftBalance);
  f("gammaColor", gammaColor);
  f("gammaBalance", gammaBalance);
  f("gainColor", gainColor);
  f("gainBalance", gainBalance);
}

void PostProcessHandler::LiftGammaGainOverride::Init(LiftGammaGain& effect) {
  // A term of (1, 0.9, 0.8, 0.1) becomes a colour with alpha 0.1 and a balance of 0.1.
  const auto split = [](const Vec4& term) { return std::pair(Color{term.x, term.y, term.z, term.w}, term.w); };
  target = &effect;
  enable = effect.active;
  std::tie(liftColor, liftBalance) = split(*effect.lift);
  std::tie(gammaColor, gammaBalance) = split(*effect.gamma);
  std::tie(gainColor, gainBalance) = split(*effect.gain);
}

void PostProcessHandler::LiftGammaGainOverride::Apply() {
  // The fourth part comes from the balance, so animating the colour's alpha has no effect.
  const auto join = [](const Color& color, float balance) { return Vec4(color.r, color.g, color.b, balance); };
  target->lift.Set(join(liftColor, liftBalance));
  target->gamma.Set(join(gammaColor, gammaBalance));
  target->gain.Set(join(gainColor, gainBalance));
}

void PostProcessHandler::MotionBlurOverride::Apply() {
  // The cap changes the record's own field: an animated 1.4 becomes 1 before it is written.
  intensity = std::min(intensity, 1.0f);
  VolumeOverride::Apply();
}

void PostProcessHandler::BlurOverride::Init(BlurVolume& effect) {
  VolumeOverride::Init(effect);
  // This must follow the shared Init, which sets enable from the active flag alone.
  enable = effect.IsActive();
}

}  // namespace Qel
