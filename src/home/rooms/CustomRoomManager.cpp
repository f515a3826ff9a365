/*
 * Opens the screens for making, joining and showing a custom room, sends their requests to the
 * server, and shows or hides the waiting window. A choice goes from its form through SubmitCreate
 * or SubmitJoin to ShowCustomRoomView, which keeps the screen in customRoomPresenter for
 * CloseCustomRoomView to find. For a player in a team the choice goes to the TeamManager instead,
 * and no room is opened from here. The waiting window runs apart from all this, through SetWaiting
 * and Follow.
 */
#include "home/rooms/CustomRoomManager.h"

#include "battle/rules/team/BotRoster.h"
#include "home/lobby/Footer.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomRoom.h"
#include "home/rooms/CustomRoomCreate.h"
#include "home/rooms/CustomRoomIdInput.h"
#include "home/rooms/CustomRoomWaiting.h"
#include "online/net/HomeRequest.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "shell/GameManager.h"
#include "shell/GameState.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

const Registered<CustomRoomManager> registered;

void GoOffline(Battle::Regulation battle) {
  // Must be read before the battle is moved away. A team battle gets a roster of bots, while a
  // trial gets null.
  const bool hasBots = battle.rule == Battle::Rule::TeamSurvival;
  StateHomeOnline::Running()->GoOfflineBattle(std::move(battle), hasBots ? Battle::DrawBotRoster() : nullptr);
}

}  // namespace

Task<> CustomRoomManager::Setup() {
  isReady = true;
  return {};
}

// Stores only what is wanted and leaves the work to Follow. If a Follow is still running, no
// second one is started, because its loop reads isWaiting again after each step, and the caller
// gets the running task to wait on.
Task<> CustomRoomManager::SetWaiting(bool shown) {
  isWaiting = shown;
  if (following.IsDone()) following = Follow();
  return following;
}

Task<> CustomRoomManager::Follow() {
  // The window is registered when it is first wanted and then kept. A call to hide it before that
  // registers nothing, and the loop below is skipped because the window is null.
  if (!customRoomWaitingPresenter && isWaiting) {
    customRoomWaitingPresenter = co_await UIManagerExtension::Register<CustomRoomWaitingPresenter>(
        UI::Canvas::Common, HomeUI::CUSTOM_ROOM_WAITING, GameManager::I()->currentGameState);
  }
  const Ref<CustomRoomWaitingPresenter> window = customRoomWaitingPresenter;
  // Repeats until the window is as wanted, since the wish can change during a wait. If false
  // arrives while the window is opening, the next round finds it visible and closes it.
  while (window && window->View()->IsVisible() != isWaiting) {
    co_await (isWaiting ? window->Run() : window->FinishClosing());
  }
}

Task<std::optional<::common::CustomRoom>> CustomRoomManager::MakeRoom(::Home::CreateCustomRoom::Req request) {
  if (TeamManager::I()->IsTeaming()) {
    ::common::CustomBattleSettings settings;
    settings.mutable_create()->set_stageid(request.stageid());
    *settings.mutable_create()->mutable_customrule() = request.customrule();
    co_await TeamManager::I()->DecideBattleModeAsCustomBattle(settings);
    // An empty result can mean that the team has taken over or that the request has failed. In
    // both cases the caller has no room to show.
    co_return std::nullopt;
  }
  const auto answer = co_await HomeRequest::I()->Send<::Home::CreateCustomRoom>(std::move(request));
  co_return answer.Succeeded() ? std::optional(answer.Body().customroom()) : std::nullopt;
}

// --- The older screens ---

Task<> CustomRoomManager::CreateCustomRoom(CustomRoomCreateForm form) {
  const auto screen = co_await UIManagerExtension::Register<CustomRoomCreatePresenter>(
      UI::Canvas::Modal, HomeUI::CUSTOM_ROOM_CREATE, GameManager::I()->currentGameState);
  CustomRoomCreateHandler handler;
  handler.OnSubmit = [this](const auto& request) { SubmitCreate(request).EndWith(this).Ignore(); };
  handler.OnOffline = &GoOffline;
  // Closing brings back the footer menu that is hidden once the screen is running. There is no
  // Release here because this screen releases itself.
  handler.OnClosed = &FooterView::ShowFooterMenu;
  co_await screen->SetParameter(form).SetHandler(std::move(handler)).Run();
  FooterView::HideFooterMenu();
}

Task<> CustomRoomManager::SubmitCreate(::Home::CreateCustomRoom::Req request) {
  // The request is copied and not moved, because its audience flag is needed again after the wait.
  const auto room = co_await MakeRoom(request);
  if (room) co_await ShowCustomRoomView(*room, request.audience());
}

Task<> CustomRoomManager::JoinCustomRoom(CustomRoomIdInputConfig config) {
  const auto screen = co_await UIManagerExtension::Register<CustomRoomIdInputPresenter>(
      UI::Canvas::Modal, HomeUI::CUSTOM_ROOM_ID_INPUT, GameManager::I()->currentGameState);
  CustomRoomIdInputHandler handler;
  // The screen goes along so that SubmitJoin can close it, but only once the server has let the
  // player in.
  handler.OnSubmit = [this, screen](const auto& request) { SubmitJoin(screen, request).EndWith(this).Ignore(); };
  handler.OnClosed = [screen] {
    // Unlike the stage screen, this one does not release itself, so it is done here.
    UIManagerExtension::Release(screen);
    FooterView::ShowFooterMenu();
  };
  co_await screen->SetParameter(std::move(config)).SetHandler(std::move(handler)).Run();
  FooterView::HideFooterMenu();
}

Task<> CustomRoomManager::SubmitJoin(Ref<CustomRoomIdInputPresenter> input, ::Home::JoinCustomRoom::Req request) {
  if (TeamManager::I()->IsTeaming()) {
    co_await TeamManager::I()->DecideToJoinRoom(request.roomid());
    co_return;
  }
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::JoinCustomRoom>(HomeRequestOption::Cancellation(), request);
  // After a failed or cancelled request the form stays open for another try.
  if (answer.Failed()) co_return;
  // The form is closed completely before the room appears.
  if (input) co_await input->FinishClosing();
  co_await ShowCustomRoomView(answer.Body().customroom(), request.audience());
}

Task<> CustomRoomManager::ShowCustomRoomView(::common::CustomRoom room, bool isAudience) {
  customRoomPresenter = co_await UIManagerExtension::Add<CustomRoomPresenter>(UI::Canvas::Modal, HomeUI::CUSTOM_ROOM,
                                                                              GameManager::I()->currentGameState);
  RoomHandler handler;
  // The role is taken from the player's request and kept in the handler until a match is found.
  handler.GoBattle = [isAudience](const auto& session, const auto& environment) {
    StateHomeOnline::Running()->GoCustomBattle(session, environment,
                                               isAudience ? ParticipantType::Audience : ParticipantType::Player);
  };
  // The host comes back to the list of stages.
  handler.OnClosed = [screen = customRoomPresenter, isHost = UserManager::I()->IsMySelf(room.hostid())] {
    // The handler holds its own reference, so it releases the screen it was made for even if
    // customRoomPresenter has since been given another. Whether the player is the host was settled
    // beforehand, since the room is moved into the screen below.
    UIManagerExtension::Release(screen);
    if (!isHost) FooterView::ShowFooterMenu();
  };
  co_await customRoomPresenter->SetParameter(std::move(room)).SetHandler(std::move(handler)).Run();
}

Task<> CustomRoomManager::CloseCustomRoomView() {
  // Does nothing if no room has been shown yet.
  if (customRoomPresenter) co_await customRoomPresenter->FinishClosing();
}

}  // namespace Qel
