#pragma once

#include <array>
#include <bit>

#include "engine/physics/detail/Bullet.h"
#include "engine/scene/Layers.h"

namespace Qel::Detail {

struct Fixture;

// Finds fixtures by place, for queries and triggers. Each layer has a tree of boxes, so that a ray at the ground
// never meets a hit box. Any number of threads may search while none changes it. The world owns it.
class ColliderTrees {
 public:
  using Leaf = btDbvtNode;

  Leaf* Insert(Fixture& fixture, int layer, const Bounds& bounds);
  void Move(Leaf* leaf, int layer, const Bounds& bounds);
  void Remove(Leaf* leaf, int layer);
  // Rebuilds the trees that have grown a lot, as after a stage is loaded.
  void Balance();

  template <class Visit>
  void ForEachWithin(const Bounds& bounds, LayerMask layers, Visit visit) const {
    const btDbvtVolume volume = VolumeOf(bounds);
    ForEachRoot(layers, [&](const Leaf& root) { Within(root, volume, visit); });
  }

  // Those that a box of `halfSize` may meet on its way, the near ones first. `visit` may shorten the reach.
  template <class Visit>
  void ForEachAlong(const Ray& ray, const Vec3& halfSize, const float& reach, LayerMask layers, Visit visit) const {
    const Course course(ray, halfSize);
    ForEachRoot(layers, [&](const Leaf& root) {
      if (course.Entry(root) <= reach) Along(root, course, reach, visit);
    });
  }

 private:
  struct Course {
    Course(const Ray& ray, const Vec3& halfSize);

    // Infinite if it misses.
    float Entry(const Leaf& node) const {
      const Vec3 toMin = (FromBullet(node.volume.Mins()) - front) * slowness;
      const Vec3 toMax = (FromBullet(node.volume.Maxs()) - back) * slowness;
      const Vec3 in = glm::min(toMin, toMax);
      const Vec3 out = glm::max(toMin, toMax);
      const float entry = std::max(std::max(in.x, in.y), std::max(in.z, 0.0f));
      return entry <= std::min(std::min(out.x, out.y), out.z) ? entry : std::numeric_limits<float>::infinity();
    }

    Vec3 front, back;  // the moved box's highest and lowest corner
    Vec3 slowness;     // 1 / direction
  };

  static btDbvtVolume VolumeOf(const Bounds& bounds) {
    return btDbvtVolume::FromCE(ToBullet(bounds.center), ToBullet(bounds.extents));
  }

  template <class Visit>
  void ForEachRoot(LayerMask layers, Visit visit) const {
    for (uint32_t bits = (layers & occupied).bits; bits != 0; bits &= bits - 1) {
      visit(*trees[std::countr_zero(bits)].m_root);
    }
  }

  template <class Visit>
  static void Within(const Leaf& node, const btDbvtVolume& volume, Visit& visit) {
    if (!Intersect(node.volume, volume)) return;
    if (node.isleaf()) return visit(*static_cast<Fixture*>(node.data));
    for (const Leaf* child : node.childs) Within(*child, volume, visit);
  }

  template <class Visit>
  static void Along(const Leaf& node, const Course& course, const float& reach, Visit& visit) {
    if (node.isleaf()) return visit(*static_cast<Fixture*>(node.data));
    const float entries[] = {course.Entry(*node.childs[0]), course.Entry(*node.childs[1])};
    const int nearer = entries[1] < entries[0];
    for (const int child : {nearer, 1 - nearer}) {
      if (entries[child] <= reach) Along(*node.childs[child], course, reach, visit);
    }
  }

  std::array<btDbvt, Layers::Count> trees;
  std::array<int, Layers::Count> balancedSizes{};
  LayerMask occupied;
  LayerMask grown;
};

}  // namespace Qel::Detail
