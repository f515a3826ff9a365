#pragma once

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
  float ToFloat() const;

  bool IsFinite() const { return (bits & Infinity) != Infinity; }
  bool IsNaN() const { return (bits & ~SignBit) > Infinity; }
  bool operator==(const Half&) const = default;
};

}  // namespace Qel::Packet
