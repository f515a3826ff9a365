#include "audio/SoundTables.h"

#include "engine/base/Random.h"

namespace Qel {

using SoundDefine::VoiceGroupId;

void VoiceGroupTable::Add(const VoiceSettings& settings, Game::CharacterId characterId) {
  for (const SoundDataVoice& data : settings.soundDataList) {
    const bool hasGroup = data.groupId != VoiceGroupId::None && !NameOf(data.groupId).empty();
    if (hasGroup) groups[{characterId, data.groupId}].push_back(data);
  }
}

std::span<const SoundDataVoice> VoiceGroupTable::Get(Game::CharacterId characterId, VoiceGroupId groupId) const {
  const auto found = groups.find({characterId, groupId});
  if (found == groups.end()) return {};
  return found->second;
}

const SoundDataVoice* VoiceGroupTable::Draw(Game::CharacterId characterId, VoiceGroupId groupId, Random& random) const {
  const std::span<const SoundDataVoice> lines = Get(characterId, groupId);
  float total = 0;
  for (const SoundDataVoice& line : lines) total += static_cast<float>(line.weight);
  const float drawn = random.Range(0.0f, total);
  float sum = 0;
  for (const SoundDataVoice& line : lines) {
    sum += static_cast<float>(line.weight);
    if (sum >= drawn) return &line;
  }
  return nullptr;
}

FootstepTable::FootstepTable(const WalkGroundSeSettings& settings) {
  for (const auto& member : settings.charaGroupList) groupOfCharacter.try_emplace(member.charaId, member.groupId);
  for (const auto& step : settings.dataList1) sounds[{step.groupId, step.stageMaterial}][0] = step.soundFile;
  for (const auto& step : settings.dataList2) sounds[{step.groupId, step.stageMaterial}][1] = step.soundFile;
}

std::string_view FootstepTable::Get(Game::CharacterId characterId, Game::StageMaterial material, int index) const {
  const auto member = groupOfCharacter.find(characterId);
  const bool hasGroup = member != groupOfCharacter.end();
  const int32_t group = hasGroup ? member->second : DefaultMaterialSoundGroup;
  auto found = hasGroup ? sounds.find({group, material}) : sounds.end();
  if (found == sounds.end()) found = sounds.find({group, Game::StageMaterial::Default});
  if (found == sounds.end() || index < 0 || index >= FootstepPattern) return {};
  const auto& feet = found->second;
  return feet[index].empty() ? feet[1 - index] : feet[index];
}

}  // namespace Qel
