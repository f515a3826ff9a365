#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

// Rounding and wrapping, exactly as the rules of the game count on them.
namespace Qel {

inline constexpr float FloatEpsilon = std::numeric_limits<float>::denorm_min();

// These four give 0 for NaN, and the nearest integer there is for what is too large.
int32_t Ceil(float value);
int32_t Floor(float value);
int32_t Round(float value);  // halves go to the even neighbour
int64_t FloorToLong(double value);

// The next multiple of `unit` at or above `source`; 0 if `unit` is.
int32_t CeilToInt(int32_t source, int32_t unit);
// How many decimal digits it has; 1 below zero.
int GetDigit(int32_t number);
// '?' for what is no digit.
constexpr char ToChar(int digit) { return digit >= 0 && digit <= 9 ? static_cast<char>('0' + digit) : '?'; }

// These two wrap around where they overflow.
constexpr int32_t WrappingAdd(int32_t a, int32_t b) {
  return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
int32_t Pow(int32_t value, int32_t power);

// For smoothing that is the same at every frame rate: the share of the remaining way that a step covers, if a sixtieth
// of a second covers `share`.
inline float ShareOfStep(float share, float deltaSeconds) {
  return share >= 1 ? 1 : 1 - std::pow(1 - share, deltaSeconds * 60);
}

constexpr float Percentage(float rate) { return rate * 100; }
inline bool ApproximatelyZero(float value) { return std::abs(value) <= FloatEpsilon; }
// Wraps into (-limit, limit].
float RepeatSigned(float value, float limit);
inline float RepeatSigned180(float degrees) { return RepeatSigned(degrees, 180); }
// Wraps what lies outside min ... max, as a range of whole numbers would: it counts as max - min + 1 wide.
float LimitLoopFloat(float value, float min, float max);

// Both ends included.
template <class T>
constexpr bool InBetween(const T& value, const T& min, const T& max) {
  return min <= value && value <= max;
}

}  // namespace Qel
