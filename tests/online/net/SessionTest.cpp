/*
 * Checks that a player's session outlasts restarts of the client and of the local server, and that
 * the configured addresses change together or stay as they are. The session cases log in, take one
 * side away, bring it back and then look at requests, pushes and dialogs. The last cases pass a
 * --home option to the engine and must clear it again, because it outlives a test.
 */
#include "engine/app/Option.h"
#include "proto/home_push.pb.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using SessionTest = HomeTest;

TEST_F(SessionTest, APlayerRegistersLogsInAndIsKnownAtTheNextStart) {
  const auto before = std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
  LogIn("ジン");
  EXPECT_EQ(user.profile().name(), "ジン");
  EXPECT_GE(ServerDateTime::I()->NowUnixTime(), before - 1);  // the engine's own calendar stands years earlier
  EXPECT_THAT(server->Listeners(), testing::ElementsAre(user.profile().userid()));

  Restart();
  Connect();
  // The name is given but not used: the player is already registered, so the stored account logs
  // in and keeps its first name.
  LogIn("another");
  EXPECT_EQ(user.profile().name(), "ジン");
}

TEST_F(SessionTest, ARestartOfTheServerCostsNothingButTheWait) {
  LogIn();
  HomeRequest::I()->dialogs = nullptr;
  server.reset();
  // This request is sent while no server runs. It has to stay pending through the retries until
  // StartServer lets it succeed.
  const auto asking = HomeRequest::I()->Send<::Home::GetGang>({});
  RunUntil([&] { return !HomeWebSocket::I()->IsOpen() && LogText().find("trying again") != std::string::npos; });

  StartServer();
  EXPECT_TRUE(Await(asking).Succeeded());
  // The badge push is sent just once, so the channel has to be open again before it.
  AwaitPushChannel();
  bool arrived = false;
  HomeWebSocket::I()->Push().OnBadgeEvent.Add(listener.Get(), [&] { arrived = true; });
  ::Push push;
  push.mutable_badgeevent();
  server->Push(user.profile().userid(), push);
  RunUntil([&] { return arrived; });
  // The new server has seen no login, so the old session went on.
  EXPECT_EQ(TimesSeen("login"), 0);
}

TEST_F(SessionTest, ARestartBetweenTwoRequestsIsNotEvenNoticed) {
  LogIn();
  server.reset();
  StartServer();
  Call<::Home::GetGang>();
  EXPECT_TRUE(dialogs->shown.empty());
}

TEST_F(SessionTest, AnOverrideMovesAllAddressesOrNone) {
  const Ref<NetworkConfig> config = NetworkConfig::I();
  config->OverrideStagingHost("h", {});
  // Without a port in the override, 443 is used even though TLS is off.
  EXPECT_EQ(config->WebSocketURI(), "ws://h:443/public/push/");
  config->OverrideStagingHost("h:8443:ignored", {.ssl = true});
  // Each of these also asks for selfSigned, so the checks below show that a refused override
  // leaves the flag untouched as well as the addresses.
  for (const char* bad : {"x:abc", "x:0", "x:65536", "x:", ":80", "", "x/y:80"}) {
    EXPECT_THROW(config->OverrideStagingHost(bad, {.selfSigned = true}), std::invalid_argument) << bad;
  }
  EXPECT_EQ(config->ServiceURI(), "https://h:8443");
  EXPECT_EQ(config->WebSocketURI(), "wss://h:8443/public/push/");
  EXPECT_EQ(MasterConfig::I()->MasterDataURI(), "https://h:8443/public/master_data/");
  EXPECT_FALSE(config->SelfSigned());
}

TEST_F(EngineTest, TheHomeOptionMeansTlsForEveryOtherMachine) {
  for (const auto& [home, expected] : {std::pair("127.0.0.1:81", "http://127.0.0.1:81"), {"h:81", "https://h:81"}}) {
    Restart();
    Qel::Option::Parse(std::vector<std::string>{"--home", home});
    EXPECT_EQ(SceneObject::Create("NetworkConfig")->Add<NetworkConfig>()->ServiceURI(), expected);
  }
  Qel::Option::Parse({});
}

TEST_F(EngineTest, AHomeOptionThatNamesNoServerStopsTheStart) {
  Qel::Option::Parse(std::vector<std::string>{"--home", "http://127.0.0.1:81"});
  EXPECT_THROW(Restart(), UsageError);
  Qel::Option::Parse({});
}

}  // namespace
}  // namespace Qel
