#include "online/team/VoiceChatManager.h"

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/display/Display.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "online/platform/LocalVoiceService.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

const Registered<VoiceChatManager> registered;

// Fails if the home server refuses. The tokens must not reach the log.
Task<std::string> RequestLoginToken(int64_t userId) {
  ::Home::VivoxLogin::Req request;
  request.set_vivoxuserid(std::to_string(userId));
  const auto answer = co_await HomeRequest::I()->Send<::Home::VivoxLogin>(HomeRequestOption::InBackground(), request);
  if (answer.Failed()) throw answer.Cause();
  co_return answer.Body().vivoxlogintoken();
}

Task<std::string> RequestJoinToken(int64_t userId, std::string channel) {
  ::Home::VivoxJoin::Req request;
  request.set_vivoxuserid(std::to_string(userId));
  request.set_vivoxchannelid(std::move(channel));
  const auto answer = co_await HomeRequest::I()->Send<::Home::VivoxJoin>(HomeRequestOption::InBackground(), request);
  if (answer.Failed()) throw answer.Cause();
  co_return answer.Body().vivoxjointoken();
}

}  // namespace

int VoiceChatManager::ToAudioDeviceRate(float volume) {
  return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * 35 - 10);
}

std::string VoiceChatManager::ToChannelName(int32_t teamId, int64_t createDate) {
  return teamId == 0 ? "" : fmt::format("{}-{}", teamId, createDate);
}

Task<> VoiceChatManager::Setup() {
  if (std::exchange(isReady, true)) return {};
  if (!Platform::I()->voice) Platform::I()->voice = MakeOwn<LocalVoiceService>();
  AccountManager::AddConfigEventListener(this);
  if (AccountManager::I()) AccountManager::I()->CallConfigChanged(this);
  FollowTeam();
  FollowService();
  // A phone takes the microphone away from a program in the background, and from one behind another's window.
  Application::I()->pausedChanged.Add(this,
                                      [this](bool isPaused) { isPaused ? SuspendVoiceChat() : ResumeVoiceChat(); });
  Display::I()->focusGained.Add(this, &VoiceChatManager::ResumeVoiceChat);
  return {};
}

void VoiceChatManager::OnDestroy() {
  if (isReady) Platform::I()->voice->Logout();
}

void VoiceChatManager::FollowTeam() {
  const Ref<TeamManager> team = TeamManager::I();
  team->OnLoadTeamStatus.Add(this,
                             [this, team] { team->CanUserVoiceChat() ? TryJoinVoiceChat() : LeaveTeamVoiceChat(); });
  team->OnTeamJoined.Add(this, &VoiceChatManager::TryJoinVoiceChat);
  team->OnTeamMemberJoined.Add(this, [this](const auto&) { TryJoinVoiceChat(); });
  team->OnTeamLeaved.Add(this, &VoiceChatManager::LeaveTeamVoiceChat);
  team->OnTeamMemberLeft.Add(this, [this, team](int64_t) {
    if (!team->CanUserVoiceChat()) LeaveTeamVoiceChat();
  });
  HomeRequest::I()->ForgetUser.Add(this, &VoiceChatManager::SuspendVoiceChat);
}

void VoiceChatManager::FollowService() {
  IVoiceService& service = *Platform::I()->voice;
  service.participantAdded.Add(this, [this](int64_t userId) {
    members.insert(userId);
    OnVoiceChatMemberJoined(userId);
  });
  service.participantRemoved.Add(this, [this](int64_t userId) {
    members.erase(userId);
    OnVoiceChatMemberLeft(userId);
  });
  service.speechDetected.Add(this,
                             [this](int64_t userId, bool isDetected) { OnVoiceChatDetected(userId, isDetected); });
  service.channelLost.Add(this, &VoiceChatManager::SuspendVoiceChat);
}

void VoiceChatManager::CheckParamClient() {
  isVoiceChatValid = ParamClientCatalog::I()->IsVoiceChatEnabled();
  isVoiceChatValid ? TryJoinVoiceChat() : SuspendVoiceChat();
}

bool VoiceChatManager::CanUseVoiceChat() const {
  return isVoiceChatValid && isReady && TeamManager::I()->CanUserVoiceChat();
}

// --- The channel ---

void VoiceChatManager::TryJoinVoiceChat() {
  if (!members.empty() || !joining.IsDone() || !CanUseVoiceChat()) return;
  const bool mayAsk =
      !isRequestedPermission && !DeviceUtility::ShouldShowRequestPermissionRationale(Permission::Microphone);
  if (DeviceUtility::HasPermission(Permission::Microphone) || mayAsk) joining = JoinTeamVoiceChat().EndWith(this);
}

// After a failure, the team's next event tries again.
Task<> VoiceChatManager::JoinTeamVoiceChat() {
  if (!DeviceUtility::HasPermission(Permission::Microphone)) {
    isRequestedPermission = true;
    DeviceUtility::RequestPermission({std::string(Permission::Microphone)});
    co_await NextFrame();
    if (!DeviceUtility::HasPermission(Permission::Microphone)) co_return;
  }
  const Outcome<void> connected = co_await Try(Connect());
  if (connected) co_return;
  Disconnect();
  if (connected.FailedWith<std::exception>()) Log::Warning("no voice chat: {}", Log::Describe(connected.failure));
}

Task<> VoiceChatManager::Connect() {
  const Ref<IVoiceService> service = Platform::I()->voice.Get();
  const int64_t userId = UserManager::I()->UserId();
  const std::string name = UserManager::I()->User().profile().name();
  const std::string channel = ToChannelName(TeamManager::I()->TeamId(), TeamManager::I()->TeamCreateDate());
  const std::string loginToken = co_await RequestLoginToken(userId);
  co_await service->Login(userId, name, loginToken);
  const std::string joinToken = co_await RequestJoinToken(userId, channel);
  co_await service->JoinChannel(channel, joinToken);
  Log::Info("in the team's voice chat");
}

void VoiceChatManager::SuspendVoiceChat() {
  joining.Cancel();
  Disconnect();
}

void VoiceChatManager::ResumeVoiceChat() {
  if (!joining.IsDone()) return;  // the end of a pause and the focus come together
  SuspendVoiceChat();
  TryJoinVoiceChat();
}

void VoiceChatManager::LeaveTeamVoiceChat() {
  const bool wasInChannel = !members.empty();
  SuspendVoiceChat();
  if (!wasInChannel) return;  // keep a mute that was set outside the channel
  AccountManager::I()->config.voiceChat.isMuteTeamMembers = false;
  OnConfigChanged(AccountManager::I()->config);
}

void VoiceChatManager::Disconnect() {
  Platform::I()->voice->Logout();
  if (members.empty()) return;
  for (const int64_t userId : std::exchange(members, {})) OnVoiceChatMemberLeft(userId);
  OnVoiceChatLeaved();
}

// --- The settings ---

void VoiceChatManager::OnConfigChanged(const Config& config) {
  const Config::VoiceChat& voice = config.voiceChat;
  const bool hasChangedSelf = std::exchange(isMuteSelf, voice.isMuteSelf) != voice.isMuteSelf;
  const bool hasChangedMember = std::exchange(isMuteMember, voice.isMuteTeamMembers) != voice.isMuteTeamMembers;
  IVoiceService& service = *Platform::I()->voice;
  service.MuteMicrophone(isMuteSelf);
  service.MuteOthers(isMuteMember);
  service.SetVolumes(ToAudioDeviceRate(voice.volumeInputRate), ToAudioDeviceRate(voice.volumeOutputRate));
  for (const int64_t userId : std::set(members)) {
    if (!(UserManager::I()->IsMySelf(userId) ? hasChangedSelf : hasChangedMember)) continue;
    OnVoiceChatMute(userId, IsMuteUser(userId));
  }
}

bool VoiceChatManager::IsMuteUser(int64_t userId) const {
  return members.empty() || (UserManager::I()->IsMySelf(userId) ? isMuteSelf : isMuteMember);
}

void VoiceChatManager::SwitchVoiceChatMute() const {
  if (!isVoiceChatValid) return;
  bool& isMuted = AccountManager::I()->config.voiceChat.isMuteSelf;
  isMuted = !isMuted;
  AccountManager::I()->CallConfigChangedAll();
  AccountManager::I()->Save();  // whoever mutes themselves stays unheard after a restart too
}

}  // namespace Qel
