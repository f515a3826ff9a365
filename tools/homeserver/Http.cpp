#include "tools/homeserver/Http.h"

#include <algorithm>

namespace Qel::Serving {

std::string_view Question::Header(std::string_view name) const {
  const auto found = headers.find(name);
  return found == headers.end() ? std::string_view() : found->second;
}

// The client sends whole Set-Cookie texts back. Their attributes are parsed as further cookies, which are never looked
// up.
std::string_view Question::Cookie(std::string_view name) const {
  const std::string start = std::string(name) + '=';
  for (const auto& [header, line] : headers) {
    if (header != "cookie") continue;
    for (std::string_view rest = line; !rest.empty();) {
      const std::string_view pair = rest.substr(0, rest.find_first_of(";, "));
      if (pair.starts_with(start)) return pair.substr(start.size());
      rest.remove_prefix(std::min(pair.size() + 1, rest.size()));
    }
  }
  return {};
}

}  // namespace Qel::Serving
