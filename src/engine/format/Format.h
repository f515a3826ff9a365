#pragma once

#include <array>
#include <chrono>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "engine/format/FormatError.h"

// Patterns that arrive as data, such as "Lv.{0:#,00}" in a text table. Patterns in the code use fmt.
// Each function throws FormatError.
namespace Qel {

// One value for a pattern. It only views a text, so it is made for the call and not kept.
struct FormatArgument {
  FormatArgument(std::string_view text) : value(text) {}
  FormatArgument(const std::string& text) : value(std::string_view(text)) {}
  FormatArgument(const char* text) : value(std::string_view(text)) {}
  template <std::integral Integer>
  FormatArgument(Integer number) : value(static_cast<int64_t>(number)) {}
  FormatArgument(float number) : value(number) {}
  FormatArgument(double number) : value(number) {}
  FormatArgument(std::chrono::local_seconds date) : value(date) {}

  std::variant<std::string_view, int64_t, float, double, std::chrono::local_seconds> value;
};

using FormatArguments = std::span<const FormatArgument>;

// One value by one pattern; the empty pattern gives its plain form, and a text ignores the pattern.
//
// Numbers, rounded half away from zero:
//   D4 F2 N0 P1 X2     digits, fixed point, with groups, per cent, hexadecimal; the number is the precision
//   0000 #,00 0.## 0%  `0` is a digit that always shows and `#` one that may, `,` groups, `%` multiplies by 100
//   +0;-0;none         sections for positive numbers, negative ones and zero
// Dates: yyyy yy MM M dd d HH H mm m ss s. In both, the rest stands for itself, as does what is 'quoted' or follows
// `\`.
std::string FormatValue(const FormatArgument& value, std::string_view pattern);

// Fills in `{index}`, `{index:pattern}` and `{index,width:pattern}`; a negative width pads on the right. `{{` and `}}`
// are braces.
std::string FormatWith(std::string_view pattern, FormatArguments arguments);

template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
  return FormatWith(pattern, std::array<FormatArgument, sizeof...(Arguments)>{FormatArgument(arguments)...});
}

}  // namespace Qel
