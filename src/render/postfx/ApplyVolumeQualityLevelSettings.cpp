/*
 * Effects that the profile has switched on are paired at creation with the quality switch that
 * governs them. On start, and whenever the config changes, each effect's active flag is set from
 * its switch in the current quality row. The list has to be filled before the first config
 * arrives, since nothing is added to it later.
 */
#include "render/postfx/ApplyVolumeQualityLevelSettings.h"

#include "engine/volume/Volume.h"
#include "render/postfx/PostProcessHandler.h"
#include "shell/settings/AccountManager.h"

namespace Qel {

const Registered<ApplyVolumeQualityLevelSettings> registered;

void ApplyVolumeQualityLevelSettings::OnCreate() {
  using Row = QualityLevelRow::PostProcess;
  const Ref<Volume> volume = object->Get<Volume>();
  if (!volume || !volume->ProfileInUse()) return;
  const VolumeProfile& profile = *volume->Profile();
  const auto watch = [this](Ref<VolumeComponent> effect, bool Row::* isAllowed) {
    // Effects that are off at this point are left out, so no quality level can switch them on. The
    // test belongs here because OnConfigChanged overwrites the same flag.
    if (effect && effect->active) effects.push_back({effect, isAllowed});
  };
  watch(profile.Get<Bloom>(), &Row::bloom);
  watch(profile.Get<ColorAdjustments>(), &Row::colorGrading);
  watch(profile.Get<Vignette>(), &Row::vignette);
  watch(profile.Get<DepthOfField>(), &Row::depthOfField);
  watch(profile.Get<ChromaticAberration>(), &Row::chromaticAberration);
  watch(profile.Get<BlurVolume>(), &Row::blurVolume);
  watch(profile.Get<MotionBlur>(), &Row::motionBlur);
  watch(profile.Get<ColorLookup>(), &Row::colorLookup);
  watch(profile.Get<ColorCurves>(), &Row::colorCurves);
  watch(profile.Get<LiftGammaGain>(), &Row::liftGammaGain);
  watch(profile.Get<AnalogGlitchVolume>(), &Row::analogGlitchVolume);
  watch(profile.Get<LensDistortion>(), &Row::lensDistortion);
  watch(profile.Get<ShadowsMidtonesHighlights>(), &Row::shadowsMidtonesHighlights);
  watch(profile.Get<SplitToning>(), &Row::splitToning);
  watch(profile.Get<FilmGrain>(), &Row::filmGrain);
  watch(profile.Get<ChannelMixer>(), &Row::channelMixer);
}

void ApplyVolumeQualityLevelSettings::OnStart() {
  if (!AccountManager::I()) return;
  OnConfigChanged(AccountManager::I()->config);
  AccountManager::AddConfigEventListener(this);
}

void ApplyVolumeQualityLevelSettings::OnConfigChanged(const Config& config) {
  for (const auto& [effect, isAllowed] : effects) {
    // The flag is set both ways, so an effect returns when a later level allows it.
    if (effect) effect->active = config.quality.CurrentSetting().postProcess.*isAllowed;
  }
}

}  // namespace Qel
