#include "online/team/TeamManager.h"

#include <set>

#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/user/UserManager.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/ParamAll.pb.h"

namespace Qel {
namespace {

const Registered<TeamManager> registered;

int Tuned(float (::ParamAll::Item::*number)() const) {
  return static_cast<int>((ParamAllCatalog::I()->GetByKey("HOME_TEAM").*number)());
}

// The host decides, and a member is told, with the same choice of settings.
template <class Record>
void TakeBattleSettings(::common::HomeTeam& team, const Record& decision) {
  team.clear_battleSettings();
  if (decision.has_rankbattlesettings()) *team.mutable_rankbattlesettings() = decision.rankbattlesettings();
  if (decision.has_freebattlesettings()) *team.mutable_freebattlesettings() = decision.freebattlesettings();
}

}  // namespace

void TeamManager::OnCreate() { HomeRequest::I()->ForgetUser.Add(this, &TeamManager::Clear); }

Task<> TeamManager::Setup() {
  if (std::exchange(ready, true)) return {};
  HomePush& push = HomeWebSocket::I()->Push();
  push.OnTeamChatReceived.Add(this, &TeamManager::ReceiveChat);
  push.OnTeamMemberJoined.Add(this, &TeamManager::AddMember);
  push.OnTeamMemberLeft.Add(this, &TeamManager::RemoveMember);
  push.OnTeamMemberStateChanged.Add(this, &TeamManager::ChangeMember);
  push.OnTeamMatchingStarted.Add(this, [this](const ::TeamMatchingStarted& start) {
    OnTeamMatchingStarted(start.teamid(), start.matchingticket(), start.matchingmode());
  });
  push.OnTeamMatchingStartFailed.Add(this, [this](const auto& failure) { OnTeamMatchingStartFailed(failure); });
  push.OnTeamCustomRoomStarted.Add(this, [this](const auto& start) { OnTeamCustomRoomStarted(start); });
  push.OnTeamCustomRoomCanceled.Add(this, [this](const auto& cancel) { OnTeamCustomRoomCanceled(cancel); });
  push.OnTeamCustomRoomFailed.Add(this, [this](const auto& failure) { OnTeamCustomRoomFailed(failure); });
  return {};
}

void TeamManager::Clear() { Take({}, ""); }

void TeamManager::Take(const ::common::HomeTeam& record, std::string message) {
  team = record.teamid() > 0 ? std::make_shared<::common::HomeTeam>(record) : nullptr;
  invitationMessage = std::move(message);
}

// --- The team ---

int32_t TeamManager::TeamId() const { return team ? team->teamid() : 0; }

int64_t TeamManager::TeamCreateDate() const { return team ? team->createdate() : 0; }

int TeamManager::TeamMemberCount() const { return team ? team->member_size() : 0; }

bool TeamManager::IsTeamHost() const { return IsHostPlayer(UserManager::I()->UserId()); }

bool TeamManager::IsHostPlayer(int64_t userId) const { return team && team->hostid() == userId; }

TeamManager::Member* TeamManager::Find(int64_t userId) const {
  if (!team) return nullptr;
  const auto found = std::ranges::find(*team->mutable_member(), userId, &Member::userid);
  return found == team->mutable_member()->end() ? nullptr : &*found;
}

std::optional<TeamManager::Member> TeamManager::GetMember(int64_t userId) const {
  const Member* member = Find(userId);
  return member ? std::optional(*member) : std::nullopt;
}

bool TeamManager::IsPlayerReady(int64_t userId) const {
  const Member* member = Find(userId);
  return member && member->ready();
}

std::vector<TeamManager::Member> TeamManager::TeamPlayerList() const {
  if (!team) return {};
  return {team->member().begin(), team->member().end()};
}

bool TeamManager::IsSameGangInMember() const {
  std::set<int32_t> gangs;
  for (const Member& member : TeamPlayerList()) gangs.insert(member.gang().id());
  return static_cast<int>(gangs.size()) != TeamMemberCount();
}

::enm::BattleMode TeamManager::BattleMode() const {
  if (team && team->has_rankbattlesettings()) return ::enm::BATTLE_MODE_RANK;
  if (team && team->has_freebattlesettings()) return ::enm::BATTLE_MODE_FREE;
  return ::enm::BATTLE_MODE_CUSTOM;
}

int32_t TeamManager::MatchId() const {
  if (!team) return 0;
  // At most one of the two records is set. The other reads as 0.
  return team->rankbattlesettings().rankmatchiid() + team->freebattlesettings().freematchiid();
}

// --- Tuning ---

int TeamManager::TeamIdMax() { return Tuned(&::ParamAll::Item::param01); }

int TeamManager::TeamIdNumOfDigits() {
  int digits = 0;
  for (int rest = TeamIdMax(); rest > 0; rest /= 10) ++digits;
  return digits;
}

int TeamManager::TeamChatLogCountMax() { return Tuned(&::ParamAll::Item::param02); }

int TeamManager::TeamCountdownTime() { return Tuned(&::ParamAll::Item::param03); }

int TeamManager::TeamCountdownExtensionTime() { return Tuned(&::ParamAll::Item::param04); }

int TeamManager::TeamReadyTimeout() { return Tuned(&::ParamAll::Item::param05); }

// --- Requests ---

Task<bool> TeamManager::LoadTeamStatus() {
  // Not for ever: a member who joins and leaves all the time would keep the others out of their lobby.
  for (int before = -1, attempts = 5; before != memberPushCount && attempts > 0; --attempts) {
    before = memberPushCount;
    const auto response =
        co_await HomeRequest::I()->Send<::Home::GetTeam>(HomeRequestOption::CancellationInBackground(), {});
    if (response.Failed()) co_return false;
    Take(response.Body().team(), response.Body().invitationmessage());
  }
  OnLoadTeamStatus();
  OnTeamChanged();
  co_return true;
}

Task<bool> TeamManager::CreateTeam() {
  const auto response = co_await HomeRequest::I()->Send<::Home::CreateTeam>(HomeRequestOption::Cancellation(), {});
  if (response.Failed()) co_return false;
  Take(response.Body().team(), response.Body().invitationmessage());
  OnTeamCreated();
  OnTeamChanged();
  co_return true;
}

Task<bool> TeamManager::LeaveTeam() {
  const auto response = co_await HomeRequest::I()->Send<::Home::LeaveTeam>(HomeRequestOption::Cancellation(), {});
  if (response.Failed()) co_return false;
  OnTeamLeaved();
  Clear();
  OnTeamChanged();
  co_return true;
}

Task<HomeResponse<::Home::JoinTeam_Res>> TeamManager::JoinTeamByInputId(int32_t teamId) {
  ::Home::JoinTeam::Req request;
  request.mutable_byinput()->set_teamid(teamId);
  return JoinTeamInternal(std::move(request));
}

Task<HomeResponse<::Home::JoinTeam_Res>> TeamManager::JoinTeamByTimeline(int32_t teamId, int64_t tweetUserId) {
  ::Home::JoinTeam::Req request;
  request.mutable_bytimeline()->set_teamid(teamId);
  request.mutable_bytimeline()->set_tweetuserid(tweetUserId);
  return JoinTeamInternal(std::move(request));
}

Task<HomeResponse<::Home::JoinTeam_Res>> TeamManager::JoinTeamByUriScheme(int32_t teamId, std::string uri) {
  ::Home::JoinTeam::Req request;
  request.mutable_byurischeme()->set_teamid(teamId);
  request.mutable_byurischeme()->set_uri(std::move(uri));
  return JoinTeamInternal(std::move(request));
}

Task<HomeResponse<::Home::JoinTeam_Res>> TeamManager::JoinTeamInternal(::Home::JoinTeam_Req request) {
  HomeRequestOption option = HomeRequestOption::Cancellation();
  option.AddIgnoreError(::enm::ERROR_HOME_TEAM_NOT_FOUND);
  const int before = memberPushCount;
  auto response = co_await HomeRequest::I()->Send<::Home::JoinTeam>(std::move(option), std::move(request));
  if (response.Succeeded()) {
    Take(response.Body().team(), "");
    OnTeamJoined();
    OnTeamChanged();
    if (before != memberPushCount) co_await LoadTeamStatus();
  }
  co_return response;
}

Task<bool> TeamManager::SaveInvitationMessage(std::string text) {
  ::Home::SaveTeamInvitationMessage::Req request;
  request.set_text(text);
  const auto response = co_await HomeRequest::I()->Send<::Home::SaveTeamInvitationMessage>(
      HomeRequestOption::Cancellation(), std::move(request));
  if (response.Failed()) co_return false;
  invitationMessage = std::move(text);
  co_return true;
}

Task<bool> TeamManager::ChangeOwnState(::common::TeamMemberStateChangeData data) {
  ::Home::ChangeTeamMemberState::Req request;
  *request.mutable_data() = data;
  const int before = memberPushCount;
  const auto response = co_await HomeRequest::I()->Send<::Home::ChangeTeamMemberState>(
      HomeRequestOption::Cancellation(), std::move(request));
  if (response.Failed()) co_return false;
  Apply(UserManager::I()->UserId(), data);
  if (response.Body().teamprepared()) OnTeamPrepared();
  if (before != memberPushCount) co_await LoadTeamStatus();
  co_return true;
}

Task<bool> TeamManager::ChangePreparationStatus(bool isReady) {
  ::common::TeamMemberStateChangeData data;
  data.set_preparation(isReady);
  return ChangeOwnState(std::move(data));
}

Task<bool> TeamManager::ReadyBattle() {
  if (!IsTeaming() || IsTeamHost()) co_return true;
  const Member* self = Find(UserManager::I()->UserId());
  if (self) co_await ChangePreparationStatus(!self->ready());
  co_return false;
}

Task<bool> TeamManager::DecideBattleModeAsRankMatch(const ::Home::GetCurrentMatch_Res_RankMatch& match) {
  ::common::TeamMemberStateChangeData data;
  data.mutable_preparationhost()->set_flag(true);
  data.mutable_preparationhost()->mutable_rankbattlesettings()->set_rankmatchiid(match.rankmatchid());
  return ChangeOwnState(std::move(data));
}

Task<bool> TeamManager::DecideBattleModeAsFreeMatch(const ::Home::GetCurrentMatch_Res_FreeMatch& match) {
  ::common::TeamMemberStateChangeData data;
  data.mutable_preparationhost()->set_flag(true);
  data.mutable_preparationhost()->mutable_freebattlesettings()->set_freematchiid(match.freematchid());
  return ChangeOwnState(std::move(data));
}

Task<bool> TeamManager::DecideBattleModeAsCustomBattle(const ::common::CustomBattleSettings& settings) {
  ::common::TeamMemberStateChangeData data;
  data.mutable_preparationhost()->set_flag(true);
  *data.mutable_preparationhost()->mutable_custombattlesettings() = settings;
  return ChangeOwnState(std::move(data));
}

Task<bool> TeamManager::DecideToJoinRoom(const std::string& roomId) {
  ::common::CustomBattleSettings settings;
  settings.mutable_join()->set_roomid(roomId);
  return DecideBattleModeAsCustomBattle(settings);
}

// --- Changes of members ---

void TeamManager::Apply(int64_t userId, const ::common::TeamMemberStateChangeData& data) {
  using enum ::common::TeamMemberStateChangeData::ContentCase;
  Member absent;
  Member* const found = Find(userId);
  Member& member = found ? *found : absent;
  switch (data.content_case()) {
    case kPreparation:
      member.set_ready(data.preparation());
      return OnTeamMemberChangedPreparation(userId, data.preparation());
    case kPreparationHost:
      member.set_ready(data.preparationhost().flag());
      if (team) TakeBattleSettings(*team, data.preparationhost());
      return OnTeamMemberChangedPreparation(userId, data.preparationhost().flag());
    case kPlayerName:
      member.set_playername(data.playername());
      return OnTeamMemberChangedName(userId, data.playername());
    case kPlayerIcon: member.set_icon(data.playericon()); return OnTeamMemberChangedIcon(userId, data.playericon());
    case kGang: *member.mutable_gang() = data.gang(); return OnTeamMemberChangedGang(userId, data.gang());
    case kState: member.set_state(data.state()); return OnTeamMemberChangedState(userId, data.state());
    case CONTENT_NOT_SET: return;
  }
}

void TeamManager::ChangeOwnMemberData(const ::common::Character& gang) {
  ::common::TeamMemberStateChangeData data;
  *data.mutable_gang() = gang;
  Apply(UserManager::I()->UserId(), data);
}

void TeamManager::ChangePlayerName(const std::string& name) {
  ::common::TeamMemberStateChangeData data;
  data.set_playername(name);
  Apply(UserManager::I()->UserId(), data);
}

void TeamManager::ChangeProfileIcon(int32_t iconId) {
  ::common::TeamMemberStateChangeData data;
  data.set_playericon(iconId);
  Apply(UserManager::I()->UserId(), data);
}

void TeamManager::ResetBattleReady() {
  ++memberPushCount;
  ::common::TeamMemberStateChangeData data;
  data.set_preparation(false);
  for (const Member& member : TeamPlayerList()) Apply(member.userid(), data);
}

// --- Pushes ---

void TeamManager::AddMember(const ::TeamMemberJoined& push) {
  ++memberPushCount;
  if (!team || push.teamid() != TeamId() || Find(push.joinmember().userid())) return;
  *team->add_member() = push.joinmember();
  OnTeamMemberJoined(push.joinmember());
}

void TeamManager::RemoveMember(const ::TeamMemberLeft& push) {
  ++memberPushCount;
  if (!team || push.teamid() != TeamId()) return;
  auto& members = *team->mutable_member();
  const auto left = std::ranges::find(members, push.leavemember(), &Member::userid);
  if (left != members.end()) {
    members.erase(left);
    OnTeamMemberLeft(push.leavemember());
  }
  const int64_t newHost = push.newhostuserid();
  const int64_t oldHost = team->hostid();
  if (newHost == oldHost) return;
  team->set_hostid(newHost);
  OnHostUserChanged(newHost, oldHost);
  if (!IsPlayerReady(newHost)) return;
  // A host is ready by deciding, and the new one has decided nothing.
  ::common::TeamMemberStateChangeData data;
  data.set_preparation(false);
  Apply(newHost, data);
}

// The team's id isn't compared: a member's change counts in whatever team the member is.
void TeamManager::ChangeMember(const ::TeamMemberStateChanged& push) {
  ++memberPushCount;
  if (!Find(push.sourceuserid())) return;
  Apply(push.sourceuserid(), push.data());
  if (push.teamprepared()) OnTeamPrepared();
}

}  // namespace Qel
