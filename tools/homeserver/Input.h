#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

// Checks of what a client sends. Its texts are valid UTF-8: protobuf refuses others.
namespace Qel::Serving {

// The client counts in these units: a character beyond U+FFFF counts twice.
inline int64_t Utf16Length(std::string_view text) {
  const auto leads = std::ranges::count_if(text, [](uint8_t byte) { return (byte & 0xC0) != 0x80; });
  return leads + std::ranges::count_if(text, [](uint8_t byte) { return byte >= 0xF0; });
}

inline bool IsName(std::string_view name) { return !name.empty() && Utf16Length(name) <= 8; }

}  // namespace Qel::Serving
