#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "online/net/HomeResponse.h"
#include "online/user/IHomeSystem.h"
#include "proto/Forward.h"

namespace Qel {

// The player's home team: who is in it, what they have said, and what they are going to play. Only this class changes
// the team's record, after the player's own requests and the server's pushes. It raises its events once the record
// holds the change, so a screen needs no other source. It hands out copies, since a push may remove a member at any
// time. One of the home's managers.
class TeamManager final : public Singleton<TeamManager>, public IHomeSystem {
 public:
  using Member = ::common::HomeTeam_Member;

  Task<> Setup() override;
  bool IsReady() const override { return ready; }

  // --- The team. Without one, ids and counts are 0 and lists are empty ---

  bool IsTeaming() const { return TeamId() > 0; }
  int32_t TeamId() const;
  int64_t TeamCreateDate() const;
  int TeamMemberCount() const;
  const std::string& InvitationMessage() const { return invitationMessage; }
  bool IsTeamHost() const;
  bool IsHostPlayer(int64_t userId) const;
  std::optional<Member> GetMember(int64_t userId) const;
  bool IsPlayerReady(int64_t userId) const;
  std::vector<Member> TeamPlayerList() const;  // in the server's order
  bool IsSameGangInMember() const;             // two members have the same gang, so no battle can start
  bool CanUserVoiceChat() const { return TeamMemberCount() > 1; }
  // What the host has decided. A custom battle, or no decision, has the match id 0.
  ::enm::BattleMode BattleMode() const;
  int32_t MatchId() const;

  // --- Tuning. These throw ParamException while the tables are not loaded ---

  static int TeamIdMax();
  static int TeamIdNumOfDigits();
  static int TeamChatLogCountMax();
  static int TeamCountdownTime();
  static int TeamCountdownExtensionTime();
  static int TeamReadyTimeout();  // seconds after the countdown

  // --- Requests. A failure has shown its dialog, and changes nothing. The bools tell of success ---

  Task<bool> LoadTeamStatus();
  Task<bool> CreateTeam();
  Task<bool> LeaveTeam();
  // ERROR_HOME_TEAM_NOT_FOUND shows no dialog.
  Task<HomeResponse<::Home::JoinTeam_Res>> JoinTeamByInputId(int32_t teamId);
  Task<HomeResponse<::Home::JoinTeam_Res>> JoinTeamByTimeline(int32_t teamId, int64_t tweetUserId);
  Task<HomeResponse<::Home::JoinTeam_Res>> JoinTeamByUriScheme(int32_t teamId, std::string uri);
  Task<bool> SaveInvitationMessage(std::string text);

  Task<bool> ChangePreparationStatus(bool isReady);
  // Returns true if the player may start the battle alone; otherwise it only turns the player's ready flag over.
  Task<bool> ReadyBattle();
  // The host's choice for the team, which also makes the host ready.
  Task<bool> DecideBattleModeAsRankMatch(const ::Home::GetCurrentMatch_Res_RankMatch& match);
  Task<bool> DecideBattleModeAsFreeMatch(const ::Home::GetCurrentMatch_Res_FreeMatch& match);
  Task<bool> DecideBattleModeAsCustomBattle(const ::common::CustomBattleSettings& settings);
  Task<bool> DecideToJoinRoom(const std::string& roomId);

  // --- The player's own changes, after the server has taken them ---

  void ChangeOwnMemberData(const ::common::Character& gang);
  void ChangePlayerName(const std::string& name);
  void ChangeProfileIcon(int32_t iconId);
  // A matching begins or has failed, so nobody is ready any more.
  void ResetBattleReady();

  // --- The chat (TeamChat.cpp) ---

  // The oldest first, without emotes and reactions.
  std::vector<::common::TeamChat> TeamChatList() const;
  Task<bool> SendTeamChat(std::string message);  // TeamChatSender checks what a player has typed
  Task<bool> SendBattleChat(int32_t battleChatId);
  Task<bool> SendBattleEmotion(int32_t battleEmotionId);
  Task<bool> SendHomeReaction(int32_t reactionIndex);
  Task<bool> SendSystemChat(int32_t systemChatId);

  // --- Events ---

  Event<> OnTeamChanged;  // after each of the next four: it is another team, or none
  Event<> OnLoadTeamStatus;
  Event<> OnTeamCreated;
  Event<> OnTeamJoined;
  Event<> OnTeamLeaved;                                 // it is still the team
  Event<const ::common::TeamChat&> OnTeamChatReceived;  // the player's own too, and what the log doesn't keep
  Event<const Member&> OnTeamMemberJoined;
  Event<int64_t> OnTeamMemberLeft;
  Event<int64_t, int64_t> OnHostUserChanged;  // the new one, the old one
  Event<int64_t, bool> OnTeamMemberChangedPreparation;
  Event<int64_t, const std::string&> OnTeamMemberChangedName;
  Event<int64_t, int32_t> OnTeamMemberChangedIcon;
  Event<int64_t, const ::common::Character&> OnTeamMemberChangedGang;
  Event<int64_t, ::common::HomeTeam_MemberState> OnTeamMemberChangedState;
  Event<> OnTeamPrepared;                                                         // everybody is ready
  Event<int32_t, const std::string&, ::enm::MatchingMode> OnTeamMatchingStarted;  // the team's id, the ticket
  Event<const ::TeamMatchingStartFailed&> OnTeamMatchingStartFailed;
  Event<const ::TeamCustomRoomStarted&> OnTeamCustomRoomStarted;
  Event<const ::TeamCustomRoomCanceled&> OnTeamCustomRoomCanceled;
  Event<const ::TeamCustomRoomFailed&> OnTeamCustomRoomFailed;

 private:
  void OnCreate() override;
  void Clear();
  void Take(const ::common::HomeTeam& record, std::string message);
  Member* Find(int64_t userId) const;
  // Changes the member, if there is one, and raises the event that fits.
  void Apply(int64_t userId, const ::common::TeamMemberStateChangeData& data);

  Task<HomeResponse<::Home::JoinTeam_Res>> JoinTeamInternal(::Home::JoinTeam_Req request);
  Task<bool> ChangeOwnState(::common::TeamMemberStateChangeData data);

  void AddMember(const ::TeamMemberJoined& push);
  void RemoveMember(const ::TeamMemberLeft& push);
  void ChangeMember(const ::TeamMemberStateChanged& push);
  void ReceiveChat(const ::TeamChatReceived& push);

  Task<bool> SendTeamChatInternal(::common::TeamChat chat, bool dontShowLoading);
  void AddTeamChatLog(const ::common::TeamChat& chat);

  bool ready = false;
  int memberPushCount = 0;                   // an answer that one of them has overtaken is out of date
  std::shared_ptr<::common::HomeTeam> team;  // null without one
  std::string invitationMessage;
};

}  // namespace Qel
