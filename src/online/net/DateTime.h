#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

namespace Qel {

// A reading of a calendar and a clock, without a zone. Those of the server and of the master data are Japan's.
using DateTime = std::chrono::local_time<std::chrono::milliseconds>;

inline constexpr int64_t SecondsOfADay = 86400;

// "2024/04/01", with "12:30" or "12:30:45" after a blank or a "T" if wanted. "-" may stand for "/", and zeros in
// front may be left out.
std::optional<DateTime> ParseDateTime(std::string_view text);
// By a pattern such as "yyyy/MM/dd HH:mm:ss".
std::string FormatDateTime(DateTime reading, std::string_view pattern);

}  // namespace Qel
