/*
 * Takes custom rooms from their creation to the match. Calls load the room's record, change it and
 * save it, and the other members learn of changes by pushes with a growing revision. The status is
 * NONE while players come and go, PENDING once the host has started, and FULFILLED after
 * StartMatch. From PENDING on, Proceed drives the room by its `due` time: it hosts the match,
 * waits for the battle server, and then sends the members there or opens the room again. Members
 * leave through LeaveRoom, or silently through FinishCustomRoom once there is a match.
 */
#include "tools/homeserver/Rooms.h"

#include <charconv>
#include <cmath>
#include <set>

#include "engine/base/Log.h"
#include "proto/battle_host.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/BattleRule.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/StageData.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Matches.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

using Room = Group<::Battle::HostedRoom>;
using RoomMember = ::common::CustomRoom::Member;
using CustomRules = google::protobuf::RepeatedPtrField<::common::CustomRule>;

// Its nine digits are also the most that CheckRoomSettings accepts for an id.
constexpr int64_t LargestRoomId = 999'999'999;
// The rows of BattleRule that say how many players and how many watchers a room takes.
constexpr int PlayerLimitRule = 12;
constexpr int AudienceLimitRule = 35;
constexpr int MostParameters = 20;
constexpr int MostMembers = 1000;
// Also keeps a value within the range that RuleValue can convert to int.
constexpr float LargestValue = 1e6f;
// Between the start and the match, so that every member's waiting screen has opened.
constexpr std::chrono::seconds TimeToOpen{3};

// The user ids go along with the record because GroupOf looks up a room by its member. A room that
// is saved without members has ended.
void Save(Store& store, const Room& room) {
  std::vector<int64_t> userIds;
  for (const RoomMember& member : room.record.room().member()) userIds.push_back(member.userid());
  store.Save(room, userIds);
}

// Reaches those who are in the list at that moment. Newcomers are therefore added after the push,
// and leavers removed before it.
void Tell(Context& context, const ::common::CustomRoom& room, const ::Push& push) {
  for (const RoomMember& member : room.member()) context.outbox.Push(member.userid(), push);
}

int NextRevision(::common::CustomRoom& room) {
  // The number is part of the record, so it lasts only if the room is saved afterwards.
  room.set_revision(room.revision() + 1);
  return room.revision();
}

// The pointer leads into the room's own list, so don't keep it beyond a change of the members.
const RoomMember* FindMember(const ::common::CustomRoom& room, int64_t userId) {
  const auto member = std::ranges::find(room.member(), userId, &RoomMember::userid);
  return member == room.member().end() ? nullptr : &*member;
}

std::optional<Room> FindRoom(Store& store, const std::string& roomId) {
  int64_t id = 0;
  const auto [end, error] = std::from_chars(roomId.data(), roomId.data() + roomId.size(), id);
  // The whole text has to be a number. An empty id, "12a" or one too large for 64 bits finds no
  // room, just like an unused number.
  return error == std::errc() && end == roomId.data() + roomId.size() ? store.FindGroup<::Battle::HostedRoom>(id)
                                                                      : std::nullopt;
}

Room RoomOfCaller(Call& call, const std::string& roomId) {
  auto room = FindRoom(call.store, roomId);
  if (!room) throw Refusal(::enm::ERROR_CUSTOM_ROOM_NOT_FOUND, "there is no such room");
  if (!FindMember(room->record.room(), call.session.userId)) throw Refusal(::enm::ERROR_PERMISSION, "not a member");
  // The caller gets a copy, and what it changes there has to be saved.
  return *room;
}

void CheckRules(const Site& site, int stageId, const CustomRules& rules) {
  const auto stage = FindRow<::StageData::Store>(site, stageId);
  if (!stage || stage->customdisplay() != 1) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "no room can have that stage");
  // Each rule takes its id out of the set. The erase finds nothing for an unknown id and for a
  // repeated one, so one test covers both.
  std::set<int> unused;
  for (const auto& row : Rows<::BattleRule::Store>(site)) unused.insert(row.id());
  const auto isGood = [](float value) { return std::abs(value) <= LargestValue; };  // false for NaN
  for (const auto& rule : rules) {
    if (unused.erase(rule.ruleid()) == 0 || !isGood(rule.value()) || rule.param_size() > MostParameters ||
        !std::ranges::all_of(rule.param(), isGood)) {
      throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that is no rule, or it is there twice");
    }
  }
}

// As the client reads it: the default unless the room has a valid value.
int RuleValue(const Site& site, const ::common::CustomRoom& room, int ruleId) {
  for (const auto& rule : room.customrule()) {
    // An entry that isn't valid is passed over, and the first valid one counts.
    if (rule.valid() && rule.ruleid() == ruleId) return int(rule.value());
  }
  return int(RowOf<::BattleRule::Store>(site, ruleId).defalutvalue());
}

// Refuses the call if the room has started, or lacks places for so many more.
void CheckPlaces(const Site& site, const ::common::CustomRoom& room, int more, bool watch) {
  if (room.status() != ::common::CustomRoom::NONE)
    throw Refusal(::enm::ERROR_CUSTOM_ROOM_STARTED, "the room's match has started");
  // Players and watchers have limits of their own, and only members of the same kind are counted.
  // With 10 players and a limit of 12, a team of two gets in and a team of three doesn't.
  const int places = RuleValue(site, room, watch ? AudienceLimitRule : PlayerLimitRule);
  if (std::ranges::count(room.member(), watch, &RoomMember::audience) + more > places)
    throw Refusal(::enm::ERROR_CUSTOM_ROOM_MEMBERE_IS_FULL, "the room is full");
}

// Copies the profile as it is on entering. A team id of 0 stands for someone who came alone.
RoomMember NewMember(Context& context, int64_t userId, bool watches, int teamId = 0) {
  const auto profile = context.store.Load<::common::User>(userId).profile();
  RoomMember member;
  member.set_enterdate(context.site.clock.UnixTime());
  member.set_audience(watches);
  member.set_userid(userId);
  member.set_playername(profile.name());
  member.set_gangid(profile.gangid());
  member.set_icon(profile.icon());
  member.set_battlerankid(profile.battlerankid());
  member.set_teamid(teamId);
  return member;
}

// A room takes no more players than its stage has places. The client shows the limit that this rule sets.
void LimitPlayers(const Site& site, ::common::CustomRoom& room) {
  const auto stage = RowOf<::StageData::Store>(site, room.battlesettings().stageid());
  const int places = stage.teamnum() * stage.playernum();
  // Four teams of three make 12 places: a limit of 20 is cut to 12, while one of 8 stays.
  if (RuleValue(site, room, PlayerLimitRule) <= places) return;
  auto& rules = *room.mutable_customrule();
  // Looks for the rule whether it is valid or not. An entry that is switched off is taken over, so
  // that the rule isn't in the list twice.
  const auto chosen = std::ranges::find(rules, PlayerLimitRule, &::common::CustomRule::ruleid);
  ::common::CustomRule& limit = chosen == rules.end() ? *rules.Add() : *chosen;
  limit.set_ruleid(PlayerLimitRule);
  limit.set_valid(true);
  limit.set_value(float(places));
}

// Without members, and not saved.
Room NewRoom(Context& context, int64_t hostId, int stageId, const CustomRules& rules) {
  Room room{.id = context.store.FreeGroupId(::Battle::HostedRoom(), LargestRoomId)};
  auto& record = *room.record.mutable_room();
  // FindRoom turns this text back into the number, so both must name the same id.
  record.set_roomid(std::to_string(room.id));
  record.mutable_battlesettings()->set_stageid(stageId);
  *record.mutable_customrule() = rules;
  // Needs the stage and the rules, and so comes after both.
  LimitPlayers(context.site, record);
  record.set_hostid(hostId);
  return room;
}

void CreateCustomRoom(Call& call, const ::Home::CreateCustomRoom::Req& request, ::Home::CreateCustomRoom::Res& answer) {
  const int64_t userId = call.session.userId;
  // Comes before LeaveRoom, so that bad settings don't cost the caller the room they are in.
  CheckRules(call.site, request.stageid(), request.customrule());
  LeaveRoom(call, userId);
  Room room = NewRoom(call, userId, request.stageid(), request.customrule());
  // Even the first member can be refused, as a rule may set the limit for players or watchers to
  // 0.
  CheckPlaces(call.site, room.record.room(), 1, request.audience());
  *room.record.mutable_room()->add_member() = NewMember(call, userId, request.audience());
  Save(call.store, room);
  *answer.mutable_customroom() = room.record.room();
}

// A member who joins again has lost the connection for a while.
void JoinCustomRoom(Call& call, const ::Home::JoinCustomRoom::Req& request, ::Home::JoinCustomRoom::Res& answer) {
  const int64_t userId = call.session.userId;
  auto room = FindRoom(call.store, request.roomid());
  if (!room) throw Refusal(::enm::ERROR_CUSTOM_ROOM_NOT_FOUND, "there is no such room");
  auto& record = *room->record.mutable_room();
  // A member gets the room as it stands, without a push, and even after the match has started.
  if (!FindMember(record, userId)) {
    // A full or started room is refused before the caller leaves the old one. The record stays
    // right across LeaveRoom, because the caller isn't in this room and leaves another.
    CheckPlaces(call.site, record, 1, request.audience());
    LeaveRoom(call, userId);
    ::Push push;
    auto& joined = *push.mutable_customroomjoinmember();
    joined.set_roomid(record.roomid());
    *joined.mutable_joinmember() = NewMember(call, userId, request.audience());
    joined.set_revision(NextRevision(record));
    // The newcomer isn't in the list yet and gets the whole room with the answer instead.
    Tell(call, record, push);
    *record.add_member() = joined.joinmember();
    Save(call.store, *room);
  }
  *answer.mutable_customroom() = record;
}

// A client that can't leave would stay before its room for ever, so this never fails.
void LeaveCustomRoom(Call& call, const ::Home::LeaveCustomRoom::Req& request, ::Home::LeaveCustomRoom::Res&) {
  const auto room = call.store.GroupOf<::Battle::HostedRoom>(call.session.userId);
  // An id that isn't the caller's room is answered like a success, and the room they are really in
  // is kept.
  if (room && room->record.room().roomid() == request.roomid()) LeaveRoom(call, call.session.userId);
}

void GetCustomRoom(Call& call, const ::Home::GetCustomRoom::Req& request, ::Home::GetCustomRoom::Res& answer) {
  *answer.mutable_customroom() = RoomOfCaller(call, request.roomid()).record.room();
}

void ReadyCustomRoom(Call& call, const ::Home::ReadyCustomRoom::Req& request, ::Home::ReadyCustomRoom::Res& answer) {
  if (!call.site.battleServers)
    throw Refusal(::enm::ERROR_MATCHING_INVALID_OPERATION, "this home server hosts no matches");
  Room room = RoomOfCaller(call, request.roomid());
  auto& record = *room.record.mutable_room();
  if (record.status() != ::common::CustomRoom::NONE)
    throw Refusal(::enm::ERROR_CUSTOM_ROOM_STARTED, "the room's match has started");
  // Watchers don't count towards the players that a match needs.
  const auto players = std::ranges::count(record.member(), false, &RoomMember::audience);
  if (record.hostid() != call.session.userId || players < int64_t(Tuning(call.site, "CUSTOM_ROOM").param04()))
    throw Refusal(::enm::ERROR_PERMISSION, "only the host can start, with enough players");
  // From here on CheckPlaces lets nobody in, so the list can only shrink until the match.
  record.set_status(::common::CustomRoom::PENDING);
  room.due = call.site.clock.Now();  // the host hears of the start after this answer
  Save(call.store, room);
  // The same ticket that StartMatch sends to all members.
  answer.set_matchingticket(record.roomid());
}

void SyncCustomRoom(Call& call, const ::Home::SyncCustomRoom::Req& request, ::Home::SyncCustomRoom::Res& answer) {
  if (request.currentmemberuserid_size() > MostMembers)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "no room has so many members");
  const auto room = RoomOfCaller(call, request.roomid()).record.room();
  // Members the client lacks are sent whole. What is left in the set are ids that only the client
  // still has. If it holds 1, 2 and 3 and the room has 2, 3 and 4, it is told to add 4 and remove
  // 1.
  std::set<int64_t> held(request.currentmemberuserid().begin(), request.currentmemberuserid().end());
  for (const RoomMember& member : room.member()) {
    if (held.erase(member.userid()) == 0) *answer.add_addmember() = member;
  }
  answer.mutable_removemember()->Add(held.begin(), held.end());
  answer.set_hostuserid(room.hostid());
}

// The members go to their match one by one. The room ends with the last of them.
void FinishCustomRoom(Call& call, const ::Home::FinishCustomRoom::Req& request, ::Home::FinishCustomRoom::Res&) {
  Room room = RoomOfCaller(call, request.roomid());
  auto& record = *room.record.mutable_room();
  if (record.status() != ::common::CustomRoom::FULFILLED)
    throw Refusal(::enm::ERROR_PERMISSION, "the room has no match yet");
  // RoomOfCaller has found the caller among the members, so there is an element to erase. No push
  // goes out, and a host who leaves this way isn't replaced. Reopen sees to that if the match
  // fails.
  record.mutable_member()->erase(std::ranges::find(record.member(), call.session.userId, &RoomMember::userid));
  Save(call.store, room);
}

// Returns the id of the match, or nothing if it can't be.
std::string HostMatch(Context& context, const ::common::CustomRoom& room) {
  std::vector<Seat> seats;
  for (const RoomMember& member : room.member()) {
    // A team of which only one member is in the room plays as no team, with number 0. Members who
    // came alone share the id 0 and get 0 either way.
    const auto mates = std::ranges::count(room.member(), member.teamid(), &RoomMember::teamid);
    seats.push_back(
        {.userId = member.userid(), .teamNo = mates > 1 ? member.teamid() : 0, .watches = member.audience()});
  }
  try {
    Match match =
        SeatPlayers(context.store, context.site, seats, room.battlesettings().stageid(), ::enm::BATTLE_MODE_CUSTOM);
    context.outbox.Start(match);
    return match.initInfo.battleid();
  } catch (const std::invalid_argument& error) {
    // Caught here so that StartMatch goes on and saves the room, instead of the exception ending
    // the step.
    Log::Warning("home server: no match for room {}: {}", room.roomid(), error.what());
    return {};
  }
}

void StartMatch(Context& context, Room& room) {
  auto& record = *room.record.mutable_room();
  ::Push push;
  auto& started = *push.mutable_customroommatchingstarted();
  started.set_roomid(record.roomid());
  started.set_matchingticket(record.roomid());
  started.set_revision(NextRevision(record));
  Tell(context, record, push);
  // The next time the room is due, Proceed goes to SendToMatch because of this status.
  record.set_status(::common::CustomRoom::FULFILLED);
  // Seats the members as they are now. The id kept here is how SendToMatch finds the match again.
  room.record.set_gamesessionid(HostMatch(context, record));
  room.due = context.site.clock.Now() + TimeToOpen;
  Save(context.store, room);
}

// Tells the remaining members. `leaving` is a single player unless a team has left.
void TellWhoLeft(Context& context, ::common::CustomRoom& room, const std::vector<int64_t>& leaving, bool asTeam) {
  ::Push push;
  // The two messages are different types with the same fields. Only one of them is filled for a
  // push, so the revision goes up once.
  const auto describe = [&](auto& left) {
    left.set_roomid(room.roomid());
    // The caller must have replaced a host who left before this is read.
    left.set_newhostuserid(room.hostid());
    left.set_revision(NextRevision(room));
  };
  if (asTeam) {
    describe(*push.mutable_customroomleaveteam());
    push.mutable_customroomleaveteam()->mutable_leavemember()->Add(leaving.begin(), leaving.end());
  } else {
    describe(*push.mutable_customroomleavemember());
    // Needs at least one id in `leaving`.
    push.mutable_customroomleavemember()->set_leavemember(leaving.front());
  }
  Tell(context, room, push);
}

// The host may have gone to a match that the others have missed.
void Reopen(Context& context, ::common::CustomRoom& room) {
  room.set_status(::common::CustomRoom::NONE);
  const int64_t formerHost = room.hostid();
  // The host can have gone through FinishCustomRoom, which leaves the host id as it was.
  if (FindMember(room, formerHost)) return;
  // Relies on there being a member, which holds because a room without any has ended.
  room.set_hostid(room.member(0).userid());
  // Names the former host as the one who left, as this push carries the new host's id.
  TellWhoLeft(context, room, {formerHost}, /*asTeam=*/false);
}

// Sends the members to their battle server once it is open. If it has failed, the room is open again for those who are
// connected. The clients of the others wait for the match in vain, and then close the screen without leaving the room.
void SendToMatch(Context& context, Room& room) {
  auto& record = *room.record.mutable_room();
  BattleServers* servers = context.site.battleServers;
  // Null if there are no battle servers, or none of them has a match with that id. Both are
  // treated as a failed match.
  const Match* match = servers ? servers->Find(room.record.gamesessionid()) : nullptr;
  // Still starting up: nobody is told anything, and the room gets a new time to look again.
  if (match && !match->isOpen) {
    room.due = NextLook(context.site);
    return Save(context.store, room);
  }
  // Drawn once, before the loop, so that all members get the same revision.
  const int revision = match ? NextRevision(record) : 0;
  for (const RoomMember& member : record.member()) {
    ::Push push;
    if (match) {
      // Nobody can enter after the host's start, so the members here are among those that
      // HostMatch seated.
      const auto& invitation = match->invitations.at(member.userid()).matchingcompleted();
      auto& completed = *push.mutable_customroommatchingcompleted();
      completed.set_roomid(record.roomid());
      *completed.mutable_gameliftsession() = invitation.gameliftsession();
      *completed.mutable_battleenvironment() = invitation.battleenvironment();
      completed.set_revision(revision);
    } else {
      push.mutable_customroommatchingfailed()->set_roomid(record.roomid());
      GiveUpSeat(context.store, member.userid(), room.record.gamesessionid());
    }
    context.outbox.Push(member.userid(), push);
  }
  if (!match) Reopen(context, record);
  // No time means that no further step is wanted. Together with FULFILLED, it tells
  // FollowRoomToMatch that the invitations are out.
  room.due = {};
  // Must come before the loop below. LeaveRoom loads and saves the room itself, and a later save
  // of this copy would bring the leavers back.
  Save(context.store, room);
  if (match) return;
  // Walks over this function's own copy, which LeaveRoom doesn't change. A member who has already
  // left along with a team mate is in no room any more, and LeaveRoom then returns at once.
  for (const RoomMember& member : record.member()) {
    if (!context.site.connected.contains(member.userid())) LeaveRoom(context, member.userid());
  }
}

void Proceed(Context& context, Room& room) {
  const bool isPending = room.record.room().status() == ::common::CustomRoom::PENDING;
  // Any status other than PENDING is taken to mean that the match has been asked for.
  isPending ? StartMatch(context, room) : SendToMatch(context, room);
}

const Domain rooms([](Handlers& handlers) {
  handlers.Add(Access::Player, CreateCustomRoom);
  handlers.Add(Access::Player, JoinCustomRoom);
  handlers.Add(Access::Player, LeaveCustomRoom);
  handlers.Add(Access::Player, GetCustomRoom);
  handlers.Add(Access::Player, ReadyCustomRoom);
  handlers.Add(Access::Player, SyncCustomRoom);
  handlers.Add(Access::Player, FinishCustomRoom);
  handlers.AddStep(Proceed);
});

}  // namespace

void CheckRoomSettings(const Site& site, const ::common::CustomBattleSettings& settings) {
  if (settings.has_create()) return CheckRules(site, settings.create().stageid(), settings.create().customrule());
  // For joining, only the length of the id is checked. Whether the room exists is found out when
  // the team enters.
  if (!settings.has_join() || settings.join().roomid().size() > std::to_string(LargestRoomId).size())
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that is no room");
}

::common::CustomRoom EnterRoomAsTeam(Context& context, const ::common::HomeTeam& team) {
  const auto& settings = team.custombattlesettings();
  // Run twice below. For a new room that means two fresh ones, of which only the second is saved.
  const auto find = [&] {
    if (settings.has_create())
      return NewRoom(context, team.hostid(), settings.create().stageid(), settings.create().customrule());
    const auto room = FindRoom(context.store, settings.join().roomid());
    if (!room) throw Refusal(::enm::ERROR_CUSTOM_ROOM_NOT_FOUND, "there is no such room");
    return *room;
  };
  // Done before anyone leaves, so that a room that is full, started or gone doesn't cost the
  // members the rooms they are in.
  CheckPlaces(context.site, find().record.room(), team.member_size(), false);
  for (const auto& member : team.member()) LeaveRoom(context, member.userid());

  Room room = find();  // perhaps one of them was in it
  auto& record = *room.record.mutable_room();
  ::Push push;
  auto& joined = *push.mutable_customroomjointeam();
  // They all enter as players with the team's id, by which LeaveRoom later finds those who go
  // together.
  for (const auto& member : team.member())
    *joined.add_joinmember() = NewMember(context, member.userid(), false, team.teamid());
  joined.set_roomid(record.roomid());
  joined.set_revision(NextRevision(record));
  // Comes before the members are merged in, so only those who were there already get this push.
  Tell(context, record, push);
  record.mutable_member()->MergeFrom(joined.joinmember());
  Save(context.store, room);
  return record;
}

void LeaveRoom(Context& context, int64_t userId) {
  auto room = context.store.GroupOf<::Battle::HostedRoom>(userId);
  if (!room) return;
  auto& record = *room->record.mutable_room();
  // The room was found by its member, so FindMember has a result here.
  const int teamId = FindMember(record, userId)->teamid();
  // One member takes the whole team along only while the room waits. After the host's start, each
  // goes alone.
  const bool asTeam = teamId != 0 && record.status() == ::common::CustomRoom::NONE;
  std::vector<int64_t> leaving;
  for (const RoomMember& member : record.member()) {
    if (member.userid() == userId || (asTeam && member.teamid() == teamId)) leaving.push_back(member.userid());
  }
  const auto leaves = [&](int64_t id) { return std::ranges::count(leaving, id) > 0; };
  auto& members = *record.mutable_member();
  // Those who stay keep their order, so the first of them, who becomes host if the host leaves, is
  // the one who has been there longest.
  members.erase(std::ranges::remove_if(members, leaves, &RoomMember::userid).begin(), members.end());
  if (!members.empty()) {
    // Has to come before TellWhoLeft, which sends the host's id to the others.
    if (leaves(record.hostid())) record.set_hostid(members[0].userid());
    TellWhoLeft(context, record, leaving, asTeam);
  }
  // Saved even if nobody is left, as that is what ends the room.
  Save(context.store, *room);

  ::Push push;
  // For team mates who were taken along. They are no longer members, so TellWhoLeft didn't reach
  // them. The one who caused it gets no push.
  auto& canceled = *push.mutable_teamcustomroomcanceled();
  canceled.set_teamid(teamId);
  canceled.set_sourceuserid(userId);
  canceled.set_roomid(record.roomid());
  for (const int64_t mate : leaving) {
    if (mate != userId) context.outbox.Push(mate, push);
  }
}

void LeaveWaitingRoom(Context& context, int64_t userId) {
  const auto room = context.store.GroupOf<::Battle::HostedRoom>(userId);
  // Once the host has started, the member stays in the list, so that the invitation to the match
  // still reaches them.
  if (room && room->record.room().status() == ::common::CustomRoom::NONE) LeaveRoom(context, userId);
}

void LeaveRoomAfterDrop(Context& context, int64_t userId) {
  const auto room = context.store.GroupOf<::Battle::HostedRoom>(userId);
  // Someone who came alone into a room with others keeps the place, and can come back to it
  // through JoinCustomRoom. An only member leaves, as does anyone who is in a team.
  const bool isAlone = room && room->record.room().member_size() == 1;
  if (isAlone || context.store.GroupOf<::Home::GetTeam::Res>(userId)) LeaveWaitingRoom(context, userId);
}

void FollowRoomToMatch(Context& context, int64_t userId) {
  auto room = context.store.GroupOf<::Battle::HostedRoom>(userId);
  // This pair of values is left by SendToMatch after its pushes. A room that still waits for its
  // server has a time in `due` and sends the invitations by itself.
  const bool wasSentOff =
      room && room->record.room().status() == ::common::CustomRoom::FULFILLED && room->due == Clock::Duration();
  if (!wasSentOff) return;
  // Makes the room due again, so that SendToMatch runs once more. It then invites all who are
  // still members, not only this one, or opens the room again if the match is gone.
  room->due = context.site.clock.Now();
  Save(context.store, *room);
}

}  // namespace Qel::Serving
