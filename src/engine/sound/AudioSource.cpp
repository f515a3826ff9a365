/*
 * Translates a source's settings into orders for a voice in the mixer's table. PlayScheduled
 * claims the voice and fixes its loop points, BeginAt sets where and when it starts, and
 * UpdateOrder renews what may change during play, such as pitch, gains and looping. `voice` is
 * empty while nothing plays; BeginAt and UpdateOrder need it set, and the other methods check it.
 * Positions are clip frames outside and fixed-point phases in the orders.
 */
#include "engine/sound/AudioSource.h"

#include <cmath>

#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/detail/VoiceTable.h"

namespace Qel {
namespace {

using namespace Detail;

const Registered<AudioSource> registered;

constexpr float MaxGain = 100;     // keeps the mix finite for any value from a file
constexpr double MaxFrame = 1e15;  // centuries, and far from overflow

VoiceTable& Voices() { return Mixer::I()->Voices(); }

// Unlike std::clamp, this returns `min` for NaN.
template <class T>
T Within(T value, T min, T max) {
  return value > min ? std::min(value, max) : min;
}

int64_t FrameAt(double seconds, int rate) { return std::llround(Within(seconds * rate, 0.0, MaxFrame)); }
// A phase holds the whole frame above the lowest PhaseBits bits and the fraction of a frame in
// them.
Phase PhaseAt(int64_t frame) { return static_cast<Phase>(frame) << PhaseBits; }
int64_t FrameOf(Phase phase) { return static_cast<int64_t>(phase >> PhaseBits); }

Phase StepFor(float pitch, const Waveform& waveform) {
  const double speed = Within(pitch, AudioSource::MinPitch, AudioSource::MaxPitch);
  // The distance in the clip per mixed frame: at pitch 1, a clip with half the mixer's rate
  // advances by half a frame.
  return std::llround(speed * waveform.rate / MixRate * PhaseOfFrame);
}

}  // namespace

void LoopRegion::Fields(FieldVisitor& f) {
  f("start", start);
  f("end", end);
}

void AudioSource::Fields(FieldVisitor& f) {
  f("clip", clip);
  f("loopRegion", loopRegion);
  f("loop", loop);
  f("volume", volume);
  f("pitch", pitch);
  f("spatialBlend", spatialBlend);
  f("rolloff", rolloff);
  f("bus", bus);
}

void AudioSource::PlayScheduled(double mixerTime, double fromSeconds) {
  // Gives back the voice of an earlier play, even if the new one can't begin.
  Stop();
  if (!clip || !IsActiveAndEnabled()) return;
  voice = Voices().Claim(this, clip->Data());
  if (!voice) return;

  const LoopRegion region = loopRegion.value_or(LoopRegion{0, clip->Seconds()});
  const int64_t start = FrameAt(region.start, clip->Rate());
  // The region may reach past the clip. In a clip of 2 seconds, a region from 3 to 5 gets its end
  // cut to 2, before its start, so it can't loop and the whole clip is used instead.
  const int64_t end = std::min(FrameAt(region.end, clip->Rate()), clip->FrameCount());
  canLoop = start < end;
  VoiceOrder& order = Voices().OrderOf(*voice);
  order.loopStart = PhaseAt(canLoop ? start : 0);
  order.end = PhaseAt(canLoop ? end : clip->FrameCount());
  BeginAt(FrameAt(mixerTime, MixRate), FrameAt(fromSeconds, clip->Rate()));
}

void AudioSource::BeginAt(int64_t startFrame, int64_t clipFrame) {
  VoiceOrder& order = Voices().OrderOf(*voice);
  if (clipFrame >= FrameOf(order.end)) {
    if (!loop || !canLoop) return Stop();
    const int64_t loopStart = FrameOf(order.loopStart);
    // Wraps a start behind the end into the loop: with a loop from 100 to 300, frame 750 becomes
    // 100 + 650 % 200 = 150. canLoop guarantees that the divisor isn't zero.
    clipFrame = loopStart + (clipFrame - loopStart) % (FrameOf(order.end) - loopStart);
  }
  order.startFrame = startFrame;
  order.startPosition = PhaseAt(clipFrame);
  // A limit left from before must not end the new play; UpdateOrder sets it again if the source
  // doesn't loop.
  order.lastPass = VoiceOrder::Endless;
  Voices().Restart(*voice);
}

void AudioSource::Stop() {
  if (voice) Voices().Release(*std::exchange(voice, std::nullopt));
}

void AudioSource::SetPaused(bool paused) {
  if (voice) Voices().OrderOf(*voice).isPaused = paused;
}

bool AudioSource::IsPaused() const { return voice && Voices().OrderOf(*voice).isPaused; }

int64_t AudioSource::Position() const { return voice ? FrameOf(Voices().ProgressOf(*voice).position) : 0; }

double AudioSource::PositionSeconds() const {
  return voice ? static_cast<double>(Position()) / Voices().OrderOf(*voice).waveform->rate : 0;
}

void AudioSource::SetPosition(int64_t frame) {
  // A sound that is still waiting for its scheduled start keeps that time, because the remaining
  // wait is added to the clock.
  if (voice) BeginAt(Voices().Clock() + Voices().ProgressOf(*voice).wait, std::max<int64_t>(frame, 0));
}

double AudioSource::PassEndTime() const {
  if (!voice) return Mixer::I()->Now();
  const VoiceOrder& order = Voices().OrderOf(*voice);
  const Progress progress = Voices().ProgressOf(*voice);
  const Phase step = StepFor(pitch, *order.waveform);
  // Rounded up, since a started step takes a whole mixed frame: with 10 left and a step of 4, (10
  // + 3) / 4 gives 3.
  const auto framesLeft = static_cast<int64_t>((order.end - progress.position + step - 1) / step);
  return static_cast<double>(Voices().Clock() + progress.wait + framesLeft) / MixRate;
}

void AudioSource::UpdateOrder(const ListenerPose& listener) {
  VoiceOrder& order = Voices().OrderOf(*voice);
  order.step = StepFor(pitch, *order.waveform);
  order.gains = GainsFor(listener);
  order.bus = Mixer::I()->BusIndex(bus);
  // Once looping is turned off, the current pass becomes the last. The minimum holds on to it: if
  // the limit is 2 and the voice reports pass 3, it stays 2.
  order.lastPass = loop && canLoop ? VoiceOrder::Endless : std::min(order.lastPass, Voices().ProgressOf(*voice).pass);
}

Vec4 AudioSource::GainsFor(const ListenerPose& listener) const {
  // The unpositioned sound: each channel goes to its own side at full gain.
  Gains gains{1, 0, 0, 1};
  if (spatialBlend > 0) {
    const Vec3 offset = object->Position() - listener.position;
    const float distance = glm::length(offset);
    // At the listener's own position there is no direction, so the sound is centred instead of
    // dividing by zero.
    const float side = distance > 0 ? Within(glm::dot(offset, listener.right) / distance, -1.0f, 1.0f) : 0;
    // Maps -1 to 1 onto 0 to a quarter turn. Fully left gives cos 1 and sin 0, and the centre
    // gives about 0.71 for both, so the squares add up to 1 at every angle.
    const float angle = (side + 1) * Pi / 4;
    // A positioned sound is mono: half of each channel.
    const Vec2 panned = Vec2(std::cos(angle), std::sin(angle)) * (rolloff.GainAt(distance) / 2);
    gains = glm::mix(gains, Gains(panned, panned), Clamp01(spatialBlend));
  }
  // Applied after the blend, so it covers all settings: a negative or NaN product becomes silence.
  for (int i = 0; i < Gains::length(); ++i) gains[i] = Within(gains[i] * volume, 0.0f, MaxGain);
  return gains;
}

}  // namespace Qel
