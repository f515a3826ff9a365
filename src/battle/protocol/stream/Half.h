#pragma once

#include <bit>
#include <cstdint>

namespace Qel::Packet {

// A 16-bit float (IEEE binary16), compared by its bits. It has 11 significant bits: steps of 0.25 from 256 to 512.
struct Half {
  static constexpr uint32_t BitCount = 16;
  static constexpr uint16_t SignBit = 0x8000;
  static constexpr uint16_t Infinity = 0x7C00;

  uint16_t bits = 0;

  // Rounds ties away from zero; 65520 and more becomes infinity.
  static Half From(float value);
  float ToFloat() const {
    const uint32_t sign = static_cast<uint32_t>(bits & SignBit) << SignShift;
    const uint32_t magnitude = static_cast<uint32_t>(bits & ~SignBit) << MantissaShift;
    if (!IsFinite()) return std::bit_cast<float>(sign | FloatInfinity | magnitude);
    return std::bit_cast<float>(sign | magnitude) * BiasFactor;
  }

  bool IsFinite() const { return (bits & Infinity) != Infinity; }
  bool IsNaN() const { return (bits & ~SignBit) > Infinity; }
  bool operator==(const Half&) const = default;

 private:
  static constexpr uint32_t FloatInfinity = 0x7F800000;
  static constexpr int SignShift = 16;
  static constexpr int MantissaShift = 13;
  // The two formats' exponent biases differ by 112. Multiplying, unlike subtracting, also gets the subnormals right.
  static constexpr float BiasFactor = 0x1p112f;

  static uint32_t MagnitudeOf(uint32_t floatBits);
};

}  // namespace Qel::Packet
