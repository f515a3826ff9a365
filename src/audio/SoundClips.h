#pragma once

#include <set>
#include <string>

#include "engine/base/Hash.h"
#include "engine/sound/AudioClip.h"
#include "engine/task/Task.h"

namespace Qel {

// Where the game's sounds come from: a built-in file if there is one, so that the title needs no server; else the
// asset server. A sound that is missing or broken costs one line in the log. SoundManager owns it.
class SoundClips : public Object {
 public:
  // An effect or a voice that is in memory; it never loads.
  AssetRef<AudioClip> FindEffect(std::string_view path) const;
  // An .ogg or a .wav, which stays cached; empty on failure.
  Task<AssetRef<AudioClip>> LoadEffect(std::string path);
  // An .ogg, which only the result holds.
  static Task<AssetRef<AudioClip>> LoadMusic(std::string path);

  // Whether the asset server has failed to deliver it since the last ForgetFailures.
  bool HasFailed(std::string_view path) const { return failed.contains(path); }
  void ForgetFailures() { failed.clear(); }

 private:
  TextMap<Task<AssetRef<AudioClip>>> builtinEffects;
  std::set<std::string, std::less<>> failed;
};

}  // namespace Qel
