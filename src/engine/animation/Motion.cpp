/*
 * Turns a tree of blends into a flat list of weighted clips. Link resolves parameter names and
 * clips to indexes, and must run before Collect, which only looks these up.
 */
#include "engine/animation/Motion.h"

namespace Qel {

void Motion::Fields(FieldVisitor& f) {
  f("clip", clip);
  f("blendBy", blendBy);
  f("children", children);
  f("at", at);
}

void Motion::Link(const AnimatorParameters& parameters, ClipSlots& slots) {
  if (clip) {
    // A clip that several motions play gets one slot: with A and B in the list, B finds 1, while a
    // new C gets 2 and is appended.
    slot = std::ranges::find(slots, clip) - slots.begin();
    if (slot == slots.size()) slots.push_back(clip);
  }
  if (children.empty()) return;
  if (blendBy.empty() || blendBy.size() > 2) throw JsonError("'blendBy' names one or two parameters");
  if (children.size() > BlendSpace::MostPoints) throw JsonError("a blend has too many children");
  for (const std::string& name : blendBy) parameterIndexes.push_back(parameters.IndexOf(name));

  std::vector<Vec2> places;
  for (Motion& child : children) {
    if (child.at.size() != blendBy.size()) throw JsonError("'at' needs a number for each name in 'blendBy'");
    places.emplace_back(child.at[0], child.at.size() > 1 ? child.at[1] : 0);
    if (!IsFinite(Vec3(places.back(), 0))) throw JsonError("'at' is out of range");
    child.Link(parameters, slots);
  }
  space = BlendSpace(std::move(places));
}

void Motion::Collect(std::span<const float> values, float weight, RecycledVector<WeightedSlot>& clips) const {
  if (children.empty()) {
    if (clip) clips.push_back({slot, weight});
    return;
  }
  // One parameter leaves the second coordinate at 0, as in Link, so the place lies on the
  // children's line.
  const Vec2 place(values[parameterIndexes[0]], parameterIndexes.size() > 1 ? values[parameterIndexes[1]] : 0);
  for (const BlendSpace::Share& share : space.SharesAt(place)) {
    // Weights multiply on the way down: a share of 0.5 inside a share of 0.4 gives 0.2.
    if (share.weight > 0) children[share.point].Collect(values, weight * share.weight, clips);
  }
}

}  // namespace Qel
