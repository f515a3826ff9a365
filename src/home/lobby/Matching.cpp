// What comes before a match: the battle menu's choices, and the content that a match needs.

#include "assets/Assets.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/team/MatchingPresenter.h"
#include "home/team/TeamPresenter.h"
#include "home/vault/VaultUtility.h"
#include "minigame/UIMiniGame.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

// Fetches what has come to the server since the lobby opened. Returns false if the player declines a large download.
Task<bool> DownloadContent() {
  constexpr int64_t Megabyte = 1'000'000;
  const auto& limits = ParamClientCatalog::I()->GetByKey("ASSETBUNDLE");
  // The two limits have different units: the first counts megabytes, the second bytes. If the
  // first is 50, the player is asked from 50,000,000 bytes on.
  const auto megabytesToAsk = static_cast<int64_t>(limits.param01());
  const auto bytesToPlay = static_cast<int64_t>(limits.param02());
  Assets::SetDirty();
  const int64_t size = co_await Assets::GetPredownloadBytes();
  if (size >= megabytesToAsk * Megabyte) {
    const std::string question = TextOf(TextUICommon::ASSETBUNDLE_DOWNLOAD_CONFIRM, megabytesToAsk);
    if (!co_await DialogHelper::ShowConfirmDialog(question, "OK", "CANCEL", UI::Canvas::Modal)) co_return false;
  }
  const DisplayAwake awake;
  // An invitation may come during a search, which has a mini game of its own, and a search may begin meanwhile.
  std::optional<int> opening;
  // Closes only the mini game that this download has opened. `opening` is declared before the
  // guard and therefore outlives it, and the guard also runs when the download throws.
  const Finally closeMiniGame([&opening] {
    if (opening) UIManager::I()->CloseMiniGame(*opening);
  });
  // Small downloads go without a mini game, and one that is already open is left alone.
  if (size > bytesToPlay && !UIManager::I()->IsMiniGameOpen()) {
    opening =
        UIManager::I()->OpenMiniGame([](IMiniGameWindow& window) { dynamic_cast<UIMiniGame&>(window).OpenLoading(); });
  }
  co_await Assets::PredownloadAssets([](int64_t done, int64_t total) {
    // The window is looked up on each report, since it may have been closed or opened since the
    // last one. A total of 0 would divide by zero.
    const Ref<UIMiniGame> window = UIManager::I()->FindMiniGame().As<UIMiniGame>();
    if (window && total > 0) window->SetLoadingProgress(static_cast<float>(double(done) / double(total)));
  });
  co_return true;
}

::enm::BattleMode BattleModeOf(::enm::MatchingMode mode) {
  const bool isFree = mode == ::enm::MATCHING_MODE_FREE || mode == ::enm::MATCHING_MODE_FREE_DIRTY;
  return isFree ? ::enm::BATTLE_MODE_FREE : ::enm::BATTLE_MODE_RANK;
}

}  // namespace

// Returns true only if every step has succeeded, and each step needs the one before. The master
// data comes first because DownloadContent reads its limits from a catalog.
Task<bool> StateHomeOnline::LoadDataRequiredForBattle() {
  if (!co_await MasterDataHelper::I()->LoadOnStartBattle({.showUi = true})) co_return false;
  const Outcome<bool> downloaded = co_await Try(DownloadContent());
  // A failure gets a dialog, whereas a declined download is a value of false and ends quietly
  // below.
  if (!downloaded) {
    co_await HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::CLOSE, Log::Describe(downloaded.failure));
    co_return false;
  }
  // The right side is awaited only if the download went through, so a player who declined causes
  // no further request.
  co_return *downloaded.value&& co_await UserData::I()->LoadCurrentMatch(/*forceReload=*/true);
}

// Answers true after the player has closed the message, so callers need only stop and have nothing
// left to explain.
Task<bool> StateHomeOnline::IsGangTakenInTeam() {
  if (!TeamManager::I()->IsSameGangInMember()) co_return false;
  co_await ParamTextCatalog::I()->Load(TextType::TextUITeam, /*useCache=*/true);
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUITeam::JOIN_BATTLE_TEAM_SAME_GANG), UI::Canvas::Modal);
  co_return true;
}

Task<> StateHomeOnline::ChangePreparationStatus(bool isReady) {
  // Only getting ready needs the check. Withdrawing must go through even when two members have the
  // same gang.
  if (isReady && co_await IsGangTakenInTeam()) co_return;
  co_await TeamManager::I()->ChangePreparationStatus(isReady);
}

Task<> StateHomeOnline::StartRankMatch(::Home::GetCurrentMatch_Res_RankMatch match) {
  // In a team the choice only goes to the team. The search opens later, when OnTeamMatchingStarted
  // in PrepareTeam is called.
  if (TeamManager::I()->IsTeaming()) {
    co_await TeamManager::I()->DecideBattleModeAsRankMatch(match);
  } else {
    co_await StartSingleMatching(::enm::BATTLE_MODE_RANK, match.rankmatchid());
  }
}

Task<> StateHomeOnline::StartFreeMatch(::Home::GetCurrentMatch_Res_FreeMatch match) {
  // The check comes before the team is considered, so it holds for single players and teams alike.
  // Agreeing opens a home menu instead of a match; the player has to choose the free match again
  // afterwards.
  if (!VaultUtility::HasBlankSlot(VaultUtility::HeldVaults())) {
    const bool goes = co_await DialogHelper::ShowConfirmDialog(
        TextOf(TextUIBattle::JOIN_FREE_BATTLE_FAILED_VAULT_SLOT_FULL),
        TextOf(TextUIBattle::JOIN_FREE_BATTLE_FAILED_VAULT_SLOT_FULL_GO),
        TextOf(TextUIBattle::JOIN_FREE_BATTLE_FAILED_VAULT_SLOT_FULL_CLOSE), UI::Canvas::Modal);
    if (goes) co_await UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::HOME_MENU, this);
  } else if (TeamManager::I()->IsTeaming()) {
    co_await TeamManager::I()->DecideBattleModeAsFreeMatch(match);
  } else {
    co_await StartSingleMatching(::enm::BATTLE_MODE_FREE, match.freematchid());
  }
}

Task<> StateHomeOnline::StartCustomMatch() {
  const SimpleDialogResult choice = co_await DialogHelper::ShowDialogExt1(
      TextOf(TextUIBattle::CHOOSE_WHETHER_JOIN_OR_CREATE_CUSTOM_BATTLE),
      TextOf(TextUIBattle::CHOOSE_WHETHER_JOIN_OR_CREATE_CUSTOM_BATTLE_CREATE),
      TextOf(TextUIBattle::CHOOSE_WHETHER_JOIN_OR_CREATE_CUSTOM_BATTLE_JOIN), UI::Canvas::Modal);
  if (choice == SimpleDialogResult::OK) co_await ProcessCreateCustomBattle();
  // The dialog's cancel button serves as "join" here, and 0 means that no room number is known
  // yet. Any other result ends the flow.
  if (choice == SimpleDialogResult::Cancel) co_await ProcessJoinCustomBattle(0);
}

Task<> StateHomeOnline::StartSingleMatching(::enm::BattleMode battleMode, int32_t battleMatchId) {
  // Ticket and matching mode keep their defaults; only a team's search brings its own.
  return OpenMatching({.battleMode = battleMode, .battleMatchId = battleMatchId});
}

Task<> StateHomeOnline::StartTeamMatching(::enm::BattleMode battleMode, int32_t battleMatchId,
                                          ::enm::MatchingMode matchingMode, std::string matchingTicket) {
  return OpenMatching({battleMode, battleMatchId, matchingMode, std::move(matchingTicket)});
}

Task<Ref<TeamPresenter>> StateHomeOnline::PrepareTeam() {
  const auto team = co_await UIManagerExtension::Register<TeamPresenter>(UI::Canvas::Home, HomeUI::TEAM_MATCHING, this);
  TeamHandler handler;
  handler.OnTeamMatchingStarted = [this](const std::string& ticket, ::enm::MatchingMode matchingMode) {
    // After an interruption the server tells of the search again.
    if (FindObjectOfType<MatchingPresenter>()) return;
    // The handler cannot wait, so the flow is started on its own. The push carries ticket and
    // mode, while the match id is taken from the team's state at this moment.
    Begin(StartTeamMatching(BattleModeOf(matchingMode), TeamManager::I()->MatchId(), matchingMode, ticket));
  };
  handler.OnTeamMatchingStartFailed = [](const ::TeamMatchingStartFailed& failure) {
    const bool isVaultFull = failure.error() == ::TeamMatchingStartFailed::VAULT_SLOT;
    const TextUITeam reason = isVaultFull ? TextUITeam::JOIN_FREE_BATTLE_VAULT_SLOT : TextUITeam::TEAM_MATCHING_FAILED;
    DialogHelper::ShowInformationDialog(TextOf(reason), UI::Canvas::Modal).Ignore();
  };
  // The room callbacks have to be added before the handler is moved into the presenter on the next
  // line.
  FollowTeamIntoRooms(handler);
  team->SetHandler(std::move(handler));
  co_return team;
}

Task<> StateHomeOnline::OpenMatching(MatchingParams params) {
  // A team's search may end before the screen can hear of it.
  const Own<EarlyMatch> early = MakeOwn<EarlyMatch>();
  // Starting from the same ticket makes a difference after the load tell that the search has
  // changed meanwhile.
  early->matchingTicket = params.matchingTicket;
  const auto matching = co_await UIManagerExtension::Add<MatchingPresenter>(UI::Canvas::Home, HomeUI::MATCHING, this);
  // A match found during the load leads straight to the battle. In that case, and also when the
  // ticket is no longer the one this search began with, the screen is released without ever being
  // run.
  if (early->match) GoToBattle(params.battleMode, *early->match);
  if (early->match || early->matchingTicket != params.matchingTicket) {
    UIManagerExtension::Release(matching);
    co_return;
  }
  MatchingHandler handler;
  // The mode is copied into the callback because `params` is moved away when the screen gets its
  // parameters below.
  handler.CompletedMatching = [this, mode = params.battleMode](const ::MatchingCompleted& match) {
    GoToBattle(mode, match);
  };
  handler.OnClosed = [matching] { UIManagerExtension::Release(matching); };
  co_await matching->SetParameter(std::move(params)).SetHandler(std::move(handler)).Run();
  // The caller keeps the footer locked until the search's window covers it, or a hasty tap would open a menu below.
  while (matching && matching->View()->IsVisible() && !UIManager::I()->FindMiniGame()) co_await NextFrame();
  // The server may have refused what the screen needs.
  if (matching && !matching->View()->IsVisible()) UIManagerExtension::Release(matching);
}

// Takes up what happened before the home could listen. A finished match comes first; otherwise a
// ticket that is still there means the team is searching, and the search's screen is opened. With
// neither, nothing happens.
Task<> StateHomeOnline::FollowEarlyMatch(Own<EarlyMatch> early) {
  const ::enm::BattleMode mode = BattleModeOf(early->matchingMode);
  if (early->match) {
    GoToBattle(mode, *early->match);
  } else if (!early->matchingTicket.empty()) {
    co_await StartTeamMatching(mode, TeamManager::I()->MatchId(), early->matchingMode, early->matchingTicket);
  }
}

}  // namespace Qel
