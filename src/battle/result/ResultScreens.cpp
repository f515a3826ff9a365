/*
 * Fetches a battle's result from the home server, fills the result screens with it and leads the
 * player from one to the next. The three screens are registered inactive and linked through the
 * ends of their out animations: team ranking, then rank, then reward, then the exit. The flags
 * isGetRank and isGetItem are set once their screen has been filled, and an unfilled one is passed
 * over. The fetched response is kept, since both the filling and the exit use it.
 */
#include "battle/result/ResultScreens.h"

#include "battle/result/Ranking.h"
#include "battle/result/screens/UIBattleResultGetItem.h"
#include "battle/result/screens/UIBattleResultRank.h"
#include "battle/result/screens/UIBattleResultTeamRanking.h"
#include "engine/base/Log.h"
#include "engine/task/Awaiters.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/platform/AdjustManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

// If the home server was away at the end of the match, the battle server is still reporting to it.
constexpr int ResultAttempts = 10;
// Follows each answer that the session isn't found, so ten such answers take at least 10 seconds.
constexpr float SecondsBetweenAttempts = 1;
// A judgement that the server keeps refusing must not hold the player on the ranking.
constexpr int JudgementAttempts = 2;

// Sends an event when the new rank is above both the one before and the best so far, and equals an
// id in the table exactly. From 105, with 105 as the best, 201 sends Rank_Silver and 202 sends
// nothing.
void ReportNewTier(int32_t rankIdBefore, int32_t rankIdAfter) {
  using enum AdjustEventId;
  constexpr std::pair<int32_t, AdjustEventId> Tiers[] = {
      {201, Rank_Silver}, {301, Rank_Gold}, {401, Rank_Platinum}, {501, Rank_Black}};
  if (rankIdAfter <= std::max(rankIdBefore, UserManager::I()->User().battlerank().bestrankid())) return;
  for (const auto& [rankId, event] : Tiers) {
    if (rankId == rankIdAfter) AdjustManager::I()->SendEvent(event);
  }
}

// No rank result or an unknown rank counts as out of order. With a target order of 10, place 10 is
// still inside and place 11 is not.
bool IsOutOfTargetOrder(const ::Home::GetBattleResult_Res& result, int32_t place) {
  if (!result.has_rankbattleresult()) return true;
  const auto* rank = BattleRankCatalog::I()->FindById(result.rankbattleresult().battlerankbefore().rankid());
  return !rank || rank->ratingtargetorder() < place;
}

}  // namespace

ResultScreens::ResultScreens(StateBattle& battle, int32_t targetId) : battle(&battle), targetId(targetId) {}

bool ResultScreens::IsAudienceFromStart() const {
  return battle->regulation.participantType == ParticipantType::Audience;
}

bool ResultScreens::HasHomeResult() const { return battle->battleUserData.IsUsingGameLift() && !IsAudienceFromStart(); }

// The pointer goes into the battle's own contexts, so it must not be kept across a wait or a sort.
// Null if the target has no context.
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
  // Ignored by the request, so that the loop below can handle it.
  const HomeRequestOption option = HomeRequestOption().AddIgnoreError(::enm::ERROR_GAME_SESSION_NOT_FOUND);
  for (int attempt = 0; attempt < ResultAttempts; ++attempt) {
    const auto answer = co_await HomeRequest::I()->Send<::Home::GetBattleResult>(option, request);
    if (answer.Succeeded()) {
      resGetBattleResult = std::make_shared<::Home::GetBattleResult::Res>(answer.Body());
      co_return true;
    }
    // Another error isn't retried. A return of false means that the battle has already been told
    // to exit.
    if (answer.Result() != ::enm::ERROR_GAME_SESSION_NOT_FOUND) {
      battle->ExitForMaintenance();
      co_return false;
    }
    co_await Delay(SecondsBetweenAttempts);
  }
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUIBattle::RESULT_MISSING), UI::Canvas::System);
  battle->Exit();
  co_return false;
}

Task<std::vector<int64_t>> ResultScreens::SendGetFollowId() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetFollowId>({});
  // A failure looks like following nobody, so the ranking is still shown.
  if (answer.Failed()) co_return {};
  co_return std::vector<int64_t>(answer.Body().userid().begin(), answer.Body().userid().end());
}

Task<bool> ResultScreens::SendJudgeBattlePlayer() {
  ::Home::JudgeBattlePlayer::Req request;
  request.set_gamesessionid(battle->battleUserData.gameSessionId);
  for (const int64_t id : uiBattleResultTeamRanking->followIdList) request.add_followuserid(id);
  for (const int64_t id : uiBattleResultTeamRanking->goodIdList) request.add_gooduserid(id);
  for (const int64_t id : uiBattleResultTeamRanking->badIdList) request.add_baduserid(id);
  const auto answer = co_await HomeRequest::I()->Send<::Home::JudgeBattlePlayer>(request);
  co_return answer.Succeeded();
}

// --- Filling the screens ---

Task<> ResultScreens::RegisterResultUI() {
  uiBattleResultTeamRanking = co_await Register<UIBattleResultTeamRanking>("UI/Battle/UIBattleResultTeamRanking");
  uiBattleResultRank = co_await Register<UIBattleResultRank>("UI/Battle/UIBattleResultRank");
  uiBattleResultGetItem = co_await Register<UIBattleResultGetItem>("UI/Battle/UIBattleResultGetItem");
  // Wires the three screens to each other, so all must be registered by now.
  SetupUI_Entire();
}

Task<> ResultScreens::FillTeamRanking() {
  const Ref<UIBattleResultTeamRanking> ranking = uiBattleResultTeamRanking;
  ranking->SetTeamRankingDatas(battle->userContexts);
  if (HasHomeResult()) {
    const std::vector<int64_t> followedIds = co_await SendGetFollowId();
    ranking->SetFollowedIdList(followedIds);
    ranking->offersJudgements = true;
  }
  co_await ranking->InstantiateTeamRankingDatas(ResultLimitInstantiateObjectPerFrame).EndWith(this);
  const Battle::UserContext* target = TargetContext();
  if (!target || IsAudienceFromStart()) co_return;
  // The cursor is the target's index in the contexts, so their order must still be the one given
  // to SetTeamRankingDatas. The third context gives 2.
  ranking->SetCursor(target - battle->userContexts.data());
  ranking->SetPersonalResultData(*target);
}

void ResultScreens::FillRank(const ::common::BattleRank& before, const ::common::BattleRank& after) try {
  uiBattleResultRank->SetupBattleRankInfos(before, after);
  if (const Battle::UserContext* target = TargetContext()) uiBattleResultRank->CreateReports(target->result);
  // Last, so that an exception above leaves it false and the screen is skipped.
  isGetRank = true;
} catch (const std::exception& error) {
  Log::Warning("the rank screen is skipped: {}", error.what());
}

Task<> ResultScreens::CreateUIRankAndGetItemResponse() {
  if (resGetBattleResult->has_rankbattleresult()) {
    const auto& change = resGetBattleResult->rankbattleresult();
    ReportNewTier(change.battlerankbefore().rankid(), change.battlerankoverrite().rankid());
    FillRank(change.battlerankbefore(), change.battlerankoverrite());
  }
  return CreateUIGetItemResponse();
}

Task<> ResultScreens::CreateUIGetItemResponse() {
  const ::Home::GetBattleResult::Res& result = *resGetBattleResult;
  // Without both parts isGetItem stays false, and the chain exits after the rank.
  if (!result.has_rewarddollar() || !result.has_rewardvault()) co_return;
  const auto& vault = result.rewardvault();
  const auto& dollar = result.rewarddollar();
  const std::vector<int32_t> keptVaultIds(vault.vaultid().begin(), vault.vaultid().end());
  std::vector<int32_t> vaultIds = keptVaultIds;
  // The screen gets kept and overflowing vaults in one list, and learns afterwards which are kept.
  // Kept 3 and 5 with overflowing 7 give 3, 5, 7.
  vaultIds.insert(vaultIds.end(), vault.overflowvaultid().begin(), vault.overflowvaultid().end());
  try {
    co_await uiBattleResultGetItem
        ->SetupSafetyBox(vault.beforedollar(), vault.beforedollar() + vault.adddollar(), vaultIds)
        .EndWith(this);
    uiBattleResultGetItem->SetKeptVaults(keptVaultIds);
  } catch (const std::exception& error) {
    Log::Warning("the reward screen is skipped: {}", error.what());
    co_return;
  }
  const Battle::UserContext* target = TargetContext();
  const int32_t targetRank = target ? target->result.rank : Ranking::ResultRankOutOfRange;
  uiBattleResultGetItem->SetReceipt({.thisGameGold = dollar.winningdoller(),
                                     .rankedDollar = dollar.rankeddollar(),
                                     .todayLimitGold = dollar.availabledollar(),
                                     .totalGetGold = dollar.totaldollar(),
                                     .isPrime = result.vip(),
                                     .isOutOfTargetOrder = IsOutOfTargetOrder(result, targetRank),
                                     .isTutorial = battle->regulation.rule == Battle::Rule::Tutorial});
  isGetItem = true;
}

// --- From one screen to the next ---

void ResultScreens::SetupUI_Entire() {
  SetupUI_TeamRanking();
  uiBattleResultRank->Setup();
  uiBattleResultRank->SetupOnOutAnimationEnd([this] { ExecNextUIAtRank(); });
  uiBattleResultGetItem->Setup();
  LeaveAfter(*uiBattleResultGetItem);
  // With a home result, the ranking and the rank lead on to the next screen. Without one, each is
  // the last, so Next leaves the battle.
  if (HasHomeResult()) return;
  LeaveAfter(*uiBattleResultTeamRanking);
  LeaveAfter(*uiBattleResultRank);
  if (IsAudienceFromStart()) return;
  uiBattleResultTeamRanking->ShowUnpaidHint();
  uiBattleResultRank->ShowUnpaidHint();
}

void ResultScreens::LeaveAfter(UIBattleResultBase& last) {
  last.ReplaceNextButtonAction([this, &last] {
    // Locked at once, so that a second press can't exit again. The response is read at the press,
    // not when the action is set, so one that arrives later still counts.
    last.SetNextButtonInteractable(false);
    battle->Exit(resGetBattleResult);
  });
}

void ResultScreens::SetupUI_TeamRanking() {
  uiBattleResultTeamRanking->Setup();
  uiBattleResultTeamRanking->SetupOnOutAnimationEnd([this] { ExecNextUIAtTeamRanking(); });
  if (!HasHomeResult()) return;
  uiBattleResultTeamRanking->ReplaceNextButtonAction([this] { JudgeAndLeaveTeamRanking().EndWith(this).Ignore(); });
}

Task<> ResultScreens::JudgeAndLeaveTeamRanking() try {
  uiBattleResultTeamRanking->SetNextButtonInteractable(false);
  const bool isAccepted = co_await SendJudgeBattlePlayer().EndWith(this);
  // The first refusal makes the count 1, and Next is unlocked for another try. The second makes it
  // 2, and the result goes on without the judgements.
  if (!isAccepted && ++refusedJudgements < JudgementAttempts)
    co_return uiBattleResultTeamRanking->SetNextButtonInteractable(true);
  // Must end before the out animation starts, because that animation's end reads the flags that
  // are set here.
  co_await CreateUIRankAndGetItemResponse().EndWith(this);
  uiBattleResultTeamRanking->StartOutAnimation();
} catch (const std::exception& error) {
  // Next is locked, so the player could not leave by themselves.
  Log::Warning("the result could not go on: {}", error.what());
  battle->Exit(resGetBattleResult);
}

void ResultScreens::ExecNextUIAtTeamRanking() const {
  isGetRank ? uiBattleResultRank->StartInAnimation() : ExecNextUIAtRank();
}

void ResultScreens::ExecNextUIAtRank() const {
  isGetItem ? uiBattleResultGetItem->StartInAnimation() : battle->Exit(resGetBattleResult);
}

void ResultScreens::ShowTeamRanking() const { uiBattleResultTeamRanking->StartInAnimation(); }

Task<> ResultScreens::ShowRankAndReward() {
  if (resGetBattleResult) {
    co_await CreateUIRankAndGetItemResponse().EndWith(this);
  } else {
    // Without a home result, the rank is shown with the same value before and after.
    const ::common::BattleRank& unchanged = UserManager::I()->User().battlerank();
    FillRank(unchanged, unchanged);
  }
  // Starts the chain where the team ranking would have ended, since that screen isn't filled on
  // this path.
  ExecNextUIAtTeamRanking();
}

Task<> ResultScreens::ShowTutorialReward() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::FinishBattleTutorial>({});
  if (answer.Succeeded()) {
    TutorialManager::I()->AddCachedClearedTutorialId(::enm::TUTORIAL_ID_SEQ_BATTLE_END);
    // Stored like a match's result, so that the reward screen and the exit can use it.
    resGetBattleResult = std::make_shared<::Home::GetBattleResult::Res>(answer.Body().battleresult());
    co_await CreateUIGetItemResponse().EndWith(this);
  }
  // The rank screen has no part here. If the request failed, isGetItem is false and the battle
  // exits at once.
  ExecNextUIAtRank();
}

}  // namespace Qel
