#pragma once

#include <vector>

#include "proto/common.pb.h"

namespace Qel {

// A row of a room's player list.
struct RoomRow {
  enum Kind { Player, TeamHeader, TeamBorder, Space, IndividualHeader };

  Kind kind = Player;
  ::common::CustomRoom_Member member = {};  // of a Player row
};

// For a PlayerCard.
::common::Profile ProfileOf(const ::common::CustomRoom_Member& member);

// The record of the private room that the player is in. The server tells the members of each change, with a revision
// that counts them. Such a message may be lost, or come twice.
class RoomMembers {
 public:
  using Member = ::common::CustomRoom_Member;

  const ::common::CustomRoom& Room() const { return room; }
  const Member* Find(int64_t userId) const;
  int AudienceCount() const;
  int PlayerCount() const { return room.member_size() - AudienceCount(); }
  // Each team, and then those who came alone. Who only watches is not listed, unless a team's member did so from the
  // start.
  std::vector<RoomRow> Rows() const;

  void SetInfo(::common::CustomRoom newRoom);
  void Add(const Member& member);
  void Remove(int64_t userId);
  // 0 changes nothing.
  void SetHost(int64_t userId);
  // Returns false, and keeps the old revision, if changes before this one are missing.
  bool TakeRevision(int32_t revision);
  void SetRevision(int32_t revision) { room.set_revision(revision); }

 private:
  void List(const Member& member);

  ::common::CustomRoom room;
  std::vector<Member> listed;  // in the order of their rows
};

}  // namespace Qel
