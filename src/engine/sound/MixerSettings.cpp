/*
 * Registers the settings asset of the mixer and names its fields for a visitor: the buses, and the
 * duckings with their own fields.
 */
#include "engine/sound/MixerSettings.h"

#include "engine/assets/Settings.h"

namespace Qel {
namespace {

const RegisteredSettings<MixerSettings> registered;

}  // namespace

void MixerSettings::Ducking::Fields(FieldVisitor& f) {
  f("speaker", speaker);
  f("yielder", yielder);
  f("decibels", decibels);
  f("attackSeconds", attackSeconds);
  f("releaseSeconds", releaseSeconds);
}

void MixerSettings::Fields(FieldVisitor& f) {
  f("buses", buses);
  f("duckings", duckings);
}

}  // namespace Qel
