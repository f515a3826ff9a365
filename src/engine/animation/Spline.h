#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Qel {

// A smooth curve through points in its object's space. The parameter `t` is the share of its length, from 0 to 1, so
// whatever moves along it with an even `t` has an even speed. Without points it is its object's position.
class Spline : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void SetPoints(std::vector<Vec3> newPoints, bool closed = false);
  // A closed spline leads back to its first point, and `t` wraps around. On an open one `t` is clamped.
  bool IsClosed() const { return isClosed; }

  // These three are in world space.
  Vec3 Point(float t) const;
  // Of length 1, or zero if the spline has no length.
  Vec3 Direction(float t) const;
  float Length() const;

 private:
  // A point and the tangent there.
  struct Sample {
    Vec3 point, tangent;
  };

  // The whole part of `along` is the index of a point; the fraction is the way to the next one.
  Sample Evaluate(float along) const;
  Sample AtShare(float t) const;
  const std::vector<float>& Distances() const;

  std::vector<Vec3> points;
  bool isClosed = false;
  mutable std::vector<float> distances;  // from the start to evenly spaced values of `along`; filled on first use
};

}  // namespace Qel
