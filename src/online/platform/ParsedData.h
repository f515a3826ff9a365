#pragma once

#include <map>
#include <string>
#include <string_view>

namespace Qel {

// A link that has opened the program from outside. Anybody may have written it.
struct ParsedData {
  using Values = std::map<std::string, std::string, std::less<>>;

  // Throws NetError if `link` is no absolute address.
  explicit ParsedData(std::string link);

  // "?a=1&A=2&b=x+y" gives a: "1,2" and b: "x y". Keys and values are well-formed UTF-8.
  static Values Parse(std::string_view query);

  // Empty for a key that it doesn't have.
  std::string Get(std::string_view key) const;

  std::string raw;
  Values data;
};

}  // namespace Qel
