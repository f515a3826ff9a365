/*
 * Plays sounds in a fixed set of slots and hands out handles that expire with their sound. Play
 * picks a slot, clears it, gives it a new handle, and starts the clip at once or after loading.
 * Every later call with a handle goes through SourceOf, which compares it with the slot's current
 * one. Each slot keeps a copy of its sound's record, so that volumes can be worked out anew at any
 * time.
 */
#include "audio/SoundPool.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/AudioListener.h"

namespace Qel {
namespace {

constexpr int HandleLimit = 1 << 30;  // a multiple of MaxSlots, so that the index survives the wrap

}  // namespace

SoundPool::SoundPool(const std::vector<Ref<AudioSource>>& sources, Ref<SoundClips> clips) : clips(clips) {
  for (int index = 0; index < std::min<int>(std::ssize(sources), MaxSlots); ++index) {
    // Handles start one step below zero, so the first sound gets the bare index: slot 3 goes from
    // -253 to 3, then 259, then 515. The remainder by MaxSlots is 3 each time.
    slots.push_back({sources[index], index - MaxSlots});
  }
}

std::optional<int> SoundPool::Play(const SoundData3DBase& data, const Request& request) {
  // Checked before a slot is chosen, so a file that cannot play does not push out another sound.
  if (clips->HasFailed(request.file)) return std::nullopt;
  Slot* const slot = ChooseSlot(data.priority);
  if (!slot) return std::nullopt;
  slot->Stop();
  slot->handle = (slot->handle + MaxSlots) % HandleLimit;
  slot->data = data;

  const SoundOptions& options = request.options;
  AudioSource& source = *slot->source;
  source.bus = BusName(options.mixer == SoundDefine::Mixer::Auto ? data.mixer : options.mixer);
  source.loop = options.isLoop;
  source.volume = VolumeOf(data);
  source.pitch = request.pitch;
  source.spatialBlend = options.position ? data.spatialBlend : 0;
  if (request.rolloff) source.rolloff = *request.rolloff;
  source.object->SetPosition(options.position ? *options.position : AudioListener::Pose().position);

  source.clip = clips->FindEffect(request.file);
  if (source.clip) {
    source.PlayScheduled(request.startTime);
  } else {
    slot->loading = PlayWhenLoaded(slot->source, request.file, request.startTime).EndWith(this);
  }
  return slot->handle;
}

SoundPool::Slot* SoundPool::ChooseSlot(int32_t priority) {
  if (const auto free = std::ranges::find_if_not(slots, &Slot::IsBusy); free != slots.end()) return &*free;
  if (!std::exchange(hasReportedFull, true)) Log::Info("all {} sound slots are busy: priorities decide", slots.size());
  // Among equal priorities the first slot is taken, and an equal priority may be replaced. With 5,
  // 2 and 2 busy, a new 2 takes the second slot and a new 1 is refused.
  const auto least = std::ranges::min_element(slots, {}, [](const Slot& slot) { return slot.data.priority; });
  return least == slots.end() || least->data.priority > priority ? nullptr : &*least;
}

// The path is taken by value, because the request only refers to its string and may be gone when
// the load finishes.
Task<> SoundPool::PlayWhenLoaded(Ref<AudioSource> source, std::string filePath, double startTime) {
  const AssetRef<AudioClip> clip = co_await clips->LoadEffect(std::move(filePath));
  source->clip = clip;
  source->PlayScheduled(startTime);
}

void SoundPool::Slot::Stop() {
  // Cancelled first, or a load that finishes later would start its sound in a slot that was
  // stopped or given to another.
  std::exchange(loading, {}).Cancel();
  source->Stop();
  source->clip = nullptr;
}

void SoundPool::Stop(int handle) {
  if (SourceOf(handle)) slots[handle % MaxSlots].Stop();
}

void SoundPool::Stop(std::string_view filePath) {
  for (Slot& slot : slots) {
    if (slot.data.filePath == filePath) slot.Stop();
  }
}

void SoundPool::StopAll() {
  for (Slot& slot : slots) slot.Stop();
}

void SoundPool::SetMasterVolume(float volume) {
  masterVolume = volume;
  ApplyVolumes();
}

void SoundPool::SetSilent(bool silent) {
  isSilent = silent;
  ApplyVolumes();
}

void SoundPool::ApplyVolumes() {
  for (const Slot& slot : slots) slot.source->volume = VolumeOf(slot.data);
}

AudioSource* SoundPool::SourceOf(int handle) const {
  // Negative handles must go first, since their remainder would be a negative index.
  if (handle < 0 || handle % MaxSlots >= std::ssize(slots)) return nullptr;
  const Slot& slot = slots[handle % MaxSlots];
  return slot.handle == handle && slot.IsBusy() ? &*slot.source : nullptr;
}

bool SoundPool::IsPlaying(int handle, std::string_view filePath) const {
  return SourceOf(handle) && slots[handle % MaxSlots].data.filePath == filePath;
}

bool SoundPool::IsPlaying(std::string_view filePath) const {
  // A slot keeps its record after the sound ends, so a matching path alone does not prove that it
  // plays.
  return std::ranges::any_of(slots, [&](const Slot& slot) { return slot.data.filePath == filePath && slot.IsBusy(); });
}

}  // namespace Qel
