#pragma once

#include <string>
#include <vector>

#include "audio/SoundDefine.h"
#include "core/game/CharacterId.h"
#include "engine/timeline/Timeline.h"

// Sound cues on a timeline:
// {"type": "SoundMarkerTrack", "markers": [{"type": "SeMarker", "time": 0.5, "filePath": "Battle/se_battle_kingpin"}]}
namespace Qel {

// The track that holds sound markers. Its object needs a SoundMarkerReceiver.
class SoundMarkerTrack : public TimelineTrack {};

// A sound cue. It also plays when playback starts after its time, or jumps over it.
struct SoundMarker : TimelineMarker {
  SoundMarker() { retroactive = true; }
  void Fields(FieldVisitor& f) override;

  std::string filePath;  // below the folder of its kind
};

// Plays an effect below "Sound/SE/".
struct SeMarker : SoundMarker {
  enum class Type { Normal, Once, Loop };

  void Fields(FieldVisitor& f) override;

  Type type = Type::Normal;  // stored as "seType", since "type" names the marker's class
};

// Plays a voice below "Sound/VOICE/"; without a path, a random line of the group.
struct VoiceMarker : SoundMarker {
  void Fields(FieldVisitor& f) override;

  SoundDefine::VoiceGroupId voiceGroupId = SoundDefine::VoiceGroupId::None;
};

// Plays the cues of the tracks that are bound to its object, in 2D. Its loops end when it is disabled.
class SoundMarkerReceiver : public Component, public IMarkerReceiver {
 public:
  static constexpr std::string_view SePathRoot = "Sound/SE/";
  static constexpr std::string_view VoicePathRoot = "Sound/VOICE/";

  void Fields(FieldVisitor& f) override;
  void OnMarker(const TimelineMarker& marker, PlayableDirector&) override { OnPlaySound(marker); }
  void OnPlaySound(const TimelineMarker& marker);
  void StopLoopSe();

  Game::CharacterId characterId = Game::CharacterId::Invalid;  // the character whose voice groups are used

 private:
  struct Loop {
    int slotIndex;
    std::string filePath;
  };

  void OnDisable() override { StopLoopSe(); }
  void PlaySe(const SeMarker& marker);

  std::vector<Loop> loopSes;
};

}  // namespace Qel
