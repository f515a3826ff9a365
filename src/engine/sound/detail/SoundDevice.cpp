#include "engine/sound/detail/SoundDevice.h"

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <string>
#include <thread>

#include <SDL.h>

#include "engine/base/Log.h"
#include "engine/sound/detail/MixingDesk.h"

namespace Qel::Detail {
namespace {

using namespace std::chrono_literals;

constexpr auto Patience = 2s;  // with a sound server that doesn't answer
constexpr auto LookInterval = 2s;

static_assert(sizeof(Vec2) == MixChannels * sizeof(float));

void Fill(void* desk, Uint8* stream, int size) {
  static_cast<MixingDesk*>(desk)->Mix({reinterpret_cast<Vec2*>(stream), size / sizeof(Vec2)});
}

// The device is paused: it doesn't use the desk yet. Returns 0 if none opens.
SDL_AudioDeviceID Open(MixingDesk* desk, const char* driver) {
  if (SDL_AudioInit(driver) != 0) return 0;
  const SDL_AudioSpec wanted{.freq = MixRate,
                             .format = AUDIO_F32SYS,
                             .channels = MixChannels,
                             .samples = MixingDesk::BlockFrames,
                             .callback = &Fill,
                             .userdata = desk};
  return SDL_OpenAudioDevice(nullptr, SDL_FALSE, &wanted, nullptr, 0);  // SDL converts to what the device takes
}

}  // namespace

// What the main thread and the one that opens and closes have in common. Neither holds the mutex for long.
struct SoundDevice::Shared {
  void Serve(MixingDesk* desk);

  std::mutex mutex;
  std::condition_variable hasChanged;
  SDL_AudioDeviceID device = 0;                             // open; the main thread sets it to 0 to have it closed
  std::string failure = "the sound server doesn't answer";  // of the first attempt
  bool hasTried = false;
  bool isWanted = true;
  bool hasEnded = false;
};

void SoundDevice::Shared::Serve(MixingDesk* desk) {
  // SDL's sound is one for the whole program, and a device left behind may still use it.
  static std::mutex driverMutex;
  const std::lock_guard driverLock(driverMutex);
  // Later only a sound server is looked for: ALSA writes to the terminal each time that it finds no card.
  const char* const laterDriver = std::getenv("SDL_AUDIODRIVER") ? nullptr : "pulseaudio";
  std::unique_lock lock(mutex);
  while (isWanted) {
    const char* const driver = hasTried ? laterDriver : nullptr;
    lock.unlock();
    const SDL_AudioDeviceID opened = Open(desk, driver);
    lock.lock();
    device = opened;
    if (!opened) failure = SDL_GetError();
    hasTried = true;
    hasChanged.notify_all();
    hasChanged.wait(lock, [this] { return device == 0 || !isWanted; });
    lock.unlock();
    SDL_AudioQuit();  // closes the device, too
    lock.lock();
    hasChanged.wait_for(lock, LookInterval, [this] { return !isWanted; });
  }
  SDL_TLSCleanup();  // SDL frees only what it keeps for its own threads
  hasEnded = true;
  hasChanged.notify_all();
}

SoundDevice::SoundDevice(MixingDesk& desk) : shared(std::make_shared<Shared>()) {
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // the application installs its own handlers
  // A sound server keeps only one block in reserve otherwise, and crackles where all cores are busy. Larger blocks
  // would let sounds begin less evenly.
  setenv("PULSE_LATENCY_MSEC", "32", /*overwrite=*/0);
  std::thread([shared = shared, desk = &desk] { shared->Serve(desk); }).detach();
  {
    std::unique_lock lock(shared->mutex);
    shared->hasChanged.wait_for(lock, Patience, [this] { return shared->hasTried; });
    if (!shared->device) Log::Warning("no sound device opens, so nothing is heard for now: {}", shared->failure);
  }
  Update();
}

SoundDevice::~SoundDevice() {
  std::unique_lock lock(shared->mutex);
  if (shared->device) SDL_PauseAudioDevice(shared->device, SDL_TRUE);
  shared->isWanted = false;
  shared->hasChanged.notify_all();
  shared->hasChanged.wait_for(lock, Patience, [this] { return shared->hasEnded; });
}

void SoundDevice::Update() {
  const std::lock_guard lock(shared->mutex);
  if (!shared->device) return;
  if (!isPlaying) {
    SDL_PauseAudioDevice(shared->device, SDL_FALSE);
    isPlaying = true;
  } else if (SDL_GetAudioDeviceStatus(shared->device) == SDL_AUDIO_STOPPED) {
    Log::Warning("the sound device has vanished, so nothing is heard for now");
    SDL_PauseAudioDevice(shared->device, SDL_TRUE);
    isPlaying = false;
    shared->device = 0;
    shared->hasChanged.notify_all();
  }
}

}  // namespace Qel::Detail
