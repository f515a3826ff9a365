#pragma once

#include "tools/homeserver/Handlers.h"

// The teams of the lobby. A team is a Group with a `GetTeam::Res`.
namespace Qel::Serving {

// Call it when a player's name, icon, gang or costume is saved: the others of the team are told what has changed.
void UpdateTeamMember(Context& context, int64_t userId);
// Who can't hear of the team's battle, or is called to another, isn't ready for it.
void StartTeamAbsence(Context& context, int64_t userId);
// Does nothing for who is in no team.
void LeaveTeam(Context& context, int64_t userId);

}  // namespace Qel::Serving
