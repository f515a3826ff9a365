/*
 * Drives the voice chat manager inside a logged-in home session and checks which events it raises
 * and in what order. The fixture's callbacks append words to one shared log. Tests bring a mate in
 * or out by handing a push to the socket's handler, or signal a lost channel or a gained focus,
 * and then wait for the log to fill. Taking the words empties the log, so an expectation covers
 * just what came after the one before it.
 */
#include "engine/app/Option.h"
#include "engine/display/Display.h"
#include "engine/platform/Platform.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/team/TeamManager.h"
#include "online/team/VoiceChatManager.h"
#include "online/user/UserManager.h"
#include "proto/home_push.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "shell/settings/AccountManager.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using namespace testing;

constexpr int64_t Mate = 2'000'005;

class VoiceChatTest : public HomeTest {
 protected:
  // The user is logged in before the team and voice managers are set up, and the listeners are
  // added before the team is created, so that no event from then on is missed.
  VoiceChatTest() {
    LogIn();
    SceneObject::Create("UserManager")->Add<UserManager>()->LogIn(user);
    account->Setup();
    RunUntil([this] { return account->IsReady(); });
    GiveRows(*ParamClientCatalog::I(), {R"(name: "VOICECHAT_ENABLE" param01: 1.9)"});
    Await(team->Setup());
    Await(voices->Setup());
    voices->OnVoiceChatMemberJoined.Add(listener.Get(), [this](int64_t) { log.push_back("joined"); });
    voices->OnVoiceChatMemberLeft.Add(listener.Get(), [this](int64_t) { log.push_back("left"); });
    voices->OnVoiceChatDetected.Add(listener.Get(),
                                    [this](int64_t, bool speaks) { log.push_back(speaks ? "speaks" : "silent"); });
    voices->OnVoiceChatMute.Add(listener.Get(),
                                [this](int64_t, bool muted) { log.push_back(muted ? "muted" : "unmuted"); });
    voices->OnVoiceChatLeaved.Add(listener.Get(), [this] { log.push_back("closed"); });
    Await(team->CreateTeam());
    voices->CheckParamClient();
  }
  ~VoiceChatTest() override { Option::Parse({}); }

  void FriendComes(bool comes) const {
    ::Push push;
    if (comes) {
      push.mutable_teammemberjoined()->set_teamid(team->TeamId());
      push.mutable_teammemberjoined()->mutable_joinmember()->set_userid(Mate);
    } else {
      push.mutable_teammemberleft()->set_teamid(team->TeamId());
      push.mutable_teammemberleft()->set_leavemember(Mate);
      push.mutable_teammemberleft()->set_newhostuserid(UserManager::I()->UserId());
    }
    HomeWebSocket::I()->Push().Handle(push);
  }
  std::vector<std::string> NextEvents(size_t count) {
    // Waits for at least this many words, so a surplus one that has come by then is returned too
    // and fails the caller's ElementsAre.
    RunUntil([&] { return log.size() >= count; });
    return std::exchange(log, {});
  }

  Ref<AccountManager> account = SceneObject::Create("AccountManager")->Add<AccountManager>();
  Ref<TeamManager> team = SceneObject::Create("TeamManager")->Add<TeamManager>();
  Ref<VoiceChatManager> voices = SceneObject::Create("VoiceChatManager")->Add<VoiceChatManager>();
  Own<Object> listener = MakeOwn<Object>();
  std::vector<std::string> log;
};

TEST_F(VoiceChatTest, TheTeamTalksWhileThereAreTwoOfThem) {
  Option::Parse(std::array<std::string, 1>{"--speaks=0,1"});
  EXPECT_FALSE(voices->CanUseVoiceChat()) << "the player is alone";
  FriendComes(true);
  EXPECT_THAT(NextEvents(2), ElementsAre("joined", "speaks"));
  EXPECT_TRUE(voices->IsJoiningMemberVoiceChat(UserManager::I()->UserId()));

  // A speaking player who mutes himself also falls silent, hence two events here.
  voices->SwitchVoiceChatMute();
  EXPECT_THAT(NextEvents(2), ElementsAre("muted", "silent"));
  EXPECT_TRUE(account->config.voiceChat.isMuteSelf);
  voices->SwitchVoiceChatMute();
  EXPECT_THAT(NextEvents(1), ElementsAre("unmuted"));

  account->config.voiceChat.isMuteTeamMembers = true;
  FriendComes(false);
  EXPECT_THAT(NextEvents(2), ElementsAre("left", "closed"));
  EXPECT_FALSE(account->config.voiceChat.isMuteTeamMembers) << "the next team may be heard";
}

TEST_F(VoiceChatTest, ALostChannelIsJoinedAgainWithTheFocusAndKeepsTheMutes) {
  FriendComes(true);
  EXPECT_THAT(NextEvents(1), ElementsAre("joined"));
  account->config.voiceChat.isMuteTeamMembers = true;
  // The loss closes the channel without ending the team, so unlike a mate's leaving it must not
  // reset the mute of the members.
  Platform::I()->voice->channelLost();
  EXPECT_THAT(NextEvents(2), ElementsAre("left", "closed"));
  Display::I()->focusGained();
  EXPECT_THAT(NextEvents(1), ElementsAre("joined"));
  // The channel is up this time, yet the focus leaves and joins it anew. That makes three logins:
  // the first join, the one after the loss and this one.
  Display::I()->focusGained();
  EXPECT_THAT(NextEvents(3), ElementsAre("left", "closed", "joined"));
  EXPECT_EQ(TimesSeen("vivoxLogin"), 3);
  EXPECT_TRUE(account->config.voiceChat.isMuteTeamMembers) << "it is still the same team";
}

TEST_F(VoiceChatTest, AFailedLoginIsTriedAgainWithTheTeamsNextEvent) {
  server->Inject({.on = "vivoxLogin", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  FriendComes(true);
  // The empty request queue shows that the failed answer is back; looking at the log sooner would
  // prove nothing.
  RunUntil([this] { return TimesSeen("vivoxLogin") == 1 && HomeRequest::I()->IsEmpty(); });
  EXPECT_THAT(log, IsEmpty());
  // The mate was only pushed to the client, so the status fetched from the server gives no reason
  // to join.
  Await(team->LoadTeamStatus());
  EXPECT_EQ(TimesSeen("vivoxJoin"), 0) << "the server knows of nobody else";
  FriendComes(true);
  EXPECT_THAT(NextEvents(1), ElementsAre("joined"));
}

TEST(VoiceChatVolumeTest, FitsTheDevices) {
  EXPECT_EQ(VoiceChatManager::ToAudioDeviceRate(0.3f), 0);
  // Agrees with a straight line from 0 at 0.3 to 25 at 1: 0.5 / 0.7 * 25 = 17.86, rounded to 18.
  EXPECT_EQ(VoiceChatManager::ToAudioDeviceRate(0.8f), 18);
  EXPECT_EQ(VoiceChatManager::ToAudioDeviceRate(1.5f), 25);
  EXPECT_EQ(VoiceChatManager::ToAudioDeviceRate(-1), -10);
}

}  // namespace
}  // namespace Qel
