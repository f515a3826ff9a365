#include "engine/physics/detail/ColliderTrees.h"

namespace Qel::Detail {
namespace {

constexpr float Slack = 0.25f;  // a margin around moving colliders, so that most moves don't change the tree
constexpr float Skin = 1e-3f;   // so that a ray along a face doesn't miss it
constexpr int SmallTree = 16;

}  // namespace

ColliderTrees::Course::Course(const Ray& ray, const Vec3& halfSize)
    : front(ray.origin + halfSize + Skin), back(ray.origin - halfSize - Skin) {
  constexpr float Never = 1e20f;  // not infinity, which times 0 is NaN
  slowness = glm::clamp(1.0f / ray.direction, -Never, Never);
}

ColliderTrees::Leaf* ColliderTrees::Insert(Fixture& fixture, int layer, const Bounds& bounds) {
  occupied = occupied | LayerMask::Of(layer);
  if (trees[layer].m_leaves > 2 * balancedSizes[layer] + SmallTree) grown = grown | LayerMask::Of(layer);
  return trees[layer].insert(VolumeOf(bounds), &fixture);
}

void ColliderTrees::Move(Leaf* leaf, int layer, const Bounds& bounds) {
  btDbvtVolume volume = VolumeOf(bounds);
  trees[layer].update(leaf, volume, Slack);
}

void ColliderTrees::Remove(Leaf* leaf, int layer) {
  trees[layer].remove(leaf);
  balancedSizes[layer] = std::min(balancedSizes[layer], trees[layer].m_leaves);
  if (trees[layer].empty()) occupied = occupied & ~LayerMask::Of(layer);
}

void ColliderTrees::Balance() {
  for (; grown.bits != 0; grown.bits &= grown.bits - 1) {
    const int layer = std::countr_zero(grown.bits);
    trees[layer].optimizeTopDown();
    balancedSizes[layer] = trees[layer].m_leaves;
  }
}

}  // namespace Qel::Detail
