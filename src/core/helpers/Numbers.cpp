/*
 * Rounds, wraps and raises numbers with defined results at the limits. The rounding functions
 * round in floating point first and leave the cast to Saturated.
 */
#include "core/helpers/Numbers.h"

#include "engine/base/Math.h"

namespace Qel {
namespace {

// A plain cast is undefined for NaN and out-of-range values, and numbers from the network pass through here.
template <class Integer>
Integer Saturated(double whole) {
  using Limits = std::numeric_limits<Integer>;
  if (std::isnan(whole)) return 0;
  if (whole <= static_cast<double>(Limits::min())) return Limits::min();
  // The test includes equality because the largest int64_t becomes 2^63 as a double, one more than
  // the type can hold.
  if (whole >= static_cast<double>(Limits::max())) return Limits::max();
  return static_cast<Integer>(whole);
}

}  // namespace

int32_t Ceil(float value) { return Saturated<int32_t>(std::ceil(value)); }

// The addition is lost on ordinary values. It matters for the negative number closest to zero,
// which gives 0 instead of -1.
int32_t Floor(float value) { return Saturated<int32_t>(std::floor(value + FloatEpsilon)); }

int32_t Round(float value) { return Saturated<int32_t>(std::nearbyint(value)); }

int64_t FloorToLong(double value) { return Saturated<int64_t>(std::floor(value)); }

int32_t CeilToInt(int32_t source, int32_t unit) {
  // A double holds every int32_t exactly. For a unit of 5, 7 gives 10 and -7 gives -5.
  return unit == 0 ? 0 : Saturated<int32_t>(unit * std::ceil(static_cast<double>(source) / unit));
}

int GetDigit(int32_t number) {
  int digits = 1;
  for (; number >= 10; number /= 10) ++digits;
  return digits;
}

int32_t Pow(int32_t value, int32_t power) {
  // The fraction is cut to 0 unless the base is 1 or -1; a base of 0 gives infinity, which clamps
  // to the maximum.
  if (power < 0) return Saturated<int32_t>(std::pow(value, power));
  uint32_t result = 1;
  // Squares the factor for each binary digit of the power: 3 to the 5th is 3 * 81. Unsigned,
  // because signed overflow is undefined.
  for (auto factor = static_cast<uint32_t>(value); power > 0; power /= 2, factor *= factor) {
    if (power % 2 == 1) result *= factor;
  }
  return static_cast<int32_t>(result);
}

float RepeatSigned(float value, float limit) {
  const float wrapped = Repeat(value, 2 * limit);
  return wrapped > limit ? wrapped - 2 * limit : wrapped;
}

float LimitLoopFloat(float value, float min, float max) {
  if (min >= max || InBetween(value, min, max)) return value;
  const float width = max - min + 1;
  // For 0 to 9 the width is 10, so 12 becomes 2 and -1 becomes 9 - 0 = 9.
  return value < min ? max - std::fmod(max - value, width) : std::fmod(value - min, width) + min;
}

}  // namespace Qel
