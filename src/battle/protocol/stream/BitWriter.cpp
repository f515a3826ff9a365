#include "battle/protocol/stream/BitWriter.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include <fmt/format.h>

namespace Qel::Packet {

void BitWriter::Clear() {
  std::fill_n(words.begin(), std::min<size_t>(words.size(), position / WordBits + 1), 0);
  position = 0;
}

void BitWriter::WriteCount(size_t listLength) {
  if (listLength > MaxListLength) {
    throw std::length_error(fmt::format("A list of {} entries is too long to send", listLength));
  }
  WritePacked(static_cast<int64_t>(listLength));
}

void BitWriter::WriteString(std::string_view text) {
  WritePacked(std::ssize(text));
  for (const uint8_t byte : AsBytes(text)) WriteBits(byte, 8);
}

void BitWriter::WriteRun(const BitRun& run) {
  const size_t wholeWords = run.firstBit == 0 ? run.endBit / WordBits : 0;
  WriteWords(run.bytes.data(), wholeWords);
  for (size_t bit = run.firstBit + wholeWords * WordBits; bit < run.endBit;) {
    const uint32_t count = std::min(8 - bit % 8, run.endBit - bit);
    WriteBits(run.bytes[bit / 8] >> bit % 8 & ((1u << count) - 1), count);
    bit += count;
  }
}

uint64_t BitWriter::BitsOfNaN(Half value) const { return nans == NaNs::Zeroed ? 0 : value.bits; }

void BitWriter::WriteGroups(uint64_t zigzag, bool isFlagged) {
  for (; zigzag >= MoreGroups; zigzag >>= GroupBits) {
    WriteFlagged(zigzag % MoreGroups | MoreGroups, 8, std::exchange(isFlagged, false));
  }
  WriteFlagged(zigzag, 8, isFlagged);
}

void BitWriter::WriteWords(const uint8_t* source, size_t count) {
  const uint32_t first = position / WordBits;
  const uint32_t shift = position % WordBits;
  position += count * WordBits;
  if (position >= room) Grow();
  uint64_t carried = words[first];
  for (uint64_t& target : std::span(words).subspan(first, count)) {
    uint64_t word;
    std::memcpy(&word, source, sizeof word);
    source += sizeof word;
    target = carried | word << shift;
    carried = word >> 1 >> (WordBits - 1 - shift);
  }
  words[first + count] = carried;
}

ByteView BitWriter::Written() {
  CheckSize();
  if (position >= room) Grow();
  return {reinterpret_cast<const uint8_t*>(words.data()), BytesFor(position)};
}

void BitWriter::CopyTo(BitRun& run) {
  run.bytes.clear();
  Append(run.bytes, Written());
  run.firstBit = 0;
  run.endBit = position;
}

void BitWriter::CheckSize() const {
  if (BytesFor(position) > MaxFrameBytes) {
    throw std::length_error(fmt::format("A frame may hold {} bytes at most", MaxFrameBytes));
  }
}

void BitWriter::Grow() {
  CheckSize();
  words.resize(2 * (position / WordBits + 2));
  room = (words.size() - 1) * WordBits;
}

}  // namespace Qel::Packet
