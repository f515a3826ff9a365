#pragma once

#include <map>
#include <span>

#include <sys/types.h>

#include "proto/battle_host.pb.h"
#include "proto/home_push.pb.h"
#include "tools/homeserver/Handlers.h"
#include "tools/homeserver/Http.h"

// The home server as the host of matches: it seats players, starts their battle server, and books what that reports.
// All that it knows of a match lies in the accounts, so a match outlives a restart.
namespace Qel::Serving {

inline constexpr const char* ScoresPath = "/battle/scores";

struct Match {
  ::common::BattleInitInfo initInfo;
  ::Battle::MatchSecrets secrets;
  uint16_t port = 0;
  std::map<int64_t, ::Push> invitations;  // by user
};

// Belongs into a transaction. Throws std::invalid_argument for a stage that holds no team battle, or not so many
// players.
Match SeatPlayers(Store& store, const Site& site, std::span<const int64_t> userIds, int stageId);

// The processes of the battle servers that a home server has started. Each ends by itself after its match.
class BattleServers {
 public:
  // An empty `language` leaves them their default.
  BattleServers(std::filesystem::path program, std::string homeAddress, std::string language)
      : program(std::move(program)), homeAddress(std::move(homeAddress)), language(std::move(language)) {}
  BattleServers(const BattleServers&) = delete;
  // Stops those that are idle. One with players plays its match to the end, and reports to the next home server.
  ~BattleServers();

  // Use Outbox::Start, which also invites the players: they load the stage while the server does. Throws
  // std::invalid_argument if the program is not there.
  void Start(const Match& match);
  // Ends the match's server if nobody has joined it. Returns false if there is none.
  bool Stop(const std::string& gameSessionId);

 private:
  struct Child {
    pid_t process;  // not waited for yet, so no other process can have this id
    std::string gameSessionId;
  };

  void ForgetTheEnded();

  const std::filesystem::path program;
  const std::string homeAddress;
  const std::string language;
  std::vector<Child> children;
};

// `body` is a ScoreReport. Each player's reward is booked with the first report that has their score.
Answer TakeScores(Store& store, const Site& site, const std::string& body);
}  // namespace Qel::Serving
