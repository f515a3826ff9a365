/*
 * Evaluates curves and colour gradients over time. Both find the first key after the time by
 * binary search, so keys must be sorted by time, and both hold the end values outside the range.
 */
#include "engine/base/Curve.h"

#include <algorithm>

namespace Qel {
namespace {

float Wrapped(const Curve& curve, float time) {
  const float start = curve.keys.front().time;
  const float length = curve.EndTime() - start;
  // Clamp needs no change here, as Evaluate holds the end values. A length of zero can't be
  // repeated.
  if (curve.wrap == Curve::Wrap::Clamp || length <= 0) return time;
  if (curve.wrap == Curve::Wrap::Loop) return start + Repeat(time - start, length);
  // Runs forwards, then backwards: with keys from 0 to 2, time 3 gives 2 - |3 - 2| = 1.
  return start + length - std::abs(Repeat(time - start, 2 * length) - length);
}

float Hermite(const Curve::Key& from, const Curve::Key& to, float time) {
  // This is above zero, because Evaluate picks keys with from.time <= time < to.time.
  const float span = to.time - from.time;
  const float t = (time - from.time) / span;
  const float rest = 1 - t;
  // Between equal values without tangents, this is exactly that value.
  return from.value + (to.value - from.value) * t * t * (3 - 2 * t) +
         span * t * rest * (rest * from.outTangent - t * to.inTangent);
}

}  // namespace

Curve Curve::Through(const std::vector<Vec2>& points) {
  Curve curve;
  curve.keys.reserve(points.size());
  for (const Vec2& point : points) {
    Key key{point.x, point.y};
    // Points at the same time get no slope, which would divide by zero, and make a step.
    if (!curve.keys.empty() && key.time > curve.keys.back().time) {
      Key& previous = curve.keys.back();
      // With the slope as the tangent at both ends, Hermite gives a straight line.
      previous.outTangent = key.inTangent = (key.value - previous.value) / (key.time - previous.time);
    }
    curve.keys.push_back(key);
  }
  return curve;
}

float Curve::Evaluate(float time) const {
  if (keys.empty()) return 0;
  time = Wrapped(*this, time);
  const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  if (next == keys.begin()) return keys.front().value;
  if (next == keys.end()) return keys.back().value;
  return Hermite(next[-1], *next, time);
}

Color Gradient::Evaluate(float time) const {
  if (stops.empty()) return {};
  const auto next = std::ranges::upper_bound(stops, time, {}, &Stop::time);
  if (next == stops.begin()) return stops.front().color;
  if (next == stops.end()) return stops.back().color;
  return Lerp(next[-1].color, next->color, InverseLerp(next[-1].time, next->time, time));
}

}  // namespace Qel
