#pragma once

#include <cstdint>

#include "core/ReactiveProperty.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Math.h"

// Values with a minimum and a maximum, as gauges show them. The value is not clamped automatically. Use designated
// initialisers: `RangedInt{.value = 2, .max = 3}`.
namespace Qel {

struct RangedInt {
  int32_t Length() const { return max - min; }
  int32_t Diff() const { return value - min; }
  // 0 for an empty range.
  float Rate() const { return min == max ? 0 : static_cast<float>(Diff()) / static_cast<float>(Length()); }
  bool operator==(const RangedInt&) const = default;

  int32_t value = 0;
  int32_t min = 0;
  int32_t max = 0;
};

struct RangedFloat {
  float Length() const { return max - min; }
  float Diff() const { return value - min; }
  // 0 for an empty range.
  float Rate() const { return ApproximatelyZero(Length()) ? 0 : Diff() / Length(); }
  float Rate01() const { return Clamp01(Rate()); }
  void SetRate(float rate) { value = min + Length() * rate; }
  // The same, but an empty range counts as full.
  float FillAmount() const { return ApproximatelyZero(Length()) ? 1 : Rate(); }
  float FillAmount01() const { return Clamp01(FillAmount()); }
  // Brings the value into the range, and returns it.
  float Clamp() { return value = value < min ? min : std::min(value, max); }
  bool operator==(const RangedFloat&) const = default;

  float value = 0;
  float min = 0;
  float max = 0;
};

class ReactiveRangedInt : public ReactiveProperty<RangedInt> {
 public:
  void Add(int32_t amount) {
    RangedInt next = Value();
    next.value = WrappingAdd(next.value, amount);
    SetValue(next);
  }
};

using ReactiveRangedFloat = ReactiveProperty<RangedFloat>;

}  // namespace Qel
