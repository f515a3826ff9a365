#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Qel {

// An absolute address, "scheme://host:port/path?query", in parts that are safe to put on the wire.
struct Url {
  // Escapes spaces and what is not ASCII, and drops a fragment. Throws NetError, also for a user name.
  static Url Parse(std::string_view text);
  static Url OfFile(const std::filesystem::path& path);

  // Where a link or a redirect that stands at this address leads. Throws NetError.
  Url Resolve(std::string_view reference) const;

  bool IsSecure() const { return scheme == "https" || scheme == "wss"; }
  // "host:port", without the port that the scheme implies.
  std::string Authority() const;
  std::string Origin() const { return scheme + "://" + Authority(); }
  std::string Text() const { return Origin() + target; }
  // Without the query, and unescaped: of a "file" address, the file.
  std::string Path() const;

  bool operator==(const Url&) const = default;

  std::string scheme;  // in lower case
  std::string host;    // in lower case; an IPv6 address without its brackets
  uint16_t port = 0;
  std::string target;  // path and query, escaped; begins with "/"
};

// 1 to 65535, in digits only.
std::optional<uint16_t> ParsePort(std::string_view text);

// Writes all but letters, digits, "-._~" and the characters of `keep` as "%XX".
std::string EscapeUrl(std::string_view text, std::string_view keep = {});
// A "%" without two hexadecimal digits stays as it is.
std::string UnescapeUrl(std::string_view text);

}  // namespace Qel
