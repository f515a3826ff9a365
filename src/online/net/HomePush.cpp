/*
 * Passes each push on to the event of its kind. Handle asks the message which member of its oneof
 * is set and raises the matching event with that member, so listeners never deal with the
 * envelope. It keeps nothing between calls, so the order of the events is the order in which
 * Handle is called.
 */
#include "online/net/HomePush.h"

#include "proto/home_push.pb.h"

namespace Qel {

// There is no default case, so that the compiler reports every case that the schema gains.
void HomePush::Handle(const ::Push& push) const {
  // A oneof has at most one member set, so a call raises at most one event: a push that carries a
  // badgeEvent raises OnBadgeEvent and nothing else. A new kind needs an Event in the header and a
  // case here.
  switch (push.push_case()) {
    // The label, the accessor and the event of a case must belong together. An event doesn't
    // accept another kind's message, but a wrong label would compile: protobuf's accessor gives a
    // default message for a member that isn't set, and listeners would get empty fields.
    case ::Push::kBadgeEvent: return OnBadgeEvent(push.badgeevent());
    case ::Push::kNotification: return OnNotification(push.notification());
    case ::Push::kMatchingCompleted: return OnMatchingCompleted(push.matchingcompleted());
    case ::Push::kMatchingCanceled: return OnMatchingCanceled(push.matchingcanceled());
    case ::Push::kMatchingTimedOut: return OnMatchingTimedOut(push.matchingtimedout());
    case ::Push::kMatchingFailed: return OnMatchingFailed(push.matchingfailed());
    case ::Push::kMatchingSucceeded: return OnMatchingSucceeded(push.matchingsucceeded());
    case ::Push::kCustomRoomJoinMember: return OnCustomRoomJoinMember(push.customroomjoinmember());
    case ::Push::kCustomRoomLeaveMember: return OnCustomRoomLeaveMember(push.customroomleavemember());
    case ::Push::kCustomRoomMatchingStarted: return OnCustomRoomMatchingStarted(push.customroommatchingstarted());
    case ::Push::kCustomRoomMatchingCompleted: return OnCustomRoomMatchingCompleted(push.customroommatchingcompleted());
    case ::Push::kCustomRoomMatchingCanceled: return OnCustomRoomMatchingCanceled(push.customroommatchingcanceled());
    case ::Push::kCustomRoomMatchingFailed: return OnCustomRoomMatchingFailed(push.customroommatchingfailed());
    case ::Push::kCustomRoomMatchingTimedOut: return OnCustomRoomMatchingTimedOut(push.customroommatchingtimedout());
    case ::Push::kCustomRoomJoinTeam: return OnCustomRoomJoinTeam(push.customroomjointeam());
    case ::Push::kCustomRoomLeaveTeam: return OnCustomRoomLeaveTeam(push.customroomleaveteam());
    case ::Push::kReHeartbeat: return OnReHeartbeat(push.reheartbeat());
    case ::Push::kTeamMemberJoined: return OnTeamMemberJoined(push.teammemberjoined());
    case ::Push::kTeamMemberLeft: return OnTeamMemberLeft(push.teammemberleft());
    case ::Push::kTeamBrokeUp: return OnTeamBrokeUp(push.teambrokeup());
    case ::Push::kTeamMemberStateChanged: return OnTeamMemberStateChanged(push.teammemberstatechanged());
    case ::Push::kTeamChatReceived: return OnTeamChatReceived(push.teamchatreceived());
    case ::Push::kTeamMatchingStarted: return OnTeamMatchingStarted(push.teammatchingstarted());
    case ::Push::kTeamMatchingStartFailed: return OnTeamMatchingStartFailed(push.teammatchingstartfailed());
    case ::Push::kTeamCustomRoomCanceled: return OnTeamCustomRoomCanceled(push.teamcustomroomcanceled());
    case ::Push::kTeamCustomRoomStarted: return OnTeamCustomRoomStarted(push.teamcustomroomstarted());
    case ::Push::kTeamCustomRoomFailed: return OnTeamCustomRoomFailed(push.teamcustomroomfailed());
    // Protobuf also reports this for a member that is newer than the client's schema, as it parses
    // it as an unknown field. Such a push is dropped here without an error.
    case ::Push::PUSH_NOT_SET: return;
  }
}

}  // namespace Qel
