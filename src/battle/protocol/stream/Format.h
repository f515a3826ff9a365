#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <stdexcept>

#include "engine/base/Bytes.h"

// What the writer and the reader of the bit stream agree on. Bit i of a stream is bit i % 8 of byte i / 8, and every
// value goes lowest bit first.
namespace Qel::Packet {

static_assert(std::endian::native == std::endian::little, "the stream moves whole words");

inline constexpr size_t MaxFrameBytes = 1 << 20;
// An entry can cost its sender a single bit, so the size of the frame alone is too weak a limit.
inline constexpr size_t MaxListLength = 1 << 14;

// A packed integer is its zigzag form (0, -1, 1, -2 ... become 0, 1, 2, 3 ...) in groups of seven bits, the lowest
// first, each with an eighth bit that announces another.
inline constexpr int GroupBits = 7;
inline constexpr uint32_t MoreGroups = 1 << GroupBits;

constexpr uint64_t Interleave(int64_t value) {
  return static_cast<uint64_t>(value) << 1 ^ static_cast<uint64_t>(value >> 63);
}
constexpr int64_t Deinterleave(uint64_t value) { return static_cast<int64_t>(value >> 1 ^ (0 - (value & 1))); }

constexpr size_t BytesFor(size_t bits) { return (bits + 7) / 8; }

// For a buffer that is used frame after frame. With room to spare, a frame that is a little longer than all before it
// allocates nothing.
inline void Append(Bytes& buffer, ByteView bytes) {
  const size_t needed = buffer.size() + bytes.size();
  if (needed > buffer.capacity()) buffer.reserve(2 * needed);
  buffer.insert(buffer.end(), bytes.begin(), bytes.end());
}

// A stretch of a stream, kept to be read later.
struct BitRun {
  Bytes bytes;
  size_t firstBit = 0;
  size_t endBit = 0;

  bool IsEmpty() const { return firstBit == endBit; }
  bool operator==(const BitRun&) const = default;
};

// What arrived can't be used. Whoever receives the frame catches this, counts it and drops the frame.
struct PacketError : std::runtime_error {
  using runtime_error::runtime_error;
};

}  // namespace Qel::Packet
