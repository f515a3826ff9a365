/*
 * Switches a wheel's smoke, skid mark and squeal; starting the squeal is left to the caller
 * through PlayAudio.
 */
#include "battle/stage/WheelEffects.h"

#include "engine/effects/ParticleSystem.h"
#include "engine/effects/TrailRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/sound/AudioSource.h"

namespace Qel {
namespace {

const Registered<WheelEffects> registered;

}  // namespace

void WheelEffects::Fields(FieldVisitor& f) {
  f("smoke", smoke);
  f("skidTrail", skidTrail);
  f("sound", sound);
}

void WheelEffects::SetSkidding(bool isSkidding) {
  // Acts only on a change, so repeated calls with the same value don't restart the smoke.
  if (smoke && smoke->IsEmitting() != isSkidding) isSkidding ? smoke->Play() : smoke->Stop();
  if (skidTrail) skidTrail->emitting = isSkidding;
  if (!isSkidding) StopAudio();
}

void WheelEffects::PlayAudio() {
  if (sound) sound->Play();
}

void WheelEffects::StopAudio() {
  // IsPlayingAudio is false without a sound, so this needs no check of its own.
  if (IsPlayingAudio()) sound->Stop();
}

bool WheelEffects::IsPlayingAudio() const { return sound && sound->IsPlaying(); }

}  // namespace Qel
