// A battle server's frame while 36 players use their special skills, and while they fight on.

#include "battle/protocol/Messages.h"
#include "battle/rules/team/BotRoster.h"
#include "battle/server/BattleHost.h"
#include "battle/settings/BattleParamSettings.h"
#include "benchmarks/support/Allocations.h"
#include "benchmarks/support/FrameTimes.h"
#include "engine/app/Application.h"
#include "home/lobby/StateHomeOnline.h"
#include "proto/battle_host.pb.h"
#include "tests/battle/kits/OpponentMoves.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

constexpr int32_t FullStage = 101;
constexpr int FrameRate = 60;

// The server's role alone, with bots of all gangs. The first bots have a client on the loopback, which only
// acknowledges its snapshots.
class SkillServer : public BattleTest {
 public:
  explicit SkillServer(size_t clientCount) {
    Launch();
    RegisterAs("Tester");
    Application::I()->isServer = true;
    const Battle::Regulation regulation{.rule = Battle::Rule::TeamSurvival, .stageId = FullStage, .isOnline = true};
    GameManager::I()->currentGameState.As<StateHomeOnline>()->GoOfflineBattle(regulation);
    PlayUntil([] { return IsIn<StateBattle>(); });
    // The host goes in as soon as the battle state exists, before the wait for the battle to be
    // ready.
    TheBattle().host = MakeOwn<BattleHost>(*Battle::DrawBotRoster(), ::Battle::MatchSecrets());
    PlayUntil([] { return TheBattle().IsReady(); });

    StateBattleTeamSurvival& rule = Rule();
    ConnectClients(clientCount);
    rule.progress.SetValue(TeamSurvivalProgress::GreetingAfter);
    // A match that begins without any player's connection ends at once.
    PlayUntil([&] { return PollClients(), AdmitNewPlayers(), rule.IsPlaying(); });
    // The comma expression polls the clients before each test, so they go on acknowledging
    // snapshots during the wait.
    RunUntil([this] { return PollClients(), std::ranges::all_of(players, HasLanded); }, 60, 20);

    // The stage keeps one place for a user.
    const PlayerServer& twin = *players.back();
    // The added player copies the team, user data and position of the last bot. Once it is set up
    // and made a bot, AdmitNewPlayers lists it like the others and gives it a connection if one is
    // left.
    const Ref<PlayerServer> last =
        TheBattle().battleServer->AddPlayer(twin.teamId, twin.userData, {twin.GetOwnerPosition(), {}});
    last->Setup();
    last->SetBot(true);
    AdmitNewPlayers();
  }

  ~SkillServer() override { clients.clear(); }

  // In groups of this size, each around its first player, and too strong to fall.
  void Gather(size_t groupSize) {
    constexpr int32_t MuchLife = 1'000'000;
    for (size_t i = 0; i < players.size(); ++i) {
      const Vec3 center = players[i / groupSize * groupSize]->GetOwnerPosition();
      const float yaw = 137.5f * float(i), distance = 1.2f * std::sqrt(float(i % groupSize));
      OpponentMoves::Stand(*players[i], center - FromEuler({0, yaw, 0}) * Vec3(0, 0, distance), yaw);
      players[i]->status.maxHp.SetValue(MuchLife);
      players[i]->status.hp.SetValue(MuchLife);
    }
    // Three seconds pass before anything is measured. Step is used because it also polls the
    // clients.
    for (int i = 0; i < 3 * FrameRate; ++i) Step();
  }

  struct Cost {
    double milliseconds;
    size_t allocations;
  };
  // The clients are polled before the readings, so their work stays out of the cost. The braced
  // initializers run from left to right, so the time is taken before the allocations are counted.
  Cost Step() {
    PollClients();
    const size_t allocations = AllocationCount();
    const double start = ThreadMilliseconds();
    RunFrames();
    return {ThreadMilliseconds() - start, AllocationCount() - allocations};
  }

  static size_t ViewerCount() { return TheBattle().battleServer->Viewers().size(); }
  static size_t SpawnedObjects() { return TheBattle().battleServer->bullets.size(); }

  std::vector<Ref<PlayerServer>> players;

 private:
  void TestBody() override {}

  // A player who is knocked out counts as landed, or the wait for all of them could hang on it. A
  // negative takeOffTime counts as still on the way.
  static bool HasLanded(const Ref<PlayerServer>& player) {
    return player->IsKnockOut() || (player->takeOffTime >= 0 && player->CanAttack() && !player->IsInvincible());
  }

  // Connects one client at a time and waits until the server lists it, so that there is a
  // connection for each index AdmitNewPlayers uses.
  void ConnectClients(size_t count) {
    Packet::ServerLink& serverLink = TheBattle().battleServer->Link();
    const size_t history = size_t(BattleParams().environment.worldSnapshotClientHistorySize);
    while (clients.size() < count) {
      Packet::ClientLink& link = *clients.emplace_back(MakeOwn<Packet::ClientLink>(history));
      // The handler may keep this reference while the vector grows, because the vector holds
      // owning pointers and the link itself does not move.
      link.On<Packet::WorldSnapshotDiff>([&link](const Packet::WorldSnapshotDiff& diff) { link.Accept(diff); });
      link.Connect("127.0.0.1", serverLink.Network().Port());
      RunUntil([&] { return PollClients(), serverLink.Connections().size() == clients.size(); });
    }
  }

  // Can be called again and again, as the waits do: players already listed are skipped. The place
  // in the list picks the connection, so a player must be admitted before it is appended. Those
  // beyond the number of clients are listed without a connection.
  void AdmitNewPlayers() {
    BattleServer& battleServer = *TheBattle().battleServer;
    for (const Ref<PlayerServer>& player : battleServer.players) {
      if (player->IsEnemy() || std::ranges::count(players, player) > 0) continue;
      if (players.size() < clients.size())
        battleServer.Admit(battleServer.Link().Connections()[players.size()], player);
      players.push_back(player);
    }
  }

  void PollClients() {
    for (const Own<Packet::ClientLink>& client : clients) client->Poll();
  }

  std::vector<Own<Packet::ClientLink>> clients;
};

void Report(benchmark::State& state, const std::vector<SkillServer::Cost>& frames) {
  std::vector<double> milliseconds;
  size_t allocations = 0;
  for (const SkillServer::Cost& frame : frames) {
    milliseconds.push_back(frame.milliseconds);
    allocations += frame.allocations;
  }
  ReportFrames(state, "main_ms", std::move(milliseconds));
  state.counters["allocations"] = double(allocations) / double(frames.size());
}

// All start their skills within one second, and the next four are measured too. The arguments are how many stand
// together, and how many have a client.
void AllSkillsInOneSecond(benchmark::State& state) {
  SkillServer match(size_t(state.range(1)));
  match.Gather(size_t(state.range(0)));
  std::vector<SkillServer::Cost> frames;
  size_t started = 0, mostObjects = 0;
  for (auto _ : state) {
    // The number of recorded frames is the index of the current one. With 36 players the first
    // frame starts none (36 / 60), the second starts one (72 / 60), and the sixtieth brings the
    // total to 36, where the minimum holds it.
    const size_t due = std::min(match.players.size(), (frames.size() + 1) * match.players.size() / FrameRate);
    // The state changes happen before Step takes its readings, so main_ms holds what the skills
    // cost in the server's frame, not the calls that start them.
    for (; started < due; ++started) match.players[started]->SetState(PlayerStateId::GangSkill);
    frames.push_back(match.Step());
    // Sampled after each frame, since the count at the end would miss the peak.
    mostObjects = std::max(mostObjects, SkillServer::SpawnedObjects());
  }
  Report(state, std::move(frames));
  state.counters["skills"] = double(started);
  state.counters["viewers"] = double(SkillServer::ViewerCount());
  state.counters["objects"] = double(mostObjects);
}
BENCHMARK(AllSkillsInOneSecond)
    ->Name("kits/AllSkillsInOneSecond")
    ->ArgNames({"group", "clients"})
    ->Args({6, 1})
    ->Args({6, 36})
    ->Args({36, 36})
    ->Iterations(5 * FrameRate)
    ->Unit(benchmark::kMillisecond);

// Six fights of six bots, once the pools have filled.
void SteadyFight(benchmark::State& state) {
  SkillServer match(36);
  match.Gather(6);
  // These 1200 frames, 20 seconds at 60 a second, are run but not recorded; as many measured ones
  // follow.
  for (int i = 0; i < 20 * FrameRate; ++i) match.Step();
  std::vector<SkillServer::Cost> frames;
  for (auto _ : state) frames.push_back(match.Step());
  Report(state, std::move(frames));
}
BENCHMARK(SteadyFight)->Name("kits/SteadyFight")->Iterations(20 * FrameRate)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
