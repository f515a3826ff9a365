/*
 * Splits a link's query into keys and values. The constructor cuts the query out of the address
 * and gives it to Parse, which gathers keys that differ only in case under the spelling that came
 * first. Get needs that very spelling.
 */
#include "online/platform/ParsedData.h"

#include <algorithm>
#include <utility>

#include "engine/base/Utf8.h"
#include "engine/net/Url.h"

namespace Qel {
namespace {

// Returns the text before the next `mark`, and removes both from `rest`.
std::string_view TakeUntil(char mark, std::string_view& rest) {
  const std::string_view taken = rest.substr(0, rest.find(mark));
  // Without a mark the whole rest is taken, and the limit keeps the removal from going past its
  // end.
  rest.remove_prefix(std::min(taken.size() + 1, rest.size()));
  return taken;
}

// An escaped plus becomes a space too.
std::string Decoded(std::string_view text) {
  // Repaired only after unescaping, because an escape such as %FF can produce bytes that are no
  // UTF-8.
  std::string decoded = Utf8::Repaired(UnescapeUrl(text));
  std::ranges::replace(decoded, '+', ' ');
  return decoded;
}

std::string Lowered(std::string text) {
  for (char& letter : text) {
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  }
  return text;
}

}  // namespace

ParsedData::ParsedData(std::string link) : raw(std::move(link)) {
  const std::string target = Url::Parse(raw).target;
  // Without a question mark this is an empty query; npos itself would make substr throw.
  data = Parse(std::string_view(target).substr(std::min(target.find('?'), target.size())));
}

ParsedData::Values ParsedData::Parse(std::string_view query) {
  Values values;
  Values firstSpellings;  // by the key in lower case
  for (bool isFirst = true; !query.empty(); isFirst = false) {
    std::string_view piece = TakeUntil('&', query);
    if (piece.find('=') == std::string_view::npos) continue;
    std::string key = Decoded(TakeUntil('=', piece));
    // The query may still begin with its question mark, which would otherwise become part of the
    // first key.
    if (isFirst) std::erase(key, '?');
    if (key.empty()) continue;

    // An existing entry stays as it is, so for A after a, spelling still points to "a" and the
    // value joins that one.
    const auto [spelling, isNew] = firstSpellings.try_emplace(Lowered(key), key);
    std::string& joined = values[spelling->second];
    if (!isNew) joined += ',';
    joined += Decoded(TakeUntil('=', piece));
  }
  return values;
}

std::string ParsedData::Get(std::string_view key) const {
  const auto found = data.find(key);
  return found == data.end() ? std::string() : found->second;
}

}  // namespace Qel
