#pragma once

#include <set>
#include <string>

#include "engine/base/Hash.h"
#include "engine/sound/AudioClip.h"
#include "engine/task/Task.h"

namespace Qel {

// Loads the game's sound clips. A built-in file is preferred, so that the title screen needs no server; any other file
// comes from the asset server. A missing or damaged sound is logged once. SoundManager owns it.
class SoundClips : public Object {
 public:
  // Returns an effect or a voice if it is in memory. It never starts a load.
  AssetRef<AudioClip> FindEffect(std::string_view path) const;
  // Loads and caches an .ogg or a .wav file. Returns an empty reference on failure.
  Task<AssetRef<AudioClip>> LoadEffect(std::string path);
  // Loads an .ogg file without caching it.
  static Task<AssetRef<AudioClip>> LoadMusic(std::string path);

  // Whether it is missing or damaged, or could not be fetched some seconds ago.
  bool HasFailed(std::string_view path) const { return failed.contains(path); }
  void ForgetFailures() { failed.clear(); }
  // Frees the built-in effects that no source plays. ResourceManager caches the served ones.
  void ReleaseBuiltinEffects();

 private:
  // After a failed download, the sound may be asked for again.
  Task<> RetryLater(std::string path);

  TextMap<Task<AssetRef<AudioClip>>> cacheClips;  // the built-in effects
  std::set<std::string, std::less<>> failed;
};

}  // namespace Qel
