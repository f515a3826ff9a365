/*
 * Measures a curve so that it can be followed at even speed. Evaluate takes a position counted in
 * segments, and AtShare finds that position for a share of the length, using the table that
 * Distances fills when first asked. Point and Direction then carry the sample into world space,
 * while the table stays in the object's space.
 */
#include "engine/animation/Spline.h"

#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"

namespace Qel {
namespace {

const Registered<Spline> registered;

constexpr int StepsPerSegment = 32;

}  // namespace

void Spline::Fields(FieldVisitor& f) {
  f("points", points);
  f("isClosed", isClosed);
}

void Spline::SetPoints(std::vector<Vec3> newPoints, bool closed) {
  points = std::move(newPoints);
  isClosed = closed;
  // The table belongs to the old points; empty means that it must be measured again.
  distances.clear();
}

Vec3 Spline::Point(float t) const { return object->PointToWorld(AtShare(t).point); }

Vec3 Spline::Direction(float t) const {
  return Normalized(TransformVector(object->LocalToWorld(), AtShare(t).tangent));
}

float Spline::Length() const { return Distances().back() * object->WorldScale().x; }

// A cubic Hermite curve. The tangent at a point has the mean direction of the two segments that meet there and the
// length of the present one, so unevenly spaced points make no loops.
Spline::Sample Spline::Evaluate(float along) const {
  const int count = static_cast<int>(points.size());
  // Index -1 and those past the end do occur, for the tangents at the ends. A closed spline wraps
  // them around, an open one repeats its end point.
  const auto at = [&](int i) { return points[isClosed ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
  // The very end belongs to the last segment: with 4 open points, 3.0 gives index 2 and s = 1.
  const int index = std::min(static_cast<int>(along), count - (isClosed ? 1 : 2));
  const Vec3 from = at(index), chord = at(index + 1) - from;
  const auto tangentAt = [&](int i) {
    return Normalized(Normalized(at(i) - at(i - 1)) + Normalized(at(i + 1) - at(i))) * glm::length(chord);
  };
  const Vec3 out = tangentAt(index), in = tangentAt(index + 1);
  const Vec3 square = 3.0f * chord - 2.0f * out - in, cube = out + in - 2.0f * chord;
  const float s = along - static_cast<float>(index);
  return {from + s * (out + s * (square + s * cube)), out + s * (2.0f * square + 3.0f * s * cube)};
}

const std::vector<float>& Spline::Distances() const {
  if (!distances.empty()) return distances;
  distances.push_back(0);
  if (points.size() < 2) return distances;

  // 4 points make 3 segments and 96 steps if open, 4 and 128 if closed. The table has one entry
  // more, for the start.
  const int steps = static_cast<int>(points.size() - (isClosed ? 0 : 1)) * StepsPerSegment;
  Vec3 last = points.front();
  for (int step = 1; step <= steps; ++step) {
    const Vec3 next = Evaluate(static_cast<float>(step) / StepsPerSegment).point;
    distances.push_back(distances.back() + glm::distance(std::exchange(last, next), next));
  }
  return distances;
}

Spline::Sample Spline::AtShare(float t) const {
  if (points.size() < 2) return {points.empty() ? Vec3() : points.front(), {}};
  const std::vector<float>& table = Distances();
  const float distance = (isClosed ? Repeat(t, 1) : Clamp01(t)) * table.back();
  // Leaving out both ends of the table keeps after[-1] and *after valid, even if the distance is 0
  // or the whole length.
  const auto after = std::lower_bound(table.begin() + 1, table.end() - 1, distance);
  // With a table of 0, 1, 3, a distance of 2 lies halfway between entries 1 and 2, which gives
  // step 1.5.
  const float step = static_cast<float>(after - table.begin() - 1) + InverseLerp(after[-1], *after, distance);
  return Evaluate(step / StepsPerSegment);
}

}  // namespace Qel
