// SoundManager's sound effects, voices and emitters.

#include <algorithm>
#include <stdexcept>

#include "audio/SeEmitter.h"
#include "audio/SoundManager.h"
#include "audio/SoundPool.h"
#include "audio/SoundTables.h"
#include "engine/sound/AudioListener.h"

namespace Qel {

// Turns requests for effects and voices, given by path, into handles of sounds in two pools. The
// public overloads check the path, look up its record, gather the options and end in this one
// Play, which settles rolloff, distance, pitch and take before the pool picks a slot.
// InvalidSlotIndex means that nothing started. Callers keep the handle for later calls, and the
// pool ignores it once its sound is over. UpdateSe decides apart from these requests which of the
// enabled emitters sound, and the getters at the end only read the tables of voices.
int SoundManager::Play(SoundPool& pool, const SoundData3DBase& data, const SoundOptions& options, double startTime) {
  // A curve type without an entry falls back to defaultRolloff, so the pool always receives a
  // rolloff from here.
  const auto curve = std::ranges::find(source3dInfos, data.curveType, &Source3DSettings::curveType);
  const Rolloff& rolloff = curve == source3dInfos.end() ? defaultRolloff : curve->rolloff;
  if (options.position) {
    const float distance = glm::distance(*options.position, AudioListener::Pose().position);
    // A loop may come closer, but a single sound that nobody can hear from here must not cost another its slot.
    constexpr float Inaudible = 0.002f;
    // A blend below 1 leaves a part of the sound in 2D, which distance does not weaken, so such a
    // sound counts as heard however far away it is.
    const bool isHeard = options.isLoop || data.spatialBlend < 1 || rolloff.GainAt(distance) > Inaudible;
    // The cutoff holds for loops too. With a cutoff of 50, a sound at exactly 50 still plays and
    // one at 50.1 does not.
    const bool isCutOff = options.cutoffDistance && distance > *options.cutoffDistance;
    if (!isHeard || isCutOff) return InvalidSlotIndex;
  }
  // A requested pitch replaces the record's random pitch; the two are not combined.
  const float pitch = options.pitch ? *options.pitch : data.DrawPitch(random);
  return pool.Play(data, {options, data.DrawTake(random), pitch, &rolloff, startTime}).value_or(InvalidSlotIndex);
}

int SoundManager::PlaySe(std::string_view filePath, bool isLoop, Mixer mixer) {
  return PlaySe(filePath, SoundOptions{.isLoop = isLoop, .mixer = mixer});
}

int SoundManager::PlaySe(std::string_view filePath, const Vec3& worldPosition, bool isLoop, Mixer mixer) {
  return PlaySe(filePath, SoundOptions{.position = worldPosition, .isLoop = isLoop, .mixer = mixer});
}

int SoundManager::PlaySe(std::string_view filePath, const SoundOptions& options) {
  // The record is dereferenced without a test of its own, so Accepts has to come first.
  return Accepts(filePath) ? Play(*effects, *GetSoundDataSe(filePath), options) : InvalidSlotIndex;
}

int SoundManager::PlaySeTimelineEvent(std::string_view filePath, float cutoffDistance, const Vec3& worldPosition,
                                      bool isLoop, const PitchInfo& pitch) {
  if (!Accepts(filePath)) return InvalidSlotIndex;
  const SoundDataSe& data = *GetSoundDataSe(filePath);
  // The mixer is left at Auto, so the pool uses the one in the sound's record.
  return Play(*effects, data, {worldPosition, cutoffDistance, data.TimelineEventPitchRandom(random, pitch), isLoop});
}

// Lets a loop run to the end of its current pass and schedules the closing sound for that moment.
// Returns the handle of the closing sound, not of the loop.
int SoundManager::PlayLoopEndSe(int loopSlotIndex, std::string_view loopFilePath, std::string_view filePath,
                                float cutoffDistance, Mixer mixer) {
  // The handle must still belong to this file and still loop. Since the flag is cleared below, a
  // second call for the same loop ends here and cannot start a second closing sound.
  if (!IsPlayingSe(loopSlotIndex, loopFilePath, /*isLoop=*/true)) return InvalidSlotIndex;
  AudioSource& loop = *effects->SourceOf(loopSlotIndex);
  if (!loop.IsPlaying()) {
    // The loop is still loading. Its owner considers it ended, so it must not start later.
    effects->Stop(loopSlotIndex);
    return InvalidSlotIndex;
  }
  // This comes before the check of the closing sound, so the loop ends even if nothing can follow
  // it.
  loop.loop = false;
  if (!Accepts(filePath)) return InvalidSlotIndex;

  SoundOptions options{.pitch = loop.pitch, .mixer = mixer};
  // The pool sets the blend to 0 for a sound without a position, so a value above 0 shows that the
  // loop was placed in the world. The closing sound then starts where the loop is now, not where
  // it began.
  if (loop.spatialBlend > 0) {
    options.position = loop.object->Position();
    // A cutoff of 0 stands for the player's common setting.
    options.cutoffDistance = cutoffDistance == 0 ? commonSettings->player.seCutoffDistance : cutoffDistance;
  }
  return Play(*effects, *GetSoundDataSe(filePath), options, loop.PassEndTime());
}

void SoundManager::StopSe(int slotIndex) { StopSound(SoundType::Se, slotIndex); }

void SoundManager::StopSe(std::string_view filePath) {
  if (IsReady()) effects->Stop(filePath);
}

// Meant for callers whose handle may be out of date: the slot is stopped only if it still holds
// this file.
void SoundManager::StopSeIff(int slotIndex, std::string_view filePath) {
  if (IsReady() && effects->IsPlaying(slotIndex, filePath)) effects->Stop(slotIndex);
}

void SoundManager::StopAllSes() {
  if (!IsReady()) return;
  // Clear the emitters first, or they would restart their loops.
  ForEachEnabled<SeEmitter>([](SeEmitter& emitter) { emitter.Clear(); });
  effects->StopAll();
}

bool SoundManager::IsPlayingSe(int slotIndex, std::string_view filePath, bool isLoop) const {
  // The order matters: SourceOf is null for a sound that is over, and the pool's IsPlaying rules
  // that out before the dereference.
  return IsReady() && effects->IsPlaying(slotIndex, filePath) && effects->SourceOf(slotIndex)->loop == isLoop;
}

bool SoundManager::IsPlayingSe(std::string_view filePath) const { return IsReady() && effects->IsPlaying(filePath); }

void SoundManager::UpdateSeVoicePosition(int slotIndex, const Vec3& worldPosition, SoundType type) {
  const SoundPool* const pool = PoolOf(type);
  // Both the pool and the source can be null, so a handle whose sound has ended moves nothing.
  if (AudioSource* const source = pool ? pool->SourceOf(slotIndex) : nullptr)
    source->object->SetPosition(worldPosition);
}

std::string_view SoundManager::GetWalkGroundSeFilePath(Game::CharacterId characterId, Game::StageMaterial material,
                                                       int index) const {
  return tables->footsteps.Get(characterId, material, index);
}

// Emitters that allow duplication all start. Of the others, the nearest of each sound plays and the rest are parked.
void SoundManager::UpdateSe() {
  // Finds the group of an emitter by file path. A group has no key of its own; the path of its
  // nearest emitter serves as one.
  const auto groupOf = [this](const SeEmitter& emitter) {
    return std::ranges::find(groupedSeEmitters, emitter.FilePath(),
                             [](const EmitterGroup& group) { return group.nearest->FilePath(); });
  };
  groupedSeEmitters.clear();
  ForEachEnabled<SeEmitter>([&](SeEmitter& emitter) {
    const bool isPlaying = emitter.IsPlaying(*this);
    // An emitter that already plays stays in the running even if it is no longer playable. One
    // that is neither must not enter a group, or it could take the place of one that can sound.
    if (!isPlaying && !emitter.IsPlayable(*this)) return;
    if (!emitter.IsExclusive()) {
      if (!isPlaying) emitter.Play(*this);
      return;
    }
    // Without a target there is no distance to rank by, so exclusive emitters stay as they are:
    // those that play go on, and no others start.
    if (!targetPosition) return;
    const Vec3 offset = emitter.object->Position() - *targetPosition;
    // Squared distances give the same order without a square root: 3 and 4 metres compare as 9 and
    // 16.
    EmitterGroup candidate{&emitter, SquaredLength(offset)};
    const auto group = groupOf(emitter);
    if (group == groupedSeEmitters.end()) return groupedSeEmitters.push_back(candidate);
    // After this line the candidate is the loser, whichever emitter came first. If the group holds
    // A at 16 and B arrives with 9, B moves into the group and A is stopped below. On a tie the
    // earlier emitter stays.
    if (candidate.squaredDistance < group->squaredDistance) std::swap(candidate, *group);
    candidate.nearest->Stop(*this, /*isCancelLoop=*/false);
  });
  // Winners start only after the walk, because a later emitter could still have been nearer. By
  // then the losers have been stopped.
  for (const EmitterGroup& group : groupedSeEmitters) {
    if (!group.nearest->IsPlaying(*this)) group.nearest->Play(*this);
  }
}

int SoundManager::PlayVoice(std::string_view filePath, const SoundOptions& options) {
  if (!Accepts(filePath)) return InvalidSlotIndex;
  // The caller's options are constant, so a copy is changed. Whatever was asked for, a voice does
  // not loop.
  SoundOptions once = options;
  once.isLoop = false;
  return Play(*voices, *GetSoundDataVoice(filePath), once);
}

int SoundManager::PlayVoice(std::string_view filePath, const Vec3& worldPosition) {
  return PlayVoice(filePath, SoundOptions{.position = worldPosition});
}

int SoundManager::PlayVoiceTimelineEvent(std::string_view filePath, const PitchInfo& pitch) {
  // The pitch is drawn from the record before PlayVoice can check the path, hence the separate
  // test for null.
  const SoundDataVoice* const data = GetSoundDataVoice(filePath);
  return data ? PlayVoice(filePath, SoundOptions{.pitch = data->TimelineEventPitchRandom(random, pitch)})
              : InvalidSlotIndex;
}

int SoundManager::PlayVoiceTimelineEvent(std::string_view filePath, float cutoffDistance, const Vec3& worldPosition,
                                         const PitchInfo& pitch) {
  if (!Accepts(filePath)) return InvalidSlotIndex;
  const SoundDataVoice& data = *GetSoundDataVoice(filePath);
  // This bypasses the other overload that clears isLoop, and relies on the default of false in
  // SoundOptions.
  return Play(*voices, data, {worldPosition, cutoffDistance, data.TimelineEventPitchRandom(random, pitch)});
}

void SoundManager::StopVoice(int slotIndex) { StopSound(SoundType::Voice, slotIndex); }

void SoundManager::StopVoice(std::string_view filePath) {
  if (IsReady()) voices->Stop(filePath);
}

void SoundManager::StopVoiceIff(int slotIndex, std::string_view filePath) {
  if (IsPlayingVoice(slotIndex, filePath)) voices->Stop(slotIndex);
}

void SoundManager::StopAllVoices() {
  if (IsReady()) voices->StopAll();
}

bool SoundManager::IsPlayingVoice(int slotIndex, std::string_view filePath) const {
  return IsReady() && voices->IsPlaying(slotIndex, filePath);
}

// Gives the length of the whole voice at its present pitch, not the time that is left. A clip of 3
// seconds at pitch 1.5 lasts 2 seconds.
float SoundManager::GetVoiceDuration(int slotIndex) const {
  const AudioSource* const source = IsReady() ? voices->SourceOf(slotIndex) : nullptr;
  // The clip is null while it loads, so 0 can also mean that the length is not known yet.
  if (!source || !source->clip) return 0;
  // The lower bound on the pitch keeps the division away from zero.
  return static_cast<float>(source->clip->Seconds()) / std::max(source->pitch, AudioSource::MinPitch);
}

int32_t SoundManager::GetSoundDataVoicePriority(std::string_view filePath) {
  // Only the empty path has a fallback; any other path must have a record.
  return filePath.empty() ? 0 : GetSoundDataVoice(filePath)->priority;
}

std::string_view SoundManager::GetVoiceVowel(std::string_view filePath) {
  return filePath.empty() ? std::string_view() : GetSoundDataVoice(filePath)->vowel;
}

std::span<const SoundDataVoice> SoundManager::GetGroupVoiceDataList(Game::CharacterId characterId,
                                                                    VoiceGroupId groupId) const {
  return tables->voiceGroups.Get(characterId, groupId);
}

int SoundManager::GetGroupVoiceCount(Game::CharacterId characterId, VoiceGroupId groupId) const {
  return static_cast<int>(GetGroupVoiceDataList(characterId, groupId).size());
}

const SoundDataVoice* SoundManager::GetGroupVoiceData(Game::CharacterId characterId, VoiceGroupId groupId,
                                                      int index) const {
  const std::span<const SoundDataVoice> lines = GetGroupVoiceDataList(characterId, groupId);
  // Valid indices run from 0 to the size minus 1: with three lines, 2 gives the last one, while 3
  // and -1 give null.
  return index >= 0 && index < std::ssize(lines) ? &lines[index] : nullptr;
}

std::string_view SoundManager::GetGroupVoiceFilePath(Game::CharacterId characterId, VoiceGroupId groupId,
                                                     int index) const {
  const SoundDataVoice* const line = GetGroupVoiceData(characterId, groupId, index);
  return line ? line->filePath : std::string_view();
}

std::string_view SoundManager::GetRandomVoiceFilePath(Game::CharacterId characterId, VoiceGroupId groupId) {
  const SoundDataVoice* const line = tables->voiceGroups.Draw(characterId, groupId, random);
  return line ? line->filePath : std::string_view();
}

float SoundManager::GetCooldownDuration(SoundDefine::SoundMotionGroup motionGroup) const {
  // Without the settings there is no cooldown at all.
  return voiceCooldownSetting ? voiceCooldownSetting->GetDuration(motionGroup) : 0;
}

// Gives the position in SoundMotionGroups, which need not equal the enum's own value. A group that
// is not listed throws instead of yielding an index past the end.
size_t SoundManager::GetMotionGroupEnumIndex(SoundDefine::SoundMotionGroup motionGroup) {
  const auto& groups = SoundDefine::SoundMotionGroups;
  const auto found = std::ranges::find(groups, motionGroup);
  if (found == std::end(groups)) throw std::out_of_range("there is no such motion group of voices");
  return found - std::begin(groups);
}

}  // namespace Qel
