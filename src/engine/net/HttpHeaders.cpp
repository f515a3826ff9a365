/*
 * Finds, removes and checks header lines, comparing names without regard to case. Lines keep their
 * order, and duplicates stay separate.
 */
#include "engine/net/HttpHeaders.h"

#include <algorithm>
#include <cctype>

#include "engine/net/NetError.h"

namespace Qel {
namespace {

bool SameName(std::string_view a, std::string_view b) {
  // Taken as unsigned because `tolower` is undefined for negative values.
  return std::ranges::equal(a, b, [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

// A colon would end the name early, and spaces aren't graphic characters.
bool BreaksName(unsigned char c) { return !std::isgraph(c) || c == ':'; }
// A line break would let the value start a header of its own.
bool BreaksValue(char c) { return c == '\r' || c == '\n' || c == '\0'; }

}  // namespace

void HttpHeaders::Remove(std::string_view name) {
  std::erase_if(lines, [&](const Line& line) { return SameName(line.name, name); });
}

std::vector<std::string> HttpHeaders::All(std::string_view name) const {
  std::vector<std::string> values;
  for (const Line& line : lines) {
    if (SameName(line.name, name)) values.push_back(line.value);
  }
  return values;
}

void HttpHeaders::CheckSendable() const {
  for (const auto& [name, value] : lines) {
    if (name.empty() || std::ranges::any_of(name, BreaksName) || std::ranges::any_of(value, BreaksValue)) {
      throw NetError(NetError::Kind::BadRequest, "a header holds a character that can't be sent");
    }
  }
}

}  // namespace Qel
