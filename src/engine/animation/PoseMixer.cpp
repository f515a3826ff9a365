/*
 * Sums weighted samples for each property, lays the sums of the layers over each other, and writes
 * the outcome to the objects. Binding a clip gives each property it animates one channel, or one
 * switch if its value can't be blended, and clips that animate the same property share that entry
 * by index. EndLayer folds the sums of the present layer into the result so far and clears them
 * for the next layer. Apply hands out that result and sets the channels back to rest, ready for
 * the next evaluation.
 */
#include "engine/animation/PoseMixer.h"

#include "engine/base/Log.h"
#include "engine/scene/ObjectPath.h"

namespace Qel {
namespace {

// A rotation and its negative are the same, but only one of them blends the short way.
Vec4 Aligned(const Vec4& value, const Vec4& with, bool isRotation) {
  return isRotation && glm::dot(value, with) < 0 ? -value : value;
}

// No mask, or an empty one, lets everything through. A path that finds nothing admits no object.
bool IsInMask(SceneObject& root, const SceneObject& object, const PoseMixer::Mask* mask) {
  return !mask || mask->empty() || std::ranges::any_of(*mask, [&](const std::string& path) {
    const Ref<SceneObject> top = FindByPath(root, path);
    return top && object.IsBelow(*top);
  });
}

}  // namespace

const PoseMixer::BoundClip& PoseMixer::Bind(SceneObject& root, const AssetRef<AnimationClip>& clip, const Mask* mask) {
  // The mask is part of the key because it decides which tracks get bound. The entry stays even if
  // tracks fail, so a missing target is logged once and not at each Add.
  const auto [entry, isNew] = boundClips.try_emplace({clip.Get(), mask});
  BoundClip& bound = entry->second;
  if (!isNew) return bound;
  bound.clip = clip;
  bound.channels.reserve(clip->tracks.size());
  for (const AnimationClip::Track& track : clip->tracks) {
    try {
      const Ref<SceneObject> object = FindByPath(root, track.path);
      if (!object) throw std::runtime_error("there is no such object");
      if (IsInMask(root, *object, mask)) BindTrack(*object, track, bound);
    } catch (const std::exception& error) {
      Log::Error("{}: {} animates '{}:{}', but {}", root.Path(), clip->Describe(), track.path, track.property,
                 error.what());
    }
  }
  return bound;
}

void PoseMixer::BindTrack(SceneObject& object, const AnimationClip::Track& track, BoundClip& bound) {
  // Going by the object's id and not by the path lets tracks that reach one object by different
  // paths share an entry.
  const PropertyKey key(object.Identity().slot, object.Identity().generation, track.property);
  const AnimatedProperty property(object, track);
  if (property.IsSwitched()) {
    if (!switchIndexes.contains(key)) {
      // The rest is read only for a new key. A clip bound later would otherwise take an already
      // animated value for the rest.
      switches.push_back(std::make_shared<Switch>(property, property.ReadSwitched()));
      switchIndexes[key] = switches.size() - 1;
    }
    bound.switches.push_back({&track.keyframes, switchIndexes[key]});
  } else {
    if (!channelIndexes.contains(key)) {
      channels.push_back({property, property.Read()});
      channelIndexes[key] = channels.size() - 1;
    }
    // An index stays valid when the vector grows and moves its channels; a pointer would not.
    bound.channels.push_back({&track.keyframes, channelIndexes[key]});
  }
}

void PoseMixer::Add(SceneObject& root, const AssetRef<AnimationClip>& clip, float seconds, float weight,
                    const Mask* mask) {
  const BoundClip& bound = Bind(root, clip, mask);
  for (const BoundTrack& track : bound.channels) {
    Channel& channel = channels[track.index];
    // The first sample meets a sum of zero, so it keeps its sign, and later rotations are turned
    // to match it.
    channel.sum += Aligned(track.keyframes->At(seconds), channel.sum, channel.property.IsRotation()) * weight;
    channel.weight += weight;
  }
  for (const BoundTrack& track : bound.switches) {
    Switch& entry = *switches[track.index];
    // At equal weights the clip added last wins, as only a lighter one is passed over.
    if (weight < entry.weight) continue;
    entry.weight = weight;
    entry.heaviest = &track.keyframes->SwitchedAt(seconds);
    entry.heaviestClip = clip.Get();
  }
}

void PoseMixer::EndLayer(float weight) {
  for (Channel& channel : channels) {
    if (channel.weight == 0) continue;
    const Vec4 below = Aligned(channel.value, channel.sum, channel.property.IsRotation());
    // The sum already contains the clips' weights. If they add up to 0.6 and the layer's weight is
    // 0.5, then 1 - 0.6 * 0.5 = 0.7 of what lies below remains.
    channel.value = below * (1 - channel.weight * weight) + channel.sum * weight;
    channel.isCovered = true;
    channel.sum = {};
    channel.weight = 0;
  }
  for (const std::shared_ptr<Switch>& entry : switches) {
    // A switch can't be mixed, so a layer takes it over from half weight on, and below that leaves
    // it as it was.
    if (entry->heaviest && weight >= 0.5f) {
      entry->value = entry->heaviest;
      entry->clip = entry->heaviestClip;
    }
    entry->heaviest = nullptr;
    entry->weight = 0;
  }
}

void PoseMixer::Apply() {
  for (Channel& channel : channels) {
    const Vec4 value = std::exchange(channel.value, channel.rest);
    const bool isCovered = std::exchange(channel.isCovered, false);
    // An uncovered channel still has its rest as value, so the first evaluation without cover
    // writes the rest, and the following ones skip it.
    if (!std::exchange(channel.wasCovered, isCovered) && !isCovered) continue;
    try {
      if (!channel.hasFailed) channel.property.Write(value);
    } catch (...) {
      channel.hasFailed = true;
      Log::Failure(channel.property.Describe());
    }
  }
  // Collect all switches before applying any, so that a nested evaluation never sees half of them applied.
  const uint64_t evaluation = ++evaluations;
  for (const std::shared_ptr<Switch>& entry : switches) entry->due = std::exchange(entry->value, nullptr);
  // Writing a switch may run code that calls Apply or Unbind. Both change the counter, which ends
  // this loop, as its remaining work is out of date.
  for (size_t i = 0; i < switches.size() && evaluations == evaluation; ++i) {
    // This copy of the pointer keeps the switch alive if Unbind empties the vector meanwhile.
    const std::shared_ptr<Switch> entry = switches[i];
    ApplySwitch(*entry);
  }
}

void PoseMixer::ApplySwitch(Switch& entry) {
  const bool isCovered = entry.due != nullptr;
  if ((!std::exchange(entry.wasCovered, isCovered) && !isCovered) || entry.hasFailed) return;
  // Such an asset may have been unloaded by now.
  const bool restIsAnAsset = !isCovered && !AssetPathsIn(entry.rest).empty();
  if (restIsAnAsset) return;
  try {
    entry.property.WriteSwitched(isCovered ? *entry.due : entry.rest,
                                 [&entry](std::string_view path) { return entry.clip->NamedAsset(path); });
  } catch (...) {
    entry.hasFailed = true;
    Log::Failure(entry.property.Describe());
  }
}

void PoseMixer::Unbind() {
  for (const Channel& channel : channels) {
    // Channels that were not covered last time already have their rest back.
    if (channel.wasCovered && !channel.hasFailed) channel.property.Write(channel.rest);
  }
  // The counter must not start again at 0: an Apply still under way further up could then meet its
  // own number again and go on.
  const uint64_t next = evaluations + 1;
  *this = {};
  evaluations = next;
}

}  // namespace Qel
