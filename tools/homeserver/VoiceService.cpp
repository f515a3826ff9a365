/*
 * Holds one entry for each user in memory and leads it from login token to join token to presence
 * in a channel. Entries keep hashes, so a token in a request is hashed and then searched for.
 */
#include "tools/homeserver/VoiceService.h"

#include <algorithm>

#include <fmt/format.h>

#include "tools/homeserver/Store.h"

namespace Qel::Serving {
namespace {

constexpr std::chrono::seconds longestSilence(3);  // of a client that is still in its channel

bool IsFromWebPage(const Question& question) { return question.headers.contains("origin"); }

}  // namespace

std::string VoiceService::IssueLogin(int64_t userId) {
  const std::string token = NewSecret();
  // Replaces the whole entry: an earlier join token, its channel and the logged-in state go with
  // the old login.
  clients[userId] = {.loginHash = HashOf(token)};
  return token;
}

std::string VoiceService::IssueJoin(int64_t userId, std::string channel) {
  const std::string token = NewSecret();
  Client& client = clients[userId];
  client.joinHash = HashOf(token);
  client.channel = std::move(channel);
  // The clock's zero normally lies far back, so others don't see the user until the first exchange
  // with this token.
  client.lastHeard = {};
  return token;
}

Answer VoiceService::Login(const Question& question) {
  const auto client = std::ranges::find_if(
      clients, [hash = HashOf(question.body)](const auto& entry) { return entry.second.loginHash == hash; });
  if (client == clients.end() || IsFromWebPage(question)) return {.status = Answer::Forbidden};
  client->second.isLoggedIn = true;
  return {};
}

Answer VoiceService::Exchange(const Question& question) {
  const size_t lineEnd = question.body.find('\n');
  if (lineEnd == std::string::npos) return {.status = Answer::BadRequest};
  const std::string state = question.body.substr(lineEnd + 1);
  const auto client =
      std::ranges::find_if(clients, [hash = HashOf(question.body.substr(0, lineEnd))](const auto& entry) {
        return entry.second.isLoggedIn && entry.second.joinHash == hash;
      });
  if (client == clients.end() || IsFromWebPage(question)) return {.status = Answer::Forbidden};
  if (state == "leaves") {
    clients.erase(client);
    return {};
  }
  const auto now = std::chrono::steady_clock::now();
  // Only the exact text counts; "speaks" with a line break after it is taken as silence.
  client->second.speaks = state == "speaks";
  client->second.lastHeard = now;

  Answer answer;
  for (const auto& [userId, other] : clients) {
    // The asker was heard just now and so is listed too. A user last heard four seconds ago is
    // left out, but keeps the entry and reappears with the next exchange.
    if (other.channel != client->second.channel || now - other.lastHeard > longestSilence) continue;
    answer.body += fmt::format("{} {}\n", userId, other.speaks ? "speaks" : "silent");
  }
  return answer;
}

}  // namespace Qel::Serving
