#include "battle/protocol/stream/Half.h"

#include <algorithm>
#include <bit>

namespace Qel::Packet {
namespace {

constexpr uint32_t FloatInfinity = 0x7F800000;
constexpr uint32_t KeptFloatBits = 0x7FFFF000;  // the magnitude down to the bit that decides the rounding
constexpr uint32_t RoundingBit = 0x1000;
constexpr uint32_t QuietNaN = 0x7E00;
constexpr int SignShift = 16;
constexpr int MantissaShift = 13;
// The two formats' exponent biases differ by 112. Multiplying, unlike subtracting, also gets the subnormals right.
constexpr float BiasFactor = 0x1p112f;

uint32_t MagnitudeOf(uint32_t floatBits) {
  const uint32_t kept = floatBits & KeptFloatBits;
  if (kept > FloatInfinity) return QuietNaN;
  const uint32_t rebiased = std::bit_cast<uint32_t>(std::bit_cast<float>(kept) * (1 / BiasFactor));
  return std::min<uint32_t>((rebiased + RoundingBit) >> MantissaShift, Half::Infinity);
}

}  // namespace

Half Half::From(float value) {
  const auto floatBits = std::bit_cast<uint32_t>(value);
  return {static_cast<uint16_t>(((floatBits >> SignShift) & SignBit) | MagnitudeOf(floatBits))};
}

float Half::ToFloat() const {
  const uint32_t sign = static_cast<uint32_t>(bits & SignBit) << SignShift;
  const uint32_t magnitude = static_cast<uint32_t>(bits & ~SignBit) << MantissaShift;
  if (!IsFinite()) return std::bit_cast<float>(sign | FloatInfinity | magnitude);
  return std::bit_cast<float>(sign | magnitude) * BiasFactor;
}

}  // namespace Qel::Packet
