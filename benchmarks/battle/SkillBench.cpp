// A battle server's frame while 36 players use their special skills, and while they fight on.

#include <algorithm>
#include <ctime>

#include "battle/protocol/Messages.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleHost.h"
#include "battle/settings/BattleParamSettings.h"
#include "benchmarks/support/Allocations.h"
#include "engine/app/Application.h"
#include "home/lobby/StateHomeOnline.h"
#include "proto/battle_host.pb.h"
#include "tests/battle/kits/OpponentMoves.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

constexpr int32_t FullStage = 101;
constexpr int FrameRate = 60;

double CpuMilliseconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

// The server's role alone, with bots of all gangs. Each bot has a client on the loopback, which only acknowledges its
// snapshots.
class SkillServer : public BattleTest {
 public:
  SkillServer() {
    Launch();
    RegisterAs("Tester");
    Application::I()->isServer = true;
    const Battle::Regulation regulation{.rule = Battle::Rule::TeamSurvival, .stageId = FullStage, .isOnline = true};
    GameManager::I()->currentGameState.As<StateHomeOnline>()->GoOfflineBattle(regulation);
    PlayUntil([] { return IsIn<StateBattle>(); });
    TheBattle().host = MakeOwn<BattleHost>(::common::BattleInitInfo(), ::Battle::MatchSecrets());
    PlayUntil([] { return TheBattle().IsReady(); });

    StateBattleTeamSurvival& rule = *TheBattle().RuleAs<StateBattleTeamSurvival>();
    for (size_t i = 0; i < size_t(rule.PlaceCount()); ++i) {
      const Game::CharacterId gang{OpponentMoves::AllGangs[i % OpponentMoves::AllGangs.size()]};
      rule.plannedBots.push_back({.name = "Bot", .characterCustomData = Game::Character{.characterId = gang}});
    }
    rule.progress.SetValue(TeamSurvivalProgress::GreetingAfter);
    PlayUntil([&] { return rule.IsPlaying(); });
    for (const Ref<PlayerServer>& player : TheBattle().battleServer->players) {
      if (player->IsEnemy()) continue;
      players.push_back(player);
      Connect(*player);
    }
    RunUntil([this] { return PollClients(), std::ranges::all_of(players, HasLanded); }, 60, 20);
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
    for (int i = 0; i < 3 * FrameRate; ++i) Step();
  }

  struct Cost {
    double milliseconds;
    size_t allocations;
  };
  Cost Step() {
    PollClients();
    const size_t allocations = AllocationCount();
    const double start = CpuMilliseconds();
    RunFrames();
    return {CpuMilliseconds() - start, AllocationCount() - allocations};
  }

  static size_t SpawnedObjects() { return TheBattle().battleServer->bullets.size(); }

  std::vector<Ref<PlayerServer>> players;

 private:
  void TestBody() override {}

  static bool HasLanded(const Ref<PlayerServer>& player) {
    return player->IsKnockOut() || (player->takeOffTime >= 0 && player->CanAttack() && !player->IsInvincible());
  }

  void Connect(PlayerServer& player) {
    BattleServer& battleServer = *TheBattle().battleServer;
    const size_t history = size_t(BattleParams().environment.worldSnapshotClientHistorySize);
    Packet::ClientLink& link = *clients.emplace_back(MakeOwn<Packet::ClientLink>(history));
    link.On<Packet::WorldSnapshotDiff>([&link](const Packet::WorldSnapshotDiff& diff) { link.Accept(diff); });
    link.Connect("127.0.0.1", battleServer.Link().Network().Port());
    PlayUntil([&] { return PollClients(), battleServer.Link().Connections().size() == clients.size(); });
    battleServer.Admit(battleServer.Link().Connections().back(), &player);
  }

  void PollClients() {
    for (const Own<Packet::ClientLink>& client : clients) client->Poll();
  }

  std::vector<Own<Packet::ClientLink>> clients;
};

void Report(benchmark::State& state, std::vector<SkillServer::Cost> frames) {
  std::ranges::sort(frames, {}, &SkillServer::Cost::milliseconds);
  size_t allocations = 0;
  for (const SkillServer::Cost& frame : frames) allocations += frame.allocations;
  state.counters["median_ms"] = frames[frames.size() / 2].milliseconds;
  state.counters["p99_ms"] = frames[frames.size() * 99 / 100].milliseconds;
  state.counters["worst_ms"] = frames.back().milliseconds;
  state.counters["allocations"] = double(allocations) / double(frames.size());
}

// All start their skills within one second, and the next four are measured too. The argument is how many stand
// together.
void AllSkillsInOneSecond(benchmark::State& state) {
  SkillServer match;
  match.Gather(size_t(state.range()));
  std::vector<SkillServer::Cost> frames;
  size_t started = 0, mostObjects = 0;
  for (auto _ : state) {
    const size_t due = std::min(match.players.size(), (frames.size() + 1) * match.players.size() / FrameRate);
    for (; started < due; ++started) match.players[started]->SetState(PlayerStateId::GangSkill);
    frames.push_back(match.Step());
    mostObjects = std::max(mostObjects, SkillServer::SpawnedObjects());
  }
  Report(state, std::move(frames));
  state.counters["skills"] = double(started);
  state.counters["objects"] = double(mostObjects);
}
BENCHMARK(AllSkillsInOneSecond)
    ->Name("kits/AllSkillsInOneSecond")
    ->Arg(6)
    ->Arg(36)
    ->Iterations(5 * FrameRate)
    ->Unit(benchmark::kMillisecond);

// Six fights of six bots, once the pools have filled.
void SteadyFight(benchmark::State& state) {
  SkillServer match;
  match.Gather(6);
  for (int i = 0; i < 20 * FrameRate; ++i) match.Step();
  std::vector<SkillServer::Cost> frames;
  for (auto _ : state) frames.push_back(match.Step());
  Report(state, std::move(frames));
}
BENCHMARK(SteadyFight)->Name("kits/SteadyFight")->Iterations(20 * FrameRate)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
