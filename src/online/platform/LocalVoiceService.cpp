/*
 * Stands in for voice chat by polling the home server. JoinChannel makes one exchange and then
 * starts Follow, which repeats it until Logout cancels it or answers stay away too long. Each
 * exchange sends the player's own state, reads everybody's, and lets Take turn the differences
 * from the last list into signals.
 */
#include "online/platform/LocalVoiceService.h"

#include <cmath>
#include <sstream>

#include "engine/app/Option.h"
#include "engine/frame/Time.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "online/net/NetworkConfig.h"

namespace Qel {
namespace {

constexpr double ExchangeSeconds = 0.3;
constexpr double LongestInterruption = 5;
constexpr double AnswerSeconds = 3;

Option speaks("speaks", "SILENT,SPEAKING",
              "in the team's voice chat, be silent so many seconds, and then speak so many");

Task<std::string> Ask(std::string path, std::string body) {
  const Url address = Url::Parse(NetworkConfig::I()->ServiceURI()).Resolve(path);
  const HttpResponse answer = co_await SendHttp(
      {.method = HttpMethod::Put, .url = address.Text(), .body = ToBytes(body), .totalSeconds = AnswerSeconds});
  if (!answer.IsSuccess()) throw std::runtime_error("the voice service answers " + HttpStatusName(answer.status));
  co_return std::string(answer.Text());
}

}  // namespace

Task<> LocalVoiceService::Login(int64_t /*userId*/, std::string /*displayName*/, std::string token) {
  co_await Ask("/voice/login", std::move(token));
}

Task<> LocalVoiceService::JoinChannel(std::string /*channel*/, std::string token) {
  joinToken = std::move(token);
  // Awaited before Follow starts, so a refused join fails for the caller and no polling begins.
  co_await Exchange("silent");
  following = Follow().EndWith(this);
}

void LocalVoiceService::Logout() {
  // Polling stops before the leave is sent, so that no later exchange reports the player as
  // present. Taking the token out makes a second Logout send nothing.
  following.Cancel();
  participants.clear();
  if (!joinToken.empty()) Ask("/voice/channel", std::exchange(joinToken, {}) + "\nleaves").Ignore();
}

Task<> LocalVoiceService::Follow() {
  double lastAnswer = Time::Real();
  // Checked only between exchanges: if each runs into its 3 seconds, the checks come at 3.3 and
  // 6.6 seconds, and the loss is told at 6.6.
  while (Time::Real() - lastAnswer < LongestInterruption) {
    co_await Delay(ExchangeSeconds);
    if (co_await Try(Exchange(Speaks() ? "speaks" : "silent"))) lastAnswer = Time::Real();
  }
  // Nobody gets a participantRemoved here; channelLost stands for them all. Without a token, a
  // later Logout sends no leave.
  participants.clear();
  joinToken.clear();
  channelLost();
}

Task<> LocalVoiceService::Exchange(std::string state) {
  std::istringstream lines(co_await Ask("/voice/channel", fmt::format("{}\n{}", joinToken, state)));
  std::map<int64_t, bool> now;
  int64_t userId = 0;
  // "7 speaks 9 silent" gives 7: true and 9: false. Reading ends at the first pair that doesn't
  // fit.
  for (std::string word; lines >> userId >> word;) now[userId] = word == "speaks";
  Take(now);
}

void LocalVoiceService::Take(const std::map<int64_t, bool>& now) {
  const std::map<int64_t, bool> before = std::exchange(participants, now);
  for (const auto& [userId, isSpeaking] : before) {
    if (!now.contains(userId)) participantRemoved(userId);
  }
  for (const auto& [userId, isSpeaking] : now) {
    const auto known = before.find(userId);
    if (known == before.end()) participantAdded(userId);
    // A newcomer counts as silent before, so one who already speaks is added first and then
    // announced as speaking, while a silent one is only added.
    if (isSpeaking != (known != before.end() && known->second)) speechDetected(userId, isSpeaking);
  }
}

bool LocalVoiceService::Speaks() const {
  float silent = 0;
  float speaking = 0;
  if (isMuted || std::sscanf(speaks.Text().c_str(), "%f,%f", &silent, &speaking) != 2) return false;
  // With "4,2" a round lasts 6 seconds: at 9 the remainder is 3, which is silent, and at 11 it is
  // 5, which speaks. The check of the sum keeps a zero divisor from fmod.
  return silent + speaking > 0 && std::fmod(Time::Real(), silent + speaking) >= silent;
}

}  // namespace Qel
