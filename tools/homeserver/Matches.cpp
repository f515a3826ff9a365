#include "tools/homeserver/Matches.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <google/protobuf/util/json_util.h>
#include <netinet/in.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Finally.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "proto/tables/StageData.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Players.h"
#include "tools/homeserver/Rewards.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

int Checked(int result, const char* what) {
  if (result < 0) throw std::system_error(errno, std::generic_category(), what);
  return result;
}

uint16_t FreeUdpPort() {
  const int probe = Checked(socket(AF_INET, SOCK_DGRAM, 0), "socket");
  const Finally closing([&] { close(probe); });
  sockaddr_in address{.sin_family = AF_INET};
  socklen_t size = sizeof address;
  Checked(bind(probe, reinterpret_cast<sockaddr*>(&address), size), "bind");
  Checked(getsockname(probe, reinterpret_cast<sockaddr*>(&address), &size), "getsockname");
  return ntohs(address.sin_port);
}

// The record as JSON in a file that lies in no folder.
int FileInMemory(const google::protobuf::Message& record) {
  std::string json;
  if (!google::protobuf::util::MessageToJsonString(record, &json).ok())
    throw std::runtime_error("a record has no JSON");
  const int file = Checked(memfd_create("match", MFD_CLOEXEC), "memfd_create");
  if (fchmod(file, S_IRUSR) < 0 || write(file, json.data(), json.size()) != std::ssize(json)) {
    close(file);
    throw std::runtime_error("a match's file can't be written");
  }
  return file;
}

// Starts a program that inherits only the standard streams and these files.
pid_t Launch(std::vector<std::string> words, std::initializer_list<int> files) {
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);

  const pid_t child = Checked(fork(), "fork");
  if (child != 0) return child;
  setsid();
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);
  close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC);
  for (const int file : files) fcntl(file, F_SETFD, 0);
  execv(arguments[0], arguments.data());
  _exit(1);
}

// The match without its players.
Match NewMatch(const Site& site, int stageId, ::enm::BattleMode mode) {
  Match match{.port = FreeUdpPort(),
              .timeToOpen = std::chrono::seconds(int(ClientTuning(site, "BATTLE_SERVER_TIMEOUT").param01()))};
  match.initInfo.set_battleid(NewSecret());
  match.initInfo.set_battlemode(mode);
  match.initInfo.mutable_battlesettings()->set_stageid(stageId);
  match.secrets.set_reporturl(site.url + ScoresPath);
  match.secrets.set_secret(NewSecret());
  return match;
}

::MatchingCompleted Invitation(const Site& site, const Match& match, const ::common::User& user,
                               const std::string& seatId, int places) {
  ::MatchingCompleted invitation;
  auto& session = *invitation.mutable_gameliftsession();
  session.set_ipaddress("127.0.0.1");
  session.set_port(match.port);
  session.set_playersessionid(seatId);
  session.set_gamesession(match.initInfo.battleid());

  auto& environment = *invitation.mutable_battleenvironment();
  environment.set_stageid(match.initInfo.battlesettings().stageid());
  for (const auto& gang : Rows<::GangData::Store>(site)) {
    if (gang.id() != user.maincaractor().id()) continue;
    environment.set_bgmid1(gang.battlebgmid1());
    environment.set_bgmid2(gang.battlebgmid2());
  }
  auto& ranks = *environment.mutable_battlerankinfo();
  ranks.set_averagebattlerankid(user.battlerank().rankid());
  *ranks.mutable_popularplayer()->mutable_profile() = user.profile();
  *ranks.mutable_popularplayer()->mutable_gang()->mutable_gang() = user.maincaractor();
  const ::BattleRank::Item rank = RankAt(site, user.battlerank().point());
  for (int place = 1; place <= places; ++place) {
    auto& points = *ranks.add_calculatedbattlepoint();
    points.set_order(place);
    points.set_value(PointsFor(rank, place));
  }
  return invitation;
}

// Null if neither of the account's last two matches is that one.
::Battle::LastMatch* FindMatch(::Battle::LastMatch& last, const std::string& gameSessionId) {
  if (last.gamesessionid() == gameSessionId) return &last;
  return last.has_earlier() && last.earlier().gamesessionid() == gameSessionId ? last.mutable_earlier() : nullptr;
}

void GetBattleResult(Call& call, const ::Home::GetBattleResult::Req& request, ::Home::GetBattleResult::Res& answer) {
  auto last = call.store.Load<::Battle::LastMatch>(call.session.userId);
  const ::Battle::LastMatch* match = FindMatch(last, request.gamesessionid());
  if (!match || !match->has_result()) {
    throw Refusal(::enm::ERROR_GAME_SESSION_NOT_FOUND, "that match has no result for this player");
  }
  answer = match->result();
}

void JudgeBattlePlayer(Call& call, const ::Home::JudgeBattlePlayer::Req& request,
                       ::Home::JudgeBattlePlayer::Res& answer) {
  auto last = call.store.Load<::Battle::LastMatch>(call.session.userId);
  const ::Battle::LastMatch* match = FindMatch(last, request.gamesessionid());
  for (const int64_t other : request.followuserid()) {
    const bool hasMet = match && std::ranges::count(match->userid(), other) > 0;
    if (!hasMet || !Follow(call.store, call.session.userId, other)) continue;
    answer.add_followuserid(other);
    CountMission(call, call.session.userId, MissionTarget::Follow);
  }
}

const Domain battles([](Handlers& handlers) {
  handlers.Add(Access::Player, GetBattleResult);
  handlers.Add(Access::Player, JudgeBattlePlayer);
});

}  // namespace

Match SeatPlayers(Store& store, const Site& site, std::span<const Seat> seats, int stageId, ::enm::BattleMode mode) {
  const auto stages = Rows<::StageData::Store>(site);
  const auto stage = std::ranges::find(stages, stageId, &::StageData::Item::id);
  if (stage == stages.end() || stage->teamnum() < 2) throw std::invalid_argument("that is no stage of a team battle");
  const int places = stage->teamnum() * stage->playernum();
  const auto players = std::ranges::count(seats, false, &Seat::watches);
  if (players == 0 || players > places) throw std::invalid_argument(fmt::format("{} players take part", players));

  Match match = NewMatch(site, stageId, mode);
  ::Battle::LastMatch last;
  last.set_gamesessionid(match.initInfo.battleid());
  last.set_secrethash(HashOf(match.secrets.secret()));
  last.set_battlemode(mode);
  for (const Seat& taken : seats) last.add_userid(taken.userId);
  if (mode == ::enm::BATTLE_MODE_CUSTOM) last.mutable_result();

  for (const Seat& taken : seats) {
    const auto user = store.Load<::common::User>(taken.userId);
    auto& player = taken.watches ? *match.initInfo.add_audience() : *match.initInfo.add_player();
    player.set_userid(taken.userId);
    player.set_teamno(taken.teamNo);
    *player.mutable_profile() = user.profile();
    *player.mutable_gang() = user.maincaractor();
    *player.mutable_bullet() = Assets(store, site, taken.userId).MainCards();
    *player.mutable_battlerank() = user.battlerank();

    auto& seat = *match.secrets.add_seat();
    seat.set_userid(taken.userId);
    seat.set_playersessionid(NewSecret());
    *match.invitations[taken.userId].mutable_matchingcompleted() =
        Invitation(site, match, user, seat.playersessionid(), places);
    *last.mutable_earlier() = store.Load<::Battle::LastMatch>(taken.userId);
    last.mutable_earlier()->clear_earlier();
    store.Save(taken.userId, last);
  }
  return match;
}

void GiveUpSeat(Store& store, int64_t userId, const std::string& gameSessionId) {
  const auto last = store.Load<::Battle::LastMatch>(userId);
  if (last.gamesessionid() == gameSessionId) store.Save(userId, last.earlier());
}

BattleServers::~BattleServers() {
  for (const Child& child : children) kill(child.process, SIGHUP);
}

void BattleServers::ForgetTheEnded() {
  const auto now = std::chrono::steady_clock::now();
  for (const Child& child : children) {
    if (!child.match.isOpen && now - child.start > child.match.timeToOpen) kill(child.process, SIGKILL);
  }
  std::erase_if(children, [](const Child& child) { return waitpid(child.process, nullptr, WNOHANG) != 0; });
}

const Match* BattleServers::Find(const std::string& gameSessionId) {
  ForgetTheEnded();
  const auto isIt = [&](const Child& child) { return child.match.initInfo.battleid() == gameSessionId; };
  const auto child = std::ranges::find_if(children, isIt);
  return child == children.end() ? nullptr : &child->match;
}

void BattleServers::Open(const ::Battle::ScoreReport& report) {
  for (auto& [process, match, seated, start] : children) {
    if (match.initInfo.battleid() == report.gamesessionid() &&
        HashOf(match.secrets.secret()) == HashOf(report.secret()))
      match.isOpen = true;
  }
}

void BattleServers::Start(const Match& match) {
  ForgetTheEnded();
  if (access(program.c_str(), X_OK) != 0) throw std::invalid_argument(program.string() + " is not there");
  const int initInfo = FileInMemory(match.initInfo);
  const Finally closeInitInfo([&] { close(initInfo); });
  const int secrets = FileInMemory(match.secrets);
  const Finally closeSecrets([&] { close(secrets); });

  std::vector<std::string> words = {program.string(),
                                    "--server",
                                    "--once",
                                    "--home",
                                    homeAddress,
                                    "--port",
                                    std::to_string(match.port),
                                    "--stage",
                                    std::to_string(match.initInfo.battlesettings().stageid()),
                                    "--game-session",
                                    match.initInfo.battleid(),
                                    "--init-info",
                                    fmt::format("/dev/fd/{}", initInfo),
                                    "--match-secrets",
                                    fmt::format("/dev/fd/{}", secrets),
                                    "--profile",
                                    "battle-server"};
  if (!language.empty()) words.insert(words.end(), {"--language", language});

  Child started{.process = Launch(std::move(words), {initInfo, secrets}), .match = match};
  for (const auto& [userId, invitation] : match.invitations) {
    started.seated.insert(userId);
    for (Child& older : children) {
      if (older.seated.erase(userId) > 0 && older.seated.empty()) kill(older.process, SIGHUP);
    }
  }
  children.push_back(std::move(started));
}

Clock::Duration NextLook(const Site& site) {
  return std::max<Clock::Duration>(site.clock.Now() + std::chrono::milliseconds(250), site.clockTarget);
}

Answer TakeScores(Store& store, const Site& site, const std::string& body) {
  ::Battle::ScoreReport report;
  if (!report.ParseFromString(body)) return {.status = Answer::BadRequest};
  if (report.isopen()) {
    if (site.battleServers) site.battleServers->Open(report);
    return {};
  }
  const std::string secretHash = HashOf(report.secret());
  bool isTrusted = false;
  Outbox outbox;
  Context context{store, site, outbox};
  store.Transact([&] {
    for (const ::Battle::PlayerScore& score : report.score()) {
      auto last = store.Load<::Battle::LastMatch>(score.userid());
      ::Battle::LastMatch* match = FindMatch(last, report.gamesessionid());
      if (!match || match->secrethash() != secretHash) continue;
      isTrusted = true;
      if (match->has_result()) continue;
      *match->mutable_result() = BookScore(context, score, match->battlemode() == ::enm::BATTLE_MODE_RANK);
      store.Save(score.userid(), last);
    }
  });
  return {.status = isTrusted ? Answer::Ok : Answer::Forbidden,
          .afterwards = [&site, outbox]() mutable { outbox.Send(site); }};
}

}  // namespace Qel::Serving
