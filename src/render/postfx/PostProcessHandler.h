/*
 * Effect parameters are mirrored in plain fields that an animation can change. VolumeOverride does
 * the copying in both directions, and each record supplies an Each that lists its fields, so one
 * list serves visiting, reading and writing. PostProcessHandler owns one record per effect, fills
 * them through Init and applies them in LateStep. Init has to come first, because it sets the
 * target that Apply writes to. Nothing in the records is virtual: a record that declares its own
 * Init, Apply or Fields hides the shared one, and this works because callers use the record's
 * exact type.
 */
#pragma once

#include "engine/scene/Component.h"
#include "engine/volume/Bloom.h"
#include "engine/volume/BlurVolume.h"
#include "engine/volume/ColorEffects.h"
#include "engine/volume/DepthOfField.h"
#include "engine/volume/LensEffects.h"
#include "engine/volume/MotionBlur.h"
#include "engine/volume/VolumeProfile.h"
#include "render/postfx/CustomPostProcessing.h"

namespace Qel {

// Plain copies of one effect's parameters. `Record::Each` pairs every copy with its name and its parameter.
template <class Record, class Effect>
struct VolumeOverride {
  using Target = Effect;

  void Fields(FieldVisitor& f) {
    f("enable", enable);
    // Only the name and the copy matter here, so the pointer to the parameter is ignored.
    Self().Each([&](const char* name, auto& value, auto) { f(name, value); });
  }
  // Binds the record to the effect and overwrites all listed copies with the effect's present
  // values, including any that were animated before.
  void Init(Effect& effect) {
    target = &effect;
    enable = effect.active;
    // The parameter is a pointer to a member. For Bloom's threshold this reads
    // effect.threshold.Value().
    Self().Each([&](const char*, auto& value, auto parameter) { value = (effect.*parameter).Value(); });
  }

  // Needs a target, so callers check IsValid first. The enable flag is not written to the effect's
  // active flag; it only decides whether LateStep calls this.
  void Apply() {
    Self().Each([&](const char*, auto& value, auto parameter) { ((*target).*parameter).Set(value); });
  }

  bool IsValid() const { return bool(target); }
  // The cast holds because each record passes itself as the first template argument. It lets the
  // shared code reach the record's Each without a virtual call.
  Record& Self() { return static_cast<Record&>(*this); }

  // Empty until Init has found the effect. Disabling the handler does not clear it.
  Ref<Effect> target;
  bool enable = false;  // the copies are written back only while this is set
};

// Lets clips and timelines animate the volume on its object. When it is enabled it copies the effects' parameters into
// its own fields, and it writes those back every frame.
class PostProcessHandler : public Component {
 public:
  struct BloomOverride : VolumeOverride<BloomOverride, Bloom> {
    // Each line ties a name, a copy and a parameter together, and the types of the last two must
    // fit. A field left out of this list would be neither visited nor copied.
    void Each(auto pair) {
      pair("threshold", threshold, &Bloom::threshold);
      pair("intensity", intensity, &Bloom::intensity);
      pair("scatter", scatter, &Bloom::scatter);
      pair("clamp", clamp, &Bloom::clamp);
      pair("tint", tint, &Bloom::tint);
    }
    float threshold{}, intensity{}, scatter{}, clamp{};
    Color tint{};
  };
  struct ChannelMixerOverride : VolumeOverride<ChannelMixerOverride, ChannelMixer> {
    // Nine values, one for each pairing of three outputs with three inputs. A swapped pair would
    // still compile, as they are all floats, so name, copy and parameter must be checked against
    // each other.
    void Each(auto pair) {
      pair("redOutRedIn", redOutRedIn, &ChannelMixer::redOutRedIn);
      pair("greenOutRedIn", greenOutRedIn, &ChannelMixer::greenOutRedIn);
      pair("blueOutRedIn", blueOutRedIn, &ChannelMixer::blueOutRedIn);
      pair("redOutGreenIn", redOutGreenIn, &ChannelMixer::redOutGreenIn);
      pair("greenOutGreenIn", greenOutGreenIn, &ChannelMixer::greenOutGreenIn);
      pair("blueOutGreenIn", blueOutGreenIn, &ChannelMixer::blueOutGreenIn);
      pair("redOutBlueIn", redOutBlueIn, &ChannelMixer::redOutBlueIn);
      pair("greenOutBlueIn", greenOutBlueIn, &ChannelMixer::greenOutBlueIn);
      pair("blueOutBlueIn", blueOutBlueIn, &ChannelMixer::blueOutBlueIn);
    }
    float redOutRedIn{}, greenOutRedIn{}, blueOutRedIn{}, redOutGreenIn{}, greenOutGreenIn{}, blueOutGreenIn{},
        redOutBlueIn{}, greenOutBlueIn{}, blueOutBlueIn{};
  };
  struct ChromaticAberrationOverride : VolumeOverride<ChromaticAberrationOverride, ChromaticAberration> {
    void Each(auto pair) { pair("intensity", intensity, &ChromaticAberration::intensity); }
    float intensity{};
  };
  struct ColorAdjustmentsOverride : VolumeOverride<ColorAdjustmentsOverride, ColorAdjustments> {
    void Each(auto pair) {
      pair("postExposure", postExposure, &ColorAdjustments::postExposure);
      pair("hueShift", hueShift, &ColorAdjustments::hueShift);
      pair("saturation", saturation, &ColorAdjustments::saturation);
      pair("contrast", contrast, &ColorAdjustments::contrast);
      pair("colorFilter", colorFilter, &ColorAdjustments::colorFilter);
    }
    float postExposure{}, hueShift{}, saturation{}, contrast{};
    Color colorFilter{};
  };
  struct DOFOverride : VolumeOverride<DOFOverride, DepthOfField> {
    // The full list serves Fields and Init, so the values for both modes are loaded even though
    // Apply writes one set. A clip can therefore switch from Gaussian to Bokeh and find the focus
    // values filled.
    void Each(auto pair) {
      // The copy and its visited name are longer than the parameter's name, which is just mode.
      pair("depthOfFieldMode", depthOfFieldMode, &DepthOfField::mode);
      pair("start", start, &DepthOfField::start);
      pair("end", end, &DepthOfField::end);
      pair("maxRadius", maxRadius, &DepthOfField::maxRadius);
      pair("focusDistance", focusDistance, &DepthOfField::focusDistance);
      pair("focalLength", focalLength, &DepthOfField::focalLength);
      pair("aperture", aperture, &DepthOfField::aperture);
    }
    // Writes only the values that the mode reads.
    void Apply();

    DepthOfFieldMode depthOfFieldMode{};
    float start{}, end{}, maxRadius{}, focusDistance{}, focalLength{}, aperture{};
  };
  struct LensDistortionOverride : VolumeOverride<LensDistortionOverride, LensDistortion> {
    void Each(auto pair) {
      pair("intensity", intensity, &LensDistortion::intensity);
      pair("xMultiplier", xMultiplier, &LensDistortion::xMultiplier);
      pair("yMultiplier", yMultiplier, &LensDistortion::yMultiplier);
      pair("scale", scale, &LensDistortion::scale);
      pair("center", center, &LensDistortion::center);
    }
    float intensity{}, xMultiplier{}, yMultiplier{}, scale{};
    Vec2 center{};
  };
  // Each term of the effect is a colour with its balance in the fourth component.
  struct LiftGammaGainOverride : VolumeOverride<LiftGammaGainOverride, LiftGammaGain> {
    // This record has no Each, because one parameter splits into two fields here. It therefore has
    // to declare all three functions itself. The shared versions, which would need Each, are not
    // instantiated as long as nobody calls them.
    void Fields(FieldVisitor& f);
    void Init(LiftGammaGain& effect);
    void Apply();

    Color liftColor{}, gammaColor{}, gainColor{};
    // These supply the fourth component when the terms are written back, in place of the colours'
    // alpha.
    float liftBalance{}, gammaBalance{}, gainBalance{};
  };

  struct MotionBlurOverride : VolumeOverride<MotionBlurOverride, MotionBlur> {
    void Each(auto pair) {
      pair("mode", mode, &MotionBlur::mode);
      pair("intensity", intensity, &MotionBlur::intensity);
      pair("clamp", clamp, &MotionBlur::clamp);
    }
    // Caps the intensity at 1, then runs the shared Apply by its qualified name, since this
    // declaration hides it.
    void Apply();

    MotionBlurMode mode{};
    float intensity{}, clamp{};
  };
  struct VignetteOverride : VolumeOverride<VignetteOverride, Vignette> {
    // The copies here are colours, vectors, floats and a bool. One callback can take them all
    // because its value parameter is auto.
    void Each(auto pair) {
      pair("color", color, &Vignette::color);
      pair("center", center, &Vignette::center);
      pair("intensity", intensity, &Vignette::intensity);
      pair("smoothness", smoothness, &Vignette::smoothness);
      pair("rounded", rounded, &Vignette::rounded);
    }
    Color color{};
    Vec2 center{};
    float intensity{}, smoothness{};
    bool rounded{};
  };
  struct WhiteBalanceOverride : VolumeOverride<WhiteBalanceOverride, WhiteBalance> {
    void Each(auto pair) {
      pair("temperature", temperature, &WhiteBalance::temperature);
      pair("tint", tint, &WhiteBalance::tint);
    }
    float temperature{}, tint{};
  };
  struct BlurOverride : VolumeOverride<BlurOverride, BlurVolume> {
    void Each(auto pair) {
      pair("downsample", downsample, &BlurVolume::downsample);
      pair("blurIteration", blurIteration, &BlurVolume::blurIteration);
      pair("blurSize", blurSize, &BlurVolume::blurSize);
    }
    // Takes enable from the effect's IsActive instead of its plain active flag.
    void Init(BlurVolume& effect);

    int downsample{}, blurIteration{};
    float blurSize{};
  };
  struct GrayscaleOverride : VolumeOverride<GrayscaleOverride, GrayscaleVolume> {
    // The effect draws only while blend is above 0, so a clip can fade it in and out with this one
    // value.
    void Each(auto pair) { pair("blend", blend, &GrayscaleVolume::blend); }
    float blend{};
  };
  struct AnalogGlitchOverride : VolumeOverride<AnalogGlitchOverride, AnalogGlitchVolume> {
    // The effect counts as active once the sum of these four is above 0. Raising just colorDrift
    // from 0 to 0.1 is enough, provided that the effect's active flag is set.
    void Each(auto pair) {
      pair("scanLineJitter", scanLineJitter, &AnalogGlitchVolume::scanLineJitter);
      pair("verticalJump", verticalJump, &AnalogGlitchVolume::verticalJump);
      pair("horizontalShake", horizontalShake, &AnalogGlitchVolume::horizontalShake);
      pair("colorDrift", colorDrift, &AnalogGlitchVolume::colorDrift);
    }
    float scanLineJitter{}, verticalJump{}, horizontalShake{}, colorDrift{};
  };

  void Fields(FieldVisitor& f) override;
  // Writes back the records that have a target and are enabled. Does nothing until Init has
  // succeeded.
  void LateStep() override;

  // Fills the records from the volume's profile, unless that was done since it was enabled.
  void Init();
  // The records keep their targets until it is enabled again.
  void SetProfile(AssetRef<VolumeProfile> volumeProfile) { profile = std::move(volumeProfile); }

  // A record added here must also be listed in EachRecord, otherwise it is never visited, filled
  // or written.
  BloomOverride bloom;
  ChannelMixerOverride channelMixer;
  ChromaticAberrationOverride chromatic;
  ColorAdjustmentsOverride colorAdjust;
  DOFOverride dof;
  LensDistortionOverride lensDistortion;
  LiftGammaGainOverride liftGammaGain;
  MotionBlurOverride motionBlur;
  VignetteOverride vignette;
  WhiteBalanceOverride whiteBalance;
  BlurOverride blur;
  GrayscaleOverride grayScale;
  AnalogGlitchOverride analogGlitch;

 private:
  void OnEnable() override { Init(); }
  // A second chance for when OnEnable found no volume or profile. If the first call succeeded,
  // this one returns at once.
  void OnStart() override { Init(); }
  // Only the flag is cleared. The copies stay as they are until the next successful Init reads the
  // effects again.
  void OnDisable() override { initialized = false; }
  void EachRecord(auto visit);

  // Init replaces this with the volume's own profile whenever it fills the records.
  AssetRef<VolumeProfile> profile;
  bool initialized = false;
};

}  // namespace Qel
