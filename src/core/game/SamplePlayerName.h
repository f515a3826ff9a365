#pragma once

#include <array>
#include <string_view>

namespace Qel::Game {

inline constexpr size_t SamplePlayerNameCount = 100;
// The names that bots get. A few appear twice.
extern const std::array<std::string_view, SamplePlayerNameCount> SamplePlayerName;

}  // namespace Qel::Game
