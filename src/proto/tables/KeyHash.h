#pragma once

#include <cstdint>
#include <string_view>

namespace Qel {

// The number by which rows, templates and code name a text. Key names are ASCII, such as "START_BATTLE_FAILED".
constexpr int32_t KeyHash(std::string_view name) {
  uint32_t halves[] = {5381, 5381};  // of the even and of the odd positions
  for (size_t index = 0; index < name.size(); ++index) {
    uint32_t& half = halves[index % 2];
    half = (half * 33) ^ static_cast<uint8_t>(name[index]);
  }
  return static_cast<int32_t>(halves[0] + halves[1] * 1566083941);
}

}  // namespace Qel
