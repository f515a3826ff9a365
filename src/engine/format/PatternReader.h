#pragma once

#include <optional>
#include <string_view>

namespace Qel {

// Takes a pattern apart from left to right. It views the pattern and lives on the stack of one formatting call.
class PatternReader {
 public:
  explicit PatternReader(std::string_view pattern) : rest(pattern) {}

  bool AtEnd() const { return rest.empty(); }
  // Must not be called at the end of the pattern.
  char Next();
  // Each consumes input only if it matches.
  bool Skip(char letter);
  int SkipAll(char letter);
  std::optional<int> Number(int limit);      // throws FormatError above the limit
  std::optional<std::string_view> Quoted();  // 'text', "text" or \c
  // Up to the first of `letters`, or to the end.
  std::string_view Until(std::string_view letters);

 private:
  std::string_view Take(size_t count);

  std::string_view rest;
};

}  // namespace Qel
