#include "app/states/StateServerStart.h"

#include <csignal>
#include <filesystem>
#include <fstream>

#include <google/protobuf/util/json_util.h>
#include <malloc.h>

#include "app/states/StateLogin.h"
#include "assets/Assets.h"
#include "battle/server/BattleHost.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/session/StateBattleRule.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "proto/battle_host.pb.h"

namespace Qel {
namespace {

const Registered<StateServerStart> registered;

// Two frames and two physics steps for each snapshot. More would only cost CPU time, since nobody looks at them.
constexpr int ServerFrameRate = 40;
// With --once. A home server that starts a match's server may be gone before that has found it.
constexpr double SecondsToFindHome = 60;
// After a match that couldn't start. Its cause may last, as when the content server is away.
constexpr double SecondsToNextTry = 10;

const Option portOption("port", "N", "for --server: the UDP port to listen on; 7777 without it");
const Option stageOption("stage", "ID", "for --server: the stage; 101 without it");
const Option gameSessionOption("game-session", "ID", "for --server: refuse who names another game session");
const Option initInfoOption("init-info", "FILE", "for --server: the participants, a BattleInitInfo in JSON");
const Option secretsOption("match-secrets", "FILE",
                           "for --server: a MatchSecrets in JSON, which only its owner may read");
const Option onceOption("once", "", "for --server: end after one match");

int Port() { return portOption.Whole(7777, UINT16_MAX); }
int StageId() { return stageOption.Whole(101); }

// Checked before the home server is asked for anything.
const FramePass checking(FrameStage::Startup, "StateServerStart", [] {
  Port();
  StageId();
});

// Set by SIGHUP, with which the server's starter says that it is going away.
volatile std::sig_atomic_t endsWhenIdle = 0;

// From the first connection until the scores are reported.
bool IsMatchUnderWay() {
  const Ref<StateBattle> battle = StateBattle::Running();
  if (!battle || !battle->rule || !battle->battleServer) return false;
  return !battle->battleServer->Viewers().empty() ||
         battle->rule->TeamProgress() >= TeamSurvivalProgress::PlayingRobberyPhase;
}

const FramePass ending(FrameStage::Waits, "StateServerStart", [] {
  if (!endsWhenIdle || IsMatchUnderWay()) return;
  endsWhenIdle = 0;
  Log::Info("the battle server ends: it was hung up on, and no match is under way");
  Application::I()->Quit();
});

// Loading a stage frees megabytes on every thread. The allocator would keep them for good: its own limits rise with the
// largest block that was ever freed.
void LimitKeptMemory() {
  constexpr int Megabyte = 1 << 20;
  mallopt(M_MMAP_THRESHOLD, Megabyte);
  mallopt(M_TRIM_THRESHOLD, Megabyte);
}

// The error doesn't quote the file, which may hold secrets.
template <class Record>
Record ReadRecord(const Option& option) {
  Record record;
  if (!option) return record;
  std::ifstream file(option.Text());
  const std::string text(std::istreambuf_iterator<char>(file), {});
  if (!file || !google::protobuf::util::JsonStringToMessage(text, &record).ok()) {
    throw std::runtime_error(fmt::format("{} is no readable {}", option.Text(), Record::descriptor()->name()));
  }
  return record;
}

Own<BattleHost> ReadHost() {
  using std::filesystem::perms;
  if (secretsOption && (std::filesystem::status(secretsOption.Text()).permissions() &
                        (perms::group_all | perms::others_all)) != perms::none) {
    throw std::runtime_error(secretsOption.Text() + " is missing, or open to other users");
  }
  return MakeOwn<BattleHost>(ReadRecord<::common::BattleInitInfo>(initInfoOption),
                             ReadRecord<::Battle::MatchSecrets>(secretsOption));
}

}  // namespace

void StateServerStart::OnStart() {
  std::signal(SIGHUP, [](int) { endsWhenIdle = 1; });
  LimitKeptMemory();
  const GameManager& game = *GameManager::I();
  if (game.hasServed && onceOption) return Application::I()->Quit(game.hasOpened ? 0 : 1);
  [](Task<> running) -> Task<> {
    const Outcome<void> outcome = co_await Try(std::move(running));
    if (outcome || outcome.FailedWith<Cancelled>()) co_return;
    Log::Error("the battle server can't start: {}", Log::Describe(outcome.failure));
    Application::I()->Quit(1);
  }(Run().EndWith(this))
                            .Ignore();
}

Task<> StateServerStart::Run() {
  GameManager& game = *GameManager::I();
  const bool hasFailed = game.hasServed && !game.hasOpened;
  game.hasServed = true;
  game.hasOpened = false;
  if (hasFailed) co_await Delay(SecondsToNextTry);

  Own<BattleHost> host = ReadHost();
  Application::I()->targetFrameRate = ServerFrameRate;
  Time::SetFixedDelta(1.0f / ServerFrameRate);
  game.serverPort = Port();
  game.battleStageId = StageId();
  game.gameSessionId = gameSessionOption.Text();
  game.reservedPlayerSessionsCount = host->PlayerCount();
  const Battle::Regulation regulation{
      .rule = Battle::Rule::TeamSurvival, .stageId = game.battleStageId, .isOnline = true};

  HomeRequest::I()->Init();
  HomeRequest::I()->throwException = true;
  co_await (onceOption ? WithTimeout(StateLogin::FindServers(), SecondsToFindHome) : StateLogin::FindServers());
  Assets::SetDirty();  // the content may have changed since the last match
  SwitchTo<StateBattle>(regulation)->host = std::move(host);
}

}  // namespace Qel
