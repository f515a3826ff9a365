#pragma once

#include <set>

#include "core/Singleton.h"
#include "engine/object/Event.h"
#include "engine/task/Task.h"
#include "online/user/IHomeSystem.h"
#include "shell/settings/IConfigEventHandler.h"

namespace Qel {

// Lets the members of a home team talk, in the lobby and in their battles: it joins the team's channel as soon as there
// are two of them, and applies the player's voice settings. One of the home's managers.
class VoiceChatManager final : public Singleton<VoiceChatManager>, public IHomeSystem, public IConfigEventHandler {
 public:
  // Between the volume in the settings, from 0 to 1, and a device's adjustment.
  static int ToAudioDeviceRate(float volume);
  // Empty without a team.
  static std::string ToChannelName(int32_t teamId, int64_t createDate);

  Task<> Setup() override;
  bool IsReady() const override { return isReady; }
  void OnConfigChanged(const Config& config) override;

  // Switches voice chat on or off as the master data says. The lobby calls it at each start.
  void CheckParamClient();
  bool CanUseVoiceChat() const;

  bool IsJoiningMemberVoiceChat(int64_t userId) const { return members.contains(userId); }
  // Whether the player's settings mute that user, who may be the player. True for all while nobody is in the channel.
  bool IsMuteUser(int64_t userId) const;
  // The player's own microphone. It changes the settings and saves them.
  void SwitchVoiceChatMute() const;

  // About every member, the player too.
  Event<int64_t> OnVoiceChatMemberJoined;
  Event<int64_t> OnVoiceChatMemberLeft;
  Event<int64_t, bool> OnVoiceChatDetected;  // whether they speak
  Event<int64_t, bool> OnVoiceChatMute;
  Event<> OnVoiceChatLeaved;  // the player has left the channel

 private:
  void OnDestroy() override;
  void FollowTeam();
  void FollowService();

  void TryJoinVoiceChat();
  Task<> JoinTeamVoiceChat();
  Task<> Connect();
  // Leaves the channel, and keeps the mute of the team's members.
  void SuspendVoiceChat();
  // Joins the channel with a new connection, even if the player is still in it.
  void ResumeVoiceChat();
  // Leaves the channel, and ends the mute of the team's members, so that the next team is heard.
  void LeaveTeamVoiceChat();
  void Disconnect();

  bool isReady = false;
  bool isVoiceChatValid = false;
  bool isRequestedPermission = false;  // in this run
  bool isMuteSelf = false;
  bool isMuteMember = false;

  Task<> joining;
  std::set<int64_t> members;  // who is in the channel, while the player is
};

}  // namespace Qel
