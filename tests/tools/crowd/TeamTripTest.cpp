// A home team's whole way through a match. This process is the home server and the match's battle server, and each
// player is a game in a process of its own, played by finger.

#include <fstream>
#include <future>
#include <sstream>
#include <thread>

#include "app/FirstScene.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/input/InputScript.h"
#include "home/lobby/Header.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "home/team/MatchingPresenter.h"
#include "online/net/HomeRequest.h"
#include "online/net/NetworkConfig.h"
#include "online/net/ProtocolEx.h"
#include "online/user/AccountRecords.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "shell/storage/HomeStorage.h"
#include "tests/game/BattleTest.h"
#include "tests/game/OpenScreen.h"
#include "tools/homeserver/Store.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;

class TeamTripTest : public BattleTest {
 protected:
  // No two members of a team may have the same gang, and new players all have the same.
  static Task<> TakeSecondGang() {
    const int32_t gangId = co_await DrawGang();
    ::Home::SetMainGang::Req request;
    request.set_gangid(gangId);
    co_await HomeRequest::I()->Send<::Home::SetMainGang>(std::move(request));
    // The server's companions and the client's weapons have to be those of the same gang.
    UserManager::I()->SetMainCharacter(ProtocolEx::ToCharacter(*UserData::I()->Gang->Get(gangId)));
  }

  // In real time, since the processes wait for each other.
  static void Live(const std::function<bool()>& condition,
                   std::source_location where = std::source_location::current()) {
    using Clock = std::chrono::steady_clock;
    constexpr double LongestFrame = 0.1;
    const auto limit = Clock::now() + 300s;
    for (auto last = Clock::now(); !condition();) {
      std::this_thread::sleep_for(5ms);
      const auto now = Clock::now();
      if (now > limit) {
        throw std::runtime_error(
            fmt::format("line {} waited in vain:\n{}", where.line(), UIManager::IsValid() ? ShownText() : ""));
      }
      Frame::Run(std::min(std::chrono::duration<double>(now - last).count(), LongestFrame));
      last = now;
    }
  }
  static void PlayLive(const std::string& steps) {
    const Task<> script = InputScript::Play("patience 300; " + steps);
    Live([&] { return script.IsDone(); });
    script.Result();
  }

  // The players write down how far they are, for each other and for the test.
  static void Reach(const std::filesystem::path& meeting, const char* step) {
    std::ofstream(meeting / step, std::ios::app) << '.';
  }
  static bool HaveBothReached(const std::filesystem::path& meeting, const char* step) {
    std::error_code notThere;
    return std::filesystem::file_size(meeting / step, notThere) == 2;
  }

  // Changes a row of this test's own tables.
  void Tune(const std::string& table, const std::string& from, const std::string& to) const {
    const std::filesystem::path file = folder.path / "masterdata" / table;
    std::string rows((std::stringstream() << std::ifstream(file).rdbuf()).str());
    rows.replace(rows.find(from), from.size(), to);
    std::ofstream(file) << rows;
  }

  void StartServers() {
    std::filesystem::create_directory(folder.path / "meeting");
    std::filesystem::copy(serverOptions.masterData, folder.path / "masterdata");
    Tune("ParamClient.json", R"("OFFLINE_BATTLE", "param01": 101)", R"("OFFLINE_BATTLE", "param01": 102)");  // small
    Tune("ParamAll.json", R"("MATCHING_01", "param01": 10, "param02": 5)",
         R"("MATCHING_01", "param01": 10, "param02": 100)");  // the test moves the clock when both are searching
    Tune("ParamClient.json", R"("BATTLE_SERVER_TIMEOUT", "param01": 60)", R"("BATTLE_SERVER_TIMEOUT", "param01": 600)");

    // The home server starts this in place of a battle server: it leaves its arguments to the test.
    folder.Write("battle-server", fmt::format(R"(#!/bin/sh
      umask 077
      cd '{}'
      for word; do
        case $word in /dev/fd/*) cp "$word" "file${{word##*/}}"; word=$PWD/file${{word##*/}} ;; esac
        echo "$word" >>words
      done
      mv words options
      exec sleep 600)",
                                              folder.path.string()));
    std::filesystem::permissions(folder.path / "battle-server", std::filesystem::perms::owner_all);
    serverOptions.masterData = folder.path / "masterdata";
    serverOptions.battleServer = folder.path / "battle-server";
    serverOptions.database = folder.path / "accounts.sqlite";
    server.reset();
    StartServer();
  }

  // The number of the only team, or 0.
  int64_t TeamId() const {
    const Serving::Clock clock;
    const auto teams = Serving::Store(serverOptions.database, clock).GroupIds(::Home::GetTeam::Res());
    return teams.empty() ? 0 : teams.front();
  }

  // Runs APlayer. Without a team, the player founds one.
  void StartPlayer(const std::string& code, int64_t teamId) {
    const std::string command = fmt::format(
        "PLAYER_SERVER={} PLAYER_CODE={} PLAYER_TEAM={} PLAYER_MEETING='{}' '{}' --gtest_filter=*APlayer "
        "--gtest_also_run_disabled_tests >'{}' 2>&1",
        server->Address(), code, teamId, (folder.path / "meeting").string(),
        std::filesystem::read_symlink("/proc/self/exe").string(), LogOf(players.size()).string());
    players.push_back(std::async(std::launch::async, [command] { return std::system(command.c_str()); }));
  }
  std::filesystem::path LogOf(size_t player) const { return folder.path / fmt::format("player{}.log", player); }
  ptrdiff_t EndedPlayers() const {
    return std::ranges::count_if(players,
                                 [](auto& player) { return player.wait_for(0s) == std::future_status::ready; });
  }
  // Fails at once if a player gives up.
  void LiveWithPlayers(const std::function<bool()>& condition,
                       std::source_location where = std::source_location::current()) const {
    Live([&] { return condition() || EndedPlayers() > 0; }, where);
    if (!condition()) throw std::runtime_error(fmt::format("a player ended before line {}", where.line()));
  }
  void TearDown() override {
    BattleTest::TearDown();
    for (size_t player = 0; player < players.size(); ++player) {
      players[player].wait();
      if (HasFailure()) std::cout << "Player " << player << ":\n" << std::ifstream(LogOf(player)).rdbuf() << '\n';
    }
  }

  void ServeTheMatch() {
    std::ifstream file(folder.path / "options");
    std::vector<std::string> options;
    for (std::string word; std::getline(file, word);) options.push_back(word);
    Option::Parse(options);
    Restart();
    Application::I()->isServer = true;
    LoadFirstScene();
    NetworkConfig::I()->OverrideStagingHost(server->Address(), {});
    Live([] { return IsIn<StateBattle>() && TheBattle().IsReady(); });
  }
  static std::vector<Ref<PlayerServer>> Users() {
    std::vector<Ref<PlayerServer>> users = TheBattle().battleServer->players;
    std::erase_if(users, [](const Ref<PlayerServer>& player) { return !player->connectionId; });
    return users;
  }

  std::vector<std::shared_future<int>> players;
};

// Only the other test runs this, twice.
TEST_F(TeamTripTest, DISABLED_APlayer) {
  const std::string team = std::getenv("PLAYER_TEAM");
  const std::filesystem::path meeting = std::getenv("PLAYER_MEETING");
  const bool isHost = team == "0";
  Await(HomeStorage::SaveObject(AuthData{std::getenv("PLAYER_CODE")}));
  Launch(isHost ? std::vector<std::string>() : std::vector{"jyrn://invite?Type=InviteTeam&TeamId=" + team});
  NetworkConfig::I()->OverrideStagingHost(std::getenv("PLAYER_SERVER"), {});

  const auto standTogether = [] {
    const Ref<HomeGangManager> gangs = IsIn<StateHomeOnline>() ? HomeGangManager::I() : nullptr;
    return gangs && gangs->Players().size() == 2 &&
           std::ranges::all_of(gangs->Players(), [](const auto& player) { return bool(player->actor); });
  };
  if (isHost) {
    PlayLive(R"(tap "Phone"; tap "TeamButton"; tap "InviteTab"; tap "Create"; tap "Window/OK"; tap "Close";
                tap "BackToGameButton"; gone "BackToGameButton")");
  } else {
    PlayLive(R"(await "Window/OK")");
    const Task<> change = TakeSecondGang();
    Live([&] { return change.IsDone(); });
    change.Result();
    PlayLive(R"(tap "Window/OK")");
  }
  Live(standTogether);
  const int64_t dollars = UserManager::I()->User().dollar();

  PlayLive(isHost ? R"(tap "Toggles/Battle"; tap "RankMatch")" : R"(tap "TeamReady")");
  Live(IsOpen<MatchingPresenter>);
  Reach(meeting, "search");
  Live([] { return IsIn<StateBattle>(); });
  while (!IsIn<StateHomeOnline>()) PlayLive("key Enter; wait 0.3");  // through the results
  Live(standTogether);
  EXPECT_GT(UserManager::I()->User().dollar(), dollars);

  // Whoever left now would be gone before the other has looked.
  Reach(meeting, "home");
  Live([&] { return HaveBothReached(meeting, "home"); });
}

TEST_F(TeamTripTest, TwoPlayersFightOnOneSideArePaidAndStandTogetherAgain) {
  StartServers();
  const std::string host = server->OpenAccount("Mika");
  const std::string guest = server->OpenAccount("Ren");
  StartPlayer(host, 0);
  LiveWithPlayers([this] { return TeamId() != 0; });
  StartPlayer(guest, TeamId());
  LiveWithPlayers([this] { return HaveBothReached(folder.path / "meeting", "search"); });
  server->Advance(100s);
  LiveWithPlayers([this] { return std::filesystem::exists(folder.path / "options"); });

  ServeTheMatch();
  LiveWithPlayers([] { return Users().size() == 2; });
  EXPECT_EQ(Users()[0]->teamId, Users()[1]->teamId);
  SetClock(Rule().timeOfGreeting, 0);
  SetClock(Rule().timeOfStartCountDown, 0);
  LiveWithPlayers([] { return Rule().IsPlaying(); });
  for (const Ref<PlayerServer>& player : Users()) player->status.AddGold(4000);
  SetClock(Rule().timeOfRobberyPhase, 0);
  Live([this] { return EndedPlayers() == 2; });
  Option::Parse({});
  for (const auto& player : players) EXPECT_EQ(player.get(), 0);
}

}  // namespace
}  // namespace Qel
