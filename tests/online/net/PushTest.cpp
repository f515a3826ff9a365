/*
 * Checks the push channel against the local server: delivery, loss, reopening and closing for
 * good. Game time is stopped and the tests call Tick themselves, each tick passing 1 to the
 * channel, so heartbeats and new attempts come when a test asks for them. The fixture notes
 * changes of the connection and counts badge events, and its helpers wait until both the channel
 * and the server have reached the expected state.
 */
#include "engine/frame/Time.h"
#include "engine/net/Reachability.h"
#include "proto/home_push.pb.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;

// The s suffix keeps the zero byte at the end, which a plain C string would lose.
const std::string badge = "\xe2\x03\x00"s;

// It ticks the channel itself: game time stands still.
class PushTest : public HomeTest {
 protected:
  PushTest() {
    Time::SetScale(0);
    OverrideReachability(NetworkReachability::ViaLocalAreaNetwork);
    LogIn();
    // Added after LogIn has opened the channel, so `changes` starts with what the test itself
    // causes.
    channel->OnConnect.Add(listener.Get(), [this](bool up) { changes.push_back(up); });
    channel->Push().OnBadgeEvent.Add(listener.Get(), [this] { ++badges; });
  }

  void Tick(int count = 1) {
    for (int i = 0; i < count; ++i) channel->Tick(1);
  }
  void AwaitLoss() {
    // The server's side must be gone too, or a later AwaitPushChannel could take the old listener
    // for the new one.
    RunUntil([&] { return !channel->IsOpen() && server->Listeners().empty(); });
  }
  void ExpectAPushToArrive() {
    const int before = badges;
    server->PushMessage(HomeServer::Everybody, badge);
    RunUntil([&] { return badges == before + 1; });
  }
  void ExpectTheNextTickToReopen() {
    AwaitLoss();
    Tick();
    AwaitPushChannel();
    ExpectAPushToArrive();
  }
  void ExpectItToStayClosed() {
    AwaitLoss();
    const auto attempts = TimesSeen("push");
    Tick(3);
    // Game time stands still, so a tenth of a second of real time is given for an unwanted attempt
    // to reach the server.
    RunUntil([end = Time::Real() + 0.1] { return Time::Real() > end; });
    EXPECT_EQ(TimesSeen("push"), attempts);
    EXPECT_FALSE(channel->IsOpen());
  }

  const Ref<HomeWebSocket> channel = HomeWebSocket::I();
  std::vector<bool> changes;
  int badges = 0;
};

TEST_F(PushTest, APushIsItsTypedEventInTheFrameThatReadsIt) {
  std::string title;
  channel->Push().OnNotification.Add(listener.Get(),
                                     [&](const ::Notification& notice) { title = notice.remote().title(); });
  ::Push push;
  push.mutable_notification()->mutable_remote()->set_title("Hello");
  // Written by the server's thread before the call returns, so it waits in the socket.
  const std::string bytes = push.SerializeAsString();
  // The length fits into one byte because the message is shorter than 126 bytes.
  server->PushStream(HomeServer::Everybody, "\x82"s + static_cast<char>(bytes.size()) + bytes);
  server->Listeners();
  RunFrames(1);
  EXPECT_EQ(title, "Hello");
}

TEST_F(PushTest, WhatCannotBeUsedIsDroppedAndTheChannelGoesOn) {
  channel->Push().OnTeamBrokeUp.Add(listener.Get(), [] { throw std::runtime_error("a listener fails"); });
  ::Push brokeUp;
  brokeUp.mutable_teambrokeup();
  server->Push(HomeServer::Everybody, brokeUp);
  server->PushMessage(HomeServer::Everybody, "\xff\xff");
  server->PushMessage(HomeServer::Everybody, "");
  server->PushMessage(HomeServer::Everybody, "\xfa\x7f\x00"s);  // a kind of a later version
  server->PushStream(HomeServer::Everybody, "\x81\x02hi");
  server->PushStream(HomeServer::Everybody, "\x02\x01\xe2\x00\x01\x03\x80\x01\x00"s);  // a badge in three fragments
  // The badge was sent last, so its arrival shows that everything before it has been dealt with.
  RunUntil([&] { return badges == 1; });
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("a listener fails")));
  EXPECT_THAT(changes, ElementsAre());
}

TEST_F(PushTest, ABrokenStreamCostsTheConnectionUntilTheNextTick) {
  // The first frame announces 0x40000000 bytes, which is 1 GiB, and the second is text that is not
  // UTF-8. The third announces nine bytes and brings four; that alone would leave the channel
  // waiting, so the server also drops the connection.
  for (const std::string& bytes : {"\x82\x7f\0\0\0\0\x40\0\0\0"s, "\x81\x01\xff"s, "\x82\x09half"s}) {
    server->PushStream(HomeServer::Everybody, bytes);
    if (bytes.ends_with("half")) server->DropPush(HomeServer::Everybody);
    ExpectTheNextTickToReopen();
  }
  EXPECT_THAT(changes, ElementsAre(false, true, false, true, false, true));
}

TEST_F(PushTest, AnUnansweredHeartbeatDropsTheConnection) {
  bool answered = false;
  channel->Push().OnReHeartbeat.Add(listener.Get(), [&] { answered = true; });
  Tick(30);
  RunUntil([&] { return answered; });

  server->Inject({.on = "heartbeat"});
  Tick(30);
  RunUntil([&] { return TimesSeen("heartbeat") == 2; });
  EXPECT_TRUE(channel->IsOpen());
  // The connection outlasts the thirty ticks that send the second heartbeat, and the next tick
  // without an answer ends it.
  Tick();
  EXPECT_THAT(changes, ElementsAre(false));
  ExpectTheNextTickToReopen();
  // The unanswered heartbeat belonged to the old connection and must not count against the new
  // one.
  Tick();
  EXPECT_TRUE(channel->IsOpen());
}

TEST_F(PushTest, OnlyALoginElsewhereKeepsItClosed) {
  server->ClosePush(HomeServer::Everybody, "restarting");
  ExpectTheNextTickToReopen();
  server->ClosePush(HomeServer::Everybody, "MULTIPLE_LOGIN");
  ExpectItToStayClosed();
}

TEST_F(PushTest, ANewWayToTheNetworkMeansANewConnection) {
  // Init on an open channel adds no change of its own to the list checked below.
  channel->Init(user.profile().userid());
  OverrideReachability(NetworkReachability::ViaCarrierDataNetwork);
  ExpectTheNextTickToReopen();
  EXPECT_THAT(changes, ElementsAre(false, true));
}

TEST_F(PushTest, AnAttemptIsGivenUpQuietlyAfterTwoSeconds) {
  // Closed with false, the channel reopens at a tick; closed with true, it stays closed until the
  // next Init.
  Await(channel->Close(false));
  server->Inject({.on = "push", .action = Fault::Stream{.staysOpen = true}});
  Tick(2);
  // The first "push" was that of LogIn, so the second is this attempt.
  RunUntil([&] { return TimesSeen("push") == 2; });
  RunFrames(1, 2);
  ExpectTheNextTickToReopen();
  EXPECT_THAT(changes, ElementsAre(false, true));
}

TEST_F(PushTest, ClosingDuringAnAttemptLeavesNothingOpen) {
  Await(channel->Close(false));
  // The delay keeps the attempt under way while Close is called.
  server->Inject({.on = "push", .delay = 20ms});
  Tick();
  RunUntil([&] { return TimesSeen("push") == 2; });
  Await(channel->Close(true));
  ExpectItToStayClosed();
}

TEST_F(PushTest, AListenerMayCloseItAndALoginMayFollowAtOnce) {
  Task<> closing;
  // All of this runs while the channel is still delivering the badge: two closes, a login and a
  // tick. Together they must amount to one loss and one opening.
  const ListenerId once = channel->Push().OnBadgeEvent.Add(listener.Get(), [&] {
    closing = channel->Close(true);
    channel->Close(true).Ignore();
    channel->Init(user.profile().userid());
    Tick();
  });
  ExpectAPushToArrive();
  // Otherwise the badge sent after the reopening would close the channel again.
  channel->Push().OnBadgeEvent.Remove(once);
  Await(closing);
  ExpectTheNextTickToReopen();
  EXPECT_THAT(changes, ElementsAre(false, true));
}

TEST_F(PushTest, ReportsGoOutOnlyWhileItIsOpen) {
  const auto isSent = [this](std::string report) {
    const Task<bool> sending = channel->SendBugReport(std::move(report));
    Await(sending);
    return sending.Result();
  };
  EXPECT_TRUE(isSent("one"));
  EXPECT_TRUE(isSent("two"));
  RunUntil([&] { return server->BugReports().size() == 2; });
  Await(channel->Destroy());
  EXPECT_FALSE(isSent("three"));
  ExpectItToStayClosed();
  EXPECT_THAT(server->BugReports(), ElementsAre("one", "two"));
}

}  // namespace
}  // namespace Qel
