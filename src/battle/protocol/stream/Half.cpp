#include "battle/protocol/stream/Half.h"

#include <algorithm>

namespace Qel::Packet {
namespace {

constexpr uint32_t KeptFloatBits = 0x7FFFF000;  // the magnitude down to the bit that decides the rounding
constexpr uint32_t RoundingBit = 0x1000;
constexpr uint32_t QuietNaN = 0x7E00;

}  // namespace

uint32_t Half::MagnitudeOf(uint32_t floatBits) {
  const uint32_t kept = floatBits & KeptFloatBits;
  if (kept > FloatInfinity) return QuietNaN;
  const uint32_t rebiased = std::bit_cast<uint32_t>(std::bit_cast<float>(kept) * (1 / BiasFactor));
  return std::min<uint32_t>((rebiased + RoundingBit) >> MantissaShift, Infinity);
}

Half Half::From(float value) {
  const auto floatBits = std::bit_cast<uint32_t>(value);
  return {static_cast<uint16_t>(((floatBits >> SignShift) & SignBit) | MagnitudeOf(floatBits))};
}

}  // namespace Qel::Packet
