/*
 * Formats numbers by a shorthand such as "F2" or by a pattern with sections. FormatFinite answers
 * plain and hexadecimal forms directly and rewrites the other shorthands as patterns, so that they
 * share one path. There ReadSection parses each section into a Layout, Decimal::Rounded scales and
 * rounds the digits for the chosen one, and Write walks its pieces to place them. Working on
 * decimal digits keeps binary fractions out of the rounding.
 */
#include "engine/format/NumberFormat.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <cmath>
#include <optional>
#include <vector>

#include <fmt/format.h>

#include "engine/format/FormatError.h"
#include "engine/format/PatternReader.h"

namespace Qel::Detail {
namespace {

constexpr int MaxDigits = 32;
constexpr int DefaultPrecision = 2;
constexpr int GroupSize = 3;

// A number as decimal digits, so that 2.675f rounds as it is written and not by its binary value.
class Decimal {
 public:
  template <class Number>
  explicit Decimal(Number number) {
    std::array<char, 512> buffer;  // the smallest double has 324 decimals
    char* end = nullptr;
    if constexpr (std::is_integral_v<Number>) {
      end = std::to_chars(buffer.begin(), buffer.end(), number).ptr;
    } else {
      // Without a precision, to_chars gives the shortest digits that read back as the same number,
      // and the fixed form avoids an exponent.
      end = std::to_chars(buffer.begin(), buffer.end(), number, std::chars_format::fixed).ptr;
    }
    PatternReader reader({buffer.data(), end});
    negative = reader.Skip('-');
    digits = reader.Until(".");
    point = static_cast<int>(digits.size());
    // The digits are stored without the point: 2.675 becomes "2675" with point 1. The empty set of
    // letters makes Until take all that is left.
    if (reader.Skip('.')) digits += reader.Until({});
    DropLeadingZeros();
  }

  bool IsZero() const { return digits.find_first_not_of('0') == std::string::npos; }
  // Zero is never negative, so -0.001 rounded to two decimals shows no minus.
  bool IsNegative() const { return negative && !IsZero(); }
  int WholeDigits() const { return IsZero() ? 0 : std::max(point, 0); }
  // The digit that counts 10 to the power of `place`.
  char At(int place) const {
    const int index = point - 1 - place;
    // Places beyond the stored digits on either side read as zero, so trailing zeros needn't be
    // stored.
    return index >= 0 && index < std::ssize(digits) ? digits[index] : '0';
  }

  // Scales by moving the point, then looks at the first dropped digit. For 2.675 with two decimals
  // that is the 5, so "2675" is cut to "267" and raised to "268". The sign plays no part, hence
  // halves go away from zero.
  Decimal Rounded(int powerOfTen, int decimals) const {
    Decimal result = *this;
    result.point += powerOfTen;
    const bool up = result.At(-decimals - 1) >= '5';
    // The count of kept digits may be negative for a tiny number or exceed what is stored, hence
    // the clamp.
    result.digits.resize(std::clamp<ptrdiff_t>(result.point + decimals, 0, std::ssize(digits)));
    if (up) result.Increment();
    return result;
  }

 private:
  void DropLeadingZeros() {
    // Each dropped zero moves the point as well: 0.05 starts as "005" with point 1 and ends as "5"
    // with point -1. Zero ends up with no digits at all.
    const size_t zeros = std::min(digits.find_first_not_of('0'), digits.size());
    digits.erase(0, zeros);
    point -= static_cast<int>(zeros);
  }
  void Increment() {
    while (digits.ends_with('9')) digits.pop_back();
    // All kept digits were nines, or none were kept. 9.99 to one decimal goes from "99" with point
    // 1 to "1" with point 2, which is 10. 0.005 to two decimals keeps no digit and becomes 0.01.
    if (digits.empty()) {
      digits = "1";
      ++point;
    } else {
      ++digits.back();
    }
  }

  bool negative = false;
  std::string digits;
  int point = 0;  // the number of digits before the decimal point
};

// One section of a pattern such as "#,0.0#": what is shown, and the texts between the digits.
struct Layout {
  struct Piece {
    enum Kind { Text, WholeDigit, Point, Decimal } kind;
    std::string text;
  };

  std::vector<Piece> pieces;  // not recycled, as any thread may format
  int wholePlaces = 0;
  int minWholeDigits = 0;
  int decimals = 0;
  int minDecimals = 0;
  int powerOfTen = 0;
  bool hasPoint = false;
  bool grouped = false;
  int openCommas = 0;  // trailing commas: each divides by 1000
};

void AddDigit(Layout& layout, bool alwaysShown) {
  if (layout.hasPoint) {
    layout.pieces.push_back({Layout::Piece::Decimal});
    ++layout.decimals;
    // A `0` also makes the `#` places before it mandatory: "0.#0" always shows two decimals.
    if (alwaysShown) layout.minDecimals = layout.decimals;
  } else {
    layout.pieces.push_back({Layout::Piece::WholeDigit});
    ++layout.wholePlaces;
    // Once a `0` has appeared, later places always show too, so "0#" asks for at least two digits.
    if (alwaysShown || layout.minWholeDigits > 0) ++layout.minWholeDigits;
    // A digit after a comma proves that the comma meant grouping, so it no longer counts as a
    // division. In "#,##0," the first comma groups and the last one divides by 1000.
    if (std::exchange(layout.openCommas, 0) > 0) layout.grouped = true;
  }
}

void AddLetter(Layout& layout, char letter) {
  switch (letter) {
    case '0':
    case '#': AddDigit(layout, letter == '0'); break;
    case ',':
      // Commas before the first digit or after the point have no effect and aren't shown.
      if (layout.wholePlaces > 0 && !layout.hasPoint) ++layout.openCommas;
      break;
    case '.':
      // Only the first point counts; further ones are dropped.
      if (!std::exchange(layout.hasPoint, true)) layout.pieces.push_back({Layout::Piece::Point});
      break;
    case '%': layout.powerOfTen += 2; [[fallthrough]];
    default: layout.pieces.push_back({Layout::Piece::Text, {letter}});
  }
  // Checked after each letter, so a long pattern fails early and the counters stay small.
  if (std::max({layout.wholePlaces, layout.decimals, layout.powerOfTen, layout.openCommas}) > MaxDigits) {
    throw FormatError(fmt::format("the pattern asks for more than {} digits", MaxDigits));
  }
}

Layout ReadSection(PatternReader& reader) {
  constexpr size_t UsualPieces = 16;
  Layout layout;
  // At the end of the pattern the section is missing. It then has no pieces, which
  // FormatBySections tests for, and needs no memory.
  if (!reader.AtEnd()) layout.pieces.reserve(UsualPieces);
  while (!reader.AtEnd() && !reader.Skip(';')) {
    if (const auto text = reader.Quoted()) {
      layout.pieces.push_back({Layout::Piece::Text, std::string(*text)});
    } else {
      AddLetter(layout, reader.Next());
    }
  }
  // Must wait for the end of the section, since until then a digit may still turn the commas into
  // grouping.
  layout.powerOfTen -= layout.openCommas * GroupSize;
  return layout;
}

// Writes the number without its sign. It must already be rounded for the layout.
std::string Write(const Decimal& number, const Layout& layout) {
  int decimals = layout.decimals;
  while (decimals > layout.minDecimals && number.At(-decimals) == '0') --decimals;

  std::string text;
  // The highest place to write. A number with fewer digits than the layout demands starts among
  // the zeros that At supplies, so 5 by "000" gives 005.
  int place = std::max(number.WholeDigits(), layout.minWholeDigits) - 1;
  const auto writeWholeDownTo = [&](int last) {
    for (; place >= last; --place) {
      text += number.At(place);
      if (layout.grouped && place > 0 && place % GroupSize == 0) text += ',';
    }
  };
  int wholePlacesLeft = layout.wholePlaces;
  for (const Layout::Piece& piece : layout.pieces) {
    switch (piece.kind) {
      case Layout::Piece::Text: text += piece.text; break;
      // The first digit piece also writes the surplus digits. For 1234567 by "#,0" it writes down
      // to the tens, "1,234,56", and the second adds the 7. A place above the number's first digit
      // writes nothing.
      case Layout::Piece::WholeDigit: writeWholeDownTo(--wholePlacesLeft); break;
      case Layout::Piece::Point:
        // Writes whole digits that had no place of their own, as with 12.5 by ".00". The point
        // itself is left out if no decimals remain.
        writeWholeDownTo(0);
        if (decimals > 0) text += '.';
        break;
      case Layout::Piece::Decimal:
        if (place >= -decimals) text += number.At(place--);
        break;
    }
  }
  return text;
}

std::string FormatBySections(const Decimal& number, std::string_view pattern) {
  PatternReader reader(pattern);
  const Layout positive = ReadSection(reader);
  const Layout negative = ReadSection(reader);
  const Layout zero = ReadSection(reader);

  // A section for negative numbers brings its own sign as text, so no minus is put before it.
  const bool ownSign = number.IsNegative() && !negative.pieces.empty();
  const Layout& layout = ownSign ? negative : positive;
  const Decimal rounded = number.Rounded(layout.powerOfTen, layout.decimals);
  // Decided after rounding: -0.4 by "+0;-0;none" gives "none". Without a section for zero the
  // positive one is used, so a negative section never shows a zero.
  if (rounded.IsZero()) return Write(rounded, zero.pieces.empty() ? positive : zero);
  return (rounded.IsNegative() && !ownSign ? "-" : "") + Write(rounded, layout);
}

// A letter with a precision, such as "F2".
struct Shorthand {
  static std::optional<Shorthand> Read(std::string_view pattern) {
    if (pattern.empty()) return Shorthand{'G'};
    // Anything but one letter followed by digits alone is left to the sections, such as "Lv.0" or
    // "0.0".
    if (!std::isalpha(static_cast<unsigned char>(pattern.front()))) return std::nullopt;
    if (pattern.find_first_not_of("0123456789", 1) != std::string_view::npos) return std::nullopt;
    PatternReader reader(pattern);
    // Braces evaluate from left to right, so the letter is taken before its number.
    return Shorthand{reader.Next(), reader.Number(MaxDigits)};
  }

  // "F0" gives ".", and a point without decimals isn't shown.
  std::string Decimals() const { return "." + std::string(precision.value_or(DefaultPrecision), '0'); }
  int Digits() const { return std::max(precision.value_or(1), 1); }

  char letter;
  std::optional<int> precision;
};

template <class Number>
std::string FormatFinite(Number number, std::string_view pattern) {
  const auto shorthand = Shorthand::Read(pattern);
  if (!shorthand) return FormatBySections(Decimal(number), pattern);

  const int letter = std::toupper(shorthand->letter);
  // Comparing with zero turns -0.0 into 0, which would otherwise print as "-0".
  if (letter == 'G' && !shorthand->precision) return fmt::format("{}", number == 0 ? 0 : number);
  if (letter == 'F') return FormatBySections(Decimal(number), "0" + shorthand->Decimals());
  if (letter == 'N') return FormatBySections(Decimal(number), "#,0" + shorthand->Decimals());
  // The `%` in the pattern also multiplies: 0.1234 by "P1" gives 12.3%.
  if (letter == 'P') return FormatBySections(Decimal(number), "#,0" + shorthand->Decimals() + "%");
  if constexpr (std::is_integral_v<Number>) {
    if (letter == 'D') return FormatBySections(Decimal(number), std::string(shorthand->Digits(), '0'));
    // Shows a negative number in two's complement, so -1 becomes sixteen f. The case of the letter
    // sets the case of the digits.
    if (shorthand->letter == 'x') return fmt::format("{:0{}x}", static_cast<uint64_t>(number), shorthand->Digits());
    if (shorthand->letter == 'X') return fmt::format("{:0{}X}", static_cast<uint64_t>(number), shorthand->Digits());
  }
  // Reached by unknown letters, by G with a precision, and by D or X for a real number.
  throw FormatError(fmt::format("\"{}\" is no pattern for the number {}", pattern, number));
}

template <class Real>
std::string FormatReal(Real number, std::string_view pattern) {
  // These have no digits for Decimal to take apart, so they are answered first, whatever the
  // pattern.
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
  return FormatFinite(number, pattern);
}

}  // namespace

std::string FormatNumber(int64_t number, std::string_view pattern) { return FormatFinite(number, pattern); }
std::string FormatNumber(float number, std::string_view pattern) { return FormatReal(number, pattern); }
std::string FormatNumber(double number, std::string_view pattern) { return FormatReal(number, pattern); }

}  // namespace Qel::Detail
