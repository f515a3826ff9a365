/*
 * Collects the enabled volumes that count for a camera, sorted by priority, and blends one effect
 * at a time from them on request. Of refills the one shared list, so a call for another camera
 * changes what an earlier caller still holds.
 */
#include "engine/volume/VolumeStack.h"

#include "engine/render/Camera.h"
#include "engine/scene/Search.h"

namespace Qel {

VolumeStack& VolumeStack::Of(const Camera& camera) {
  VolumeStack& stack = *I();
  stack.volumes.clear();
  const auto priorityOf = [](const Ref<Volume>& volume) { return volume->priority; };
  ForEachEnabled<Volume>([&](Volume& volume) {
    if (volume.weight > 0 && camera.volumeMask.Contains(volume.object->Layer())) {
      // Keeps the list sorted while it grows. A volume goes behind those of equal priority: a
      // second 0 lands between 0 and 1.
      stack.volumes.insert(std::ranges::upper_bound(stack.volumes, volume.priority, {}, priorityOf), &volume);
    }
  });
  return stack;
}

const VolumeComponent* VolumeStack::Blend(const VolumeComponentClass& kind) {
  VolumeComponent* result = nullptr;
  for (const Ref<Volume>& volume : volumes) {
    const VolumeProfile* profile = volume ? volume->ProfileInUse() : nullptr;
    const VolumeComponent* component = profile ? profile->Find(kind) : nullptr;
    if (!component || !component->active) continue;
    // The first active component resets the shared result to the defaults, so nothing of an
    // earlier blend shows through.
    if (!result) {
      result = &results->FindOrAdd(kind);
      result->CopyFrom(defaults->FindOrAdd(kind));
    }
    result->BlendTowards(*component, Clamp01(volume->weight));
  }
  return result;
}

}  // namespace Qel
