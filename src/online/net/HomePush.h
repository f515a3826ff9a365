#pragma once

#include "engine/object/Event.h"
#include "proto/Forward.h"

namespace Qel {

// One event for each kind of push, raised in the frame that read it. The push channel owns it for the run, so
// listeners stay through reconnections and reboots. A message lives only as long as the raise.
class HomePush {
 public:
  // A push of a kind that this client doesn't know raises nothing.
  void Handle(const ::Push& push) const;

  Event<const ::BadgeEvent&> OnBadgeEvent;
  Event<const ::Notification&> OnNotification;
  Event<const ::ReHeartbeat&> OnReHeartbeat;

  Event<const ::MatchingCompleted&> OnMatchingCompleted;
  Event<const ::MatchingCanceled&> OnMatchingCanceled;
  Event<const ::MatchingTimedOut&> OnMatchingTimedOut;
  Event<const ::MatchingFailed&> OnMatchingFailed;
  Event<const ::MatchingSucceeded&> OnMatchingSucceeded;

  Event<const ::CustomRoomJoinMember&> OnCustomRoomJoinMember;
  Event<const ::CustomRoomLeaveMember&> OnCustomRoomLeaveMember;
  Event<const ::CustomRoomMatchingStarted&> OnCustomRoomMatchingStarted;
  Event<const ::CustomRoomMatchingCompleted&> OnCustomRoomMatchingCompleted;
  Event<const ::CustomRoomMatchingCanceled&> OnCustomRoomMatchingCanceled;
  Event<const ::CustomRoomMatchingFailed&> OnCustomRoomMatchingFailed;
  Event<const ::CustomRoomMatchingTimedOut&> OnCustomRoomMatchingTimedOut;
  Event<const ::CustomRoomJoinTeam&> OnCustomRoomJoinTeam;
  Event<const ::CustomRoomLeaveTeam&> OnCustomRoomLeaveTeam;

  Event<const ::TeamMemberJoined&> OnTeamMemberJoined;
  Event<const ::TeamMemberLeft&> OnTeamMemberLeft;
  Event<const ::TeamBrokeUp&> OnTeamBrokeUp;
  Event<const ::TeamMemberStateChanged&> OnTeamMemberStateChanged;
  Event<const ::TeamChatReceived&> OnTeamChatReceived;
  Event<const ::TeamMatchingStarted&> OnTeamMatchingStarted;
  Event<const ::TeamMatchingStartFailed&> OnTeamMatchingStartFailed;
  Event<const ::TeamCustomRoomCanceled&> OnTeamCustomRoomCanceled;
  Event<const ::TeamCustomRoomStarted&> OnTeamCustomRoomStarted;
  Event<const ::TeamCustomRoomFailed&> OnTeamCustomRoomFailed;
};

}  // namespace Qel
