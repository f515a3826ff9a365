#pragma once

#include <chrono>
#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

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
  std::chrono::seconds timeToOpen{};      // a battle server that needs longer has failed
  bool isOpen = false;                    // players can join
};

struct Seat {
  int64_t userId = 0;
  int teamNo = 0;  // players with the same one fight on one side; 0 for who comes alone
  bool watches = false;
};

// Belongs into a transaction. Throws std::invalid_argument for a stage that holds no team battle, or not so many
// players. A custom match earns nothing.
Match SeatPlayers(Store& store, const Site& site, std::span<const Seat> seats, int stageId,
                  ::enm::BattleMode mode = ::enm::BATTLE_MODE_RANK);
// For a match that has never begun.
void GiveUpSeat(Store& store, int64_t userId, const std::string& gameSessionId);

// The processes of the battle servers that a home server has started. Each ends by itself after its match.
class BattleServers {
 public:
  // An empty `language` leaves them their default.
  BattleServers(std::filesystem::path program, std::string homeAddress, std::string language)
      : program(std::move(program)), homeAddress(std::move(homeAddress)), language(std::move(language)) {}
  BattleServers(const BattleServers&) = delete;
  // Stops those that are idle. One with players plays its match to the end, and reports to the next home server.
  ~BattleServers();

  // Throws std::invalid_argument if the program is not there. Who has a seat gives up an older one: a server that waits
  // for nobody else ends.
  void Start(const Match& match);
  // Null if its server has ended. Valid until the next call.
  const Match* Find(const std::string& gameSessionId);
  // For the report that players can join.
  void Open(const ::Battle::ScoreReport& report);

 private:
  struct Child {
    pid_t process;  // not waited for yet, so no other process can have this id
    Match match;
    std::set<int64_t> seated;
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
  };

  void ForgetTheEnded();

  const std::filesystem::path program;
  const std::string homeAddress;
  const std::string language;
  std::vector<Child> children;
};

// When to look again whether a battle server is open and its players are connected. While the clock is moved ahead,
// neither changes, so the next look is at the end.
Clock::Duration NextLook(const Site& site);

// `body` is a ScoreReport. Each player's reward is booked with the first report that has their score.
Answer TakeScores(Store& store, const Site& site, const std::string& body);
}  // namespace Qel::Serving
