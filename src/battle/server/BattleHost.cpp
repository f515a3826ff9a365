/*
 * Holds what was arranged for one match and answers from it who may join and how strong the users
 * are. The constructor copies both messages and refuses an incomplete roster, so the other methods
 * read profiles, gangs and ranks without checks. A join passes through Authenticate, which
 * replaces what a rostered user says of itself with the roster's record. Both reports end in one
 * private coroutine that sends them over HTTP and repeats until it gets a final answer.
 */
#include "battle/server/BattleHost.h"

#include "battle/protocol/records/Join.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/ProtocolExBattle.h"
#include "battle/session/UserDataPacket.h"
#include "battle/status/Card.h"
#include "engine/base/Log.h"
#include "engine/crypto/Digest.h"
#include "engine/net/Http.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "proto/battle_host.pb.h"
#include "shell/GameManager.h"

namespace Qel {

namespace {

using Player = ::common::BattleInitInfo::Player;

Battle::UserData UserOf(const Player& player) {
  Battle::UserData user = ProtocolEx::ToBattleUser(player, {player.bullet().begin(), player.bullet().end()});
  user.iconId = player.profile().icon();
  user.teamInfo = Battle::TeamInfo{player.teamno()};
  return user;
}

// The pointer leads into the searched list, so it is good only as long as that message lives and
// isn't changed. Null means that no entry has this id.
const Player* FindUser(const auto& players, int64_t userId) {
  const auto found = std::ranges::find(players, userId, &Player::userid);
  return found == players.end() ? nullptr : &*found;
}

// Comparing digests tells nothing by its timing.
bool IsSameSecret(std::string_view a, std::string_view b) { return Sha256(AsBytes(a)) == Sha256(AsBytes(b)); }

// For a user who describes itself: a gang of the roster, and no model's path. A card without a row is an empty slot.
bool IsValidUser(const Battle::UserData& user) {
  // The name's limit counts bytes, not letters: 120 bytes hold 40 characters of three UTF-8 bytes
  // each.
  constexpr size_t LongestName = 120;
  constexpr int32_t HighestCardLevel = 100;
  constexpr size_t MostParts = 32;
  const Game::Character& gang = *user.characterCustomData;
  const int64_t teamId = user.teamInfo.value_or(Battle::TeamInfo{}).teamId;
  // Ids from FirstTeamId upwards are refused, so a user can't place itself in one of those teams.
  if (teamId < 0 || teamId >= StateBattleTeamSurvival::FirstTeamId) return false;
  if (std::max(gang.partsIds.size(), gang.colorIds.size()) > MostParts) return false;
  const auto isLevel = [](int32_t level) { return level >= 0 && level <= HighestCardLevel; };
  return gang.Record() && gang.modelType == Game::CharacterModelType::Combined && gang.uniqueModelPath.empty() &&
         user.name.size() <= LongestName && std::ranges::all_of(user.cardLevels, isLevel) &&
         std::max({user.cardIds.size(), user.cardLevels.size(), user.cardLimitBreakCounts.size()}) <=
             Battle::Card::SlotCount;
}

}  // namespace

BattleHost::BattleHost(const ::common::BattleInitInfo& initInfo, const ::Battle::MatchSecrets& secrets)
    : initInfo(std::make_unique<::common::BattleInitInfo>(initInfo)),
      secrets(std::make_unique<::Battle::MatchSecrets>(secrets)) {
  // An absent gang reads as an empty default message in protobuf, so has_costume() is false for it
  // too. Empty lists pass.
  const auto isComplete = [](const Player& player) {
    return player.has_profile() && player.gang().has_costume() && player.has_battlerank();
  };
  if (!std::ranges::all_of(initInfo.player(), isComplete) || !std::ranges::all_of(initInfo.audience(), isComplete)) {
    throw std::invalid_argument("a participant has no profile, dressed gang or battleRank");
  }
}

// Defined here because the header only declares the two message types, and unique_ptr needs them
// complete to delete them.
BattleHost::~BattleHost() = default;

int32_t BattleHost::PlayerCount() const {
  return int32_t(std::ranges::count(initInfo->player(), false, &Player::has_botdata));
}

int32_t BattleHost::AudienceCount() const { return initInfo->audience_size(); }

// Bots count neither in the sum nor in the divisor: users with 1000 and 2000 points and a bot with
// 9000 give 3000 / 2 = 1500. The divisor is at least 1, so a roster of bots alone gives 0.
int32_t BattleHost::AverageBattlePoint() const {
  int64_t sum = 0;
  for (const Player& player : initInfo->player()) sum += player.has_botdata() ? 0 : player.battlerank().point();
  return int32_t(sum / std::max(1, PlayerCount()));
}

std::vector<Battle::UserData> BattleHost::PlannedBots() const {
  std::vector<Battle::UserData> bots;
  for (const Player& player : initInfo->player()) {
    // The bot keeps the rest of its roster entry, but its user id is cleared.
    if (player.has_botdata()) bots.emplace_back(UserOf(player)).userId = 0;
  }
  return bots;
}

std::optional<Packet::JoinRefusal> BattleHost::Authenticate(Packet::JoinRequest& request) const {
  using enum Packet::JoinRefusal;
  // CheckJoin comes first, since the lines below read userData without a check of their own.
  if (const auto refusal = Packet::CheckJoin(request, GameManager::I()->gameSessionId)) return refusal;
  const int64_t userId = request.userData->userId;
  // Id and session secret must match in the same seat; a missing secret is compared as an empty
  // one.
  const auto isTheirSeat = [&](const ::Battle::MatchSecrets::Seat& seat) {
    return seat.userid() == userId && IsSameSecret(seat.playersessionid(), request.playerSessionId.value_or(""));
  };
  if (userId <= 0 || (!secrets->seat().empty() && std::ranges::none_of(secrets->seat(), isTheirSeat)))
    return OtherSession;

  // Players are searched before the audience, so a user who is in both lists joins as a player.
  const Player* player = FindUser(initInfo->player(), userId);
  const Player* known = player ? player : FindUser(initInfo->audience(), userId);
  // A user in neither list keeps its own description, provided that it passes IsValidUser.
  // Otherwise the answer is BattleFull.
  if (!known) return IsValidUser(Battle::FromPacket(*request.userData)) ? std::nullopt : std::optional(BattleFull);
  request.userData = Battle::ToPacket(UserOf(*known));
  request.participantType = player ? ParticipantType::Player : ParticipantType::Audience;
  return std::nullopt;
}

Task<> BattleHost::ReportOpen() {
  ::Battle::ScoreReport report;
  report.set_isopen(true);
  return Report(std::move(report));
}

Task<> BattleHost::ReportScores(std::vector<::Battle::PlayerScore> scores) {
  if (scores.empty()) return {};
  ::Battle::ScoreReport report;
  report.mutable_score()->Add(scores.begin(), scores.end());
  return Report(std::move(report));
}

// The report is taken by value because the callers' local is gone while this coroutine still
// waits.
Task<> BattleHost::Report(::Battle::ScoreReport report) {
  constexpr double SecondsBetween = 1;
  if (secrets->reporturl().empty()) co_return;
  // A server whose players have all given up doesn't outlive the home server for long.
  const bool earns = std::ranges::any_of(report.score(), [](const ::Battle::PlayerScore& score) {
    return score.status() == ::Battle::PlayerScore::SUCCESS;
  });
  // An opening report carries no score, so it gets 3 attempts, as does one without a SUCCESS. If
  // each attempt runs into its 10 seconds, that is 3 * (10 + 1) = 33 seconds. With a SUCCESS the
  // pauses alone add up to 300 seconds.
  const int attempts = earns ? 300 : 3;
  report.set_gamesessionid(GameManager::I()->gameSessionId);
  report.set_secret(secrets->secret());
  const std::string body = report.SerializeAsString();

  for (int attempt = 0; attempt < attempts; ++attempt) {
    const auto answer = co_await Try(SendHttp({.method = HttpMethod::Put,
                                               .url = secrets->reporturl(),
                                               .body = Bytes(body.begin(), body.end()),
                                               .totalSeconds = 10}));
    // An answer below 500 is final: 200 ends the task, another status throws at once. No answer,
    // or a status from 500 up, leads to the next attempt with the same body.
    if (answer && answer.value->status < 500) {
      if (answer.value->status != 200) throw std::runtime_error("the home server has refused the scores");
      if (!report.isopen()) Log::Info("{} scores are reported", report.score_size());
      co_return;
    }
    co_await Delay(SecondsBetween);
  }
  throw std::runtime_error("the home server doesn't answer");
}

}  // namespace Qel
