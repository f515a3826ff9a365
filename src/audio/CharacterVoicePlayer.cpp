/*
 * Speaks one character's lines through slots of SoundManager, and remembers the slot, path and
 * priority of the current line. A group request becomes a path through the group's shuffle order,
 * then joins the direct requests in Speak, which compares priorities and asks for a slot. Refresh
 * runs each frame while a line is held and around each new line: it forgets a finished line, and
 * starts the lip sync once the clip's length is known.
 */
#include "audio/CharacterVoicePlayer.h"

#include <numeric>

#include <fmt/format.h>

#include "audio/SoundManager.h"
#include "core/game/CharacterRecord.h"

namespace Qel {
namespace {

const Registered<CharacterVoicePlayer> registered;

// Works from the back and swaps each position with one drawn from those not yet settled, itself
// included, so that every order is equally likely.
void ShuffleEvenly(std::vector<int>& indices, Random& random) {
  for (int i = static_cast<int>(indices.size()) - 1; i > 0; --i) std::swap(indices[i], indices[random.Range(0, i + 1)]);
}

}  // namespace

void CharacterVoicePlayer::SetOwner(Ref<SceneObject> body, Game::CharacterId id) {
  owner = body;
  SetCharacterId(id);
}

void CharacterVoicePlayer::SetCharacterId(Game::CharacterId id) {
  characterId = id;
  // The stored indices count into the former character's lines. A new group of the same size would
  // pass the size check in GetRandomVoiceData and carry on the old order.
  randomVoiceTables.clear();
}

void CharacterVoicePlayer::SetActor(Ref<IVoiceActor> model) {
  actor = model;
  randomVoiceTables.clear();
}

void CharacterVoicePlayer::Play(std::string_view path) { Speak(path, nullptr, actor); }

void CharacterVoicePlayer::Play(VoiceGroupId groupId, Ref<IVoiceActor> voiceActor) {
  SpeakFrom(groupId, nullptr, voiceActor ? voiceActor : actor);
}

int CharacterVoicePlayer::PlayTimelineVoice(std::string_view path, const TimelineVoiceParam& param) {
  return Speak(path, &param, actor);
}

void CharacterVoicePlayer::PlayTimelineVoice(VoiceGroupId groupId, const TimelineVoiceParam& param) {
  SpeakFrom(groupId, &param, actor);
}

void CharacterVoicePlayer::SpeakFrom(VoiceGroupId groupId, const TimelineVoiceParam* param, Ref<IVoiceActor> mouth) {
  if (overrideVoiceGroupId && groupId == overrideVoiceGroupId->targetId) groupId = overrideVoiceGroupId->overrideId;
  // Drawing a path uses up its turn in the shuffle order, even if Speak then drops the line.
  if (const std::string_view path = GetRandomVoicePath(groupId); !path.empty()) Speak(path, param, mouth);
}

int CharacterVoicePlayer::Speak(std::string_view path, const TimelineVoiceParam* param, Ref<IVoiceActor> mouth) {
  if (!SoundManager::IsValid()) return SoundManager::InvalidSlotIndex;
  SoundManager& manager = *SoundManager::I();
  // A line that has ended must be forgotten before the comparison, or its priority would still
  // block new ones. With no line held the bar is 0, so a negative priority is dropped.
  Refresh(manager);
  const int32_t priority = manager.GetSoundDataVoicePriority(path);
  if (priority < currentVoicePriority) return SoundManager::InvalidSlotIndex;

  int slot;
  if (param) {
    slot = manager.PlayVoiceTimelineEvent(path, param->cutoffDistance, param->position, param->pitchInfo);
  } else {
    slot = owner ? manager.PlayVoice(path, owner->Position()) : manager.PlayVoice(path);
  }
  if (slot == SoundManager::InvalidSlotIndex) return slot;

  // The old line stops only now that the new one has a slot, so a failed request leaves it
  // playing. Stop also clears the fields that are set next.
  Stop();
  filePath = path;
  slotIndex = slot;
  currentVoicePriority = priority;
  waitingMouth = mouth;
  Refresh(manager);
  return slot;
}

void CharacterVoicePlayer::FrameStep() {
  if (IsPlaying() && SoundManager::IsValid()) Refresh(*SoundManager::I());
}

// Forgets a voice that is over, and moves the mouth for one that has begun.
void CharacterVoicePlayer::Refresh(SoundManager& manager) {
  if (!manager.IsPlayingVoice(slotIndex, filePath)) return Clear();
  if (waitingMouth) PlayLipSynch(manager);
}

void CharacterVoicePlayer::PlayLipSynch(SoundManager& manager) {
  const float duration = manager.GetVoiceDuration(slotIndex);
  // The exchange empties waitingMouth, so the lip sync starts once per line. Until the duration is
  // positive, the next Refresh tries again.
  if (duration > 0) std::exchange(waitingMouth, {})->SetLipSynch(manager.GetVoiceVowel(filePath), duration);
}

void CharacterVoicePlayer::Stop() {
  if (SoundManager::IsValid()) SoundManager::I()->StopVoice(slotIndex);
  Clear();
}

void CharacterVoicePlayer::Clear() {
  filePath.clear();
  slotIndex = SoundManager::InvalidSlotIndex;
  currentVoicePriority = 0;
  waitingMouth = {};
}

const SoundDataVoice* CharacterVoicePlayer::GetRandomVoiceData(VoiceGroupId groupId) {
  if (!SoundManager::IsValid()) return nullptr;
  SoundManager& manager = *SoundManager::I();
  const std::span<const SoundDataVoice> lines = manager.GetGroupVoiceDataList(characterId, groupId);
  if (lines.empty()) return nullptr;

  auto& [indices, currentIndex] = randomVoiceTables[groupId];
  const int count = static_cast<int>(lines.size());
  // True for a new, empty table and for a group whose size has changed, so no index can lie beyond
  // the list. With three lines shuffled to 2, 0, 1, three calls return those lines, and the fourth
  // finds currentIndex at 3 and shuffles again.
  if (indices.size() != lines.size()) {
    indices.resize(count);
    std::iota(indices.begin(), indices.end(), 0);
    ShuffleEvenly(indices, manager.random);
    currentIndex = 0;
  } else if (currentIndex == indices.size()) {
    const int playedLast = indices.back();
    ShuffleEvenly(indices, manager.random);
    if (count > 1 && indices[0] == playedLast) std::swap(indices[0], indices[manager.random.Range(1, count - 1)]);
    currentIndex = 0;
  }
  return &lines[indices[currentIndex++]];
}

std::string_view CharacterVoicePlayer::GetRandomVoicePath(VoiceGroupId groupId) {
  const SoundDataVoice* const line = GetRandomVoiceData(groupId);
  return line ? line->filePath : std::string_view();
}

std::string CharacterVoicePlayer::MakeGangVoiceFilePath(std::string_view fileName, bool isBattle) const {
  const Game::CharacterRecord* const gang = Game::CharacterRoster::GetRecordById(characterId);
  if (!gang) return {};
  const std::string folder = isBattle ? gang->VoiceBattleRootPath() : gang->VoiceHomeRootPath();
  // No separator is added: folder "a/", name "b" and file "skill_charge_end00" give
  // "a/b01_skill_charge_end00".
  return fmt::format("{}{}01_{}", folder, gang->CharacterName(), fileName);
}

}  // namespace Qel
