#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace Qel {

// A function of one number, drawn through keys with tangents.
struct Curve {
  struct Key {
    float time = 0;
    float value = 0;
    float inTangent = 0;  // slopes, in value per time
    float outTangent = 0;
  };
  // What lies outside the keys: the nearest key's value, or the curve again.
  enum class Wrap { Clamp, Loop, PingPong };

  static Curve Constant(float value) { return {{{0, value}}}; }
  // Straight lines through (time, value) points.
  static Curve Through(const std::vector<Vec2>& points);

  // 0 for a curve without keys.
  float Evaluate(float time) const;
  float EndTime() const { return keys.empty() ? 0 : keys.back().time; }

  std::vector<Key> keys;  // by time
  Wrap wrap = Wrap::Clamp;
};

// Colours along a line, blended in between.
struct Gradient {
  struct Stop {
    float time = 0;
    Color color;
  };

  // White for a gradient without stops.
  Color Evaluate(float time) const;

  std::vector<Stop> stops;  // by time
};

}  // namespace Qel
