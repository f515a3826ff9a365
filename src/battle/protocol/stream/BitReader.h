#pragma once

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>

#include "battle/protocol/stream/Format.h"
#include "battle/protocol/stream/Half.h"

namespace Qel::Packet {

// Which floats a reader lets through.
enum class Numbers { Any, NoNaN, Finite };

// A cursor over received bytes, which it borrows and never reads beyond. Whatever is wrong throws PacketError.
class BitReader {
 public:
  static constexpr uint32_t MaxBits = 56;

  explicit BitReader(ByteView bytes, Numbers allowed = Numbers::Any, size_t longestList = MaxListLength)
      : bytes(bytes), end(bytes.size() * 8), allowed(allowed), longestList(longestList) {}
  explicit BitReader(const BitRun& run, Numbers allowed = Numbers::Any)
      : bytes(run.bytes), position(run.firstBit), end(run.endBit), allowed(allowed) {}

  [[gnu::always_inline]] bool ReadBit() {
    if (position >= end) [[unlikely]]
      ThrowCutShort();
    const bool bit = bytes[position / 8] >> position % 8 & 1;
    ++position;
    return bit;
  }
  // `count` is MaxBits at most.
  [[gnu::always_inline]] uint64_t ReadBits(uint32_t count) {
    const uint64_t value = Peek() & ((uint64_t{1} << count) - 1);
    Skip(count);
    return value;
  }
  // At least MaxBits bits from the position on; zeros where the bytes end. Only Skip tells whether they count.
  [[gnu::always_inline]] uint64_t Peek() const {
    if (position / 8 + sizeof(uint64_t) > bytes.size()) [[unlikely]]
      return PeekNearEnd();
    uint64_t word;
    std::memcpy(&word, bytes.data() + position / 8, sizeof word);
    return word >> position % 8;
  }
  [[gnu::always_inline]] void Skip(uint32_t count) {
    if (count > BitsLeft()) [[unlikely]]
      ThrowCutShort();
    position += count;
  }
  // Passes over the 0 bits ahead, `limit` at most, and tells how many they were. It may stop early.
  size_t SkipZeros(size_t limit) {
    const size_t count = std::min({limit, BitsLeft(), size_t{MaxBits}, static_cast<size_t>(std::countr_zero(Peek()))});
    position += count;
    return count;
  }
  // What the last possible group holds beyond the width of the type is ignored.
  template <std::signed_integral Integer>
  [[gnu::always_inline]] Integer ReadPacked() {
    std::make_unsigned_t<Integer> value = 0;
    for (size_t shift = 0; shift < sizeof(Integer) * 8; shift += GroupBits) {
      const uint64_t group = ReadBits(8);
      value |= group % MoreGroups << shift;
      if (group < MoreGroups) break;
    }
    return static_cast<Integer>(Deinterleave(value));
  }
  Half ReadHalf() { return HalfOf(ReadBits(Half::BitCount)); }
  // What ReadHalf makes of the lowest of these bits.
  [[gnu::always_inline]] Half HalfOf(uint64_t bits) const {
    const Half value{static_cast<uint16_t>(bits)};
    if (!value.IsFinite()) [[unlikely]]
      CheckAllowed(value.ToFloat());
    return value;
  }
  float ReadSingle() {
    const auto value = std::bit_cast<float>(static_cast<uint32_t>(ReadBits(32)));
    if (!std::isfinite(value)) [[unlikely]]
      CheckAllowed(value);
    return value;
  }
  // The length of a list, which the rest of the frame must be able to hold.
  size_t ReadCount();
  // Always valid UTF-8: malformed sequences become U+FFFD.
  std::string ReadString();
  void ReadRest(BitRun& run);

  size_t BitsLeft() const { return end - position; }

 private:
  uint64_t PeekNearEnd() const;
  void CheckAllowed(float notFinite) const;
  [[noreturn]] static void ThrowCutShort();

  ByteView bytes;
  size_t position = 0;
  size_t end;
  Numbers allowed;
  size_t longestList = MaxListLength;
};

}  // namespace Qel::Packet
