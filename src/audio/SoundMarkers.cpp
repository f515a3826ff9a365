/*
 * Plays the sound cues of a timeline through SoundManager and describes their stored fields. The
 * receiver tells effects from voices, completes the path and keeps the handles of the loops it
 * started, so that it can stop them later.
 */
#include "audio/SoundMarkers.h"

#include <algorithm>

#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<SoundMarkerReceiver> registeredReceiver;
const RegisteredTrack<SoundMarkerTrack> registeredTrack;
const RegisteredMarker<SeMarker> registeredSe;
const RegisteredMarker<VoiceMarker> registeredVoice;

}  // namespace

void SoundMarker::Fields(FieldVisitor& f) {
  TimelineMarker::Fields(f);
  f("filePath", filePath);
}

void SeMarker::Fields(FieldVisitor& f) {
  SoundMarker::Fields(f);
  f("seType", type);
  // This must follow the read of the type, which it depends on.
  if (type != Type::Normal) once = true;
}

void VoiceMarker::Fields(FieldVisitor& f) {
  SoundMarker::Fields(f);
  f("voiceGroupId", voiceGroupId);
}

void SoundMarkerReceiver::Fields(FieldVisitor& f) { f("characterId", characterId); }

void SoundMarkerReceiver::OnPlaySound(const TimelineMarker& marker) {
  if (!SoundManager::IsValid()) return;
  if (const auto* const effect = dynamic_cast<const SeMarker*>(&marker)) return PlaySe(*effect);
  const auto* const voice = dynamic_cast<const VoiceMarker*>(&marker);
  if (!voice) return;
  SoundManager& manager = *SoundManager::I();
  if (voice->filePath.empty()) {
    manager.PlayVoice(manager.GetRandomVoiceFilePath(characterId, voice->voiceGroupId));
  } else {
    manager.PlayVoice(std::string(VoicePathRoot) + voice->filePath);
  }
}

void SoundMarkerReceiver::PlaySe(const SeMarker& marker) {
  const std::string path = std::string(SePathRoot) + marker.filePath;
  const bool isLoop = marker.type == SeMarker::Type::Loop;
  // A disabled receiver starts no loop, because the OnDisable that would stop it has already run.
  // A path that is already in the list is not started again, so a repeated cue does not stack
  // loops.
  if (isLoop && (!IsActiveAndEnabled() || std::ranges::find(loopSes, path, &Loop::filePath) != loopSes.end())) return;
  const int slotIndex = SoundManager::I()->PlaySe(path, isLoop);
  if (isLoop && slotIndex != SoundManager::InvalidSlotIndex) loopSes.push_back({slotIndex, path});
}

void SoundMarkerReceiver::StopLoopSe() {
  if (SoundManager::IsValid()) {
    for (const Loop& loop : loopSes) SoundManager::I()->StopSe(loop.slotIndex);
  }
  // The list is emptied even if the manager is gone, so that the same loops can start again later.
  loopSes.clear();
}

}  // namespace Qel
