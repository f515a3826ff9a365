/*
 * Fills the placeholders of a text pattern and formats dates. FormatWith copies literal text up to
 * a brace, has ReadPlaceholder parse what follows, and Fill formats the chosen argument with
 * FormatValue and pads it. FormatValue picks the way by the type held: texts pass unchanged, dates
 * go to FormatDate and numbers to Detail::FormatNumber. A PatternReader carries the position
 * through all of this, so the order of the reading calls is the grammar.
 */
#include "engine/format/Format.h"

#include <algorithm>
#include <optional>

#include <fmt/format.h>

#include "engine/format/NumberFormat.h"
#include "engine/format/PatternReader.h"

namespace Qel {
namespace {

constexpr int MaxIndex = 999;
constexpr int MaxWidth = 256;
constexpr int MaxDateDigits = 4;
constexpr std::string_view PlainDate = "yyyy/MM/dd HH:mm:ss";

// Gives nothing for a character that is no date letter, which FormatDate then copies as text.
// Rounding down to the day keeps the time of day positive even before 1970.
std::optional<int64_t> DateField(std::chrono::local_seconds moment, char letter) {
  const auto day = std::chrono::floor<std::chrono::days>(moment);
  const std::chrono::year_month_day date(day);
  const std::chrono::hh_mm_ss time(moment - day);
  switch (letter) {
    case 'y': return static_cast<int>(date.year());
    case 'M': return static_cast<unsigned>(date.month());
    case 'd': return static_cast<unsigned>(date.day());
    case 'H': return time.hours().count();
    case 'm': return time.minutes().count();
    case 's': return time.seconds().count();
    default: return std::nullopt;
  }
}

std::string FormatDate(std::chrono::local_seconds moment, std::string_view pattern) {
  std::string text;
  PatternReader reader(pattern.empty() ? PlainDate : pattern);
  while (!reader.AtEnd()) {
    if (const auto quoted = reader.Quoted()) {
      text += *quoted;
    } else if (const char letter = reader.Next(); const auto field = DateField(moment, letter)) {
      // The length of the run is the least number of digits: for March, "M" gives 3 and "MM" gives
      // 03.
      const int digits = 1 + reader.SkipAll(letter);
      if (digits > MaxDateDigits) throw FormatError(fmt::format("too many '{}' in a date pattern", letter));
      // One or two y show the year within its century, so 2024 becomes 24. Longer runs show it
      // whole.
      text += fmt::format("{:0{}}", letter == 'y' && digits <= 2 ? *field % 100 : *field, digits);
    } else {
      text += letter;
    }
  }
  return text;
}

struct Placeholder {
  size_t index = 0;
  int width = 0;
  bool padRight = false;
  std::string_view pattern;
};

int ExpectNumber(PatternReader& reader, int limit) {
  const auto number = reader.Number(limit);
  if (!number) throw FormatError("a placeholder lacks a number");
  // Lets spaces follow a number, as in "{0 , 5 }".
  reader.SkipAll(' ');
  return *number;
}

// The reader is positioned after the opening brace.
Placeholder ReadPlaceholder(PatternReader& reader) {
  Placeholder placeholder;
  placeholder.index = ExpectNumber(reader, MaxIndex);
  if (reader.Skip(',')) {
    reader.SkipAll(' ');
    // The minus is taken separately, because Number reads digits only.
    placeholder.padRight = reader.Skip('-');
    placeholder.width = ExpectNumber(reader, MaxWidth);
  }
  // The pattern ends at either brace, so a placeholder can't contain another: "{0:a{" stops at the
  // second brace and fails the next check.
  if (reader.Skip(':')) placeholder.pattern = reader.Until("{}");
  if (!reader.Skip('}')) throw FormatError("a placeholder is not closed");
  return placeholder;
}

std::string Fill(const Placeholder& placeholder, FormatArguments arguments) {
  if (placeholder.index >= arguments.size()) {
    throw FormatError(fmt::format("{{{}}} is beyond the {} arguments given", placeholder.index, arguments.size()));
  }
  std::string text = FormatValue(arguments[placeholder.index], placeholder.pattern);
  // Counts UTF-8 characters, not bytes, by leaving out continuation bytes (10xxxxxx). "é" has two
  // bytes but takes one place of the width.
  const auto letters = std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
  // The width is a minimum; a longer text is never cut.
  if (letters < placeholder.width)
    text.insert(placeholder.padRight ? text.size() : 0, placeholder.width - letters, ' ');
  return text;
}

}  // namespace

std::string FormatValue(const FormatArgument& value, std::string_view pattern) {
  const auto format = [&]<class Value>(Value held) {
    if constexpr (std::same_as<Value, std::string_view>) {
      return std::string(held);
    } else if constexpr (std::same_as<Value, std::chrono::local_seconds>) {
      return FormatDate(held, pattern);
    } else {
      // The type held selects the overload, so a float arrives as a float and isn't widened to
      // double.
      return Detail::FormatNumber(held, pattern);
    }
  };
  return std::visit(format, value.value);
}

std::string FormatWith(std::string_view pattern, FormatArguments arguments) {
  PatternReader reader(pattern);
  std::string text(reader.Until("{}"));
  while (!reader.AtEnd()) {
    const char brace = reader.Next();
    // A doubled brace stands for one: "{{0}}" gives "{0}". This must be tested before a
    // placeholder is read.
    if (reader.Skip(brace)) {
      text += brace;
    } else if (brace == '{') {
      // The filled-in text goes straight to the result and isn't scanned again, so braces in an
      // argument stay as they are.
      text += Fill(ReadPlaceholder(reader), arguments);
    } else {
      throw FormatError("a closing brace has no opening one");
    }
    text += reader.Until("{}");
  }
  return text;
}

}  // namespace Qel
