#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Qel {

// Returns the hash of a name (of an animator parameter, a state, a shader property): its signed CRC-32.
constexpr int32_t NameHash(std::string_view name) {
  uint32_t crc = ~0u;
  for (const char letter : name) {
    crc ^= static_cast<uint8_t>(letter);
    for (int bit = 0; bit < 8; ++bit) crc = (crc >> 1) ^ (crc & 1 ? 0xEDB88320u : 0);
  }
  return static_cast<int32_t>(~crc);
}

struct TextHash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

// A map by text that `find` searches with a string_view, without making a string.
template <class Value>
using TextMap = std::unordered_map<std::string, Value, TextHash, std::equal_to<>>;

}  // namespace Qel
