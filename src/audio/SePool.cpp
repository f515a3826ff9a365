/*
 * Plays sound effects on a fixed set of sources. Play picks a slot, empties it, sets up the source
 * from the sound's record and the request, and returns the index at once, while PlayWhenLoaded
 * starts the sound after its clip has loaded. A slot keeps its record after the sound ends, so the
 * queries check both the path and whether the slot is busy.
 */
#include "audio/SePool.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"

namespace Qel {

SePool::SePool(const std::vector<Ref<AudioSource>>& sources) {
  for (const Ref<AudioSource>& source : sources) slots.push_back({source});
}

std::optional<int> SePool::Play(const SoundDataSe& data, const Request& request) {
  const std::optional<int> slotIndex = ChooseSlot(data.priority);
  if (!slotIndex) return std::nullopt;
  // Also cancels a load still under way, which would otherwise start the old sound on the slot's
  // new settings.
  Stop(*slotIndex);

  Slot& slot = slots[*slotIndex];
  AudioSource& source = *slot.source;
  slot.data = data;
  source.bus = BusName(request.mixer == SoundDefine::Mixer::Auto ? data.mixer : request.mixer);
  source.loop = request.isLoop;
  source.volume = data.volume * masterVolume;
  source.pitch = data.DrawPitch(random);
  // Without a position the sound is not spatial, so the place left over from the slot's previous
  // sound doesn't matter.
  source.spatialBlend = request.worldPosition ? data.spatialBlend : 0;
  if (request.worldPosition) source.object->SetPosition(*request.worldPosition);
  slot.loading = PlayWhenLoaded(*slotIndex).EndWith(this);
  return slotIndex;
}

std::optional<int> SePool::ChooseSlot(int32_t priority) const {
  auto chosen = std::ranges::find_if_not(slots, &Slot::IsBusy);
  if (chosen == slots.end()) {
    // The first slot of the lowest priority is taken, and a tie goes to the new sound. With busy
    // slots of priority 5, 3 and 3, a request of 3 takes index 1, and a request of 2 gets none.
    chosen = std::ranges::min_element(slots, {}, [](const Slot& slot) { return slot.data.priority; });
    if (chosen == slots.end() || chosen->data.priority > priority) return std::nullopt;
  }
  return static_cast<int>(chosen - slots.begin());
}

Task<> SePool::PlayWhenLoaded(int slotIndex) {
  const AssetRef<AudioClip> clip = co_await clips->LoadEffect(slots[slotIndex].data.filePath);
  AudioSource& source = *slots[slotIndex].source;
  source.clip = clip;
  source.Play();
}

void SePool::Stop(int slotIndex) {
  if (!Has(slotIndex)) return;
  Slot& slot = slots[slotIndex];
  std::exchange(slot.loading, {}).Cancel();
  slot.source->Stop();
  slot.source->clip = nullptr;
}

bool SePool::IsPlaying(int slotIndex, std::string_view filePath) const {
  return Has(slotIndex) && slots[slotIndex].data.filePath == filePath && slots[slotIndex].IsBusy();
}

bool SePool::IsPlaying(std::string_view filePath) const {
  return std::ranges::any_of(slots, [&](const Slot& slot) { return slot.data.filePath == filePath && slot.IsBusy(); });
}

void SePool::SetMasterVolume(float volume) {
  masterVolume = volume;
  // Computed from the record's own volume, so that repeated changes don't add up.
  for (const Slot& slot : slots) slot.source->volume = slot.data.volume * masterVolume;
}

}  // namespace Qel
