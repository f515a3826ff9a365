/*
 * Builds the lookups for grouped voice lines and for footsteps, and answers queries on them. Setup
 * copies records out of the settings into nested maps: by character and group for voices, by group
 * and ground for steps. The queries insert nothing, so an unknown key gives an empty span, null or
 * empty text. Spans, pointers and text views refer to the table's own storage, so a later setup
 * may invalidate them.
 */
#include "audio/SoundTables.h"

#include "engine/base/Random.h"

namespace Qel {

using SoundDefine::VoiceGroupId;

void VoiceGroupTable::SetupVoiceGroupIdDictionary(const VoiceSettings& settings, Game::CharacterId characterId) {
  for (const SoundDataVoice& data : settings.soundDataList) {
    const bool hasGroup = data.groupId != VoiceGroupId::None && !NameOf(data.groupId).empty();
    // The map entries are made only here, so a character without a usable record gets no entry at
    // all.
    if (hasGroup) voiceCharaGroupIds[characterId].groupSoundDatas[data.groupId].push_back(data);
  }
}

std::span<const SoundDataVoice> VoiceGroupTable::Get(Game::CharacterId characterId, VoiceGroupId groupId) const {
  const auto character = voiceCharaGroupIds.find(characterId);
  if (character == voiceCharaGroupIds.end()) return {};
  const auto& groups = character->second.groupSoundDatas;
  const auto found = groups.find(groupId);
  if (found == groups.end()) return {};
  return found->second;
}

const SoundDataVoice* VoiceGroupTable::Draw(Game::CharacterId characterId, VoiceGroupId groupId, Random& random) const {
  const std::span<const SoundDataVoice> lines = Get(characterId, groupId);
  float total = 0;
  for (const SoundDataVoice& line : lines) total += static_cast<float>(line.weight);
  // With weights 1 and 3 the total is 4: a draw of 0.5 picks the first line, and 2.5 passes the
  // first sum of 1 and picks the second. The loop below adds in the same order as the one above,
  // so its last sum equals the total exactly.
  const float drawn = random.Range(0.0f, total);
  float sum = 0;
  for (const SoundDataVoice& line : lines) {
    sum += static_cast<float>(line.weight);
    if (sum >= drawn) return &line;
  }
  return nullptr;
}

void WalkGroundMaterialSounds::SetSoundFile(Game::StageMaterial material, std::string soundFile, int index) {
  // The ground's entry is made on first use, with both slots blank. An index other than 0 or 1
  // makes at() throw.
  sounds[material].at(index) = std::move(soundFile);
}

void WalkGroundMaterialSounds::FillUpBlankSlot() {
  for (auto& [material, feet] : sounds) {
    if (feet[0].empty()) feet[0] = feet[1];
    if (feet[1].empty()) feet[1] = feet[0];
  }
}

std::string_view WalkGroundMaterialSounds::GetSound(Game::StageMaterial material, int index) const {
  auto found = sounds.find(material);
  // The fallback is for a ground without an entry. A ground that has one keeps it, even if its
  // texts are blank.
  if (found == sounds.end()) found = sounds.find(Game::StageMaterial::Default);
  if (found == sounds.end() || index < 0 || index >= FootstepPattern) return {};
  return found->second[index];
}

void FootstepTable::SetupWalkGroundSeDictionary(const WalkGroundSeSettings& settings) {
  for (const auto& member : settings.charaGroupList) groupOfCharacter.try_emplace(member.charaId, member.groupId);
  for (int index = 0; index < WalkGroundMaterialSounds::FootstepPattern; ++index) {
    for (const auto& step : index == 0 ? settings.dataList1 : settings.dataList2) {
      walkGroundMaterialSounds[step.groupId].SetSoundFile(step.stageMaterial, step.soundFile, index);
    }
  }
  // This has to wait until both lists are in, or a slot that the second list leaves blank would be
  // missed.
  for (auto& [groupId, sounds] : walkGroundMaterialSounds) sounds.FillUpBlankSlot();
}

std::string_view FootstepTable::Get(Game::CharacterId characterId, Game::StageMaterial material, int index) const {
  const auto member = groupOfCharacter.find(characterId);
  const bool hasGroup = member != groupOfCharacter.end();
  const auto group = walkGroundMaterialSounds.find(hasGroup ? member->second : DefaultMaterialSoundGroup);
  if (group == walkGroundMaterialSounds.end()) return {};
  // Without a group the ground is ignored too, so the caller's material matters only for
  // characters that are listed.
  return group->second.GetSound(hasGroup ? material : Game::StageMaterial::Default, index);
}

}  // namespace Qel
