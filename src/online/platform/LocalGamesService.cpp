/*
 * Signs a named person in by asking the home server for a code, and keeps completed achievements
 * as lines of text in the preferences. SignIn sends the secret and the name, and on success
 * remembers the name, which becomes part of the preferences key. ReportProgress and
 * LoadAchievements both read the list through Completed, so they work on the list of whoever
 * signed in last.
 */
#include "online/platform/LocalGamesService.h"

#include <algorithm>
#include <sstream>

#include "engine/app/Option.h"
#include "engine/base/Log.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "engine/task/Combine.h"
#include "online/net/NetworkConfig.h"

namespace Qel {
namespace {

constexpr std::string_view SignInPath = "/games/sign-in/";  // followed by the scope
constexpr double SignInSeconds = 6;
constexpr size_t LongestCode = 256;

Option person("person", "NAME", "whom the local games service signs in: \"player\" at first, nobody if empty");
Option homeSecret("home-secret", "FILE", "where your own local home server has left the secret for a sign-in");

// Read anew each time, because a server that takes over has another. Empty without one.
Task<std::string> ReadSecret() {
  // A read that fails or yields nothing gives an empty secret, and SignIn then stops before it
  // asks the server.
  const auto file = co_await Try(ReadFileAsync(homeSecret.Text()));
  if (!file || !*file.value) co_return {};
  const std::string_view lines = AsText(**file.value);
  // Without a line break find gives npos, and substr takes the whole text.
  co_return std::string(lines.substr(0, lines.find('\n')));
}

}  // namespace

Task<std::optional<std::string>> LocalGamesService::SignIn(std::string scope) {
  const std::string name = person.Text("player");
  if (name.empty()) co_return std::nullopt;
  const std::string secret = co_await ReadSecret();
  if (secret.empty()) {
    Log::Warning("the sign-in needs a local home server of your own");
    co_return std::nullopt;
  }

  const Url address = Url::Parse(NetworkConfig::I()->ServiceURI()).Resolve(std::string(SignInPath) + EscapeUrl(scope));
  // The secret comes first and the name after a line break. Try turns a failed request into an
  // outcome, so it ends in the same branch as a refusing status.
  const auto answer = co_await Try(SendHttp({.method = HttpMethod::Put,
                                             .url = address.Text(),
                                             .body = ToBytes(secret + "\n" + name),
                                             .totalSeconds = SignInSeconds,
                                             .maxBodySize = LongestCode}));
  if (!answer || !answer.value->IsSuccess()) {
    Log::Warning("the sign-in has failed: {}",
                 answer ? HttpStatusName(answer.value->status) : Log::Describe(answer.failure));
    co_return std::nullopt;
  }
  // Set only now, so a failed attempt leaves the earlier person and their achievements in place.
  signedIn = name;
  co_return std::string(answer.value->Text());
}

Task<std::vector<GamesAchievement>> LocalGamesService::LoadAchievements() {
  std::vector<GamesAchievement> achievements;
  for (std::string& id : Completed()) achievements.push_back({.id = std::move(id), .completed = true});
  co_return achievements;
}

Task<bool> LocalGamesService::ReportProgress(std::string achievementId, double progress) {
  if (signedIn.empty() || achievementId.empty() || progress < Complete) co_return false;
  // A repeated report adds no second line but still saves. Reporting b after "a\n" gives "a\nb\n".
  if (std::ranges::count(Completed(), achievementId) == 0) {
    const std::string key = AchievementsKey();
    Preferences::I()->SetText(key, Preferences::I()->GetText(key) + achievementId + "\n");
  }
  const auto saved = co_await Try(Preferences::I()->Save());
  co_return bool(saved);
}

std::vector<std::string> LocalGamesService::Completed() const {
  std::istringstream lines(Preferences::I()->GetText(AchievementsKey()));
  std::vector<std::string> ids;
  // The line break after the last id yields no empty entry: "a\nb\n" gives a and b, and an empty
  // text gives none.
  for (std::string id; std::getline(lines, id);) ids.push_back(id);
  return ids;
}

}  // namespace Qel
