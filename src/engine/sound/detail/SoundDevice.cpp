#include "engine/sound/detail/SoundDevice.h"

#include <SDL.h>

#include "engine/sound/detail/MixingDesk.h"

namespace Qel::Detail {
namespace {

static_assert(sizeof(Vec2) == MixChannels * sizeof(float));

void Fill(void* desk, Uint8* stream, int size) {
  static_cast<MixingDesk*>(desk)->Mix({reinterpret_cast<Vec2*>(stream), size / sizeof(Vec2)});
}

}  // namespace

SoundDevice::SoundDevice(MixingDesk& desk) {
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // the application installs its own handlers
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) throw SoundError(SDL_GetError());
  const SDL_AudioSpec wanted{.freq = MixRate,
                             .format = AUDIO_F32SYS,
                             .channels = MixChannels,
                             .samples = MixingDesk::BlockFrames,
                             .callback = &Fill,
                             .userdata = &desk};
  id = SDL_OpenAudioDevice(nullptr, SDL_FALSE, &wanted, nullptr, 0);  // SDL converts to what the device takes
  if (id == 0) {
    const SoundError error(SDL_GetError());
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    throw error;
  }
  SDL_PauseAudioDevice(id, SDL_FALSE);
}

SoundDevice::~SoundDevice() {
  SDL_CloseAudioDevice(id);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool SoundDevice::HasVanished() const { return SDL_GetAudioDeviceStatus(id) == SDL_AUDIO_STOPPED; }

}  // namespace Qel::Detail
