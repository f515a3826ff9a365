#pragma once

#include <map>

#include "online/team/TeamManager.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class TeamChatBalloon;
class Template;

// Nobody is ready any more when one of these comes.
struct TeamHandler : ViewHandler {
  std::function<void(const std::string& matchingTicket, ::enm::MatchingMode)> OnTeamMatchingStarted =
      [](const std::string&, ::enm::MatchingMode) {};
  std::function<void(const ::TeamMatchingStartFailed&)> OnTeamMatchingStartFailed =
      [](const ::TeamMatchingStartFailed&) {};
  std::function<void(const ::TeamCustomRoomStarted&)> OnTeamCustomRoomStarted = [](const ::TeamCustomRoomStarted&) {};
  std::function<void(const ::TeamCustomRoomCanceled&)> OnTeamCustomRoomCanceled = [](const ::TeamCustomRoomCanceled&) {
  };
  std::function<void(const ::TeamCustomRoomFailed&)> OnTeamCustomRoomFailed = [](const ::TeamCustomRoomFailed&) {};
};

// The player's home team on the lobby's street: the members' gangs, what floats above them, what they say and do there,
// and the countdown to their battle. It follows TeamManager from its opening on, for as long as the lobby lives.
class TeamPresenter final : public UnitPresenter<BaseView, TeamHandler> {
 private:
  using Member = TeamManager::Member;

  LoadSet RequiredMasterData() const override;
  void Setup() override { FollowStarts(); }
  Task<> Prepare() override;
  bool IsSupportBackKey() const override { return false; }

  void FollowMembers();
  void FollowStarts();
  // Brings the street in line with these members. Without any, only the player's own gang stays.
  void ShowTeam(const std::vector<Member>& members);
  void ShowMember(const Member& member);
  void RemoveMember(int64_t userId);
  // Null if that user isn't in the team.
  Ref<TeamChatBalloon> GetBalloon(int64_t userId) const;
  void ShowChat(const ::common::TeamChat& chat) const;

  Task<> CountDown();
  void CancelCountdown() const { countdown.Cancel(); }

  AssetRef<Template> balloonTemplate;
  std::map<int64_t, Ref<TeamChatBalloon>> balloons;  // by user
  Task<> chatScreen;
  Task<> countdown;
};

}  // namespace Qel
