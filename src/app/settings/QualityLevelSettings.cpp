/*
 * Names the keys under which a FieldVisitor finds the quality levels. The visit goes down from the
 * settings to the rows, and from each row to its four groups, which have a Fields of their own.
 */
#include "app/settings/QualityLevelSettings.h"

#include "engine/assets/Settings.h"

namespace Qel {
namespace {

const RegisteredSettings<QualityLevelSettings> registered;

}  // namespace

void QualityLevelRow::PostProcess::Fields(FieldVisitor& f) {
  f("enablePostProcess", enablePostProcess);
  f("antialiasingMode", antialiasingMode);
}

void QualityLevelRow::Physics::Fields(FieldVisitor& f) { f("fixedTimesptep", fixedTimestep); }

void QualityLevelRow::Player::Fields(FieldVisitor& f) {
  // This key and those of StageLod begin with a capital, unlike their members. A key is a string
  // of its own, so renaming a member does not change it.
  f("NonLocalCharacterMeshQuality", nonLocalCharacterMeshQuality);
}

void QualityLevelRow::StageLod::Fields(FieldVisitor& f) {
  f("GreetingCameraPreloading", greetingCameraPreloading);
  f("DestinationCameraPreloading", destinationCameraPreloading);
  f("BusRunLodThresholdModifier", busRunLodThresholdModifier);
}

void QualityLevelRow::Fields(FieldVisitor& f) {
  f("postProcess", postProcess);
  f("physics", physics);
  f("player", player);
  f("stageLod", stageLod);
}

void QualityLevelSettings::Fields(FieldVisitor& f) { f("levels", levels); }

}  // namespace Qel
