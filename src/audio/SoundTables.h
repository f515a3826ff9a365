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

// The lines that each character has for each occasion, in the order of its settings.
class VoiceGroupTable {
 public:
  void Add(const VoiceSettings& settings, Game::CharacterId characterId);
  std::span<const SoundDataVoice> Get(Game::CharacterId characterId, SoundDefine::VoiceGroupId groupId) const;
  // A line by the weights; null for an empty group.
  const SoundDataVoice* Draw(Game::CharacterId characterId, SoundDefine::VoiceGroupId groupId, Random& random) const;

 private:
  std::map<std::pair<Game::CharacterId, SoundDefine::VoiceGroupId>, std::vector<SoundDataVoice>> groups;
};

// The sounds of each character's two feet on each ground.
class FootstepTable {
 public:
  static constexpr int FootstepPattern = 2;

  FootstepTable() = default;
  explicit FootstepTable(const WalkGroundSeSettings& settings);

  // Falls back to the other foot, then to the default ground; empty if there is no sound at all.
  std::string_view Get(Game::CharacterId characterId, Game::StageMaterial material, int index) const;

 private:
  static constexpr int32_t DefaultMaterialSoundGroup = -1;

  std::map<Game::CharacterId, int32_t> groupOfCharacter;
  std::map<std::pair<int32_t, Game::StageMaterial>, std::array<std::string, FootstepPattern>> sounds;
};

// Everything that SoundManager builds from the settings assets, but for the music.
struct SeVoiceTables {
  SoundTable<SoundDataSe> seDatas;
  SoundTable<SoundDataVoice> voiceDatas;
  VoiceGroupTable voiceGroups;
  FootstepTable footsteps;
};

}  // namespace Qel
