/*
 * Runs two tasks: preparation downloads and opens the film on the pool, and playback waits for
 * that film, then shows its pictures against a clock. They meet in `film` and `sound`, which
 * preparation sets and Stop clears. The end and errors pass through Stop before their event is
 * raised, so a handler finds the player idle and may start it again.
 */
#include "engine/video/VideoPlayer.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/net/Http.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Jobs.h"
#include "engine/video/Film.h"

namespace Qel {
namespace {

// The screen is blank while a film loads, so a stalled server must count as an error.
constexpr double AnswerSeconds = 8;
constexpr double DownloadSeconds = 60;

const Registered<VideoPlayer> registered;

struct OpenedFilm {
  std::shared_ptr<Film> film;
  std::optional<Waveform> sound;
  std::optional<Image> firstPicture;
};

Task<OpenedFilm> Fetch(std::string url, Vec2Int size) {
  HttpResponse answer =
      co_await SendHttp({.url = url, .headerSeconds = AnswerSeconds, .totalSeconds = DownloadSeconds});
  if (!answer.IsSuccess()) throw FilmError("the server answers " + HttpStatusName(answer.status));
  // Opening, decoding the whole sound and converting the first picture are slow, so one job does
  // all three.
  co_return co_await RunJob([file = std::move(answer.body), size]() mutable {
    const std::shared_ptr<Film> film = Film::Open(std::move(file));
    return OpenedFilm{film, film->DecodeSound(), film->PictureAt(0, size)};
  });
}

}  // namespace

void VideoPlayer::Fields(FieldVisitor& f) {
  f("url", url);
  f("audioSource", audioSource);
}

void VideoPlayer::Prepare() {
  if (!preparation) preparation = RunPreparation().EndWith(this);
}

Task<> VideoPlayer::RunPreparation() {
  co_await NextFrame();  // even a bad address fails after Prepare has returned
  try {
    OpenedFilm opened = co_await Fetch(url, TargetSize());
    if (opened.sound) sound = MakeAsset<AudioClip>(std::move(*opened.sound));
    Show(opened.firstPicture);
    film = std::move(opened.film);
  } catch (const std::exception&) {
    co_return Fail(std::current_exception());
  }
  prepareCompleted();
}

void VideoPlayer::Play() {
  Prepare();
  if (!playback) playback = RunPlayback().EndWith(this);
}

// The wait needs no check for errors: a failed preparation calls Stop, which cancels this task
// too.
Task<> VideoPlayer::RunPlayback() {
  while (!film) co_await NextFrame();
  try {
    co_await ShowPictures();
  } catch (const std::exception&) {
    co_return Fail(std::current_exception());
  }
  Stop();
  ended();
}

Task<> VideoPlayer::ShowPictures() {
  const Ref<AudioSource> speaker = sound ? audioSource : nullptr;
  if (speaker) {
    speaker->clip = sound;
    speaker->Play();
  }
  const auto isSounding = [&] { return speaker && speaker->IsPlaying(); };

  double start = Time::Real();
  for (;;) {
    co_await NextFrame();
    // While sound plays, `start` is derived from it: at real time 100 and position 4 it is 96.
    // When the sound ends before the pictures, time runs on from there without a jump.
    if (isSounding()) start = Time::Real() - speaker->PositionSeconds();  // follow the sound device's clock
    const double seconds = Time::Real() - start;
    if (film->IsOverAt(seconds) && !isSounding()) co_return;

    // The picture appears about a frame later, so the one due by then is asked for.
    const double whenShown = seconds + Time::UnscaledDelta();
    // The job holds its own share of the film, so Stop may drop ours meanwhile. Waiting for each
    // job keeps the film to one thread at a time.
    const auto picture =
        co_await RunJob([film = film, whenShown, size = TargetSize()] { return film->PictureAt(whenShown, size); });
    Show(picture);
  }
}

void VideoPlayer::Show(const std::optional<Image>& picture) {
  if (picture && targetTexture) targetTexture->SetImage(*picture);
}

void VideoPlayer::Fail(std::exception_ptr failure) {
  const std::string reason = Log::Describe(failure);
  Log::Warning("{}: the film can't be played: {}", Describe(), reason);
  Stop();
  errorReceived(reason);
}

void VideoPlayer::Stop() {
  std::exchange(playback, {}).Cancel();
  std::exchange(preparation, {}).Cancel();
  // The source may have been given another clip since; that one is left playing.
  if (audioSource && sound && audioSource->clip == sound) {
    audioSource->Stop();
    audioSource->clip = nullptr;
  }
  film = nullptr;
  sound = nullptr;
}

}  // namespace Qel
