#include "home/rooms/RoomPresenter.h"

#include "home/rooms/CustomRoomManager.h"
#include "home/team/MatchingPresenter.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {

void RoomPresenter::OnDestroy() {
  awake.reset();
  if (CustomRoomManager::IsValid()) CustomRoomManager::I()->HideWaiting().Ignore();
}

bool RoomPresenter::IsHost() const { return UserManager::I()->IsMySelf(members.Room().hostid()); }

void RoomPresenter::Enter(::common::CustomRoom room) {
  members.SetInfo(std::move(room));
  ListenToPushes();
  HomeWebSocket::I()->OnConnect.Add(this, &RoomPresenter::OnConnect);
  if (HomeWebSocket::I()->IsOpen()) return;
  // It was lost before this listened. The server has removed a team; a single player may have come in since.
  isReconnecting = true;
  if (TeamManager::I()->IsTeaming()) OnConnect(false);
}

Task<> RoomPresenter::Prepare() {
  ShowRoom();
  // Others may have come or left before this screen could hear of it.
  Synchronize(members.Room().revision()).EndWith(this).Ignore();
  return {};
}

void RoomPresenter::ListenToPushes() {
  const auto listen = [this]<class Push>(Event<const Push&>& event, auto react) {
    event.Add(this, [this, react](const Push& push) {
      if (push.roomid() == members.Room().roomid()) react(push);
    });
  };
  HomePush& push = HomeWebSocket::I()->Push();
  listen(push.OnCustomRoomJoinMember, [this](const ::CustomRoomJoinMember& change) {
    members.Add(change.joinmember());
    Follow(change.revision());
  });
  listen(push.OnCustomRoomJoinTeam, [this](const ::CustomRoomJoinTeam& change) {
    for (const auto& member : change.joinmember()) members.Add(member);
    Follow(change.revision());
  });
  listen(push.OnCustomRoomLeaveMember, [this](const ::CustomRoomLeaveMember& change) {
    members.Remove(change.leavemember());
    members.SetHost(change.newhostuserid());
    Follow(change.revision());
  });
  listen(push.OnCustomRoomLeaveTeam, [this](const ::CustomRoomLeaveTeam& change) {
    for (const int64_t userId : change.leavemember()) members.Remove(userId);
    members.SetHost(change.newhostuserid());
    Follow(change.revision());
  });
  listen(push.OnCustomRoomMatchingStarted, [this](const ::CustomRoomMatchingStarted& start) {
    members.SetRevision(start.revision());
    AwaitBattle();
  });
  listen(push.OnCustomRoomMatchingCompleted,
         [this](const ::CustomRoomMatchingCompleted& match) { Complete(match).EndWith(this).Ignore(); });
  const auto endOn = [&](auto& event, TextUIBattle reason) {
    listen(event, [this, reason](const auto&) { EndWaiting(reason).EndWith(this).Ignore(); });
  };
  endOn(push.OnCustomRoomMatchingCanceled, TextUIBattle::START_BATTLE_CANCELED);
  endOn(push.OnCustomRoomMatchingFailed, TextUIBattle::START_BATTLE_FAILED);
  endOn(push.OnCustomRoomMatchingTimedOut, TextUIBattle::START_BATTLE_TIMEOUTED);
}

void RoomPresenter::Follow(int32_t revision) {
  if (!members.TakeRevision(revision)) Synchronize(revision).EndWith(this).Ignore();
  ShowRoom();
}

// One at a time, so that each asks for the difference to what the last one has brought.
Task<> RoomPresenter::Synchronize(int32_t revision) {
  const auto turn = co_await synchronizing.Enter();
  ::Home::SyncCustomRoom::Req request;
  request.set_roomid(members.Room().roomid());
  for (const auto& member : members.Room().member()) request.add_currentmemberuserid(member.userid());
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::SyncCustomRoom>(HomeRequestOption::InBackground(), request);
  if (answer.Failed()) co_return;
  for (const auto& member : answer.Body().addmember()) members.Add(member);
  for (const int64_t userId : answer.Body().removemember()) members.Remove(userId);
  members.SetHost(answer.Body().hostuserid());
  members.SetRevision(revision);
  ShowRoom();
}

// --- The way to the battle ---

Task<> RoomPresenter::StartBattle() {
  const int failedBefore = failedStarts;
  const auto answer = co_await CustomRoomManager::Ask<::Home::ReadyCustomRoom>(members.Room().roomid(),
                                                                               HomeRequestOption::Cancellation());
  // A push may have been faster.
  if (answer.Failed() || failedStarts != failedBefore || hasEnded) co_return;
  AwaitBattle();
  co_await CustomRoomManager::I()->ShowWaiting();  // it covers the buttons
}

void RoomPresenter::AwaitBattle() {
  if (hasEnded) return;  // the news may come after the time for the battle, if the device has slept
  isMatchingStarted = true;
  startTimer.Cancel();
  startTimer = TimeOut().EndWith(this);
  CustomRoomManager::I()->ShowWaiting().Ignore();
}

Task<> RoomPresenter::TimeOut() {
  co_await Delay(TimeForBattleServer());
  co_await CloseWith(TextUIBattle::START_BATTLE_TIMEOUTED2);
}

Task<> RoomPresenter::Complete(::CustomRoomMatchingCompleted match) {
  if (std::exchange(hasEnded, true)) co_return;
  startTimer.Cancel();
  co_await CustomRoomManager::Ask<::Home::FinishCustomRoom>(match.roomid(), HomeRequestOption::Pass());
  co_await CustomRoomManager::I()->HideWaiting();
  co_await FinishClosing();
  GoBattle(match);
}

Task<> RoomPresenter::EndWaiting(TextUIBattle reason) {
  if (hasEnded) co_return;
  isMatchingStarted = false;
  ++failedStarts;
  startTimer.Cancel();
  // Others may have gone to the match, if this player has missed it.
  Synchronize(members.Room().revision()).EndWith(this).Ignore();
  co_await CustomRoomManager::I()->HideWaiting();
  co_await DialogHelper::ShowInformationDialog(MessageOf(reason), UI::Canvas::Modal);
}

// --- The way out ---

void RoomPresenter::OnPressBackKey() { WhileBusy(*View(), Leave()); }

Task<> RoomPresenter::Leave() {
  isClosing = true;
  const auto answer = co_await CustomRoomManager::Ask<::Home::LeaveCustomRoom>(members.Room().roomid(),
                                                                               HomeRequestOption::Cancellation());
  isClosing = false;
  if (answer.Succeeded()) co_await CloseRoom();
}

Task<> RoomPresenter::CloseRoom() {
  if (std::exchange(hasEnded, true)) co_return;
  co_await CustomRoomManager::I()->HideWaiting();
  while (IsOpening()) co_await NextFrame();  // nothing can be closed before
  co_await FinishClosing();
}

Task<> RoomPresenter::CloseWith(TextUIBattle reason) {
  if (hasEnded) co_return;
  co_await CloseRoom();
  // Only now are the texts sure to be loaded. The dialog outlives this screen.
  DialogHelper::ShowInformationDialog(MessageOf(reason), UI::Canvas::Modal).Ignore();
}

// The server removes a player without a connection who is alone or in a team.
void RoomPresenter::OnConnect(bool isConnected) {
  if (!CustomRoomManager::IsValid()) return;  // the program ends
  if (isMatchingStarted || hasEnded) return;
  if (isConnected) {
    if (isReconnecting && !isClosing) Reconnect().EndWith(this).Ignore();
  } else if (members.Room().member_size() == 1 || TeamManager::I()->IsTeaming()) {
    CloseWith(TextUIBattle::CONNECTION_LOST).EndWith(this).Ignore();
  } else {
    isReconnecting = true;
    ShowRoom();
  }
}

Task<> RoomPresenter::Reconnect() {
  const auto* self = members.Find(UserManager::I()->UserId());
  ::Home::JoinCustomRoom::Req request;
  request.set_roomid(members.Room().roomid());
  request.set_audience(self && self->audience());
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::JoinCustomRoom>(HomeRequestOption::CancellationInBackground(), request);
  isReconnecting = false;
  if (answer.Failed()) {
    // The server may still have the player in the room, and would send them to its battle.
    CustomRoomManager::Ask<::Home::LeaveCustomRoom>(request.roomid(), HomeRequestOption::InBackground()).Ignore();
    co_return co_await CloseRoom();
  }
  members.SetInfo(answer.Body().customroom());
  ShowRoom();
}

Task<> RoomPresenter::Reload() {
  const auto answer = co_await CustomRoomManager::Ask<::Home::GetCustomRoom>(members.Room().roomid(),
                                                                             HomeRequestOption::Cancellation());
  if (answer.Failed()) co_return;
  members.SetInfo(answer.Body().customroom());
  ShowRoom();
}

}  // namespace Qel
