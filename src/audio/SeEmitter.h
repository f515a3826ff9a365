#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Component.h"

namespace Qel {

class SoundManager;

// The sound of an object in the world, such as a drone's engine or a chest's alarm. The owner reserves a sound, and
// SoundManager starts it. A loop that is out of range, or has lost its slot, is "parked": it becomes the reservation
// again, and restarts when it can. Disabling or destroying the emitter stops its sound.
class SeEmitter : public Component {
 public:
  struct Option {
    float distance = 0;  // the range around SoundManager::targetPosition in which it plays; 0 means no limit
    bool enableWorldPosition = false;  // the sound comes from the object, and follows it
    bool isAllowedDuplication = true;  // if not, only the nearest of the emitters of one sound plays
  };

  void LateStep() override;

  // Replaces the sound, and enables the emitter. After a sound that doesn't loop, the emitter disables itself.
  void Reserve(std::string_view filePath, bool isLoop);
  // Lets the loop finish its pass, and closes it with this sound.
  void ReserveLoopEnd(std::string_view filePath);
  // Stops the sound and drops the reservation.
  void Cancel();
  // Forgets the sound and the reservation, without stopping the sound.
  void Clear();

  bool IsPlaying() const { return playingSeInfo.slotIndex >= 0; }
  // The path of the started sound, or else that of the reserved sound.
  std::string_view FilePath() const { return (IsPlaying() ? playingSeInfo : reservingSeInfo).filePath; }
  int SlotIndex() const { return playingSeInfo.slotIndex; }

  // SoundManager calls these every frame.
  bool IsExclusive() const { return !option.isAllowedDuplication && !reservingSeInfo.isLoopEnd; }
  bool IsPlaying(const SoundManager& manager) const;
  bool IsPlayable(const SoundManager& manager) const;
  void Play(SoundManager& manager);
  // A loop that is not cancelled is parked.
  void Stop(SoundManager& manager, bool isCancelLoop);

  Option option;

 private:
  struct EmitInfo {
    // Reuses the string's memory.
    void Set(std::string_view path, bool loops, bool endsLoop);
    void Clear() { Set({}, /*loops=*/false, /*endsLoop=*/false); }

    std::string filePath;  // empty for none
    int slotIndex = -1;
    bool isLoop = false;
    bool isLoopEnd = false;
  };

  void OnDisable() override { Cancel(); }
  bool IsInRange(const SoundManager& manager) const;
  void Park();

  EmitInfo playingSeInfo;
  EmitInfo reservingSeInfo;
  float safetyCooltime = 0;  // the seconds until a parked loop may start again
};

}  // namespace Qel
