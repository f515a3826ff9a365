#include "home/team/MatchingPresenter.h"

#include "battle/session/ProtocolExBattle.h"
#include "minigame/UIMiniGame.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<MatchingPresenter> registered;

// The player may still change their mind, and the server hears nothing of it.
constexpr double DELAY_START_MATCHING = 3;

}  // namespace

int TimeForBattleServer() {
  constexpr int BATTLE_START_TIMEOUT = 300;
  const float seconds = ParamClientCatalog::I()->GetByKey("BATTLE_SERVER_TIMEOUT").param01();
  return seconds == 0 ? BATTLE_START_TIMEOUT : static_cast<int>(seconds) + 10;
}

EarlyMatch::EarlyMatch() {
  HomePush& push = HomeWebSocket::I()->Push();
  push.OnTeamMatchingStarted.Add(this, [this](const ::TeamMatchingStarted& start) {
    matchingTicket = start.matchingticket();
    matchingMode = start.matchingmode();
  });
  push.OnMatchingCompleted.Add(
      this, [this](const ::MatchingCompleted& found) { match = std::make_shared<const ::MatchingCompleted>(found); });
  const auto forget = [this] {
    matchingTicket.clear();
    match.reset();
  };
  push.OnMatchingCanceled.Add(this, forget);
  push.OnMatchingTimedOut.Add(this, forget);
  push.OnMatchingFailed.Add(this, forget);
}

LoadSet MatchingPresenter::RequiredMasterData() const {
  return {GangDataCatalog::I(),        GangPartsDataCatalog::I(),    BulletDataCatalog::I(),
          BulletExpCatalog::I(),       BulletLimitBreakCatalog::I(), ParamClientCatalog::I(),
          Texts(TextType::TextBullet), Texts(TextType::TextUIBattle)};
}

void MatchingPresenter::Setup() {
  if (!input.matchingTicket.empty()) state = MatchingState::Matching;
  ListenToPushes();
  if (!HomeWebSocket::I()->IsOpen()) HandleDisconnection().EndWith(this).Ignore();  // it was lost while this loaded
  view->OnViewOpened.Add(this, &MatchingPresenter::BeginToWait);
  view->OnViewClosed.Add(this, [this] { handler.OnClosed(); });
}

void MatchingPresenter::OnDestroy() {
  if (state == MatchingState::Delay) state = MatchingState::Cancelling;
  awake.reset();
  if (UIManager::IsValid()) UIManager::I()->CloseMiniGame();
}

Task<> MatchingPresenter::Prepare() { co_await UserData::I()->Bullet->Load(/*forceReload=*/false); }

void MatchingPresenter::ListenToPushes() {
  using enum MatchingState;
  const auto endOn = [this](auto& push, MatchingState reason, std::optional<TextUIBattle> message) {
    push.Add(this, [=, this] { EndWithoutMatch(reason, message).EndWith(this).Ignore(); });
  };
  HomePush& push = HomeWebSocket::I()->Push();
  push.OnMatchingSucceeded.Add(this, [this] { AwaitBattleServer().EndWith(this).Ignore(); });
  push.OnMatchingCompleted.Add(this,
                               [this](const ::MatchingCompleted& match) { Complete(match).EndWith(this).Ignore(); });
  // The operator may start a match before the player's own search begins. Then there is nothing to search for.
  push.OnTeamMatchingStarted.Add(this, [this](const ::TeamMatchingStarted& start) {
    if (state != Init && state != Delay) return;
    input.matchingTicket = start.matchingticket();
    input.matchingMode = start.matchingmode();
    state = Matching;
  });
  endOn(push.OnMatchingCanceled, CancelCompleted, std::nullopt);
  endOn(push.OnMatchingTimedOut, MatchingTimedOut, TextUIBattle::START_BATTLE_TIMEOUTED);
  endOn(push.OnMatchingFailed, MatchingFailed, TextUIBattle::START_BATTLE_FAILED);
  HomeWebSocket::I()->OnConnect.Add(this, [this](bool isConnected) {
    if (!isConnected) HandleDisconnection().EndWith(this).Ignore();
  });
}

void MatchingPresenter::BeginToWait() {
  UIMiniGame::OpenForMatching(ProtocolEx::ToBattleUser(UserManager::I()->User()), input.battleMode,
                              [this] { return CancelMatching().EndWith(this); });
  opened.Set();
  if (input.matchingTicket.empty()) StartMatching().Ignore();
}

// It goes on after the screen has closed, because a search that nobody waits for has to be stopped.
Task<> MatchingPresenter::StartMatching() {
  state = MatchingState::Delay;
  co_await Delay(DELAY_START_MATCHING);
  if (state != MatchingState::Delay) co_return;

  ::Home::StartMatching::Req request;
  request.set_battlemode(input.battleMode);
  request.set_battlematchid(input.battleMatchId);
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::StartMatching>(HomeRequestOption::Cancellation(), request);
  if (answer.Succeeded()) {
    input.matchingMode = answer.Body().matchingmode();
    input.matchingTicket = answer.Body().matchingticket();
    if (state == MatchingState::Cancelling) co_await StopMatching();
  }
  // A push may have been faster.
  if (state != MatchingState::Delay) co_return;
  if (answer.Failed()) co_return co_await EndWithoutMatch(MatchingState::MatchingFailed, std::nullopt);
  state = MatchingState::Matching;
  if (HomeWebSocket::I()->IsOpen()) co_return;
  // Nothing would tell the player of a match. The server ends a search by itself only if the channel is lost during it.
  co_await StopMatching();
  co_await HandleDisconnection();
}

Task<bool> MatchingPresenter::StopMatching() {
  ::Home::StopMatching::Req request;
  request.set_matchingmode(input.matchingMode);
  request.set_matchingticket(input.matchingTicket);
  HomeRequestOption option;
  option.AddIgnoreError(::enm::ERROR_MATCHING_DELETED).AddIgnoreError(::enm::ERROR_MATCHING_INVALID_OPERATION);
  const auto answer = co_await HomeRequest::I()->Send<::Home::StopMatching>(option, request);
  co_return answer.Succeeded() || answer.Result() == ::enm::ERROR_MATCHING_DELETED;
}

Task<> MatchingPresenter::CancelMatching() {
  using enum MatchingState;
  if (hasEnded || state == Cancelling || state == CancelCompleted) co_return;
  const bool isSearching = std::exchange(state, Cancelling) != Delay;
  if (!isSearching || co_await StopMatching()) co_return co_await LeaveCanceled();
  LimitWait();  // a match has been found, and a push will tell, unless it gets lost
}

void MatchingPresenter::OnPressBackKey() {
  if (state != MatchingState::MatchingSucceeded) CancelMatching().EndWith(this).Ignore();
}

Task<> MatchingPresenter::AwaitBattleServer() {
  co_await opened.Answer();
  if (hasEnded) co_return;
  state = MatchingState::MatchingSucceeded;
  while (!UIManager::I()->FindMiniGame()) co_await NextFrame();
  UIManager::I()->FindMiniGame().As<UIMiniGame>()->SetActiveRootFooter(false);  // with the cancel button
  LimitWait();
}

void MatchingPresenter::LimitWait() {
  timeOut.Cancel();
  timeOut = TimeOut().EndWith(this);
}

Task<> MatchingPresenter::TimeOut() {
  co_await Delay(TimeForBattleServer());
  co_await LeaveWith(TextUIBattle::START_BATTLE_TIMEOUTED2);
}

Task<> MatchingPresenter::Complete(::MatchingCompleted match) {
  co_await opened.Answer();
  if (std::exchange(hasEnded, true)) co_return;
  state = MatchingState::MatchingCompleted;
  handler.CompletedMatching(match);
  co_await FinishClosing();
}

Task<> MatchingPresenter::EndWithoutMatch(MatchingState reason, std::optional<TextUIBattle> message) {
  co_await opened.Answer();
  if (hasEnded) co_return;
  state = reason;
  if (message) co_await DialogHelper::ShowInformationDialog(TextOf(*message), UI::Canvas::System);
  co_await LeaveCanceled();
}

Task<> MatchingPresenter::HandleDisconnection() {
  co_await opened.Answer();
  if (state == MatchingState::Matching) co_await LeaveWith(TextUIBattle::START_MATCHING_CANCELED);
}

Task<> MatchingPresenter::LeaveCanceled() {
  if (std::exchange(hasEnded, true)) co_return;
  handler.CanceledMatching();
  co_await FinishClosing();
}

Task<> MatchingPresenter::LeaveWith(TextUIBattle message) {
  if (std::exchange(hasEnded, true)) co_return;
  co_await FinishClosing();
  DialogHelper::ShowInformationDialog(TextOf(message), UI::Canvas::Modal).Ignore();  // it outlives this screen
}

}  // namespace Qel
