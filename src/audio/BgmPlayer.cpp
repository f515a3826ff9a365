/*
 * Runs one music slot around Step, which moves the fade level, sets the volume and, once the music
 * has faded out or ended, frees the clip and starts the queued request. Play loads a new piece
 * while the old one sounds on, whereas Change queues it behind a fade-out. Both drop earlier
 * requests before adding their own, so a load and a queued request are never pending together.
 */
#include "audio/BgmPlayer.h"

#include <limits>

#include "audio/SoundClips.h"

namespace Qel {

void BgmPlayer::Play(const Request& request) {
  if (Holds(request.data)) {
    DropRequests();
    if (fadeTarget == 0) FadeTo(1, request.fadeInSec);
    return;
  }
  if (!loading.IsDone() && loadingPath == request.data.filePath) return;
  if (!request.isForcePlay && request.data.priority < Priority()) return;
  DropRequests();
  loadingPath = request.data.filePath;
  loading = PlayWhenLoaded(request).EndWith(this);
}

int32_t BgmPlayer::Priority() const {
  if (afterFadeOut) return afterFadeOut->data.priority;
  return HasPiece() && fadeTarget > 0 ? piece.priority : std::numeric_limits<int32_t>::min();
}

void BgmPlayer::Change(const Request& request, float fadeOutSec) {
  if (!HasPiece() || Holds(request.data)) return Play(request);
  DropRequests();
  // Queued before the fade starts, because a fade of 0 seconds ends inside FadeTo, whose call of
  // Step already looks for the successor.
  afterFadeOut = request;
  FadeTo(0, fadeOutSec);
}

void BgmPlayer::Stop(float fadeOutSec) {
  DropRequests();
  FadeTo(0, fadeOutSec);
}

void BgmPlayer::Seek(double seconds) {
  if (IsPlaying()) control.Play(seconds);
}

void BgmPlayer::DropRequests() {
  std::exchange(loading, {}).Cancel();
  afterFadeOut.reset();
}

Task<> BgmPlayer::PlayWhenLoaded(Request request) {
  const AssetRef<AudioClip> clip = co_await SoundClips::LoadMusic(request.data.filePath);
  if (!clip) co_return;
  piece = std::move(request.data);
  control.bgmAudio.SetValues(clip, piece);
  control.ApplyMixer(piece.mixer);
  control.Play(request.startTimeSec);
  if (isPaused) control.Pause();
  fade = 0;
  FadeTo(1, request.fadeInSec);
}

void BgmPlayer::FadeTo(float target, float seconds) {
  fadeTarget = target;
  if (seconds > 0) {
    // The speed fits the remaining distance: from level 0.5 to 0 in 2 seconds it is 0.25 per
    // second.
    fadeSpeed = std::abs(target - fade) / seconds;
  } else {
    fade = target;
  }
  Step(0);
}

void BgmPlayer::Step(float seconds) {
  fade = MoveTowards(fade, fadeTarget, fadeSpeed * seconds);
  control.ApplyVolume(piece.volume * masterVolume * fade);
  const bool hasFadedOut = fade == 0 && fadeTarget == 0;
  if (HasPiece() && !hasFadedOut) return;
  control.UnloadResources();
  // Taken out of the member first, since Play resets afterFadeOut while it still reads the
  // request.
  if (const std::optional<Request> next = std::exchange(afterFadeOut, std::nullopt)) Play(*next);
}

void BgmPlayer::SetPaused(bool paused) {
  isPaused = paused;
  paused ? control.Pause() : control.Resume();
}

void BgmPlayer::SetMasterVolume(float volume) {
  masterVolume = volume;
  Step(0);
}

}  // namespace Qel
