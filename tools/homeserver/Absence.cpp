/*
 * Gives a player whose push channel has closed some time to come back. StartAbsence stores an
 * absence with a due time, EndAbsence clears it, and GiveUp, registered as a step for such groups,
 * takes the player out of the team and the room.
 */
#include "tools/homeserver/Absence.h"

#include "proto/battle_host.pb.h"
#include "proto/home.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Matching.h"
#include "tools/homeserver/Rooms.h"
#include "tools/homeserver/Teams.h"

namespace Qel::Serving {
namespace {

constexpr std::chrono::seconds Patience{30};

void GiveUp(Context& context, Group<::Battle::Absence>& absence) {
  LeaveTeam(context, absence.id);
  LeaveRoom(context, absence.id);
  context.store.Save(absence, {});
}

const Domain absences([](Handlers& handlers) { handlers.AddStep(GiveUp); });

}  // namespace

void StartAbsence(Context& context, int64_t userId) {
  LeaveSearch(context, userId);
  LeaveRoomAfterDrop(context, userId);
  StartTeamAbsence(context, userId);
  // Asked after the calls above, so it sees what they left. Without a team, a room or a ticket
  // there is nothing to give up later.
  const bool isAwaited = context.store.GroupOf<::Home::GetTeam::Res>(userId) ||
                         context.store.GroupOf<::Battle::HostedRoom>(userId) ||
                         context.store.GroupOf<::Battle::MatchingTicket>(userId);
  if (!isAwaited) return;
  // The user's id is the group's id too, so EndAbsence can name the absence without a search.
  const Group<::Battle::Absence> absence{.id = userId, .due = context.site.clock.Now() + Patience};
  context.store.Save(absence, std::array{userId});
}

void EndAbsence(Context& context, int64_t userId) {
  FollowRoomToMatch(context, userId);
  RemindOfMatch(context, userId);
  context.store.Save(Group<::Battle::Absence>{.id = userId}, {});
}

}  // namespace Qel::Serving
