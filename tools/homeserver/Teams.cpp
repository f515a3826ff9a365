#include "tools/homeserver/Teams.h"

#include "proto/battle_host.pb.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/SystemChat.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Input.h"
#include "tools/homeserver/Matching.h"
#include "tools/homeserver/Rooms.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

using std::chrono::seconds;
using Team = Group<::Home::GetTeam::Res>;
using Member = ::common::HomeTeam::Member;

constexpr int LongestMessage = 45;
constexpr int LongestInvitation = 128;
constexpr int Reactions = 100;
// The members' countdown, which has to end before the battle comes. It must have come when "HOME_TEAM" param05 is over.
constexpr seconds Countdown{4};

Member* FindMember(::common::HomeTeam& team, int64_t userId) {
  const auto member = std::ranges::find(*team.mutable_member(), userId, &Member::userid);
  return member == team.mutable_member()->end() ? nullptr : &*member;
}

std::vector<int64_t> MemberIds(const ::common::HomeTeam& team) {
  std::vector<int64_t> userIds;
  for (const Member& member : team.member()) userIds.push_back(member.userid());
  return userIds;
}

void Save(Store& store, const Team& team) { store.Save(team, MemberIds(team.record.team())); }

// To all members, or to all but the one who has caused it: that client has applied it already.
void Tell(Context& context, const ::common::HomeTeam& team, const ::Push& push, int64_t except = 0) {
  for (const Member& member : team.member()) {
    if (member.userid() != except) context.outbox.Push(member.userid(), push);
  }
}

Member NewMember(Context& context, int64_t userId) {
  const auto user = context.store.Load<::common::User>(userId);
  Member member;
  member.set_enterdate(context.site.clock.UnixTime());
  member.set_userid(userId);
  member.set_playername(user.profile().name());
  member.set_icon(user.profile().icon());
  *member.mutable_gang() = user.maincaractor();
  member.set_state(::common::HomeTeam::HOME_MAIN);
  return member;
}

Team TeamOfCaller(Call& call) {
  auto team = call.store.GroupOf<::Home::GetTeam::Res>(call.session.userId);
  if (!team) throw Refusal(::enm::ERROR_PERMISSION, "the player is in no team");
  return *team;
}

bool IsPrepared(const ::common::HomeTeam& team) {
  return team.battleSettings_case() != ::common::HomeTeam::BATTLESETTINGS_NOT_SET &&
         std::ranges::all_of(team.member(), &Member::ready);
}

// Begins the countdown if the team is prepared, and returns whether it is.
bool Prepare(const Clock& clock, Team& team) {
  auto& record = *team.record.mutable_team();
  const bool isPrepared = IsPrepared(record);
  record.set_teamstate(isPrepared ? ::common::HomeTeam::COUNTDOWN : ::common::HomeTeam::NORMAL);
  team.due = isPrepared ? clock.Now() + Countdown : Clock::Duration();
  return isPrepared;
}

void WithdrawReadiness(Context& context, const ::common::HomeTeam& team, Member& member) {
  if (!member.ready()) return;
  member.set_ready(false);
  ::Push push;
  auto& change = *push.mutable_teammemberstatechanged();
  change.set_teamid(team.teamid());
  change.set_sourceuserid(member.userid());
  change.mutable_data()->set_preparation(false);
  Tell(context, team, push);
}

// Ends a running countdown without an error on the members' screens: each who was ready no longer is.
void StopCountdown(Context& context, Team& team) {
  auto& record = *team.record.mutable_team();
  if (record.teamstate() != ::common::HomeTeam::COUNTDOWN) return;
  for (Member& member : *record.mutable_member()) WithdrawReadiness(context, record, member);
  record.set_teamstate(::common::HomeTeam::NORMAL);
  team.due = {};
}

void CreateTeam(Call& call, const ::Home::CreateTeam::Req&, ::Home::CreateTeam::Res& answer) {
  const int64_t userId = call.session.userId;
  LeaveTeam(call, userId);
  LeaveSearch(call, userId);
  Team team{.id = call.store.FreeGroupId(::Home::GetTeam::Res(), int64_t(Tuning(call.site, "HOME_TEAM").param01()))};
  auto& record = *team.record.mutable_team();
  record.set_teamid(static_cast<int>(team.id));
  record.set_hostid(userId);
  record.set_createdate(call.site.clock.UnixTime());
  *record.add_member() = NewMember(call, userId);
  Save(call.store, team);
  *answer.mutable_team() = record;
}

void GetTeam(Call& call, const ::Home::GetTeam::Req&, ::Home::GetTeam::Res& answer) {
  if (const auto team = call.store.GroupOf<::Home::GetTeam::Res>(call.session.userId)) answer = team->record;
}

void SaveTeamInvitationMessage(Call& call, const ::Home::SaveTeamInvitationMessage::Req& request,
                               ::Home::SaveTeamInvitationMessage::Res&) {
  if (Utf16Length(request.text()) > LongestInvitation)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "the invitation is too long");
  Team team = TeamOfCaller(call);
  team.record.set_invitationmessage(request.text());
  Save(call.store, team);
}

void JoinTeam(Call& call, const ::Home::JoinTeam::Req& request, ::Home::JoinTeam::Res& answer) {
  const int64_t userId = call.session.userId;
  const int teamId = request.has_byinput()      ? request.byinput().teamid()
                     : request.has_bytimeline() ? request.bytimeline().teamid()
                                                : request.byurischeme().teamid();
  auto team = call.store.FindGroup<::Home::GetTeam::Res>(teamId);
  if (!team) throw Refusal(::enm::ERROR_HOME_TEAM_NOT_FOUND, "there is no such team");
  auto& record = *team->record.mutable_team();
  if (!FindMember(record, userId)) {
    if (record.member_size() >= ::enm::HOME_TEAM_MAX_NUM)
      throw Refusal(::enm::ERROR_HOME_TEAM_MEMBERE_FULL, "the team is full");
    LeaveTeam(call, userId);
    LeaveSearch(call, userId);
    StopCountdown(call, *team);
    ::Push push;
    push.mutable_teammemberjoined()->set_teamid(teamId);
    *push.mutable_teammemberjoined()->mutable_joinmember() = NewMember(call, userId);
    Tell(call, record, push);
    *record.add_member() = push.teammemberjoined().joinmember();
    Save(call.store, *team);
  }
  *answer.mutable_team() = record;
}

void LeaveTeam(Call& call, const ::Home::LeaveTeam::Req&, ::Home::LeaveTeam::Res&) {
  LeaveTeam(call, call.session.userId);
}

void CheckChat(const Site& site, const ::common::TeamChat& chat) {
  const auto isKnown = [&]<class Table>(int id, auto key) {
    const auto rows = Rows<Table>(site);
    return std::ranges::find(rows, id, key) != rows.end();
  };
  const auto isGood = [&] {
    switch (chat.content_case()) {
      case ::common::TeamChat::kMessage:
        return !chat.message().empty() && Utf16Length(chat.message()) <= LongestMessage;
      case ::common::TeamChat::kBattleChatId:
        return isKnown.operator()<::BattleChat::Store>(chat.battlechatid(), &::BattleChat::Item::id);
      case ::common::TeamChat::kBattleEmotionId:
        return isKnown.operator()<::BattleEmotion::Store>(chat.battleemotionid(), &::BattleEmotion::Item::type);
      case ::common::TeamChat::kHomeReactionIdx:
        return chat.homereactionidx() >= 0 && chat.homereactionidx() < Reactions;
      case ::common::TeamChat::kSystemChatId:
        return isKnown.operator()<::SystemChat::Store>(chat.systemchatid(), &::SystemChat::Item::id);
      case ::common::TeamChat::CONTENT_NOT_SET: return false;
    }
    return false;
  };
  if (!isGood()) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that is nothing to say");
}

bool IsLogged(const ::common::TeamChat& chat) { return !chat.has_battleemotionid() && !chat.has_homereactionidx(); }

void SendTeamChat(Call& call, const ::Home::SendTeamChat::Req& request, ::Home::SendTeamChat::Res&) {
  const int64_t userId = call.session.userId;
  CheckChat(call.site, request.chat());
  Team team = TeamOfCaller(call);
  auto& record = *team.record.mutable_team();

  ::Push push;
  push.mutable_teamchatreceived()->set_teamid(record.teamid());
  ::common::TeamChat& chat = *push.mutable_teamchatreceived()->mutable_chat() = request.chat();
  const auto profile = call.store.Load<::common::User>(userId).profile();
  chat.set_date(call.site.clock.UnixTime());
  chat.set_userid(userId);
  chat.set_username(profile.name());
  chat.set_icon(profile.icon());
  Tell(call, record, push, userId);
  if (!IsLogged(chat)) return;

  auto& log = *record.mutable_teamchat();
  *log.Add() = chat;
  const int longest = std::max(0, int(Tuning(call.site, "HOME_TEAM").param02()));
  if (log.size() > longest) log.DeleteSubrange(0, log.size() - longest);
  Save(call.store, team);
}

// The host decides what the team will play, and is ready by that.
void Decide(Call& call, ::common::HomeTeam& team,
            const ::common::TeamMemberStateChangeData::PreparationHost& decision) {
  if (team.hostid() != call.session.userId) throw Refusal(::enm::ERROR_PERMISSION, "only the host decides");
  team.clear_battleSettings();
  if (!decision.flag()) return;
  if (decision.has_rankbattlesettings()) {
    CheckMatch(call, ::enm::BATTLE_MODE_RANK, decision.rankbattlesettings().rankmatchiid());
    *team.mutable_rankbattlesettings() = decision.rankbattlesettings();
  } else if (decision.has_freebattlesettings()) {
    CheckMatch(call, ::enm::BATTLE_MODE_FREE, decision.freebattlesettings().freematchiid());
    *team.mutable_freebattlesettings() = decision.freebattlesettings();
  } else if (decision.has_custombattlesettings()) {
    CheckRoomSettings(call.site, decision.custombattlesettings());
    *team.mutable_custombattlesettings() = decision.custombattlesettings();
  } else {
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that decides nothing");
  }
}

void ChangeTeamMemberState(Call& call, const ::Home::ChangeTeamMemberState::Req& request,
                           ::Home::ChangeTeamMemberState::Res& answer) {
  const int64_t userId = call.session.userId;
  const auto& data = request.data();
  Team team = TeamOfCaller(call);
  auto& record = *team.record.mutable_team();
  Member& member = *FindMember(record, userId);
  if (data.has_preparationhost()) {
    Decide(call, record, data.preparationhost());
    member.set_ready(data.preparationhost().flag());
  } else if (data.content_case() == ::common::TeamMemberStateChangeData::kPreparation) {
    member.set_ready(data.preparation());
    if (!data.preparation() && record.hostid() == userId) record.clear_battleSettings();
  } else {
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "the server tells the other changes by itself");
  }
  // A player whom the operator has called to a match just now can't be ready: a countdown would lead into a second one.
  const bool isCalledAway = call.store.GroupOf<::Battle::MatchingTicket>(userId).has_value();
  answer.set_teamprepared(!isCalledAway && Prepare(call.site.clock, team));
  Save(call.store, team);

  ::Push push;
  auto& change = *push.mutable_teammemberstatechanged();
  change.set_teamid(record.teamid());
  change.set_sourceuserid(userId);
  *change.mutable_data() = data;
  change.set_teamprepared(answer.teamprepared());
  Tell(call, record, push, userId);
  // This player's client is told too. If that comes before the answer, the client loads the team anew.
  if (isCalledAway) StartTeamAbsence(call, userId);
}

::Push StartSearch(Context& context, const ::common::HomeTeam& team) {
  ::Push push;
  const bool isFree = team.has_freebattlesettings();
  const std::vector<int64_t> userIds = MemberIds(team);
  const auto lacksVaultSlot = [&](int64_t userId) {
    return Assets(context.store, context.site, userId).FreeVaultSlots() == 0;
  };
  if (!context.site.battleServers) {
    push.mutable_teammatchingstartfailed()->set_error(::TeamMatchingStartFailed::SERVER);
  } else if (isFree && std::ranges::any_of(userIds, lacksVaultSlot)) {
    push.mutable_teammatchingstartfailed()->set_error(::TeamMatchingStartFailed::VAULT_SLOT);
  }
  if (push.has_teammatchingstartfailed()) {
    push.mutable_teammatchingstartfailed()->set_teamid(team.teamid());
    return push;
  }
  const ::enm::BattleMode mode = isFree ? ::enm::BATTLE_MODE_FREE : ::enm::BATTLE_MODE_RANK;
  return StartOfSearch(mode, OpenTicket(context, mode, userIds, team.teamid()), team.teamid());
}

::Push StartRoom(Context& context, const ::common::HomeTeam& team) {
  ::Push push;
  try {
    *push.mutable_teamcustomroomstarted()->mutable_customroom() = EnterRoomAsTeam(context, team);
    push.mutable_teamcustomroomstarted()->set_teamid(team.teamid());
  } catch (const Refusal& refusal) {
    push.mutable_teamcustomroomfailed()->set_error(refusal.result);
  }
  return push;
}

// The countdown is over. The decision stays for the next time, but everybody has to be ready anew.
void StartBattle(Context& context, Team& team) {
  auto& record = *team.record.mutable_team();
  if (!IsPrepared(record)) return;
  const ::Push push = record.has_custombattlesettings() ? StartRoom(context, record) : StartSearch(context, record);
  for (Member& member : *record.mutable_member()) member.set_ready(false);
  record.set_teamstate(::common::HomeTeam::NORMAL);
  team.due = {};
  Save(context.store, team);
  Tell(context, record, push);
}

const Domain teams([](Handlers& handlers) {
  handlers.Add(Access::Player, GetTeam);
  handlers.Add(Access::Player, CreateTeam);
  handlers.Add(Access::Player, SaveTeamInvitationMessage);
  handlers.Add(Access::Player, JoinTeam);
  handlers.Add<::Home::LeaveTeam::Req, ::Home::LeaveTeam::Res>(Access::Player, LeaveTeam);
  handlers.Add(Access::Player, SendTeamChat);
  handlers.Add(Access::Player, ChangeTeamMemberState);
  handlers.AddStep(StartBattle);
});

}  // namespace

void LeaveTeam(Context& context, int64_t userId) {
  auto team = context.store.GroupOf<::Home::GetTeam::Res>(userId);
  if (!team) return;
  auto& record = *team->record.mutable_team();
  LeaveRoom(context, userId);
  LeaveSearch(context, userId);
  record.mutable_member()->erase(std::ranges::find(record.member(), userId, &Member::userid));
  if (record.member().empty()) return Save(context.store, *team);
  StopCountdown(context, *team);

  if (record.hostid() == userId) {
    record.set_hostid(record.member(0).userid());
    record.mutable_member(0)->set_ready(false);
    record.clear_battleSettings();
  }
  ::Push push;
  auto& left = *push.mutable_teammemberleft();
  left.set_teamid(record.teamid());
  left.set_leavemember(userId);
  left.set_newhostuserid(record.hostid());
  Tell(context, record, push);

  // Perhaps all the others waited for this player alone.
  if (Prepare(context.site.clock, *team)) {
    ::Push prepared;
    prepared.mutable_teammemberstatechanged()->set_teamid(record.teamid());
    prepared.mutable_teammemberstatechanged()->set_sourceuserid(record.hostid());
    prepared.mutable_teammemberstatechanged()->set_teamprepared(true);
    Tell(context, record, prepared);
  }
  Save(context.store, *team);
}

void StartTeamAbsence(Context& context, int64_t userId) {
  auto team = context.store.GroupOf<::Home::GetTeam::Res>(userId);
  if (!team) return;
  StopCountdown(context, *team);
  WithdrawReadiness(context, team->record.team(), *FindMember(*team->record.mutable_team(), userId));
  Save(context.store, *team);
}

void UpdateTeamMember(Context& context, int64_t userId) {
  auto team = context.store.GroupOf<::Home::GetTeam::Res>(userId);
  if (!team) return;
  Member& member = *FindMember(*team->record.mutable_team(), userId);
  const Member now = NewMember(context, userId);
  const auto tell = [&](const auto& change) {
    ::Push push;
    push.mutable_teammemberstatechanged()->set_teamid(static_cast<int>(team->id));
    push.mutable_teammemberstatechanged()->set_sourceuserid(userId);
    change(*push.mutable_teammemberstatechanged()->mutable_data());
    Tell(context, team->record.team(), push, userId);
  };
  if (now.playername() != member.playername()) tell([&](auto& data) { data.set_playername(now.playername()); });
  if (now.icon() != member.icon()) tell([&](auto& data) { data.set_playericon(now.icon()); });
  if (now.gang().SerializeAsString() != member.gang().SerializeAsString())
    tell([&](auto& data) { *data.mutable_gang() = now.gang(); });
  member.set_playername(now.playername());
  member.set_icon(now.icon());
  *member.mutable_gang() = now.gang();
  Save(context.store, *team);
}

}  // namespace Qel::Serving
