/*
 * Consumes a pattern from the front. The public functions shorten `rest` through Take, so what has
 * been read can't be read again, and the texts they return are views into the caller's pattern.
 */
#include "engine/format/PatternReader.h"

#include <fmt/format.h>

#include "engine/format/FormatError.h"

namespace Qel {

char PatternReader::Next() { return Take(1).front(); }

bool PatternReader::Skip(char letter) {
  if (!rest.starts_with(letter)) return false;
  Take(1);
  return true;
}

int PatternReader::SkipAll(char letter) { return static_cast<int>(Take(rest.find_first_not_of(letter)).size()); }

std::optional<int> PatternReader::Number(int limit) {
  const std::string_view digits = Take(rest.find_first_not_of("0123456789"));
  if (digits.empty()) return std::nullopt;
  int number = 0;
  for (const char digit : digits) {
    number = number * 10 + (digit - '0');
    // Checked at each digit, so a long number is refused before it can overflow an int.
    if (number > limit) throw FormatError(fmt::format("a number in the pattern is above {}", limit));
  }
  return number;
}

std::optional<std::string_view> PatternReader::Quoted() {
  // A backslash at the very end gives an empty text.
  if (Skip('\\')) return Take(1);
  for (const char quote : {'\'', '"'}) {
    if (!Skip(quote)) continue;
    // An unclosed quote runs to the end of the pattern. Backslashes inside quotes are ordinary
    // text.
    const std::string_view text = Take(rest.find(quote));
    Skip(quote);
    return text;
  }
  return std::nullopt;
}

std::string_view PatternReader::Until(std::string_view letters) { return Take(rest.find_first_of(letters)); }

std::string_view PatternReader::Take(size_t count) {
  // substr shortens a count that is too large, so npos from a failed search takes all that is
  // left.
  const std::string_view taken = rest.substr(0, count);
  rest.remove_prefix(taken.size());
  return taken;
}

}  // namespace Qel
