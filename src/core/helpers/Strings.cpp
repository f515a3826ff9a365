/*
 * Converts names between snake and camel case, finds repeated occurrences and formats counters.
 * Both case conversions walk the text once and decide by the previous character, which starts as
 * an underscore.
 */
#include "core/helpers/Strings.h"

#include <fmt/format.h>

#include "core/helpers/Numbers.h"
#include "engine/format/Format.h"

namespace Qel {
namespace {

constexpr int LargestFastNumber = 100;

// The functions of <cctype> depend on the locale.
bool IsLower(char letter) { return InBetween(letter, 'a', 'z'); }
bool IsUpper(char letter) { return InBetween(letter, 'A', 'Z'); }
char ToUpper(char letter) { return IsLower(letter) ? static_cast<char>(letter - 'a' + 'A') : letter; }
char ToLower(char letter) { return IsUpper(letter) ? static_cast<char>(letter - 'A' + 'a') : letter; }

}  // namespace

std::string SnakeToUpperCamel(std::string_view text) {
  std::string camel;
  char previous = '_';
  for (const char letter : text) {
    // Underscores are dropped, but still become `previous`, so the next letter is raised. The
    // first letter is raised as well, thanks to the starting value.
    if (letter != '_') camel += previous == '_' ? ToUpper(letter) : letter;
    previous = letter;
  }
  return camel;
}

std::string CamelToLowerSnake(std::string_view text) {
  std::string snake;
  char previous = '_';
  for (const char letter : text) {
    // Only a step from lower to upper case begins a new word. A digit doesn't count as lower case:
    // "Stage2Boss" gives "stage2boss".
    if (IsLower(previous) && IsUpper(letter)) snake += '_';
    snake += ToLower(letter);
    previous = letter;
  }
  return snake;
}

size_t FindExactIndexOf(std::string_view text, std::string_view wanted, int count) {
  if (count < 1) return text.npos;
  // Each further search starts one byte after the last hit, so the second "aa" in "aaa" is found
  // at 1.
  size_t hit = text.find(wanted);
  while (--count > 0 && hit != text.npos) hit = text.find(wanted, hit + 1);
  return hit;
}

std::string ToStringFast(int number, std::optional<std::string_view> format) {
  if (!format) return fmt::to_string(number);
  // 5 gives "05" here, but "5" without a format. Negative numbers go to FormatValue, however short
  // they are.
  return InBetween(number, 0, LargestFastNumber) ? fmt::format("{:02}", number) : FormatValue(number, *format);
}

std::string ToStringPercentage(int number) { return fmt::format("{}%", number); }

}  // namespace Qel
