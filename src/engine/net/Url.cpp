/*
 * Takes addresses apart into scheme, host, port and target, resolves references against them, and
 * escapes and unescapes text. Parse cuts from the front: the scheme, the authority up to the first
 * slash or question mark, then the target, without the fragment. Resolve puts a relative reference
 * together with the parts it keeps and hands the text to Parse, so the same checks apply. What
 * doesn't pass them is refused with NetError.
 */
#include "engine/net/Url.h"

#include <algorithm>
#include <charconv>
#include <vector>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/net/NetError.h"

namespace Qel {
namespace {

constexpr std::string_view SchemeEnd = "://";
// The percent sign is among them so that escaped text isn't escaped again: "%20" stays and doesn't
// become "%2520".
constexpr std::string_view KeptInTargets = "%/?:@!$&'()*+,;=[]";
constexpr size_t Nowhere = std::string_view::npos;

[[noreturn]] void Refuse(std::string_view what) {
  throw NetError(NetError::Kind::BadRequest, fmt::format("the address has {}", what));
}

bool IsPlainOr(char c, std::string_view others) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || others.find(c) != Nowhere;
}

bool IsName(std::string_view text, std::string_view others) {
  return !text.empty() && std::ranges::all_of(text, [&](char c) { return IsPlainOr(c, others); });
}

std::string Lowered(std::string_view text) {
  std::string lowered(text);
  for (char& c : lowered) {
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  }
  return lowered;
}

template <class Number>
std::optional<Number> ParseWhole(std::string_view text, int base) {
  Number number = 0;
  const char* last = text.data() + text.size();
  const auto [end, error] = std::from_chars(text.data(), last, number, base);
  // The number must fill the whole text: "80x" gives nothing, nor does an empty text or a number
  // too large for the type.
  return error == std::errc() && end == last ? std::optional(number) : std::nullopt;
}

uint16_t ImpliedPort(std::string_view scheme) {
  if (scheme == "http" || scheme == "ws") return 80;
  if (scheme == "https" || scheme == "wss") return 443;
  return 0;
}

// In "a/b:c" the slash comes before the colon and can't be part of a scheme, so that is a relative
// reference.
bool HasScheme(std::string_view text) {
  const size_t colon = text.find(':');
  return colon != Nowhere && IsName(text.substr(0, colon), "+-.");
}

void ReadAuthority(std::string_view authority, Url& url) {
  url.port = ImpliedPort(url.scheme);
  if (authority.empty() && url.scheme == "file") return;

  // The colons in "[::1]" belong to the address, which its last character tells. "[::1]:81" ends
  // otherwise, and its last colon starts the port.
  if (const size_t colon = authority.rfind(':'); colon != Nowhere && !authority.ends_with(']')) {
    const auto port = ParsePort(authority.substr(colon + 1));
    if (!port) Refuse("a bad port");
    url.port = *port;
    authority = authority.substr(0, colon);
  }
  const bool bracketed = authority.starts_with('[') && authority.ends_with(']');
  if (bracketed) authority = authority.substr(1, authority.size() - 2);
  // Neither set has "@", so an address with a user name is refused.
  if (!IsName(authority, bracketed ? ":." : "-._")) Refuse("a bad host");
  url.host = Lowered(authority);
}

// `path` begins with "/".
std::string WithoutDotSegments(std::string_view path) {
  // "/a/b/../c" collects a and b, drops b again and adds c, which gives "/a/c". At the root, ".."
  // has nothing to drop and is skipped.
  std::vector<std::string_view> segments;
  while (!path.empty()) {
    const size_t end = std::min(path.find('/', 1), path.size());
    const std::string_view segment = path.substr(1, end - 1);
    path.remove_prefix(end);
    if (segment == ".." && !segments.empty()) segments.pop_back();
    if (segment != "." && segment != "..") {
      segments.push_back(segment);
    } else if (path.empty()) {
      // A dot segment at the end names a directory, so the slash stays: "/a/b/.." becomes "/a/".
      segments.emplace_back();
    }
  }
  // An empty path becomes "/", so a target is there to be requested.
  return fmt::format("/{}", fmt::join(segments, "/"));
}

// Without the mark, `find` returns `npos` and the whole text is kept.
std::string_view Before(std::string_view text, char mark) { return text.substr(0, text.find(mark)); }

}  // namespace

Url Url::Parse(std::string_view text) {
  const size_t schemeSize = text.find(':');
  if (!HasScheme(text) || !text.substr(schemeSize).starts_with(SchemeEnd)) Refuse("no scheme");
  Url url{.scheme = Lowered(text.substr(0, schemeSize))};

  const std::string_view rest = Before(text.substr(schemeSize + SchemeEnd.size()), '#');
  const size_t authoritySize = std::min(rest.find_first_of("/?"), rest.size());
  ReadAuthority(rest.substr(0, authoritySize), url);

  const std::string_view target = rest.substr(authoritySize);
  const std::string_view path = Before(target, '?');
  // Dot segments are removed from the path alone; in a query they are plain text.
  url.target = EscapeUrl(WithoutDotSegments(path).append(target.substr(path.size())), KeptInTargets);
  return url;
}

Url Url::OfFile(const std::filesystem::path& path) {
  // A percent sign or question mark is part of a file's name here, so both are escaped, and Path
  // brings them back.
  return {.scheme = "file", .target = EscapeUrl(std::filesystem::absolute(path).lexically_normal().native(), "/")};
}

Url Url::Resolve(std::string_view reference) const {
  reference = Before(reference, '#');
  if (reference.empty()) return *this;
  if (HasScheme(reference)) return Parse(reference);
  if (reference.starts_with("//")) return Parse(fmt::format("{}:{}", scheme, reference));

  std::string_view kept = Before(target, '?');
  // From "/a/b?x", the reference "c" keeps "/a/" and gives "/a/c"; "/c" keeps nothing; "?y" keeps
  // the path and gives "/a/b?y".
  if (!reference.starts_with('?')) kept = kept.substr(0, reference.starts_with('/') ? 0 : kept.rfind('/') + 1);
  return Parse(fmt::format("{}{}{}", Origin(), kept, reference));
}

std::string Url::Authority() const {
  // Puts back the brackets that ReadAuthority took off an IPv6 address.
  const std::string name = host.find(':') == Nowhere ? host : "[" + host + "]";
  // With https, port 443 is left out and 8443 is written.
  return port == ImpliedPort(scheme) ? name : fmt::format("{}:{}", name, port);
}

std::string Url::Path() const { return UnescapeUrl(Before(target, '?')); }

std::optional<uint16_t> ParsePort(std::string_view text) {
  const auto port = ParseWhole<uint16_t>(text, 10);
  // Port 0 is refused like text that isn't a number. 70000 doesn't fit into 16 bits and gives
  // nothing either.
  return port == 0 ? std::nullopt : port;
}

std::string EscapeUrl(std::string_view text, std::string_view keep) {
  std::string escaped;
  for (const char c : text) {
    if (IsPlainOr(c, "-._~") || keep.find(c) != Nowhere) {
      escaped += c;
    } else {
      // As `char` may be signed, the cast keeps bytes above 127 to two digits, such as "%C3".
      escaped += fmt::format("%{:02X}", static_cast<uint8_t>(c));
    }
  }
  return escaped;
}

std::string UnescapeUrl(std::string_view text) {
  constexpr size_t EscapeSize = 3;
  std::string plain;
  while (!text.empty()) {
    const bool mayBeEscape = text[0] == '%' && text.size() >= EscapeSize;
    // Both digits must be hexadecimal. Otherwise the percent sign is copied as it is and reading
    // goes on right after it, so "100%" and "%zz" come out unchanged.
    const auto byte = mayBeEscape ? ParseWhole<uint8_t>(text.substr(1, 2), 16) : std::nullopt;
    plain += byte ? static_cast<char>(*byte) : text[0];
    text.remove_prefix(byte ? EscapeSize : 1);
  }
  return plain;
}

}  // namespace Qel
