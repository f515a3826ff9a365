/*
 * Feeds arbitrary bytes to a home server in the same process and aborts when an answer breaks a
 * rule: an internal error, a missing header, a success of another case, or a balance below zero.
 * An input goes in as a protocol call of both players, then as the score report of a match, and
 * last as raw bytes on other paths and the push connection. One Target serves the whole run, so
 * accounts, rooms and balances carry over between inputs.
 */
#include <cstdlib>

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "proto/battle_host.pb.h"
#include "proto/home.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Matches.h"
#include "tools/homeserver/Service.h"

namespace Qel::Serving {
namespace {

struct Player {
  std::string cookie;
  int64_t requestId = 1;
  int64_t id = 0;
};

// A server with two players who share a team and a room, so that the input reaches the handlers.
class Target {
 public:
  Target() {
    Log::SetThreshold(Log::Level::Error);
    service.HostMatches(battleServers);
    for (Player& player : players) Enter(player);
  }

  // The first byte chooses the call: the generated parser can't guide the fuzzer to its cases.
  void Feed(uint8_t choice, const std::string& bytes) {
    // An earlier input may have made a player leave the team or the room.
    Gather();
    ::Home::Request request;
    const auto& calls = *request.GetDescriptor()->FindOneofByName("body");
    // The remainder keeps the index in range: with 100 cases, byte 203 would pick field 3.
    const auto* call = calls.field(choice % calls.field_count());
    const bool parsed = request.GetReflection()->MutableMessage(&request, call)->ParseFromString(bytes);
    for (Player& player : players) {
      // serverSource is what Enter opens a session with, so sending it here would put the
      // logged-in one aside.
      if (parsed && !request.has_serversource()) Call(player, request);
      CheckWealth(player);
    }
    service.Advance(std::chrono::seconds(1));
    Report(bytes);

    Ask({"POST", "/public/protocol/", {{"cookie", bytes}}, bytes});
    Ask({"PUT", "/public/master_data/param/", {}, bytes});
    Ask({"GET", "/public/push/", {{"cookie", players[0].cookie}, {"userid", bytes}}, {}, true});
    Ask({"GET", bytes});
    service.Hear(1, bytes);
  }

 private:
  void Enter(Player& player) {
    ::Home::Request request;
    // One request serves several calls here, as setting another member of a oneof clears the one
    // before.
    request.mutable_serversource();
    Call(player, request);
    request.mutable_register_()->set_name("Fuzz");
    request.mutable_register_()->set_iconid(3);
    const std::string userCode = Call(player, request).register_().usercode();
    request.mutable_login()->set_usercode(userCode);
    player.id = Call(player, request).login().user().profile().userid();
    // Absent messages read as defaults, so a refused registration or login ends here as id 0.
    if (player.id == 0) std::abort();
    service.Connect(player.id);

    Assets assets = AssetsOf(player);  // so that the input can pay
    assets.User().mutable_credit()->set_charged(1'000'000);
    assets.User().mutable_credit()->set_free(1'000'000);
    for (const int ticketId : {1, 2, 3, 4}) assets.GiveTickets(ticketId, 1'000'000);
    assets.Save();
  }

  void Gather() {
    ::Home::Request request;
    const auto isTogether = [&]<class Record>(const Record&) {
      const auto first = service.Storage().GroupOf<Record>(players[0].id);
      const auto second = service.Storage().GroupOf<Record>(players[1].id);
      return first && second && first->id == second->id;
    };
    if (!isTogether(::Home::GetTeam::Res())) {
      request.mutable_createteam();
      const int teamId = Call(players[0], request).createteam().team().teamid();
      request.mutable_jointeam()->mutable_byinput()->set_teamid(teamId);
      Call(players[1], request);
    }
    if (!isTogether(::Battle::HostedRoom())) {
      request.mutable_createcustomroom()->set_stageid(102);
      const std::string roomId = Call(players[0], request).createcustomroom().customroom().roomid();
      request.mutable_joincustomroom()->set_roomid(roomId);
      Call(players[1], request);
    }
  }

  // What the input says of a match that both have played, from its battle server.
  void Report(const std::string& bytes) {
    ::Battle::ScoreReport report;
    if (!report.ParseFromString(bytes)) return;
    const std::array seats{Seat{.userId = players[0].id}, Seat{.userId = players[1].id}};
    Match match;
    service.Storage().Transact([&] { match = SeatPlayers(service.Storage(), service.Place(), seats, 102); });
    // The input could hardly guess the id and the secret, so they are filled in. The scores take
    // the two players in turn: a report with three scores names the first player twice.
    report.set_gamesessionid(match.initInfo.battleid());
    report.set_secret(match.secrets.secret());
    for (int i = 0; i < report.score_size(); ++i) report.mutable_score(i)->set_userid(players[size_t(i) % 2].id);
    Ask({"PUT", std::string(ScoresPath), {}, report.SerializeAsString()});
    for (Player& player : players) {
      ::Home::Request request;
      request.mutable_getbattleresult()->set_gamesessionid(match.initInfo.battleid());
      Call(player, request);
      CheckWealth(player);
    }
  }

  Answer Ask(const Question& question) {
    Answer answer = service.Respond(question);
    if (answer.status == Answer::InternalError) std::abort();
    if (answer.afterwards) answer.afterwards();
    return answer;
  }

  Assets AssetsOf(const Player& player) { return {service.Storage(), service.Place(), player.id}; }

  // Nobody can owe anything.
  void CheckWealth(const Player& player) {
    Assets assets = AssetsOf(player);
    const ::common::User& user = assets.User();
    if (user.dollar() < 0 || user.credit().charged() < 0 || user.credit().free() < 0) std::abort();
    for (const auto& ticket : assets.Tickets().ticket()) {
      if (ticket.count() < 0) std::abort();
    }
  }

  // Whatever a call holds, its answer has a header, and after a success the same case.
  ::Home::Response Call(Player& player, ::Home::Request request) {
    // The request is a copy, so this id stays out of the one that the caller sends again for the
    // other player.
    request.mutable_header()->set_requestid(player.requestId);
    const Answer answer = Ask({"POST", "/public/protocol/", {{"cookie", player.cookie}}, request.SerializeAsString()});
    if (!answer.cookies.empty()) player.cookie = answer.cookies.front();
    ::Home::Response response;
    if (!response.ParseFromString(answer.body) || !response.has_header()) std::abort();
    if (response.header().result() == ::enm::ERROR_EXCEPTION_DB) std::abort();
    if (response.header().result() == ::enm::SUCCESS) {
      // This relies on Request and Response giving a call the same field number.
      if (static_cast<int>(response.body_case()) != request.body_case()) std::abort();
      // A refused call leaves its id unused, so the next call has to carry it again.
      ++player.requestId;
    }
    return response;
  }

  // Stands first so that protobuf's log is already quiet while the service is built.
  const google::protobuf::LogSilencer quiet;
  Service service{{.clockStandsStill = true}, "http://here", nullptr};
  // /bin/true ends at once and plays nothing, so the scores have to come from Report.
  BattleServers battleServers{"/bin/true", "127.0.0.1:1", ""};
  std::array<Player, 2> players;
};

}  // namespace
}  // namespace Qel::Serving

// The target is built at the first input and kept. An empty input has no byte to choose a call
// with and is skipped; one byte alone gives an empty message.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static Qel::Serving::Target target;
  if (size > 0) target.Feed(data[0], std::string(Qel::AsText({data + 1, size - 1})));
  return 0;
}
