#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Qel {

// These two change the case of ASCII letters only.
std::string SnakeToUpperCamel(std::string_view text);  // "battle_chat_log" gives "BattleChatLog"
std::string CamelToLowerSnake(std::string_view text);  // and back; "XMLReader" gives "xmlreader"

// Returns the byte offset of the `count`-th occurrence of `wanted`, counted from 1, or npos. Occurrences may overlap.
size_t FindExactIndexOf(std::string_view text, std::string_view wanted, int count);

// Texts for counters that change every frame: 0 to 100 never allocate. In that range any `format` means just "two
// digits at least"; outside it is a pattern for FormatValue.
std::string ToStringFast(int number, std::optional<std::string_view> format = std::nullopt);
std::string ToStringPercentage(int number);

}  // namespace Qel
