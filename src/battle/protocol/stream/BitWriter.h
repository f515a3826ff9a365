#pragma once

#include <cmath>
#include <string_view>
#include <vector>

#include "battle/protocol/stream/Format.h"
#include "battle/protocol/stream/Half.h"

namespace Qel::Packet {

// A client drops every frame with a NaN. The server writes 0 instead, or one broken object would stop all worlds.
enum class NaNs { Kept, Zeroed };

// Packs values one after another without alignment. Its owner keeps it from frame to frame, so that it stops
// allocating once it has grown. Throws std::length_error beyond MaxFrameBytes.
class BitWriter {
 public:
  explicit BitWriter(NaNs nans = NaNs::Kept) : nans(nans) {}

  // Starts again at bit 0.
  void Clear();

  void WriteBit(bool bit) {
    if (bit) {
      WriteBits(1, 1);
    } else {
      WriteZeros(1);
    }
  }
  void WriteZeros(uint32_t count) { position += count; }
  // `value` must fit into `count` bits, at most 64.
  [[gnu::always_inline]] void WriteBits(uint64_t value, uint32_t count) {
    if (position >= room) [[unlikely]]
      Grow();
    uint64_t* word = &words[position / WordBits];
    const uint32_t shift = position % WordBits;
    word[0] |= value << shift;
    word[1] = value >> 1 >> (WordBits - 1 - shift);
    position += count;
  }

  // With `isFlagged` a 1 bit goes before the value. Nearly every value follows one, and one write is faster than two.
  [[gnu::always_inline]] void WritePacked(int64_t value, bool isFlagged = false) {
    const uint64_t zigzag = Interleave(value);
    const uint64_t rest = zigzag >> GroupBits;
    if (rest == 0) {
      WriteFlagged(zigzag, 8, isFlagged);
    } else if (rest < MoreGroups) {
      WriteFlagged(zigzag % MoreGroups | MoreGroups | rest << 8, 16, isFlagged);
    } else {
      WriteGroups(zigzag, isFlagged);  // rare, and not worth its code in every field
    }
  }
  [[gnu::always_inline]] void WriteHalf(Half value, bool isFlagged = false) {
    WriteFlagged(BitsOf(value), Half::BitCount, isFlagged);
  }
  // What WriteHalf writes.
  [[gnu::always_inline]] uint64_t BitsOf(Half value) const {
    if (value.IsNaN()) [[unlikely]]
      return BitsOfNaN(value);
    return value.bits;
  }
  void WriteSingle(float value, bool isFlagged = false) {
    WriteFlagged(std::isnan(value) && nans == NaNs::Zeroed ? 0 : std::bit_cast<uint32_t>(value), 32, isFlagged);
  }
  void WriteCount(size_t listLength);
  void WriteString(std::string_view text);
  void WriteRun(const BitRun& run);

  size_t BitCount() const { return position; }
  // Valid until the next write. Unused bits of the last byte are 0.
  ByteView Written();
  void CopyTo(BitRun& run);

 private:
  static constexpr uint32_t WordBits = 64;

  [[gnu::always_inline]] void WriteFlagged(uint64_t value, uint32_t count, bool isFlagged) {
    WriteBits(value << isFlagged | isFlagged, count + isFlagged);
  }
  [[gnu::pure]] uint64_t BitsOfNaN(Half value) const;
  void WriteGroups(uint64_t zigzag, bool isFlagged);
  void WriteWords(const uint8_t* source, size_t count);
  void CheckSize() const;
  void Grow();

  // Every bit from `position` on is 0, so the commonest write, a 0 bit, only counts.
  std::vector<uint64_t> words;
  uint32_t position = 0;
  uint32_t room = 0;  // a write that starts below it has two words to work on
  NaNs nans;
};

}  // namespace Qel::Packet
