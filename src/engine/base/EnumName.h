#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>

// The names of an `enum class`, read from the compiler, so that no list has to be kept beside it.
namespace Qel {

// The values that are searched for names are -1 to EnumLimit - 1. Specialise it for a longer enumeration.
template <class Enum>
inline constexpr int EnumLimit = 64;

namespace Detail {

template <auto value>
consteval std::string_view SpelledName() {
  std::string_view text = __PRETTY_FUNCTION__;  // "... [value = Side::Server]", or "... [value = (Side)7]"
  text.remove_suffix(1);
  text.remove_prefix(text.find_last_of(" :)") + 1);
  return text[0] == '-' || (text[0] >= '0' && text[0] <= '9') ? std::string_view() : text;
}

template <class Enum, int... index>
consteval auto SpelledNames(std::integer_sequence<int, index...>) {
  return std::array<std::string_view, sizeof...(index)>{SpelledName<static_cast<Enum>(index - 1)>()...};
}

template <class Enum>
inline constexpr auto EnumNames = SpelledNames<Enum>(std::make_integer_sequence<int, EnumLimit<Enum> + 1>());

}  // namespace Detail

// Empty for a value without a name.
template <class Enum>
  requires std::is_enum_v<Enum>
constexpr std::string_view NameOf(Enum value) {
  const auto index = static_cast<size_t>(value) + 1;
  return index < Detail::EnumNames<Enum>.size() ? Detail::EnumNames<Enum>[index] : std::string_view();
}

template <class Enum>
constexpr std::optional<Enum> EnumNamed(std::string_view name) {
  const auto& names = Detail::EnumNames<Enum>;
  for (size_t index = 0; index < names.size() && !name.empty(); ++index) {
    if (names[index] == name) return static_cast<Enum>(static_cast<int>(index) - 1);
  }
  return std::nullopt;
}

}  // namespace Qel
