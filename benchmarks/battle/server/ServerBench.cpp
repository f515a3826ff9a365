/*
 * Measures what a battle server costs on its main thread in each frame while networked clients
 * watch it. RunningServer starts a server, joins one client for each player, gives the joined
 * players a bot's brain and lets the game run past the bus ride. ServerFrame then steps it and
 * polls the clients between the frames. The clients need polling from the first wait on, since
 * joining, snapshots and acknowledgements pass through them.
 */
#include <algorithm>

#include "battle/protocol/Messages.h"
#include "battle/protocol/link/ClientLink.h"
#include "battle/rules/team/BotRoster.h"
#include "battle/session/ProtocolExBattle.h"
#include "battle/session/UserDataPacket.h"
#include "benchmarks/support/Allocations.h"
#include "benchmarks/support/FrameTimes.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "proto/common.pb.h"
#include "proto/tables/StageData.pb.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

constexpr int ServerFrames = 40 * 60;

// A battle server in the city, when the players have left the buses. Each player has a connection of its own, which
// takes and acknowledges its snapshots, and a bot's brain.
class RunningServer : public BattleTest {
 public:
  explicit RunningServer(int players) {
    Option::Parse(std::vector<std::string>{"--port", "0", "--stage", "101"});
    Launch();
    Application::I()->isServer = true;
    PlayUntil([] { return IsIn<StateBattle>() && TheBattle().IsReady(); });
    stage = *TheBattle().stageData;
    // Rounds up, so that everyone has a seat: 50 players in teams of 3 give (50 + 2) / 3 = 17
    // teams. The battle gets a pointer to this changed copy, which is therefore a member and no
    // local.
    stage.set_teamnum((players + stage.playernum() - 1) / stage.playernum());
    stage.set_maxbotnum(0);
    TheBattle().stageData = &stage;

    const auto roster = Battle::DrawBotRoster();
    for (int i = 0; i < players; ++i) Connect(i + 1, roster->player(i));
    // Setting the clock on each pass holds it at the greeting until the last client has joined.
    PlayUntil([&] {
      PollClients();
      SetClock(Rule().timeOfGreeting, 1);
      return std::ssize(TheBattle().battleServer->Viewers()) == players;
    });
    for (const Viewer& viewer : TheBattle().battleServer->Viewers()) {
      viewer.player->SetBot(true, {.postInit = false});
      viewer.player->receivedBattleProgress = TeamSurvivalProgress::PlayingRobberyPhase;
    }
    constexpr float BusRunSeconds = 20;
    RunUntil([this] { return PollClients(), Rule().GameTime() > BusRunSeconds; }, 60, 30);
  }

  static size_t ViewerCount() { return TheBattle().battleServer->Viewers().size(); }
  void PollClients() {
    for (const Own<Packet::ClientLink>& client : clients) client->Poll();
  }

  using BattleTest::Rule;
  using BattleTest::RunFrames;

 private:
  void TestBody() override {}

  void Connect(int64_t userId, const ::common::BattleInitInfo::Player& record) {
    Battle::UserData user = ProtocolEx::ToBattleUser(record, {record.bullet().begin(), record.bullet().end()});
    user.userId = userId;
    user.teamInfo = Battle::TeamInfo{};
    // The handlers below hold this reference. It stays good while the vector grows, since that
    // moves the owning pointers and not the links.
    Packet::ClientLink& client =
        *clients.emplace_back(MakeOwn<Packet::ClientLink>(BattleParams().environment.worldSnapshotClientHistorySize));
    client.connected.Add(&client, [&client, user] {
      client.Send(Packet::JoinRequest{.userData = Battle::ToPacket(user),
                                      .participantType = ParticipantType::Player,
                                      .protocolHash = std::string(Packet::MessageUtility::MessageHash())});
    });
    client.On<Packet::WorldSnapshotDiff>([&client](const Packet::WorldSnapshotDiff& diff) { client.Accept(diff); });
    // The server was started with port 0, so the port that it really got has to be asked for.
    client.Connect("127.0.0.1", TheBattle().battleServer->Link().Network().Port());
  }

  ::StageData::Item stage;
  std::vector<Own<Packet::ClientLink>> clients;
};

// The server's frame at 60 a second, with 8 enemies and 6 drones: physics, animation, bots, and the snapshots of as
// many viewers as there are players. The counters leave out what the clients do between the frames.
void ServerFrame(benchmark::State& state) {
  RunningServer server(int(state.range(0)));
  std::vector<double> frames;
  // The allocations are counted after push_back, so a vector that grew there would add to the
  // server's figure.
  frames.reserve(ServerFrames);
  size_t allocations = 0;
  for (auto _ : state) {
    const size_t before = AllocationCount();
    const double start = ThreadMilliseconds();
    server.RunFrames();
    frames.push_back(ThreadMilliseconds() - start);
    allocations += AllocationCount() - before;
    server.PollClients();
  }
  ReportFrames(state, "main_ms", std::move(frames));
  state.counters["allocations"] = benchmark::Counter(double(allocations), benchmark::Counter::kAvgIterations);
  state.counters["alive"] = RunningServer::Rule().alivePlayerCount.Value().value;
  // Fewer viewers mean fewer snapshots, and so a time for less work than the argument says.
  if (std::cmp_less(RunningServer::ViewerCount(), state.range(0))) state.SkipWithError("a viewer was lost");
}
BENCHMARK(ServerFrame)
    ->Name("server/Frame")
    ->ArgName("players")
    ->Arg(12)
    ->Arg(24)
    ->Arg(36)
    ->Arg(50)
    ->Iterations(ServerFrames)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
