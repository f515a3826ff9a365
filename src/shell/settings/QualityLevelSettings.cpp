/*
 * Describes the table of quality levels to a visitor, from the list of rows down to the single
 * switches. A row passes on its plain values and its five groups, and each group names its own
 * values. No decision about quality is made here; the code that reads a row applies it.
 */
#include "shell/settings/QualityLevelSettings.h"

#include "engine/assets/Settings.h"

namespace Qel {
namespace {

const RegisteredSettings<QualityLevelSettings> registered;

}  // namespace

// Each effect has its own switch, and enablePostProcess stands apart from them: turning it off
// leaves the others' stored values as they are.
void QualityLevelRow::PostProcess::Fields(FieldVisitor& f) {
  f("enablePostProcess", enablePostProcess);
  f("antialiasingMode", antialiasingMode);
  f("bloom", bloom);
  f("colorGrading", colorGrading);
  f("vignette", vignette);
  f("depthOfField", depthOfField);
  f("chromaticAberration", chromaticAberration);
  f("blurVolume", blurVolume);
  f("motionBlur", motionBlur);
  f("colorLookup", colorLookup);
  f("colorAdjustments", colorAdjustments);
  f("colorCurves", colorCurves);
  f("liftGammaGain", liftGammaGain);
  f("analogGlitchVolume", analogGlitchVolume);
  f("lensDistortion", lensDistortion);
  f("shadowsMidtonesHighlights", shadowsMidtonesHighlights);
  f("splitToning", splitToning);
  f("filmGrain", filmGrain);
  f("channelMixer", channelMixer);
}

void QualityLevelRow::Camera::Fields(FieldVisitor& f) {
  f("damageEffect", damageEffect);
  f("attackEffect", attackEffect);
  f("topPlayerCamera", topPlayerCamera);
}

// Key and member are spelled differently, and the visitor is given the key, so keep the string
// exactly as it stands.
void QualityLevelRow::Physics::Fields(FieldVisitor& f) { f("fixedTimesptep", fixedTimestep); }

void QualityLevelRow::Player::Fields(FieldVisitor& f) {
  f("NonLocalCharacterMeshQuality", nonLocalCharacterMeshQuality);
  f("useSpringBone", useSpringBone);
}

// Two of these keys begin with a capital and the third doesn't; the strings must keep their case.
void QualityLevelRow::StageLod::Fields(FieldVisitor& f) {
  f("GreetingCameraPreloading", greetingCameraPreloading);
  f("DestinationCameraPreloading", destinationCameraPreloading);
  f("BusRunLodThresholdModifier", busRunLodThresholdModifier);
}

void QualityLevelRow::Fields(FieldVisitor& f) {
  f("engineQualityLevel", engineQualityLevel);
  f("enableLightProbe", enableLightProbe);
  f("enableReflectionProbe", enableReflectionProbe);
  f("useProjectIndicator", useProjectIndicator);
  f("postProcess", postProcess);
  f("camera", camera);
  f("physics", physics);
  f("player", player);
  f("stageLod", stageLod);
}

// A row has no field that tells which of the player's levels it is for, so its place in the list
// matters: a row inserted at the front moves all the others. The list is empty until a visitor
// fills it.
void QualityLevelSettings::Fields(FieldVisitor& f) { f("levels", levels); }

}  // namespace Qel
