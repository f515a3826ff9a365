#pragma once

#include <charconv>
#include <stdexcept>
#include <string_view>

#include <fmt/format.h>

namespace Qel {

// What is left of one line of a mesh or shader file, taken word by word. Failures are std::runtime_error.
class Words {
 public:
  explicit Words(std::string_view line) : rest(line) { SkipBlanks(); }

  // Calls `read(line)` for each line, and adds the line to what that throws.
  template <class Read>
  static void ForEachLine(std::string_view text, Read read) {
    constexpr size_t QuotedLength = 80;
    while (!text.empty()) {
      const std::string_view line = text.substr(0, text.find('\n'));
      text.remove_prefix(std::min(line.size() + 1, text.size()));
      try {
        read(line);
      } catch (const std::runtime_error& error) {
        throw std::runtime_error(fmt::format("{} in the line '{}'", error.what(), line.substr(0, QuotedLength)));
      }
    }
  }

  bool AtEnd() const { return rest.empty(); }
  std::string_view Rest() const { return rest; }

  // Empty at the end.
  std::string_view Next() {
    const std::string_view word = rest.substr(0, rest.find_first_of(Blanks));
    rest.remove_prefix(word.size());
    SkipBlanks();
    return word;
  }

  template <class T>
  T Number() {
    const std::string_view word = Next();
    T value{};
    const auto [end, error] = std::from_chars(word.begin(), word.end(), value);
    if (error != std::errc() || end != word.end() || !std::isfinite(value)) {
      throw std::runtime_error("a number is missing or wrong");
    }
    return value;
  }

 private:
  static constexpr std::string_view Blanks = " \t\r";

  void SkipBlanks() { rest.remove_prefix(std::min(rest.find_first_not_of(Blanks), rest.size())); }

  std::string_view rest;
};

}  // namespace Qel
