/*
 * Keeps the room's record together with a second list, ordered for display. SetInfo rebuilds both,
 * while Add and Remove change them together, so that Rows can derive headers and borders from
 * neighbouring entries alone. Both lists hold copies of a member, so a change to one has to reach
 * the other.
 */
#include "home/rooms/RoomMembers.h"

#include <algorithm>

namespace Qel {

::common::Profile ProfileOf(const ::common::CustomRoom_Member& member) {
  ::common::Profile profile;
  profile.set_name(member.playername());
  profile.set_icon(member.icon());
  profile.set_gangid(member.gangid());
  profile.set_battlerankid(member.battlerankid());
  return profile;
}

// The pointer leads into the room's record; don't keep it across SetInfo, Add or Remove.
auto RoomMembers::Find(int64_t userId) const -> const Member* {
  const auto found = std::ranges::find(room.member(), userId, &Member::userid);
  return found == room.member().end() ? nullptr : &*found;
}

int RoomMembers::AudienceCount() const {
  return static_cast<int>(std::ranges::count(room.member(), true, &Member::audience));
}

// Teams 7, 7, 0, 0 give the team header, two players, a border, a space, the individual header and
// two players.
std::vector<RoomRow> RoomMembers::Rows() const {
  std::vector<RoomRow> rows;
  for (size_t i = 0; i < listed.size(); ++i) {
    const int32_t team = listed[i].teamid();
    const bool isFirstSingle = team == 0 && (i == 0 || listed[i - 1].teamid() != 0);
    if (i == 0 && team != 0) rows.push_back({RoomRow::TeamHeader});
    if (i > 0 && isFirstSingle) rows.push_back({RoomRow::Space});
    if (isFirstSingle) rows.push_back({RoomRow::IndividualHeader});
    rows.push_back({RoomRow::Player, listed[i]});
    const bool isLastOfTeam = i + 1 == listed.size() || listed[i + 1].teamid() != team;
    if (team != 0 && isLastOfTeam) rows.push_back({RoomRow::TeamBorder});
  }
  if (!listed.empty() && listed.back().teamid() != 0) rows.push_back({RoomRow::Space});
  return rows;
}

void RoomMembers::SetInfo(::common::CustomRoom newRoom) {
  room = std::move(newRoom);
  listed.clear();
  for (const Member& member : room.member()) {
    if (member.teamid() != 0 || !member.audience()) List(member);
  }
}

void RoomMembers::Add(const Member& member) {
  // Removing first lets a repeated message replace the member instead of doubling it.
  Remove(member.userid());
  *room.add_member() = member;
  if (!member.audience()) List(member);
}

// After the last of the team, or else after the last team.
void RoomMembers::List(const Member& member) {
  // In teams 7, 7, 3, 0 a new 7 goes to index 2, as base() is the place after the mate found. A
  // new 5 goes to index 3, before the first single player.
  const auto lastMate = std::ranges::find(listed.rbegin(), listed.rend(), member.teamid(), &Member::teamid);
  const auto place = lastMate == listed.rend() ? std::ranges::find(listed, 0, &Member::teamid) : lastMate.base();
  listed.insert(place, member);
}

void RoomMembers::Remove(int64_t userId) {
  const auto isMeant = [userId](const Member& member) { return member.userid() == userId; };
  auto& members = *room.mutable_member();
  members.erase(std::ranges::remove_if(members, isMeant).begin(), members.end());
  std::erase_if(listed, isMeant);
}

void RoomMembers::SetHost(int64_t userId) {
  if (userId > 0) room.set_hostid(userId);
}

bool RoomMembers::TakeRevision(int32_t revision) {
  // From revision 4, 5 is accepted, but 6 shows a gap. The wider type keeps the addition from
  // overflowing.
  const bool isNext = int64_t(revision) <= int64_t(room.revision()) + 1;
  if (isNext) SetRevision(revision);
  return isNext;
}

}  // namespace Qel
