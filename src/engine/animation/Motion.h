#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AnimatorParameters.h"
#include "engine/animation/BlendSpace.h"
#include "engine/base/Recycled.h"

namespace Qel {

// The clips of one controller, each once. An animator has its own copy, in which it may replace some.
using ClipSlots = std::vector<AssetRef<AnimationClip>>;

struct WeightedSlot {
  size_t slot;
  float weight;
};

// What a state plays: nothing, a clip, or a blend of other motions by one or two parameters.
struct Motion {
  void Fields(FieldVisitor& f);
  // Finds its parameters, and gives its clips their slots. Throws JsonError.
  void Link(const AnimatorParameters& parameters, ClipSlots& slots);
  // Adds its clips, with weights that add up to `weight`.
  void Collect(std::span<const float> values, float weight, RecycledVector<WeightedSlot>& clips) const;

  AssetRef<AnimationClip> clip;
  std::vector<std::string> blendBy;
  std::vector<Motion> children;
  std::vector<float> at;  // as a child: the values of its parent's parameters at which it plays alone

 private:
  size_t slot = 0;
  std::vector<size_t> parameterIndexes;
  BlendSpace space;
};

}  // namespace Qel
