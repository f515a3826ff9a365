/*
 * Plays a clip with an intro and an endless loop on one source, by giving it a loop region and a
 * scheduled start. SetValues prepares the clip and loop points that Play copies to the source, so
 * it has to run first. The played time comes from clock readings taken at start, pause and resume.
 */
#include "audio/IntroLoopBgmControl.h"

#include <algorithm>

#include "engine/sound/Mixer.h"

namespace Qel {

void IntroLoopBgmAudio::SetValues(AssetRef<AudioClip> clip, const SoundDataBgm& data) {
  audioClip = std::move(clip);
  clipLength = audioClip->Seconds();
  pitch = std::clamp(data.pitch, AudioSource::MinPitch, AudioSource::MaxPitch);
  isLoopWholeAudio = data.isLoopWholeAudio;
  // In a clip of 60 seconds, an intro end of 10 and a loop end of 75 give a loop from 10 to 60.
  introEndTimeSec = isLoopWholeAudio ? 0 : std::min(data.introEndTimeSec, clipLength);
  loopEndTimeSec = isLoopWholeAudio ? clipLength : std::min(data.loopEndTimeSec, clipLength);
}

double IntroLoopBgmControl::GetStartableDspTimeFromNow() {
  constexpr double StartLeadSeconds = 0.02;
  return Mixer::I()->Now() + StartLeadSeconds;
}

void IntroLoopBgmControl::Play(double unscaledStartTime) {
  const double introEnd = bgmAudio.UnscaledIntroLength();
  mainAudioSource->clip = bgmAudio.Clip();
  mainAudioSource->pitch = bgmAudio.Pitch();
  mainAudioSource->loop = bgmAudio.IsLoopAudio();
  mainAudioSource->loopRegion = {introEnd, introEnd + bgmAudio.UnscaledLoopLength()};
  playAtDspTime = GetStartableDspTimeFromNow();
  pauseAtDspTime = pauseTimeTotal = 0;
  mainAudioSource->PlayScheduled(playAtDspTime, unscaledStartTime);
}

void IntroLoopBgmControl::Pause() {
  if (!IsPlaying()) return;
  pauseAtDspTime = Mixer::I()->Now();
  mainAudioSource->SetPaused(true);
}

void IntroLoopBgmControl::Resume() {
  if (!IsPausing()) return;
  pauseTimeTotal += Mixer::I()->Now() - pauseAtDspTime;
  mainAudioSource->SetPaused(false);
}

void IntroLoopBgmControl::UnloadResources() {
  Stop();
  mainAudioSource->clip = nullptr;
  bgmAudio.UnloadResourcesAndReset();
}

IntroLoopBgmControl::State IntroLoopBgmControl::GetState() const {
  if (IsPausing()) return State::Pausing;
  return IsPlaying() ? State::Playing : State::Stop;
}

double IntroLoopBgmControl::GetPlayedTimeOnAudioSystem() const {
  if (GetState() == State::Stop) return 0;
  // Started at 100, paused at 104 and resumed at 107, a piece has played 110 - 100 - 3 = 7 seconds
  // at time 110. The clamp covers the short lead before the scheduled start, when the difference
  // is negative.
  return std::max(0.0, (IsPausing() ? pauseAtDspTime : Mixer::I()->Now()) - playAtDspTime - pauseTimeTotal);
}

}  // namespace Qel
