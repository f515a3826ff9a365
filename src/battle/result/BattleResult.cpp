#include "battle/result/BattleResult.h"

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/Ranking.h"
#include "battle/result/ResultScreens.h"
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
constexpr float SecondsUntilResend = 5;
constexpr float SecondsAfterResend = 10;
constexpr float SecondsUntilLoadingGauge = 8;

void StandStill(PlayerOnClient& player) {
  player.isSyncServerState = false;
  player.isDoNotSyncAll = true;
  player.localTempKey = {};
  player.localTempKey.actionRotationY = ToEuler(player.GetOwnerRotation()).y;
  player.localCurrentKey = player.localTempKey;
  if (!player.IsKnockOut() && player.GetState() != PlayerStateId::Invisible) player.SetState(PlayerStateId::Idle);
}

}  // namespace

BattleResult::BattleResult(StateBattle& battle) : battle(&battle) {}
BattleResult::~BattleResult() = default;

void BattleResult::OnDestroy() {
  victoryScene.Reset();
  screens.Reset();
}

bool BattleResult::Begin() { return !battle->IsExiting() && !std::exchange(battle->isBattleResultStarted, true); }

void BattleResult::StartOverallResult(Occasion occasion) {
  if (!Begin()) return;
  (battle->battleClient ? ExitAfter(RunOnClient(occasion).EndWith(this)) : RunOnServer()).EndWith(this).Ignore();
}

void BattleResult::StartExitResult() {
  if (Begin()) ExitAfter(RunExit().EndWith(this)).EndWith(this).Ignore();
}

// --- The server's role ---

void BattleResult::AddDeadPlayerInBattle(PlayerServer& player) {
  if (!player.IsEnemy()) inBattleRankingDeadPlayers.emplace_back(&player);
}

int32_t BattleResult::ComputeInBattleRankingDeadPlayers(const PlayerServer& player) const {
  std::vector<Battle::UserContext> dead;
  for (const Ref<PlayerServer>& each : inBattleRankingDeadPlayers) {
    if (each) dead.push_back(Battle::UserContext::FromPlayer(*each));
  }
  return Ranking::RankAmongTheDead(dead, player.GetObjectId());
}

void BattleResult::RankServerPlayers() {
  std::vector<Battle::UserContext>& contexts = battle->userContexts;
  contexts.clear();
  for (const Ref<PlayerServer>& player : battle->battleServer->players) {
    if (player->IsEnemy()) continue;
    player->InitRecordPosition(false);
    if (player->IsKnockOut()) player->status.gold.SetValue(0);
    player->result.gold = player->status.gold.Value();
    player->result.isMissionSucceeded = true;
    contexts.push_back(Battle::UserContext::FromPlayer(*player));
  }
  Ranking::CalculateResultRanks(contexts);
  for (const Battle::UserContext& context : contexts) {
    PlayerStatus& status = battle->battleServer->GetPlayer(context.result.objectId)->status;
    status.resultRank = context.result.rank;
    status.resultIsMvp = context.result.isMvp;
  }
}

Task<> BattleResult::ReportScores(std::vector<Ref<PlayerServer>> players) {
  if (!battle->host) co_return;
  std::vector<::Battle::PlayerScore> scores;
  for (const Ref<PlayerServer>& player : players) {
    if (player->userData.userId != 0) scores.push_back(ProtocolEx::Build(*player));
  }
  const Outcome<void> report = co_await Try(battle->host->ReportScores(std::move(scores)).EndWith(this));
  if (!report) Log::Warning("the scores could not be reported: {}", Log::Describe(report.failure));
}

Task<> BattleResult::RunOnServer() {
  co_await NextFrame();
  RankServerPlayers();
  isBattleResultFadeOutCompleted = true;
  const Packet::BattleResult message = battle->battleServer->CreateBattleResultPacket();

  co_await ReportScores(battle->battleServer->players);
  battle->battleServer->SendResult(message);
  co_await NextTime(SecondsUntilResend);
  battle->battleServer->SendResult(message);
  co_await NextTime(SecondsAfterResend);
  isServerRebootCountdownOk = true;
}

// --- The client's role ---

Task<> BattleResult::ExitAfter(Task<> sequence) {
  const Outcome<void> outcome = co_await Try(std::move(sequence));
  if (outcome.FailedWith<Cancelled>()) co_return;
  if (!outcome) Log::Warning("the result could not be shown: {}", Log::Describe(outcome.failure));
  battle->Exit(screens ? screens->Response() : nullptr);
}

Task<int32_t> BattleResult::StopTheFight() {
  battle->battleClient->isIgnoreError = true;
  do {
    co_await NextFrame();
  } while (battle->IsChangingCockpit());

  Cockpit& cockpit = *battle->cockpit;
  int32_t targetId = cockpit.LocalPlayerId();
  if (targetId == 0 && cockpit.targetPlayer) targetId = cockpit.targetPlayer->GetObjectId();
  cockpit.Retire();

  BattleClient& client = *battle->battleClient;
  client.isFrozen = true;
  for (const Ref<PlayerClient>& player : client.players) StandStill(*player);
  if (client.localPlayer) {
    client.localPlayer->intelligencePadControl.Reset();
    StandStill(*client.localPlayer);
  }
  co_return targetId;
}

Task<> BattleResult::CollectResults() {
  if (battle->battleServer) co_return;
  for (float waited = 0; !battle->battleClient->IsBattleResultReceived() && waited < ResultPatienceSeconds;
       waited += Time::Delta()) {
    co_await NextFrame();
  }
  Ranking::SortByRank(battle->userContexts);
}

Task<> BattleResult::RunOnClient(Occasion occasion) {
  const BattleParamSettings::TeamBattle times = BattleParams().teamBattle;
  const Ref<UITransitionFade> fade = UIManager::I()->uiTransitionFade;
  const int32_t targetId = co_await StopTheFight();
  // A client's copies lack the far players and most counters, so offline the server's are ranked.
  if (battle->battleServer) RankServerPlayers();

  const Ref<SceneObject> call =
      co_await UIManager::I()->AddAsync(UI::Canvas::Battle, "UI/Battle/UIBattleGameCall Finish", this);
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_result_gameend");
  co_await Motions::Wait(times.escapeSuccessWaitTime);
  co_await All(fade->BeginAsync({.time = times.resultFadeOutTime,
                                 .colorType = UITransitionFade::ColorType::White,
                                 .blocksRaycasts = false,
                                 .loadingUIDelayTime = SecondsUntilLoadingGauge}),
               CollectResults().EndWith(this));
  isBattleResultFadeOutCompleted = true;
  UIManager::I()->RemoveByInstance(call);

  screens = MakeOwn<ResultScreens>(*battle, targetId);
  victoryScene = MakeOwn<VictoryScene>(*battle);
  co_await All(victoryScene->Prepare().EndWith(this), Motions::Wait(times.resultFadeWaitTime));
  if (occasion == Occasion::Match) {
    const bool isPrepared = co_await screens->PrepareRanking().EndWith(this);
    if (!isPrepared) co_return battle->ExitForMaintenance();
  }
  if (battle->IsExiting()) co_return;

  fade->End(times.resultFadeInTime);
  co_await victoryScene->Play(times.resultFadeInTime, times.mvpWaitTime).EndWith(this);
  if (occasion == Occasion::Match) co_await screens->ShowMatchResult().EndWith(this);
  if (occasion == Occasion::Tutorial) co_await screens->ShowTutorialReward().EndWith(this);
}

Task<> BattleResult::RunExit() {
  const int32_t targetId = co_await StopTheFight();
  isBattleResultFadeOutCompleted = true;
  screens = MakeOwn<ResultScreens>(*battle, targetId);
  if (!screens->HasHomeResult()) co_return;

  battle->battleClient->Link().Disconnect();
  const bool isFetched = co_await screens->SendGetBattleResult().EndWith(this);
  if (!isFetched) co_return battle->ExitForMaintenance();
  co_await screens->ShowRankAndReward().EndWith(this);
}

}  // namespace Qel
