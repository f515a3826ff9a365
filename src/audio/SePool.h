#pragma once

#include <optional>
#include <vector>

#include "audio/SoundClips.h"
#include "audio/SoundData.h"
#include "engine/base/Random.h"
#include "engine/object/Own.h"
#include "engine/sound/AudioSource.h"

namespace Qel {

// The fixed slots on which sound effects play. A slot is busy from the request on, while its clip loads, until its
// sound ends. SoundManager owns it.
class SePool : public Object {
 public:
  struct Request {
    std::optional<Vec3> worldPosition;
    bool isLoop = false;
    SoundDefine::Mixer mixer = SoundDefine::Mixer::Auto;
  };

  explicit SePool(const std::vector<Ref<AudioSource>>& sources);

  // On the first free slot, else in place of the least important sound that is not above this one.
  std::optional<int> Play(const SoundDataSe& data, const Request& request);
  // Any index may be given.
  void Stop(int slotIndex);
  bool IsPlaying(int slotIndex, std::string_view filePath) const;
  bool IsPlaying(std::string_view filePath) const;
  void SetMasterVolume(float volume);

 private:
  struct Slot {
    bool IsBusy() const { return !loading.IsDone() || source->IsPlaying(); }

    Ref<AudioSource> source;
    SoundDataSe data;
    Task<> loading;
  };

  bool Has(int slotIndex) const { return slotIndex >= 0 && slotIndex < std::ssize(slots); }
  std::optional<int> ChooseSlot(int32_t priority) const;
  Task<> PlayWhenLoaded(int slotIndex);

  std::vector<Slot> slots;
  Own<SoundClips> clips = MakeOwn<SoundClips>();
  Random random;  // its own, so that what is heard can't change a battle
  float masterVolume = 1;
};

}  // namespace Qel
