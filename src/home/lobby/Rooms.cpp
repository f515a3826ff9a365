// Private rooms: how the player comes into one.

#include <algorithm>

#include "engine/base/Finally.h"
#include "home/lobby/Footer.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomBattleRoom.h"
#include "home/rooms/CustomRoomManager.h"
#include "home/rooms/MatchingIdInputDialog.h"
#include "home/rooms/RegulationSettingDialog.h"
#include "home/rooms/StageSelect.h"
#include "home/team/TeamPresenter.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

// Closes the screen of the room that the player is in, if there is one.
Task<> CloseRoom() {
  if (const auto room = FindObjectOfType<CustomBattleRoomPresenter>()) co_await room->FinishClosing();
}

ParticipantType ToParticipant(bool isAudience) {
  return isAudience ? ParticipantType::Audience : ParticipantType::Player;
}

// Sets the toggle back and then shows the bar. The flows below run it from a guard, so it must
// also suit an early end at which nothing was opened.
void ShowFooter() {
  FooterView::ResetToggleByBackKey();
  FooterView::ShowFooterMenu();
}

}  // namespace

// Adds only the room callbacks to a handler that PrepareTeam has begun; its matching callbacks
// stay as they are.
void StateHomeOnline::FollowTeamIntoRooms(TeamHandler& handler) {
  handler.OnTeamCustomRoomStarted = [this](const ::TeamCustomRoomStarted& start) {
    // The push does not go through the input dialog, where one can choose to watch, so members
    // enter as players.
    Begin(ShowCustomBattleRoom(start.customroom(), ParticipantType::Player));
  };
  handler.OnTeamCustomRoomCanceled = [](const ::TeamCustomRoomCanceled&) { CloseRoom().Ignore(); };
  handler.OnTeamCustomRoomFailed = [](const ::TeamCustomRoomFailed& failure) {
    HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::CLOSE, failure.error(), {}).Ignore();
  };
}

Task<> StateHomeOnline::ProcessCreateCustomBattle() {
  // Brings the footer back on every way out: a dialog that was closed, a refused request or an
  // exception.
  const Finally showFooter(&ShowFooter);
  const auto stage =
      co_await UIManagerExtension::Show<StageSelectPresenter>(UI::Canvas::Modal, HomeUI::STAGE_SELECT, this);
  // A result of 0 means that no stage was chosen. Nothing has been sent to the server up to
  // MakeRoom, so leaving at either dialog needs no undoing.
  if (stage.result == 0) co_return;
  const auto regulation = co_await UIManagerExtension::Show<RegulationSettingDialogPresenter>(
      UI::Canvas::Modal, HomeUI::RULE_CONFIRMATION_DIALOG, this);
  if (!regulation.result) co_return;
  const auto& [rules, isAudience] = *regulation.result;
  ::Home::CreateCustomRoom::Req request;
  request.set_stageid(stage.result);
  request.set_audience(isAudience);
  request.mutable_customrule()->Assign(rules.begin(), rules.end());
  const auto room = co_await CustomRoomManager::MakeRoom(request);
  if (room) co_await ShowCustomBattleRoom(*room, ToParticipant(isAudience));
}

// Asks for a room number until a room is entered, the player gives up or another error ends it. A
// `matchingId` of 0 opens the dialog without a known number; an invitation brings its own.
Task<> StateHomeOnline::ProcessJoinCustomBattle(int32_t matchingId) {
  const Finally showFooter(&ShowFooter);
  for (;;) {
    const auto choice = co_await UIManagerExtension::Show<MatchingIdInputDialogPresenter>(
        UI::Canvas::Modal, HomeUI::RULE_CONFIRMATION_MATCHING_DIALOG, this, matchingId);
    if (!choice.result) co_return;
    // Kept for the next round, so that after "not found" the dialog starts with the number last
    // entered.
    matchingId = choice.result->matchingId;
    // In a team the wish goes to the team, and no join request is sent from here. The room's
    // screen is opened by OnTeamCustomRoomStarted.
    if (TeamManager::I()->IsTeaming()) {
      co_await TeamManager::I()->DecideToJoinRoom(std::to_string(matchingId));
      co_return;
    }
    ::Home::JoinCustomRoom::Req request;
    request.set_roomid(std::to_string(matchingId));
    request.set_audience(choice.result->isAudience);
    HomeRequestOption option = HomeRequestOption::Cancellation();
    // Takes this one error out of the general error handling, because the loop shows its own
    // message for it and asks again.
    option.AddIgnoreError(::enm::ERROR_CUSTOM_ROOM_NOT_FOUND);
    const auto answer = co_await HomeRequest::I()->Send<::Home::JoinCustomRoom>(option, request);
    if (answer.Succeeded())
      co_await ShowCustomBattleRoom(answer.Body().customroom(), ToParticipant(choice.result->isAudience));
    // Success ends the loop here too, since its result is not this error. Only a missing room
    // leads to another round.
    if (answer.Result() != ::enm::ERROR_CUSTOM_ROOM_NOT_FOUND) co_return;
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUIBattle::JOIN_CUSTOM_BATTLE_FAILED_ROOM_NOT_FOUND),
                                                 UI::Canvas::Modal);
  }
}

Task<> StateHomeOnline::ShowCustomBattleRoom(::common::CustomRoom room, ParticipantType participantType) {
  // The team may leave the room again while the screen loads.
  bool isCanceled = false;
  // Stands for this call as the subscriber, because the callback writes to a local variable.
  // Declared after `isCanceled`, it is destroyed before it.
  const Own<Object> listener = MakeOwn<Object>();
  // The id is copied, as `room` is moved into the screen later. Cancellations of other rooms do
  // not count: only an equal id sets the flag, and nothing clears it again.
  TeamManager::I()->OnTeamCustomRoomCanceled.Add(
      listener.Get(), [&isCanceled, id = room.roomid()](const auto& end) { isCanceled |= end.roomid() == id; });
  co_await CloseRoom();  // whoever enters a room has left the one before
  const auto screen = co_await UIManagerExtension::Add<CustomBattleRoomPresenter>(
      UI::Canvas::Modal, HomeUI::RULE_CONFIRMATION_STANDBY_DIALOG, this);
  RoomHandler handler;
  handler.GoBattle = [this, participantType](const auto& session, const auto& environment) {
    GoCustomBattle(session, environment, participantType);
  };
  handler.OnClosed = [screen] {
    UIManagerExtension::Release(screen);
    ShowFooter();
  };
  screen->SetParameter(std::move(room)).SetHandler(std::move(handler));
  // Canceled during the load: the screen has never run, so it is released directly and no closing
  // has to be waited for.
  if (isCanceled) co_return UIManagerExtension::Release(screen);
  co_await screen->Run();
  // Canceled while Run was under way: the screen is up and has to close in order. It may also be
  // gone already, hence the second test.
  if (isCanceled && screen) co_await screen->FinishClosing();
}

Task<> StateHomeOnline::FollowRoomToMatch(::CustomRoomMatchingCompleted match) {
  // Nothing is asked or opened before `opened` has answered, so an early push waits here instead
  // of being lost.
  co_await opened.Answer();
  HomeRequestOption option = HomeRequestOption::Cancellation();
  // The room may have ended, or the player may no longer belong to it. Both end this flow quietly
  // at the check below.
  option.AddIgnoreError(::enm::ERROR_CUSTOM_ROOM_NOT_FOUND).AddIgnoreError(::enm::ERROR_PERMISSION);
  const auto room = co_await CustomRoomManager::Ask<::Home::GetCustomRoom>(match.roomid(), option);
  if (room.Failed()) co_return;
  const auto& members = room.Body().customroom().member();
  // The push does not say whether the player only watches, so the member list is asked. Someone
  // who is not in the list is taken for a player.
  const auto self = std::ranges::find(members, UserManager::I()->UserId(), &::common::CustomRoom::Member::userid);
  const bool isAudience = self != members.end() && self->audience();
  // Sent before the battle begins, and its answer is not looked at: a refusal does not keep the
  // player from the match.
  co_await CustomRoomManager::Ask<::Home::FinishCustomRoom>(match.roomid(), HomeRequestOption::Pass());
  GoCustomBattle(match.gameliftsession(), match.battleenvironment(), ToParticipant(isAudience));
}

}  // namespace Qel
