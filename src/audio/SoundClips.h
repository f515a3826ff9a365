#pragma once

#include <string>

#include "engine/base/Hash.h"
#include "engine/sound/AudioClip.h"
#include "engine/task/Task.h"

namespace Qel {

// Where the game's sounds come from: a built-in file if there is one, so that the title needs no server; else the
// asset server. A load gives nothing for a sound that is missing, and logs one that is broken. SoundManager owns it.
class SoundClips : public Object {
 public:
  // A .wav. It is kept, so that the next load is done at once.
  Task<AssetRef<AudioClip>> LoadEffect(std::string path);
  // An .ogg, which only the result holds.
  static Task<AssetRef<AudioClip>> LoadMusic(std::string path);

 private:
  TextMap<Task<AssetRef<AudioClip>>> builtinEffects;
};

}  // namespace Qel
