/*
 * Keeps sign-in codes in memory only as hashes, each beside the hash of the person's name, which
 * serves as the id and is handed out once in exchange for the code.
 */
#include "tools/homeserver/GamesService.h"

#include <algorithm>

#include "tools/homeserver/Store.h"

namespace Qel::Serving {
namespace {

constexpr size_t LongestName = 64;
constexpr size_t MostOpenCodes = 100;
constexpr std::chrono::minutes codeLife(10);

}  // namespace

Answer GamesService::SignIn(const std::string& person) {
  if (person.empty() || person.size() > LongestName) return {.status = Answer::BadRequest};

  const std::string code = NewSecret();
  open.push_back({HashOf(code), HashOf(person), std::chrono::steady_clock::now() + codeLife});
  // New codes join at the back, so the one that gives way is the oldest.
  if (open.size() > MostOpenCodes) open.pop_front();
  return {.body = code};
}

std::optional<std::string> GamesService::Redeem(std::string_view code) {
  // Expired codes go first, so the search below can't find one.
  std::erase_if(open, [now = std::chrono::steady_clock::now()](const Issued& issued) { return issued.end < now; });
  const auto found = std::ranges::find(open, HashOf(code), &Issued::codeHash);
  if (found == open.end()) return std::nullopt;
  const std::string personId = found->personId;
  open.erase(found);
  return personId;
}

}  // namespace Qel::Serving
