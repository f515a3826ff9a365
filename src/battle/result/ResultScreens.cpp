#include "battle/result/ResultScreens.h"

#include "battle/result/Ranking.h"
#include "battle/result/screens/UIBattleResultGetItem.h"
#include "battle/result/screens/UIBattleResultRank.h"
#include "battle/result/screens/UIBattleResultTeamRanking.h"
#include "engine/base/Log.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/net/HomeRequest.h"
#include "online/platform/AdjustManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

// A judgement that the server keeps refusing must not hold the player on the ranking.
constexpr int JudgementAttempts = 2;

void ReportNewTier(int32_t rankIdBefore, int32_t rankIdAfter) {
  using enum AdjustEventId;
  constexpr std::pair<int32_t, AdjustEventId> Tiers[] = {
      {201, Rank_Silver}, {301, Rank_Gold}, {401, Rank_Platinum}, {501, Rank_Black}};
  if (rankIdAfter <= std::max(rankIdBefore, UserManager::I()->User().battlerank().bestrankid())) return;
  for (const auto& [rankId, event] : Tiers) {
    if (rankId == rankIdAfter) AdjustManager::I()->SendEvent(event);
  }
}

bool IsOutOfTargetOrder(const ::Home::GetBattleResult_Res& result, int32_t place) {
  if (!result.has_rankbattleresult()) return true;
  const auto* rank = BattleRankCatalog::I()->FindById(result.rankbattleresult().battlerankbefore().rankid());
  return !rank || rank->ratingtargetorder() < place;
}

Task<> SkipOnFailure(Task<> screen) {
  try {
    co_await std::move(screen);
  } catch (const std::exception& error) {
    Log::Warning("a result screen is skipped: {}", error.what());
  }
}

}  // namespace

ResultScreens::ResultScreens(StateBattle& battle, int32_t targetId) : battle(&battle), targetId(targetId) {}

bool ResultScreens::IsAudienceFromStart() const {
  return battle->regulation.participantType == ParticipantType::Audience;
}

bool ResultScreens::HasHomeResult() const { return battle->battleUserData.IsUsingGameLift() && !IsAudienceFromStart(); }

const Battle::UserContext* ResultScreens::TargetContext() const {
  const auto found =
      std::ranges::find(battle->userContexts, targetId, [](const auto& context) { return context.result.objectId; });
  return found == battle->userContexts.end() ? nullptr : &*found;
}

template <class Screen>
Task<Ref<Screen>> ResultScreens::Register(std::string path) {
  const Ref<Screen> screen = co_await UIManager::I()->Register<Screen>(UI::Canvas::Battle, std::move(path), this);
  screen->object->SetActive(false);
  co_return screen;
}

// --- The home server ---

Task<bool> ResultScreens::SendGetBattleResult() {
  ::Home::GetBattleResult::Req request;
  request.set_gamesessionid(battle->battleUserData.gameSessionId);
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetBattleResult>(request);
  if (answer.Succeeded()) resGetBattleResult = std::make_shared<::Home::GetBattleResult::Res>(answer.Body());
  co_return answer.Succeeded();
}

Task<bool> ResultScreens::SendJudgeBattlePlayer() {
  ::Home::JudgeBattlePlayer::Req request;
  request.set_gamesessionid(battle->battleUserData.gameSessionId);
  for (const int64_t id : ranking->followIdList) request.add_followuserid(id);
  for (const int64_t id : ranking->goodIdList) request.add_gooduserid(id);
  for (const int64_t id : ranking->badIdList) request.add_baduserid(id);
  const auto answer = co_await HomeRequest::I()->Send<::Home::JudgeBattlePlayer>(request);
  co_return answer.Succeeded();
}

// --- The screens ---

Task<bool> ResultScreens::PrepareRanking() {
  std::set<int64_t> followedIds;
  if (HasHomeResult()) {
    const bool isFetched = co_await SendGetBattleResult().EndWith(this);
    if (!isFetched) co_return false;
    const auto followed = co_await HomeRequest::I()->Send<::Home::GetFollowId>({});
    if (followed.Succeeded()) followedIds.insert(followed.Body().userid().begin(), followed.Body().userid().end());
  }
  ranking = co_await Register<UIBattleResultTeamRanking>("UI/Battle/UIBattleResultTeamRanking");
  if (HasHomeResult()) ranking->AllowJudgements(std::move(followedIds));
  co_await ranking->SetTeamRankingDatas(battle->userContexts, IsAudienceFromStart() ? 0 : targetId).EndWith(this);
  co_return true;
}

Task<> ResultScreens::ShowMatchResult() {
  ranking->StartInAnimation();
  for (int attempt = 0; attempt < JudgementAttempts; ++attempt) {
    co_await ranking->WaitForNext();
    if (!HasHomeResult()) co_return;  // the ranking stays until the cover is over it
    const bool isAccepted = co_await SendJudgeBattlePlayer().EndWith(this);
    if (isAccepted) break;
  }
  ranking->StartOutAnimation();
  co_await ShowRankAndReward().EndWith(this);
}

Task<> ResultScreens::ShowRankAndReward() {
  co_await SkipOnFailure(ShowRank().EndWith(this));
  co_await SkipOnFailure(ShowReward().EndWith(this));
}

Task<> ResultScreens::ShowTutorialReward() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::FinishBattleTutorial>({});
  if (answer.Failed()) co_return;
  resGetBattleResult = std::make_shared<::Home::GetBattleResult::Res>(answer.Body().battleresult());
  co_await ShowReward().EndWith(this);
}

Task<> ResultScreens::ShowRank() {
  if (!resGetBattleResult->has_rankbattleresult()) co_return;
  const ::common::BattleRank& before = resGetBattleResult->rankbattleresult().battlerankbefore();
  const ::common::BattleRank& after = resGetBattleResult->rankbattleresult().battlerankoverrite();
  ReportNewTier(before.rankid(), after.rankid());

  const auto screen = co_await Register<UIBattleResultRank>("UI/Battle/UIBattleResultRank");
  if (const Battle::UserContext* target = TargetContext()) screen->CreateReports(target->result);
  screen->SetupBattleRankInfos(before.point(), after.point());
  screen->StartInAnimation();
  co_await screen->WaitForNext();
  screen->StartOutAnimation();
}

Task<> ResultScreens::ShowReward() {
  const ::Home::GetBattleResult::Res& result = *resGetBattleResult;
  if (!result.has_rewarddollar() || !result.has_rewardvault()) co_return;
  const auto& vault = result.rewardvault();
  const auto& dollar = result.rewarddollar();
  std::vector<int32_t> vaultIds(vault.vaultid().begin(), vault.vaultid().end());
  vaultIds.insert(vaultIds.end(), vault.overflowvaultid().begin(), vault.overflowvaultid().end());

  const auto screen = co_await Register<UIBattleResultGetItem>("UI/Battle/UIBattleResultGetItem");
  co_await screen->SetupSafetyBox(vault.beforedollar(), vault.beforedollar() + vault.adddollar(), vaultIds)
      .EndWith(this);
  const Battle::UserContext* target = TargetContext();
  screen->SetReceipt(
      {.thisGameGold = dollar.winningdoller(),
       .rankedDollar = dollar.rankeddollar(),
       .todayLimitGold = dollar.availabledollar(),
       .totalGetGold = dollar.totaldollar(),
       .isPrime = result.vip(),
       .isOutOfTargetOrder = IsOutOfTargetOrder(result, target ? target->result.rank : Ranking::ResultRankOutOfRange)});
  screen->StartInAnimation();
  co_await screen->WaitForNext();
  screen->StartOutAnimation();
}

}  // namespace Qel
