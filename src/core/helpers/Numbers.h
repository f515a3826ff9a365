#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

// Rounding and wrapping. The game's rules depend on their exact behaviour.
namespace Qel {

inline constexpr float FloatEpsilon = std::numeric_limits<float>::denorm_min();

// These four return 0 for NaN, and clamp a value that doesn't fit into the integer type.
int32_t Ceil(float value);
int32_t Floor(float value);
int32_t Round(float value);  // halves go to the even neighbour
int64_t FloorToLong(double value);

// The next multiple of `unit` at or above `source`; 0 if `unit` is.
int32_t CeilToInt(int32_t source, int32_t unit);
// Returns the number of decimal digits, or 1 for a negative number.
int GetDigit(int32_t number);
// Returns '?' if `digit` is not 0 to 9.
constexpr char ToChar(int digit) { return digit >= 0 && digit <= 9 ? static_cast<char>('0' + digit) : '?'; }

// These two wrap around where they overflow.
constexpr int32_t WrappingAdd(int32_t a, int32_t b) {
  return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
int32_t Pow(int32_t value, int32_t power);

// Converts `share`, a smoothing factor defined for 1/60 s, to the factor for a step of the given length.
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
