#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/AnimatedProperty.h"
#include "engine/base/Recycled.h"

namespace Qel {

// Blends clips in layers and writes the result into a tree of objects. An animator or a timeline's track owns it.
//
// Each evaluation is: for every layer from the bottom up, Add its clips and EndLayer; then Apply. What the clips don't
// cover in full is taken from the layers below, and at last from how the property was when it was first animated. A
// property that no clip covers any longer goes back to that once, and is then left alone.
class PoseMixer {
 public:
  // Paths of objects. A layer with a mask moves only these and what lies below them.
  using Mask = std::vector<std::string>;

  // A track whose target is missing is logged. `mask` is null, or must stay valid until Unbind.
  void Add(SceneObject& root, const AssetRef<AnimationClip>& clip, float seconds, float weight,
           const Mask* mask = nullptr);
  void EndLayer(float weight = 1);
  // The switches come last, as they may run any code, also code that evaluates this mixer again.
  void Apply();

  // Puts back what it has blended, and looks all paths up again when they are next needed.
  void Unbind();

 private:
  struct Channel {
    AnimatedProperty property;
    Vec4 rest;
    Vec4 value = rest;  // of the layers that have ended
    Vec4 sum;           // of this layer
    float weight = 0;
    bool isCovered = false;
    bool wasCovered = false;
    bool hasFailed = false;
  };
  struct Switch {
    AnimatedProperty property;
    Json rest;
    const Json* due = nullptr;    // null: not covered
    const Json* value = nullptr;  // of the layers that have ended
    const AnimationClip* clip = nullptr;
    const Json* heaviest = nullptr;  // of this layer
    const AnimationClip* heaviestClip = nullptr;
    float weight = 0;
    bool wasCovered = false;
    bool hasFailed = false;
  };
  struct BoundTrack {
    const Keyframes* keyframes;
    size_t index;
  };
  struct BoundClip {
    AssetRef<AnimationClip> clip;
    RecycledVector<BoundTrack> channels;
    RecycledVector<BoundTrack> switches;
  };
  // The two numbers of an object's id, and a property of it.
  using PropertyKey = std::tuple<uint32_t, uint32_t, std::string>;

  const BoundClip& Bind(SceneObject& root, const AssetRef<AnimationClip>& clip, const Mask* mask);
  void BindTrack(SceneObject& object, const AnimationClip::Track& track, BoundClip& bound);
  void ApplySwitch(Switch& entry);

  RecycledVector<Channel> channels;
  std::vector<std::shared_ptr<Switch>> switches;
  std::map<PropertyKey, size_t> channelIndexes;
  std::map<PropertyKey, size_t> switchIndexes;
  using ClipKey = std::pair<const AnimationClip*, const Mask*>;
  std::map<ClipKey, BoundClip, std::less<>, RecyclingAllocator<std::pair<const ClipKey, BoundClip>>> boundClips;
  uint64_t evaluations = 0;
};

}  // namespace Qel
