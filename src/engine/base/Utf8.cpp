#include "engine/base/Utf8.h"

#include <cstdint>

namespace Qel::Utf8 {
namespace {

// The sequence that a first byte announces. The narrow ranges of the second byte rule out overlong forms, surrogates
// and code points beyond U+10FFFF.
struct Sequence {
  size_t length = 0;
  uint8_t lowestSecond = 0x80;
  uint8_t highestSecond = 0xBF;
};

Sequence SequenceOf(uint8_t first) {
  if (first < 0x80) return {1};
  if (first < 0xC2 || first > 0xF4) return {};
  if (first < 0xE0) return {2};
  if (first == 0xE0) return {3, 0xA0};
  if (first == 0xED) return {3, 0x80, 0x9F};
  if (first < 0xF0) return {3};
  if (first == 0xF0) return {4, 0x90};
  if (first == 0xF4) return {4, 0x80, 0x8F};
  return {4};
}

// How many bytes at the start of `text` fit `sequence`; at least the first.
size_t FittingLength(std::string_view text, Sequence sequence) {
  size_t length = 1;
  for (; length < sequence.length && length < text.size(); ++length) {
    const Sequence range = length == 1 ? sequence : Sequence{};
    const auto byte = static_cast<uint8_t>(text[length]);
    if (byte < range.lowestSecond || byte > range.highestSecond) break;
  }
  return length;
}

}  // namespace

bool IsValid(std::string_view text) {
  while (!text.empty()) {
    const Sequence sequence = SequenceOf(text.front());
    if (sequence.length == 0 || FittingLength(text, sequence) != sequence.length) return false;
    text.remove_prefix(sequence.length);
  }
  return true;
}

std::string Repaired(std::string_view text) {
  std::string repaired;
  repaired.reserve(text.size());
  while (!text.empty()) {
    const Sequence sequence = SequenceOf(text.front());
    const size_t length = FittingLength(text, sequence);
    repaired += length == sequence.length ? text.substr(0, length) : "\uFFFD";
    text.remove_prefix(length);
  }
  return repaired;
}

}  // namespace Qel::Utf8
