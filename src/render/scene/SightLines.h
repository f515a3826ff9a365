#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace Qel {

class MeshRenderer;

// Lines that must stay free, and whatever crosses one.
class SightLines {
 public:
  void Clear() { lines.clear(); }
  void Add(const Vec3& from, const Vec3& to);
  // Whether a triangle of its mesh, seen from either side, lies across a line.
  bool AreCrossedBy(const MeshRenderer& renderer) const;

 private:
  struct Line {
    Vec3 from;
    Vec3 way;
  };

  std::vector<Line> lines;
  Bounds bounds;
};

}  // namespace Qel
