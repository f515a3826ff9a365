/*
 * Each draw advances one 64-bit state and mixes its old value into 32 bits. The ranges, circle and
 * sphere build on these draws, so the number and order of calls decide all later results.
 */
#include "engine/base/Random.h"

#include <bit>

namespace Qel {

Random::Random(uint64_t seed) {
  Next();
  state += seed;
  Next();
}

Random& Random::Shared() {
  static Random shared;
  return shared;
}

uint32_t Random::Next() {
  const uint64_t old = state;
  state = old * 6364136223846793005u + 1442695040888963407u;
  return std::rotr(static_cast<uint32_t>(((old >> 18) ^ old) >> 27), static_cast<int>(old >> 59));
}

int Random::Range(int min, int end) {
  if (end <= min) return min;
  const auto count = static_cast<uint64_t>(int64_t{end} - min);
  // The upper half of the product is the offset: with a count of 6, a draw of 0x80000000 gives 3.
  return static_cast<int>(min + static_cast<int64_t>((Next() * count) >> 32));
}

float Random::Range(float min, float max) {
  constexpr float Largest = (1 << 24) - 1;
  // A float holds 24 bits exactly, so the largest draw gives a share of exactly 1.
  return std::lerp(min, max, static_cast<float>(Next() >> 8) / Largest);
}

Vec2 Random::InsideUnitCircle() {
  const float angle = Range(0.0f, 2 * Pi);
  // Without the root, points would crowd at the centre.
  return Vec2(std::cos(angle), std::sin(angle)) * std::sqrt(Value());
}

Vec3 Random::InsideUnitSphere() {
  const Vec3 direction = OnUnitSphere();
  return direction * std::cbrt(Value());
}

Vec3 Random::OnUnitSphere() {
  const float y = Range(-1.0f, 1.0f);
  const float angle = Range(0.0f, 2 * Pi);
  const float radius = std::sqrt(1 - y * y);
  return {radius * std::cos(angle), y, radius * std::sin(angle)};
}

}  // namespace Qel
