#include "battle/protocol/stream/BitReader.h"

#include <fmt/format.h>

#include "engine/base/Utf8.h"

namespace Qel::Packet {

size_t BitReader::ReadCount() {
  const auto count = ReadPacked<int32_t>();
  if (count < 0 || static_cast<size_t>(count) > std::min(BitsLeft(), longestList)) {
    throw PacketError(fmt::format("A list claims {} entries", count));
  }
  return count;
}

std::string BitReader::ReadString() {
  const size_t length = std::max(ReadPacked<int32_t>(), 0);
  if (length > BitsLeft() / 8) ThrowCutShort();
  std::string text(length, '\0');
  for (char& byte : text) byte = static_cast<char>(ReadBits(8));
  if (!Utf8::IsValid(text)) text = Utf8::Repaired(text);
  return text;
}

void BitReader::ReadRest(BitRun& run) {
  run.bytes.clear();
  Append(run.bytes, bytes);
  run.firstBit = position;
  run.endBit = end;
  position = end;
}

uint64_t BitReader::PeekNearEnd() const {
  uint64_t word = 0;
  for (size_t index = bytes.size(); index > position / 8; --index) word = word << 8 | bytes[index - 1];
  return word >> position % 8;
}

void BitReader::CheckAllowed(float notFinite) const {
  if (allowed == Numbers::Finite || (allowed == Numbers::NoNaN && std::isnan(notFinite))) {
    throw PacketError(fmt::format("A number is {}", notFinite));
  }
}

void BitReader::ThrowCutShort() { throw PacketError("The frame ends too early"); }

}  // namespace Qel::Packet
