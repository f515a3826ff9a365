// Private rooms: how the player comes into one.

#include "home/lobby/Footer.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomBattleRoom.h"
#include "online/net/HomeRequest.h"
#include "online/team/TeamManager.h"
#include "proto/home_push.pb.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {

void StateHomeOnline::FollowTeamIntoRooms() {
  const Ref<TeamManager> team = TeamManager::I();
  team->OnTeamCustomRoomStarted.Add(this, [this](const ::TeamCustomRoomStarted& start) {
    TeamManager::I()->ResetBattleReady();
    Begin(ShowCustomBattleRoom(start.customroom(), ParticipantType::Player));
  });
  team->OnTeamCustomRoomCanceled.Add(this, [] {
    if (const auto room = FindObjectOfType<CustomBattleRoomPresenter>()) room->FinishClosing().Ignore();
  });
  team->OnTeamCustomRoomFailed.Add(this, [](const ::TeamCustomRoomFailed& failure) {
    TeamManager::I()->ResetBattleReady();
    HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::CLOSE, failure.error(), {}).Ignore();
  });
}

Task<> StateHomeOnline::ShowCustomBattleRoom(::common::CustomRoom room, ParticipantType participantType) {
  const auto screen = co_await UIManagerExtension::Add<CustomBattleRoomPresenter>(
      UI::Canvas::Modal, HomeUI::RULE_CONFIRMATION_STANDBY_DIALOG, this);
  RoomHandler handler;
  handler.GoBattle = [this, participantType](const auto& session, const auto& environment) {
    GoCustomBattle(session, environment, participantType);
  };
  handler.OnClosed = [screen] {
    UIManagerExtension::Release(screen);
    FooterView::ResetToggleByBackKey();
    FooterView::ShowFooterMenu();
  };
  screen->SetParameter(std::move(room)).SetHandler(std::move(handler));
  co_await screen->Run();
}

}  // namespace Qel
