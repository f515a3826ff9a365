#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The number half of FormatValue.
namespace Qel::Detail {

std::string FormatNumber(int64_t number, std::string_view pattern);
std::string FormatNumber(float number, std::string_view pattern);
std::string FormatNumber(double number, std::string_view pattern);

}  // namespace Qel::Detail
