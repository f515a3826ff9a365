/*
 * Converts between bytes and hexadecimal text, high digit first, using one digit table for both
 * directions.
 */
#include "engine/crypto/Encoding.h"

#include <fmt/format.h>

namespace Qel {
namespace {

constexpr std::string_view Digits = "0123456789abcdef";

// A digit's index in the table is its value, after upper case is folded: 'F' becomes 'f', found at
// 15.
uint8_t ValueOf(uint8_t digit) {
  const bool isUpperCase = digit >= 'A' && digit <= 'F';
  const size_t value = Digits.find(static_cast<char>(isUpperCase ? digit - 'A' + 'a' : digit));
  if (value == std::string_view::npos)
    throw CryptoError(fmt::format("the byte {:#04x} is no hexadecimal digit", digit));
  return static_cast<uint8_t>(value);
}

}  // namespace

std::string ToHex(ByteView bytes) {
  std::string text;
  text.reserve(bytes.size() * 2);
  for (const uint8_t byte : bytes) {
    text += Digits[byte >> 4];
    text += Digits[byte & 0xF];
  }
  return text;
}

Bytes FromHex(std::string_view text) {
  if (text.size() % 2 != 0) throw CryptoError("hexadecimal text has an odd length");
  const ByteView digits = AsBytes(text);
  Bytes bytes(text.size() / 2);
  for (size_t i = 0; i < bytes.size(); ++i) {
    // "2F" gives 2 << 4 | 15, which is 47.
    bytes[i] = static_cast<uint8_t>(ValueOf(digits[2 * i]) << 4 | ValueOf(digits[2 * i + 1]));
  }
  return bytes;
}

}  // namespace Qel
