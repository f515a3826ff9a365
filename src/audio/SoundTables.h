#pragma once

#include <array>
#include <map>
#include <span>

#include "audio/SoundSettings.h"
#include "engine/base/Hash.h"

namespace Qel {

// The records of one kind of sound by their path. The first record of a path wins.
template <class Data>
class SoundTable {
 public:
  // `settings` may be null.
  void Add(const SoundSettings<Data>* settings) {
    if (!settings) return;
    for (const Data& data : settings->soundDataList) byPath.try_emplace(data.filePath, data);
  }

  // Makes a default record for a path that has none. A record lives as long as the table.
  const Data& Get(std::string_view filePath) {
    if (const auto found = byPath.find(filePath); found != byPath.end()) return found->second;
    Data& made = byPath[std::string(filePath)];
    made.filePath = filePath;
    return made;
  }

 private:
  TextMap<Data> byPath;
};

// The voice lines of each character, by group, in the order of the character's settings.
class VoiceGroupTable {
 public:
  // Skips records without a known group.
  void SetupVoiceGroupIdDictionary(const VoiceSettings& settings, Game::CharacterId characterId);
  std::span<const SoundDataVoice> Get(Game::CharacterId characterId, SoundDefine::VoiceGroupId groupId) const;
  // Chooses a random line by the weights. Returns null for an empty group.
  const SoundDataVoice* Draw(Game::CharacterId characterId, SoundDefine::VoiceGroupId groupId, Random& random) const;

 private:
  struct CharaVoiceGroupData {
    std::map<SoundDefine::VoiceGroupId, std::vector<SoundDataVoice>> groupSoundDatas;
  };

  std::map<Game::CharacterId, CharaVoiceGroupData> voiceCharaGroupIds;
};

// The two footstep sounds of one group of characters on each ground.
class WalkGroundMaterialSounds {
 public:
  static constexpr int FootstepPattern = 2;

  void SetSoundFile(Game::StageMaterial material, std::string soundFile, int index);
  // Where a ground has only one sound, both feet use it.
  void FillUpBlankSlot();
  // Falls back to the default ground. Returns the empty text if there is no sound.
  std::string_view GetSound(Game::StageMaterial material, int index) const;

 private:
  std::map<Game::StageMaterial, std::array<std::string, FootstepPattern>> sounds;
};

// The footstep sounds of all characters.
class FootstepTable {
 public:
  // If a character is listed twice, its first group counts.
  void SetupWalkGroundSeDictionary(const WalkGroundSeSettings& settings);
  // A character without a group always gets the default group's sound for the default ground.
  std::string_view Get(Game::CharacterId characterId, Game::StageMaterial material, int index) const;

 private:
  static constexpr int32_t DefaultMaterialSoundGroup = -1;

  std::map<Game::CharacterId, int32_t> groupOfCharacter;
  std::map<int32_t, WalkGroundMaterialSounds> walkGroundMaterialSounds;  // by group
};

// All tables that SoundManager builds from the settings assets, except the music table.
struct SeVoiceTables {
  SoundTable<SoundDataSe> seDatas;
  SoundTable<SoundDataVoice> voiceDatas;
  VoiceGroupTable voiceGroups;
  FootstepTable footsteps;
};

}  // namespace Qel
