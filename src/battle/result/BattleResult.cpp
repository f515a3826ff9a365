/*
 * Runs the last phase of a battle, either as a battle server or as a client, from a single
 * one-time start. The server side ranks the players, reports their scores and sends the same
 * result message twice. The client side stops the fight, covers the screen, gathers the ranks and
 * builds the result screens behind the cover. Both work on the contexts in the battle state. A
 * client with a server of its own takes the client's path and ranks that server's players itself.
 */
#include "battle/result/BattleResult.h"

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/Ranking.h"
#include "battle/result/ResultScreens.h"
#include "battle/result/TearDown.h"
#include "battle/result/VictoryScene.h"
#include "battle/server/BattleHost.h"
#include "battle/server/BattleServer.h"
#include "battle/session/ProtocolExBattle.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "proto/battle.pb.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

constexpr float ResultPatienceSeconds = 15;  // of an online client, for the server's message
constexpr float ReportPatienceSeconds = 8;   // of a battle server, for the home server
constexpr float SecondsUntilResend = 5;
constexpr float SecondsAfterResend = 10;
constexpr float SecondsUntilLoadingGauge = 8;

// Prepares one player for the ranking. The gold of a knocked-out player is cleared before it is
// copied, so both the status and the result show 0 for them.
void AggregatePlayerResult(PlayerServer& player) {
  player.InitRecordPosition(/*enable=*/false);
  if (player.IsKnockOut()) player.status.gold.SetValue(0);
  player.result.gold = player.status.gold.Value();
}

std::vector<Battle::UserContext> CreatePlayerResults(const BattleServer& server) {
  std::vector<Battle::UserContext> contexts;
  for (const Ref<PlayerServer>& player : server.players) {
    if (!player->IsEnemy()) contexts.push_back(Battle::UserContext::FromPlayer(*player));
  }
  return contexts;
}

// Writes the ranks back to the players. The contexts must stem from this server's players, since
// each lookup by object id is used without a check.
void UpdatePlayerServerStatus(const BattleServer& server, std::span<const Battle::UserContext> contexts) {
  for (const Battle::UserContext& context : contexts) {
    PlayerStatus& status = server.GetPlayer(context.result.objectId)->status;
    status.resultRank = context.result.rank;
    status.resultIsMvp = context.result.isMvp;
  }
}

}  // namespace

BattleResult::BattleResult(StateBattle& battle) : battle(&battle) {}
BattleResult::~BattleResult() = default;

void BattleResult::OnDestroy() {
  victoryScene.Reset();
  screens.Reset();
}

// The flag lives in the battle state, and the exchange returns its old value, so just the first
// call gets true. If the battle is exiting already, the flag stays untouched.
bool BattleResult::Begin() { return !battle->IsExiting() && !std::exchange(battle->isBattleResultStarted, true); }

void BattleResult::StartOverallResult(Occasion occasion) {
  if (!Begin()) return;
  (battle->battleClient ? ExitOnFailure(RunOnClient(occasion).EndWith(this)) : RunOnServer()).EndWith(this).Ignore();
}

void BattleResult::StartExitResult() {
  if (Begin()) ExitOnFailure(RunExit().EndWith(this)).EndWith(this).Ignore();
}

// --- The server's role ---

void BattleResult::AddDeadPlayerInBattle(PlayerServer& player) {
  if (!player.IsEnemy()) inBattleRankingDeadPlayers.emplace_back(&player);
}

// Contexts are built anew from the players in the order of their deaths, and empty references are
// skipped. The player must have been added before, or the result is ResultRankInvalid.
int32_t BattleResult::ComputeInBattleRankingDeadPlayers(const PlayerServer& player) const {
  std::vector<Battle::UserContext> dead;
  for (const Ref<PlayerServer>& each : inBattleRankingDeadPlayers) {
    if (each) dead.push_back(Battle::UserContext::FromPlayer(*each));
  }
  return Ranking::RankAmongTheDead(dead, player.GetObjectId());
}

// The order matters: the contexts copy the aggregated results, the ranking sorts and marks the
// contexts, and only then can the ranks go back to the players.
void BattleResult::RankServerPlayers() {
  const BattleServer& server = *battle->battleServer;
  for (const Ref<PlayerServer>& player : server.players) {
    if (!player->IsEnemy()) AggregatePlayerResult(*player);
  }
  battle->userContexts = CreatePlayerResults(server);
  Ranking::CalculateResultRanks(battle->userContexts);
  UpdatePlayerServerStatus(server, battle->userContexts);
}

Task<> BattleResult::ReportScores(std::vector<Ref<PlayerServer>> players) {
  if (!battle->host) co_return;
  std::vector<::Battle::PlayerScore> scores;
  for (const Ref<PlayerServer>& player : players) {
    if (player->userData.userId == 0) continue;
    ::Battle::PlayerScore& score = scores.emplace_back(ProtocolEx::Build(*player));
    // A user who left after their knock-out has played to their end.
    if (player->isDeadLeaveRoom) score.set_status(::Battle::PlayerScore::SUCCESS);
  }
  // Try turns a failure into an outcome, so whoever awaits this task isn't stopped by a failed
  // report.
  const Outcome<void> report = co_await Try(battle->host->ReportScores(std::move(scores)).EndWith(this));
  if (!report) Log::Warning("the scores could not be reported: {}", Log::Describe(report.failure));
}

Task<> BattleResult::RunOnServer() {
  co_await NextFrame();
  RankServerPlayers();
  isBattleResultFadeOutCompleted = true;
  const Packet::BattleResult message = battle->battleServer->CreateBattleResultPacket();

  // The clients ask the home server next, so it should have the scores first. But they don't wait for ever.
  const Task<> reporting = ReportScores(battle->battleServer->players).EndWith(this);
  // A report that takes 3 seconds delays the message by about 3; one that takes 20 delays it by
  // about 8 and goes on in the background.
  for (float waited = 0; !reporting.IsDone() && waited < ReportPatienceSeconds; waited += Time::Delta()) {
    co_await NextFrame();
  }
  battle->battleServer->SendResult(message);
  co_await battle->battleServer->WaitWhileWatched(SecondsUntilResend);
  battle->battleServer->SendResult(message);
  co_await battle->battleServer->WaitWhileWatched(SecondsAfterResend);
  // The report may outlast both waits, and the server must not count as ready for its reboot while
  // it runs.
  co_await reporting;
  isServerRebootCountdownOk = true;
}

// --- The client's role ---

Task<> BattleResult::ExitOnFailure(Task<> sequence) {
  const Outcome<void> outcome = co_await Try(std::move(sequence));
  // A cancelled sequence is no failure: it ends quietly and doesn't leave the battle.
  if (outcome || outcome.FailedWith<Cancelled>()) co_return;
  Log::Warning("the result could not be shown: {}", Log::Describe(outcome.failure));
  // A failure may come before the screens exist, and then there is no response to hand on.
  battle->Exit(screens ? screens->Response() : nullptr);
}

Task<int32_t> BattleResult::StopTheFight(bool canLookAround) {
  battle->battleClient->isIgnoreError = true;
  // Offline, the finish's complete snapshot arrives late in the next frame.
  co_await NextFrame(2);
  while (battle->IsChangingCockpit()) co_await NextFrame();

  Cockpit& cockpit = *battle->cockpit;
  // The target is read before the cockpit is retired. A viewer whose local id is 0 gets the
  // cockpit's target player instead; with neither, the id stays 0.
  int32_t targetId = cockpit.LocalPlayerId();
  if (targetId == 0 && cockpit.targetPlayer) targetId = cockpit.targetPlayer->GetObjectId();
  const bool keepsCamera = canLookAround && !cockpit.IsAudience();
  keepsCamera ? cockpit.LeaveOnlyTheCamera() : cockpit.Retire();
  TearDown::StopEverySyncAllPlayers(*battle->battleClient);
  co_return targetId;
}

Task<> BattleResult::CollectResults() {
  if (battle->battleServer) co_return;
  for (float waited = 0; !battle->battleClient->IsBattleResultReceived() && waited < ResultPatienceSeconds;
       waited += Time::Delta()) {
    co_await NextFrame();
  }
  // Also reached when the patience runs out, so the ranking goes on with whatever contexts there
  // are.
  Ranking::SortByRank(battle->userContexts);
}

Task<> BattleResult::Routine_BattleEndWait(ResultType resultType) {
  if (resultType != ResultType::Success && resultType != ResultType::Timeup) co_return;
  const bool isSuccess = resultType == ResultType::Success;
  const std::string path = isSuccess ? "UI/Battle/UIBattleGameCall Finish" : "UI/Battle/UIBattleGameCall TimeOut";
  co_await UIManager::I()->AddAsync(UI::Canvas::Battle, path, this);
  if (isSuccess) SoundManager::I()->PlaySe("Sound/SE/Battle/se_result_gameend");
  co_await Motions::Wait(BattleParams().teamBattle.escapeSuccessWaitTime);
}

Task<> BattleResult::GameEnd_FadeOut() const {
  return UIManager::I()->uiTransitionFade->BeginAsync({.time = BattleParams().teamBattle.resultFadeOutTime,
                                                       .colorType = UITransitionFade::ColorType::White,
                                                       .blocksRaycasts = false,
                                                       .loadingUIDelayTime = SecondsUntilLoadingGauge});
}

Task<> BattleResult::RunOnClient(Occasion occasion) {
  const int32_t targetId = co_await StopTheFight(/*canLookAround=*/true);
  // A client's copies lack the far players and most counters, so offline the server's are ranked.
  if (battle->battleServer) RankServerPlayers();
  co_await Routine_BattleEndWait(ResultType::Success).EndWith(this);
  // Fading and waiting for the server overlap, so the wait is partly hidden. Both must end before
  // the flag is set, since it stands for a covered screen and final results.
  co_await All(GameEnd_FadeOut(), CollectResults().EndWith(this));
  isBattleResultFadeOutCompleted = true;
  // StopTheFight put this off if the user kept the camera. It is due now that the screen is
  // covered.
  if (battle->cockpit->IsEnabled()) battle->cockpit->Retire();
  battle->cockpit->EndSeeThrough();
  UIManager::I()->Remove(this);
  co_await SetResultUIAndObjects(occasion, targetId).EndWith(this);
}

Task<> BattleResult::SetResultUIAndObjects(Occasion occasion, int32_t targetId) {
  const BattleParamSettings::TeamBattle times = BattleParams().teamBattle;
  screens = MakeOwn<ResultScreens>(*battle, targetId);
  victoryScene = MakeOwn<VictoryScene>(*battle);
  if (occasion == Occasion::Match && screens->HasHomeResult()) {
    const bool isFetched = co_await screens->SendGetBattleResult().EndWith(this);
    // The request has already made the battle exit.
    if (!isFetched) co_return;
    // The request may have taken long, and the server's message may have come meanwhile.
    Ranking::SortByRank(battle->userContexts);
  }
  co_await All(victoryScene->Prepare().EndWith(this), screens->RegisterResultUI().EndWith(this),
               Motions::Wait(times.resultFadeWaitTime));
  // Needs the screens registered above, and runs before the cover lifts so that nobody sees the
  // ranking being built.
  if (occasion == Occasion::Match) co_await screens->FillTeamRanking().EndWith(this);
  if (battle->IsExiting()) co_return;

  // Not awaited: the scene starts to play while the cover is fading.
  UIManager::I()->uiTransitionFade->End(times.resultFadeInTime);
  co_await victoryScene->Play(times.resultFadeInTime, times.mvpWaitTime).EndWith(this);
  if (occasion == Occasion::Match) screens->ShowTeamRanking();
  if (occasion == Occasion::Tutorial) co_await screens->ShowTutorialReward().EndWith(this);
  if (occasion == Occasion::TutorialReplay) battle->Exit();
}

Task<> BattleResult::RunExit() {
  // Without its cockpit, the world is not fit to be seen until the screens are there.
  co_await UIManager::I()->uiTransitionFade->BeginAsync({});
  const int32_t targetId = co_await StopTheFight(/*canLookAround=*/false);
  isBattleResultFadeOutCompleted = true;
  screens = MakeOwn<ResultScreens>(*battle, targetId);
  if (screens->HasHomeResult()) {
    battle->battleClient->Link().Disconnect();
    const bool isFetched = co_await screens->SendGetBattleResult().EndWith(this);
    if (!isFetched) co_return;
  } else {
    // Without a home result, only a team survival battle with a local server has something to
    // rank. Others go home at once.
    if (!battle->battleServer || battle->regulation.rule != Battle::Rule::TeamSurvival) co_return battle->Exit();
    battle->rule->SetEnabled(false);  // the match is over for its only user
    RankServerPlayers();
  }
  co_await screens->RegisterResultUI().EndWith(this);
  co_await screens->ShowRankAndReward().EndWith(this);
  // Showing the rank can itself leave the battle if neither screen could be filled, and then the
  // cover stays.
  if (!battle->IsExiting()) UIManager::I()->uiTransitionFade->End();
}

}  // namespace Qel
