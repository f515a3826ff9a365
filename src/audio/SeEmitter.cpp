/*
 * Moves a sound between two records, the reserved one and the playing one. Play turns the
 * reservation into the playing record, and Park turns a playing loop back into a reservation with
 * a waiting time. LateStep watches the playing record: it parks a loop that was lost or is out of
 * range, disables the emitter after a finished sound, and otherwise lets the sound follow the
 * object.
 */
#include "audio/SeEmitter.h"

#include "audio/SoundManager.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

const Registered<SeEmitter> registered;

constexpr float ParkedSeconds = 1;  // keeps a loop at the edge of its range from stuttering

}  // namespace

void SeEmitter::EmitInfo::Set(std::string_view path, bool loops, bool endsLoop) {
  filePath = path;
  slotIndex = SoundManager::InvalidSlotIndex;
  isLoop = loops;
  isLoopEnd = endsLoop;
}

void SeEmitter::Reserve(std::string_view filePath, bool isLoop) {
  SetEnabled(true);
  if (SoundManager::IsValid()) Stop(*SoundManager::I(), /*isCancelLoop=*/false);
  // Comes after Stop, which may park the old loop and so write its path into the reservation.
  reservingSeInfo.Set(filePath, isLoop, false);
}

void SeEmitter::ReserveLoopEnd(std::string_view filePath) {
  SetEnabled(true);
  // The playing record stays as it is, because Play needs the loop's slot and path to close it.
  reservingSeInfo.Set(filePath, /*loops=*/false, /*endsLoop=*/true);
}

void SeEmitter::Cancel() {
  if (SoundManager::IsValid()) Stop(*SoundManager::I(), /*isCancelLoop=*/true);
  // Stop has already cleared both records if there is a manager. This call covers the case without
  // one.
  Clear();
}

void SeEmitter::Clear() {
  playingSeInfo.Clear();
  reservingSeInfo.Clear();
}

bool SeEmitter::IsPlaying(const SoundManager& manager) const {
  // A pending loop end counts as not playing, even while its loop still sounds.
  return !reservingSeInfo.isLoopEnd && manager.IsPlayingSe(SlotIndex(), playingSeInfo.filePath, playingSeInfo.isLoop);
}

bool SeEmitter::IsPlayable(const SoundManager& manager) const {
  if (reservingSeInfo.isLoopEnd) return true;  // an ending sound stops its loop at any distance
  return !reservingSeInfo.filePath.empty() && safetyCooltime <= 0 && IsInRange(manager);
}

bool SeEmitter::IsInRange(const SoundManager& manager) const {
  if (option.distance <= 0 || !manager.targetPosition) return true;
  return glm::distance(*manager.targetPosition, object->Position()) <= option.distance;
}

void SeEmitter::Play(SoundManager& manager) {
  const EmitInfo& next = reservingSeInfo;
  int slotIndex;
  if (next.isLoopEnd) {
    slotIndex = manager.PlayLoopEndSe(SlotIndex(), playingSeInfo.filePath, next.filePath);
  } else if (option.enableWorldPosition) {
    slotIndex = manager.PlaySe(next.filePath, object->Position(), next.isLoop);
  } else {
    slotIndex = manager.PlaySe(next.filePath, next.isLoop);
  }
  // A failed start is recorded too, with its path but no slot. LateStep then finds it silent, and
  // parks a loop for another try or disables the emitter after a single sound. The copy must
  // precede the Clear below, since `next` refers to the reservation.
  playingSeInfo = next;
  playingSeInfo.slotIndex = slotIndex;
  reservingSeInfo.Clear();
}

void SeEmitter::Stop(SoundManager& manager, bool isCancelLoop) {
  // Asked before StopSe, because only a loop that was still sounding is parked.
  const bool wasPlaying = manager.IsPlayingSe(SlotIndex(), playingSeInfo.filePath, playingSeInfo.isLoop);
  if (wasPlaying) manager.StopSe(SlotIndex());
  if (isCancelLoop) return Clear();
  if (wasPlaying && playingSeInfo.isLoop) return Park();
  playingSeInfo.Clear();
}

void SeEmitter::Park() {
  // The path must be copied before the playing record is cleared.
  reservingSeInfo.Set(playingSeInfo.filePath, /*loops=*/true, /*endsLoop=*/false);
  playingSeInfo.Clear();
  safetyCooltime = ParkedSeconds;
}

void SeEmitter::LateStep() {
  if (safetyCooltime > 0) safetyCooltime -= Time::Delta();
  // A loop with a reserved ending is left alone here, so that it is neither parked nor stopped for
  // its distance before Play closes it.
  if (playingSeInfo.filePath.empty() || reservingSeInfo.isLoopEnd || !SoundManager::IsValid()) return;
  SoundManager& manager = *SoundManager::I();
  if (!IsPlaying(manager)) {
    // The owner may have ended the loop through the manager: then it plays its last pass, and must not come back.
    const bool isLastPass = manager.IsPlayingSe(SlotIndex(), playingSeInfo.filePath, /*isLoop=*/false);
    if (playingSeInfo.isLoop && !isLastPass) return Park();
    return SetEnabled(false);
  }
  if (!IsInRange(manager)) return Stop(manager, /*isCancelLoop=*/false);
  if (option.enableWorldPosition) manager.UpdateSeVoicePosition(SlotIndex(), object->Position());
}

}  // namespace Qel
