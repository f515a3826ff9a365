#pragma once

#include <algorithm>
#include <filesystem>
#include <optional>
#include <vector>

#include <gmock/gmock.h>

#include "proto/home_push.pb.h"
#include "tests/support/EngineTest.h"
#include "tests/tools/homeserver/Device.h"
#include "tools/homeserver/Matches.h"
#include "tools/homeserver/Service.h"

namespace Qel::Serving {

// A home server without sockets for several players. Its clock stands still, and its pushes end up in a list.
class Lobby : public testing::Test {
 protected:
  Lobby() { Restart(); }

  void Restart() {
    service.emplace(Options{.database = folder.path / "accounts.sqlite", .clockStandsStill = true}, "http://here",
                    nullptr);
    service->SendPushesWith([this](int64_t userId, const std::string& bytes) {
      ::Push push;
      EXPECT_TRUE(push.ParseFromString(bytes));
      pushes.emplace_back(userId, push.ShortDebugString());
    });
  }

  Device NewDevice() {
    return Device([this](const Question& question) {
      Answer answer = service->Respond(question);
      if (answer.afterwards) answer.afterwards();
      return answer;
    });
  }

  struct Player {
    Device device;
    int64_t id = 0;
  };

  // A new player whose push channel is open.
  Player Enter(const std::string& name) {
    Player player{NewDevice()};
    player.id = player.device.Join(name);
    service->Connect(player.id);
    return player;
  }

  // Battle servers run this shell script in place of the game.
  void HostMatches(const std::string& script) {
    folder.Write("battle-server", "#!/bin/sh\n" + script + "\n");
    std::filesystem::permissions(folder.path / "battle-server", std::filesystem::perms::owner_all);
    battleServers.emplace(folder.path / "battle-server", "127.0.0.1:1", "");
    service->HostMatches(*battleServers);
  }

  // The match that the player was last seated in, or null if its battle server has ended.
  const Match* MatchOf(const Player& player) {
    return battleServers->Find(service->Storage().Load<::Battle::LastMatch>(player.id).gamesessionid());
  }
  // As its battle server does when it has loaded.
  void OpenMatchOf(const Player& player) {
    const Match match = *MatchOf(player);
    ::Battle::ScoreReport report;
    report.set_gamesessionid(match.initInfo.battleid());
    report.set_secret(match.secrets.secret());
    report.set_isopen(true);
    EXPECT_EQ(service->Respond({"PUT", ScoresPath, {}, report.SerializeAsString()}).status, Answer::Ok);
  }

  // The pushes since the last call, as texts.
  std::vector<std::string> PushesTo(int64_t userId) {
    std::vector<std::string> texts;
    for (const auto& [receiver, text] : pushes) {
      if (receiver == userId) texts.push_back(text);
    }
    std::erase_if(pushes, [&](const auto& push) { return push.first == userId; });
    return texts;
  }

  const TemporaryFolder folder;
  std::optional<Service> service;
  std::optional<BattleServers> battleServers;
  std::vector<std::pair<int64_t, std::string>> pushes;
};

}  // namespace Qel::Serving
