/*
 * Parses dates into readings without a zone, and formats readings by a pattern. ParseDateTime
 * takes the text apart from the front with a Scanner, which only notes a mismatch, so the steps
 * run straight on and one test at the end judges them all.
 */
#include "online/net/DateTime.h"

#include <algorithm>
#include <charconv>

#include "engine/format/Format.h"

namespace Qel {
namespace {

namespace chrono = std::chrono;

// Reads a text from the front. After one mismatch it stays in the failed state.
struct Scanner {
  // Drops a whole run of these characters, so "//" passes as one separator. If nothing else
  // follows, the search gives npos, which min turns into the length of the rest.
  bool Skip(std::string_view characters) {
    const size_t count = std::min(rest.find_first_not_of(characters), rest.size());
    rest.remove_prefix(count);
    return count > 0;
  }

  unsigned Number(unsigned largest) {
    unsigned number = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
    rest.remove_prefix(static_cast<size_t>(end - rest.data()));
    // from_chars takes neither a sign nor a blank in front of an unsigned number, so both count as
    // a mismatch.
    failed |= error != std::errc() || number > largest;
    return failed ? 0 : number;
  }

  unsigned NumberAfter(std::string_view separators, unsigned largest) {
    failed |= !Skip(separators);
    return Number(largest);
  }

  std::string_view rest;
  bool failed = false;
};

}  // namespace

std::optional<DateTime> ParseDateTime(std::string_view text) {
  Scanner scanner{text};
  scanner.Skip(" ");
  const chrono::year year(static_cast<int>(scanner.Number(9999)));
  const chrono::month month(scanner.NumberAfter("/-", 12));
  const chrono::year_month_day date(year, month, chrono::day(scanner.NumberAfter("/-", 31)));

  chrono::seconds time{};
  // The clock and its seconds are optional: "2024/4/1" is midnight, and "2024/4/1 9:05" is
  // 09:05:00.
  if (scanner.Skip(" T") && !scanner.rest.empty()) {
    time += chrono::hours(scanner.Number(23));
    time += chrono::minutes(scanner.NumberAfter(":", 59));
    if (scanner.Skip(":")) time += chrono::seconds(scanner.Number(59));
    scanner.Skip(" ");
  }
  // date.ok() knows how long each month is, which the limit of 31 doesn't, so "2023/2/29" fails
  // here. So does text that is left over, such as a "Z" at the end.
  if (scanner.failed || !scanner.rest.empty() || !date.ok() || year < chrono::year(1)) return std::nullopt;
  return chrono::local_days(date) + time;
}

std::string FormatDateTime(DateTime reading, std::string_view pattern) {
  return FormatValue(chrono::floor<chrono::seconds>(reading), pattern);
}

}  // namespace Qel
