#include "engine/crypto/Encoding.h"

#include <array>

#include <fmt/format.h>

namespace Qel {
namespace {

// Digits of `bitsPerDigit` bits each, the most significant first.
class Alphabet {
 public:
  constexpr Alphabet(std::string_view name, int bitsPerDigit, std::string_view digits,
                     std::string_view otherSpelling = {})
      : name(name), bitsPerDigit(bitsPerDigit), digits(digits) {
    values.fill(NoDigit);
    for (const std::string_view spelling : {digits, otherSpelling}) {
      for (size_t value = 0; value < spelling.size(); ++value) values[spelling[value]] = static_cast<uint8_t>(value);
    }
  }

  std::string Encode(ByteView bytes) const {
    std::string text;
    text.reserve(bytes.size() * 8 / bitsPerDigit + 3);
    const uint32_t mask = (1u << bitsPerDigit) - 1;
    uint32_t pending = 0;
    int pendingBits = 0;
    for (const uint8_t byte : bytes) {
      pending = pending << 8 | byte;
      pendingBits += 8;
      while (pendingBits >= bitsPerDigit) {
        pendingBits -= bitsPerDigit;
        text += digits[pending >> pendingBits & mask];
      }
    }
    if (pendingBits > 0) text += digits[pending << (bitsPerDigit - pendingBits) & mask];
    return text;
  }

  Bytes Decode(std::string_view text) const {
    Bytes bytes;
    bytes.reserve(text.size() * bitsPerDigit / 8);
    uint32_t pending = 0;
    int pendingBits = 0;
    for (const uint8_t digit : AsBytes(text)) {
      if (values[digit] == NoDigit) throw CryptoError(fmt::format("the byte {:#04x} is no {} digit", digit, name));
      pending = pending << bitsPerDigit | values[digit];
      pendingBits += bitsPerDigit;
      if (pendingBits >= 8) {
        pendingBits -= 8;
        bytes.push_back(static_cast<uint8_t>(pending >> pendingBits));
      }
    }
    return bytes;
  }

 private:
  static constexpr uint8_t NoDigit = 0xFF;

  std::string_view name;
  int bitsPerDigit;
  std::string_view digits;
  std::array<uint8_t, 256> values{};
};

constexpr Alphabet hex("hexadecimal", 4, "0123456789abcdef", "0123456789ABCDEF");
constexpr Alphabet base64("base64", 6, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/");
constexpr size_t Base64Group = 4;

}  // namespace

std::string ToHex(ByteView bytes) { return hex.Encode(bytes); }

Bytes FromHex(std::string_view text) {
  if (text.size() % 2 != 0) throw CryptoError("hexadecimal text has an odd length");
  return hex.Decode(text);
}

std::string ToBase64(ByteView bytes) {
  std::string text = base64.Encode(bytes);
  while (text.size() % Base64Group != 0) text += '=';
  return text;
}

Bytes FromBase64(std::string_view text) {
  if (text.size() % Base64Group != 0) throw CryptoError("base64 text ends within a group of four");
  for (int padding = 0; padding < 2 && text.ends_with('='); ++padding) text.remove_suffix(1);
  return base64.Decode(text);
}

}  // namespace Qel
