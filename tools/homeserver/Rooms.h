#pragma once

#include "tools/homeserver/Handlers.h"

// The custom rooms. A room is a Group with a `HostedRoom`.
namespace Qel::Serving {

// Refuses settings that no client offers.
void CheckRoomSettings(const Site& site, const ::common::CustomBattleSettings& settings);
// Makes or joins the room that the team has decided for, with all members. Refuses if there is no such room, or no
// place in it.
::common::CustomRoom EnterRoomAsTeam(Context& context, const ::common::HomeTeam& team);
// Whoever entered with a team takes it along, until the match starts. Does nothing for who is in no room.
void LeaveRoom(Context& context, int64_t userId);
// Call it when a player logs in: a game that was started anew has no screen of a room that waits for its match.
void LeaveWaitingRoom(Context& context, int64_t userId);
// Call it when a player's push channel is closed: that client has closed the room's screen, if the player is alone
// there or in a team. Else it comes back.
void LeaveRoomAfterDrop(Context& context, int64_t userId);
// Call it when the push channel is open again: if the room's match has begun meanwhile, the player is sent there too.
void FollowRoomToMatch(Context& context, int64_t userId);

}  // namespace Qel::Serving
