/*
 * Keeps a gang and a balloon on the street for each team member. Setup subscribes to the starts of
 * matches and rooms; Prepare loads the balloon template, subscribes to the members' changes and
 * draws the team as it stands. From then on TeamManager's events lead either to ShowTeam, which
 * compares the whole list with the balloons map, or to a smaller change for one user id. The
 * countdown task is shared: a lost readiness, a start or the end of the team cancels it, and
 * OnTeamPrepared begins it anew.
 */
#include "home/team/TeamPresenter.h"

#include "actor/ActorPlayer.h"
#include "assets/Resources.h"
#include "engine/base/Finally.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "home/community/GangProfile.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "home/stage/HomeStage.h"
#include "home/team/TeamBattleCountdown.h"
#include "home/team/TeamChatBalloon.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeRequestHelper.h"
#include "online/net/HomeWebSocket.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

const Registered<TeamPresenter> registered;

// Tells the server where the player is to be seen; an empty id is the lobby.
void ReportRoom(const std::string& roomId) {
  ::Home::UpdateWebSession::Req request;
  request.set_roomid(roomId);
  HomeRequestHelper::Request(std::move(request)).Ignore();
}

}  // namespace

LoadSet TeamPresenter::RequiredMasterData() const {
  return {ProfileIconCatalog::I(), BattleChatCatalog::I(),      SystemChatCatalog::I(),
          ParamAllCatalog::I(),    Texts(TextType::TextUITeam), Texts(TextType::TextChat)};
}

Task<> TeamPresenter::Prepare() {
  // ShowMember makes balloons from this template, so it must be loaded before the events are
  // followed and the first team is shown.
  balloonTemplate = co_await Resources::LoadAsync<Template>(HomeUIExt::Path(HomeUI::TEAM_CHAT_BALLOON));
  FollowMembers();
  ShowTeam(TeamManager::I()->TeamPlayerList());
}

void TeamPresenter::FollowMembers() {
  const Ref<TeamManager> team = TeamManager::I();
  team->OnTeamChanged.Add(this, [this, team] { ShowTeam(team->TeamPlayerList()); });
  team->OnTeamMemberJoined.Add(this, &TeamPresenter::ShowMember);
  team->OnTeamMemberLeft.Add(this, &TeamPresenter::RemoveMember);
  team->OnHostUserChanged.Add(this, [this](int64_t next, int64_t previous) {
    // Cleared before the new one is set, so a host who is named as both ends with the icon.
    // Someone who has left has no balloon and is skipped.
    if (const Ref<TeamChatBalloon> balloon = GetBalloon(previous)) balloon->SetLeader(false);
    if (const Ref<TeamChatBalloon> balloon = GetBalloon(next)) balloon->SetLeader(true);
  });
  team->OnTeamMemberChangedPreparation.Add(this, [this](int64_t userId, bool isReady) {
    if (const Ref<TeamChatBalloon> balloon = GetBalloon(userId)) balloon->SetReady(isReady);
    if (!isReady) CancelCountdown();
  });
  team->OnTeamMemberChangedName.Add(this, [this](int64_t userId, const std::string& name) {
    if (const Ref<TeamChatBalloon> balloon = GetBalloon(userId)) balloon->SetPlayerName(name);
  });
  team->OnTeamMemberChangedIcon.Add(this, [this](int64_t userId, int32_t iconId) {
    if (const Ref<TeamChatBalloon> balloon = GetBalloon(userId)) balloon->SetPlayerIcon(iconId);
  });
  team->OnTeamMemberChangedGang.Add(this, [this, team](int64_t userId, const ::common::Character&) {
    if (const std::optional<Member> member = team->GetMember(userId)) ShowMember(*member);
  });
  UserManager::I()->ReactiveUser.ValueChanged.Add(this, [this](const auto& user) {
    const ::common::Profile& profile = user->profile();
    if (const Ref<TeamChatBalloon> balloon = GetBalloon(profile.userid())) {
      balloon->SetPlayerName(profile.name());
      balloon->SetPlayerIcon(profile.icon());
    }
  });
  team->OnTeamChatReceived.Add(this, &TeamPresenter::ShowChat);
  HomeGangManager::I()->Own->OnStartTouchReaction.Add(this, [team](int reaction) {
    if (team->IsTeaming()) team->SendHomeReaction(reaction).Ignore();
  });
  // What others did while the connection was broken was never told.
  HomeWebSocket::I()->OnConnect.Add(this, [team](bool isConnected) {
    if (isConnected && team->IsTeaming()) team->LoadTeamStatus().Ignore();
  });
}

void TeamPresenter::FollowStarts() {
  const Ref<TeamManager> team = TeamManager::I();
  team->OnTeamPrepared.Add(this, [this] {
    CancelCountdown();
    countdown = CountDown().EndWith(this);
  });
  // The handlers below outlive this method, so each holds a copy of this local function. Countdown
  // and readiness are cleared before the listener is told, which lets it start from a team where
  // nobody is ready.
  const auto reset = [this, team] {
    CancelCountdown();
    team->ResetBattleReady();
  };
  team->OnTeamMatchingStarted.Add(this, [=, this](int32_t, const std::string& ticket, ::enm::MatchingMode mode) {
    reset();
    handler.OnTeamMatchingStarted(ticket, mode);
  });
  team->OnTeamMatchingStartFailed.Add(this, [=, this](const ::TeamMatchingStartFailed& failure) {
    reset();
    handler.OnTeamMatchingStartFailed(failure);
  });
  team->OnTeamCustomRoomStarted.Add(this, [=, this](const ::TeamCustomRoomStarted& start) {
    reset();
    ReportRoom(start.customroom().roomid());
    handler.OnTeamCustomRoomStarted(start);
  });
  team->OnTeamCustomRoomCanceled.Add(this, [=, this](const ::TeamCustomRoomCanceled& cancel) {
    reset();
    ReportRoom("");
    handler.OnTeamCustomRoomCanceled(cancel);
  });
  team->OnTeamCustomRoomFailed.Add(this, [=, this](const ::TeamCustomRoomFailed& failure) {
    reset();
    handler.OnTeamCustomRoomFailed(failure);
  });
}

void TeamPresenter::ShowTeam(const std::vector<Member>& members) {
  // Goes over a copy, as RemoveMember takes entries out of balloons. With balloons for 7 and 9 and
  // the members 9 and 12, 7 is removed, 9 refreshed and 12 created.
  for (const auto& [userId, balloon] : std::map(balloons)) {
    if (std::ranges::find(members, userId, &Member::userid) == members.end()) RemoveMember(userId);
  }
  for (const Member& member : members) ShowMember(member);
  // An empty list passes all_of, so the countdown of a team that is gone is cancelled separately
  // below.
  if (!std::ranges::all_of(members, &Member::ready)) CancelCountdown();
  HomeStage::ShowTeam(!members.empty());
  if (members.empty()) {
    CancelCountdown();
    chatScreen.Cancel();
  } else if (chatScreen.IsDone()) {
    // Opened when no chat screen is running. Later calls leave an open one alone, and one that has
    // closed while the team goes on is opened again.
    chatScreen = UIManagerExtension::ShowUntilClosed(UI::Canvas::Home, HomeUI::TEAM_CHAT, this).EndWith(this);
  }
}

void TeamPresenter::ShowMember(const Member& member) {
  const int64_t userId = member.userid();
  const Ref<HomeGangManager> gangs = HomeGangManager::I();
  Ref<HomePlayer> player = gangs->GetHomePlayer(userId);
  if (!player) player = gangs->Create(userId);
  // The own gang keeps its actor here; the others change to the member's gang without anything
  // below waiting for it.
  if (player != gangs->Own) player->ChangeActorAsync(member.gang()).Ignore();

  // A reference into the map: a missing user gets a null entry, which is filled at once. Later
  // calls for that user find the balloon and just refresh its texts and icons.
  Ref<TeamChatBalloon>& balloon = balloons[userId];
  if (!balloon) {
    balloon = Instantiate(balloonTemplate, gangs->UIRoot)->Get<TeamChatBalloon>();
    // With a fixed position SetGang loads no height, so a later change of gang needs no call to
    // the balloon.
    balloon->Setup(player, /*isFixedPosition=*/true).Ignore();
    balloon->profileButton->onClick.Add(
        this, [this, userId] { GangProfilePresenter::ShowProfile(userId, this).EndWith(this).Ignore(); });
  }
  balloon->SetPlayerName(member.playername());
  balloon->SetPlayerIcon(member.icon());
  balloon->SetLeader(TeamManager::I()->IsHostPlayer(userId));
  balloon->SetReady(member.ready());
}

void TeamPresenter::RemoveMember(int64_t userId) {
  if (!UserManager::I()->IsMySelf(userId)) HomeGangManager::I()->RemovePlayer(userId);
  // Taken out of the map before the object goes, so GetBalloon can't find a destroyed balloon. An
  // unknown user gives an empty node and no balloon is destroyed.
  const auto balloon = balloons.extract(userId);
  if (balloon && balloon.mapped()) Destroy(balloon.mapped()->object);
}

Ref<TeamChatBalloon> TeamPresenter::GetBalloon(int64_t userId) const {
  const auto balloon = balloons.find(userId);
  return balloon == balloons.end() ? nullptr : balloon->second;
}

void TeamPresenter::ShowChat(const ::common::TeamChat& chat) const {
  if (const Ref<TeamChatBalloon> balloon = GetBalloon(chat.userid()))
    balloon->ShowSpeechText(TeamChatExt::Message(chat));
  const Ref<HomePlayer> player = HomeGangManager::I()->GetHomePlayer(chat.userid());
  // The actor may still be loading, since ShowMember doesn't wait for it. The text has been shown
  // by then, but emotion and reaction are dropped.
  if (!player || !player->actor) return;
  if (chat.has_battleemotionid()) player->PlayEmotion(chat.battleemotionid()).EndWith(player.Get()).Ignore();
  // The player's own gang has reacted already.
  if (chat.has_homereactionidx() && player != HomeGangManager::I()->Own)
    player->actor->TouchReaction(chat.homereactionidx());
}

// Ends when the search or the room begins, when somebody is no longer ready, or after the time that the server has.
Task<> TeamPresenter::CountDown() {
  // The player's own answer may come after the news that all are ready, or after somebody has withdrawn.
  while (!std::ranges::all_of(TeamManager::I()->TeamPlayerList(), &Member::ready)) co_await NextFrame();
  // The wait for the server below begins when this has ended, not beside it.
  co_await TeamBattleCountdown::Show(TeamManager::I()->BattleMode(), this);
  {
    HomeRequest::I()->ShowNetworkLoading();
    // Hides the loading sign on leaving the block, so it is gone before the dialog below opens.
    const Finally hideLoading([] { HomeRequest::I()->HideNetworkLoading(); });
    co_await Delay(TeamManager::TeamReadyTimeout());
  }
  // Reached when nothing cancelled the task in time. The dialog isn't awaited, so readiness is
  // reset without waiting for the player to close it.
  DialogHelper::ShowInformationDialog(TextOf(TextUITeam::TEAM_COUNTDOWN_TIMEOUT), UI::Canvas::Modal).Ignore();
  TeamManager::I()->ResetBattleReady();
}

}  // namespace Qel
