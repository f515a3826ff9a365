#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "battle/protocol/fields/List.h"
#include "battle/protocol/fields/Maybe.h"
#include "battle/protocol/fields/Shared.h"
#include "battle/protocol/stream/Half.h"

// What a record is made of. A record is a plain aggregate whose declaration is its wire format: the fields travel in
// the order in which they stand, and each starts as zero, absent or empty. A field is a bool, an int32_t, an int64_t,
// an enumeration, a float, a Half, a Text, a Maybe or Shared of another record, or a List of any of these.
namespace Qel::Packet {

// An absent text is not an empty one.
using Text = std::optional<std::string>;

// For the words of flags, whose enumerations give each flag as its mask.
template <class Flag>
constexpr bool HasFlag(int32_t word, Flag flag) {
  return (word & static_cast<int32_t>(flag)) != 0;
}
template <class Flag>
constexpr void SetFlag(int32_t& word, Flag flag, bool on = true) {
  word = on ? word | static_cast<int32_t>(flag) : word & ~static_cast<int32_t>(flag);
}

}  // namespace Qel::Packet
