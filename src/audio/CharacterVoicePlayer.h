#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "audio/PitchInfo.h"
#include "audio/SoundOptions.h"
#include "core/game/CharacterId.h"
#include "engine/scene/Component.h"

namespace Qel {

class SoundManager;
struct SoundDataVoice;

// A model whose mouth can move.
class IVoiceActor {
 public:
  // Spreads the mouth shapes ("aiueo", and '-' for closed) evenly over `playTime` seconds.
  virtual void SetLipSynch(std::string_view vowels, float playTime) = 0;

 protected:
  ~IVoiceActor() = default;
};

// The voice of one character. It plays one line at a time: a new line interrupts a line of the same or lower priority,
// and is dropped otherwise. Every line of a group plays once before any line repeats.
class CharacterVoicePlayer : public Component {
 public:
  using VoiceGroupId = SoundDefine::VoiceGroupId;

  // A request for `targetId` plays `overrideId`.
  struct OverrideVoiceGroupId {
    VoiceGroupId overrideId;
    VoiceGroupId targetId;
  };
  // The parameters of a voice event in a motion.
  struct TimelineVoiceParam {
    PitchInfo pitchInfo;
    float cutoffDistance = 0;
    Vec3 position;
  };

  void FrameStep() override;

  // Each of these three setters restarts the shuffle orders. With an owner, the voice plays in 3D at the owner's
  // position. Without one, it plays in 2D.
  void SetOwner(Ref<SceneObject> body, Game::CharacterId id);
  void SetCharacterId(Game::CharacterId id);
  void SetActor(Ref<IVoiceActor> model);

  void Play(std::string_view filePath);
  // Moves the mouth of `voiceActor`, or else that of the player's own actor.
  void Play(VoiceGroupId groupId, Ref<IVoiceActor> voiceActor = {});
  // Returns the voice's slot, or SoundManager::InvalidSlotIndex.
  int PlayTimelineVoice(std::string_view filePath, const TimelineVoiceParam& param);
  void PlayTimelineVoice(VoiceGroupId groupId, const TimelineVoiceParam& param);
  bool IsPlaying() const { return slotIndex >= 0; }
  void Stop();
  // Forgets the current line without stopping it.
  void Clear();

  // Both return the next line of the group's shuffle order, or nothing for an empty group. The result is valid until
  // the sound tables are rebuilt.
  const SoundDataVoice* GetRandomVoiceData(VoiceGroupId groupId);
  std::string_view GetRandomVoicePath(VoiceGroupId groupId);
  // The path of one of the character's own files, such as "skill_charge_end00"; empty without a character.
  std::string MakeGangVoiceFilePath(std::string_view fileName, bool isBattle) const;

  std::optional<OverrideVoiceGroupId> overrideVoiceGroupId;

 private:
  // The order in which the lines of one group are played.
  struct RandomVoiceTable {
    std::vector<int> indices;
    size_t currentIndex = 0;
  };

  void OnDisable() override { Stop(); }
  // Returns the slot. Without `param` the voice comes from the owner.
  int Speak(std::string_view path, const TimelineVoiceParam* param, Ref<IVoiceActor> mouth);
  void SpeakFrom(VoiceGroupId groupId, const TimelineVoiceParam* param, Ref<IVoiceActor> mouth);
  void Refresh(SoundManager& manager);
  void PlayLipSynch(SoundManager& manager);

  Ref<SceneObject> owner;
  Ref<IVoiceActor> actor;
  Game::CharacterId characterId = Game::CharacterId::Invalid;
  std::map<VoiceGroupId, RandomVoiceTable> randomVoiceTables;

  std::string filePath;
  int slotIndex = -1;
  int32_t currentVoicePriority = 0;
  Ref<IVoiceActor> waitingMouth;  // waits for the clip to load, because lip sync needs its duration
};

}  // namespace Qel
