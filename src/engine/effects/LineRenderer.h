#pragma once

#include "engine/effects/RibbonRenderer.h"

namespace Qel {

// Draws a ribbon through the given points. Points that are not numbers (NaN) are skipped.
class LineRenderer : public RibbonRenderer {
 public:
  void Fields(FieldVisitor& f) override;

  std::vector<Vec3> points;
  bool useWorldSpace = true;  // if not, the points are in its object's space
  bool loop = false;

 private:
  size_t PathSize() const override { return points.size() + (loop && !points.empty()); }
  Vec3 PathPoint(size_t index) const override;
};

}  // namespace Qel
