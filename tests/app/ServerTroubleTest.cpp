#include "app/states/StateIntroduction.h"
#include "app/states/StateMaintenance.h"
#include "engine/net/Reachability.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

using namespace testing;

// The device has an account.
class ServerTroubleTest : public GameTest {
 protected:
  ServerTroubleTest() {
    serverOptions.database = folder.path / "accounts.sqlite";
    StartServer();
    Launch();
    PlayUntil(&IsIn<StateIntroduction>);
    ::Home::Register::Req registration;
    registration.set_name("Joe");
    const auto registering = HomeRequest::I()->Send<::Home::Register>(registration);
    PlayUntil([&] { return registering.IsDone(); });
    const auto account = registering.Result();
    const Task<> storing = UserManager::I()->CreatedUser(account.Body().usercode(), account.Body().userid());
    PlayUntil([&] { return storing.IsDone(); });
  }

  void GoToTheDoor() {
    Launch();
    AwaitDoor();
  }

  void Refuse(std::string call, ::enm::Result result) { server->Inject({.on = call, .action = Fault::Result{result}}); }
};

TEST_F(ServerTroubleTest, APlayerWhomTheServerRefusesAMatchStaysInTheLobby) {
  GoToTheDoor();
  Play(R"(tap "Toggles/Battle"; tap "RankMatch"; tap "Window/Cancel"; gone "Footer/Cancel")");
  Play(R"(tap "Toggles/Battle"; await "RankMatch")");
  EXPECT_EQ(TimesSeen("startMatching"), 1);
}

TEST_F(ServerTroubleTest, AMaintenanceShowsItsTextUntilItEnds) {
  GoToTheDoor();
  server->StartMaintenance("Back at noon");
  Play(R"(tap "Toggles/Battle"; tap "Close")");
  PlayUntil(&IsIn<StateMaintenance>);
  AwaitText("ただいまメンテナンスを行っています");
  Play(R"(tap "OK"; await "Back at noon")");

  server->Inject({.on = "checkMaintenance", .action = Fault::Status{503, "A little longer"}});
  Play(R"(tap "OK"; await "A little longer")");
  EXPECT_TRUE(IsIn<StateMaintenance>());
  server->StartMaintenance("<html><title>Hidden</title><body><h1>Road works</h1> <p>all night<br");
  Play(R"(tap "OK")");
  AwaitText("Road works\nall night\n");
  EXPECT_THAT(ShownText(), Not(HasSubstr("Hidden")));
  server->StartMaintenance("http://127.0.0.1:1/");
  Play(R"(tap "Close"; await "接続に失敗しました")");

  // A check that fails in another way must not leave the player here.
  server->EndMaintenance();
  server->Inject({.on = "checkMaintenance", .action = Fault::Status{500, ""}});
  Play(R"(tap "Close"; tap "Retry")");
  EXPECT_EQ(AwaitDoor(), "Joe");
  EXPECT_FALSE(HomeRequest::I()->throwException);
}

TEST_F(ServerTroubleTest, ASessionThatEndsWhileTheLobbyLoadsIsToldOnce) {
  Launch();
  PlayUntil(&IsIn<StateHomeOnline>);
  server->EndSessions();
  Play(R"(tap "Close")");
  EXPECT_EQ(AwaitDoor(), "Joe");
}

TEST_F(ServerTroubleTest, AMaintenanceWithoutATextIsAskedAboutAtOnce) {
  Refuse("login", ::enm::ERROR_UNDER_HOME_MAINTENANCE);
  Launch();
  EXPECT_EQ(AwaitDoor(), "Joe");
  EXPECT_EQ(TimesSeen("checkMaintenance"), 1);
}

TEST_F(ServerTroubleTest, AnOldVersionIsSentToTheStoreAndTriesAgain) {
  Refuse("serverSource", ::enm::ERROR_VERSION_APP);
  Launch();
  Play(R"(await "Store"; tap "Close")");
  EXPECT_EQ(AwaitDoor(), "Joe");
}

TEST_F(ServerTroubleTest, ASilentServerTimesOutAndCanBeAskedAgain) {
  server->Inject({.on = "login", .times = 2, .action = Fault::Stream{.staysOpen = true}});
  const ptrdiff_t loginsBefore = TimesSeen("login");
  Launch();
  for (const int attempt : {1, 2}) {
    PlayUntil([&] { return TimesSeen("login") == loginsBefore + attempt; });
    RunFrames(1, 9);
  }
  Play(R"(tap "Retry")");
  EXPECT_EQ(AwaitDoor(), "Joe");
}

TEST_F(ServerTroubleTest, AServerThatIsGoneCostsOnlyTheWait) {
  Launch();
  server.reset();
  Play(R"(tap "Retry"; wait 1; await "Retry")");
  StartServer();
  Play(R"(tap "Retry")");
  EXPECT_EQ(AwaitDoor(), "Joe");

  server.reset();
  Play(R"(await "Offline")");
  StartServer();
  Play(R"(gone "Offline"; tap "Toggles/Battle"; await "RankMatch")");
}

TEST_F(ServerTroubleTest, AReplacedServerLeadsToTheTitleAndANewAccount) {
  GoToTheDoor();
  serverOptions.database.clear();
  StartServer();
  Play(R"(tap "Toggles/Battle"; tap "Close")");
  AwaitText("この端末のアカウントは使えなくなりました。");

  // The session may end in the midst of the registration too.
  Play(R"(tap "Start"; tap "Later")");
  server->EndSessions();
  SubmitName("Ann");
  Play(R"(tap "Close")");
  RegisterAs("Ann");
}

TEST_F(ServerTroubleTest, ALoginElsewhereIsToldAndCanBeTakenBack) {
  GoToTheDoor();
  PlayUntil([&] { return HomeWebSocket::I()->IsOpen(); });
  // What the server does to the first device when a second logs in.
  server->EndSessions();
  server->ClosePush(UserManager::I()->UserId(), "MULTIPLE_LOGIN");
  Play(R"(tap "この端末で続ける"; gone "Toggles/Battle")");
  EXPECT_EQ(AwaitDoor(), "Joe");
  PlayUntil([] { return HomeWebSocket::I()->IsOpen(); });

  // A session that ends without a word is found by the health check.
  OverrideReachability(NetworkReachability::ViaLocalAreaNetwork);
  server->EndSessions();
  RunFrames(1, UserManager::HealthCheckSeconds);
  Play(R"(tap "Close"; gone "Toggles/Battle")");
  EXPECT_EQ(AwaitDoor(), "Joe");
}

TEST_F(ServerTroubleTest, WhateverFailsOnTheWayHomeIsToldAndTriedAgain) {
  ::Home::Response withoutUser;
  withoutUser.mutable_header();
  withoutUser.mutable_login();
  for (const Fault& fault : {Fault{.on = "login", .action = Fault::Body{withoutUser.SerializeAsString()}},
                             Fault{.on = "getGang", .action = Fault::Status{502, ""}},
                             Fault{.on = "masterData", .action = Fault::Status{500, ""}},
                             Fault{.on = "content", .times = Fault::Always, .action = Fault::Status{404, ""}}}) {
    SCOPED_TRACE(fault.on);
    Launch();
    server->Inject(fault);
    Play(R"(await "Retry")");
    server->ClearFaults();
    Play(R"(tap "Retry")");
    EXPECT_EQ(AwaitDoor(), "Joe");
  }
}

}  // namespace
}  // namespace Qel
