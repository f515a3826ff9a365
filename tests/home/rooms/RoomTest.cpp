#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/lobby/Footer.h"
#include "home/rooms/CustomBattleRoom.h"
#include "home/rooms/CustomRoomIdInput.h"
#include "home/rooms/CustomRoomManager.h"
#include "minigame/UIMiniGame.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

RoomMembers::Member Player(int64_t userId, int32_t teamId = 0, bool watches = false) {
  RoomMembers::Member member;
  member.set_userid(userId);
  member.set_playername("P" + std::to_string(userId));
  member.set_teamid(teamId);
  member.set_audience(watches);
  return member;
}

::common::CustomRoom RoomOf(const std::vector<RoomMembers::Member>& members) {
  ::common::CustomRoom room;
  room.set_roomid("1234");
  room.set_revision(5);
  room.set_hostid(members[0].userid());
  for (const auto& member : members) *room.add_member() = member;
  return room;
}

// "T" heads the teams, "|" ends one, "_" is the gap and "S" heads the singles.
std::string Describe(const RoomMembers& members) {
  std::string rows;
  for (const RoomRow& row : members.Rows())
    rows += row.kind == RoomRow::Player ? std::to_string(row.member.userid()) : std::string(1, " T|_S"[row.kind]);
  return rows;
}

TEST(RoomMembersTest, TeamsComeFirstAndStayInTheirPlaces) {
  RoomMembers members;
  members.SetInfo(
      RoomOf({Player(1, 7), Player(2), Player(3, 9), Player(4, 7), Player(5, 0, true), Player(6, 9, true)}));
  EXPECT_EQ(Describe(members), "T14|36|_S2");
  members.Remove(1);
  members.Add(Player(8, 7));
  members.Add(Player(9, 0, true));
  EXPECT_EQ(Describe(members), "T48|36|_S2");
  EXPECT_EQ(std::pair(members.PlayerCount(), members.AudienceCount()), std::pair(4, 3));
  members.Remove(2);
  EXPECT_EQ(Describe(members), "T48|36|_");
  for (const int id : {3, 6, 4, 8, 77}) members.Remove(id);
  EXPECT_EQ(Describe(members), "");

  members.Add(Player(2));
  members.Add(Player(3, 9));
  EXPECT_EQ(Describe(members), "T3|_S2");
  members.Add(Player(3));
  EXPECT_EQ(Describe(members), "S23") << "who comes again has one row";
}

TEST(RoomMembersTest, OnlyAGapInTheRevisionsIsRefused) {
  RoomMembers members;
  members.SetInfo(RoomOf({Player(1)}));
  EXPECT_FALSE(members.TakeRevision(7));
  EXPECT_EQ(members.Room().revision(), 5);
  for (const int revision : {6, 6, 4, 5}) {
    EXPECT_TRUE(members.TakeRevision(revision));
    EXPECT_EQ(members.Room().revision(), revision);
  }
}

class RoomTest : public HomeScreenTest {
 protected:
  // The player and others, of whom the first is the host.
  void Open(std::vector<RoomMembers::Member> members) { Await(StartOpening(std::move(members))); }
  Task<> StartOpening(std::vector<RoomMembers::Member> members) {
    const auto adding =
        UIManagerExtension::Add<CustomBattleRoomPresenter>(Modal, HomeUI::RULE_CONFIRMATION_STANDBY_DIALOG, nullptr);
    Await(adding);
    screen = adding.Result();
    RoomHandler handler;
    handler.OnClosed = [this] {
      ends += "closed ";
      UIManagerExtension::Release(screen);
    };
    handler.GoBattle = [this](const auto& session, const auto&) { ends += session.playersessionid(); };
    screen->SetParameter(RoomOf(members)).SetHandler(std::move(handler));
    return screen->Run();
  }
  RoomMembers::Member Myself() const { return Player(account->UserId()); }
  void AwaitEnd() {
    RunUntil([this] { return !screen; });
  }
  template <class Edit>
  static void Change(Edit edit) {
    Receive([&](::Push& push) { edit(push)->set_roomid("1234"); });
  }
  static void Join(int64_t userId, int revision) {
    Change([=](::Push& push) {
      auto* joined = push.mutable_customroomjoinmember();
      *joined->mutable_joinmember() = Player(userId);
      joined->set_revision(revision);
      return joined;
    });
  }
  static void Start() {
    Change([](::Push& push) { return push.mutable_customroommatchingstarted(); });
  }
  bool CanStart() const { return screen->View()->startBattleButton->IsInteractable(); }
  std::string Players() const { return screen->View()->playerNumText->GetText(); }

  Ref<CustomRoomManager> manager = SceneObject::Create("CustomRoomManager")->Add<CustomRoomManager>();
  Ref<CustomBattleRoomPresenter> screen;
  std::string ends;
};

TEST_F(RoomTest, TheHostMayStartWithEnoughPlayersAndANewHostTakesOver) {
  Open({Player(7), Myself()});
  EXPECT_FALSE(CanStart()) << "only the host may";
  Change([this](::Push& push) {
    push.mutable_customroomleavemember()->set_leavemember(7);
    push.mutable_customroomleavemember()->set_newhostuserid(account->UserId());
    push.mutable_customroomleavemember()->set_revision(6);
    return push.mutable_customroomleavemember();
  });
  EXPECT_FALSE(CanStart());
  EXPECT_EQ(screen->View()->needPlayerNumText->GetText(), "1");
  Join(8, 7);
  EXPECT_TRUE(CanStart());
  EXPECT_FALSE(screen->View()->hostBalloonRoot->IsActive());
}

TEST_F(RoomTest, MissedChangesAreFetchedInTurn) {
  for (const int id : {19, 20, 21}) {
    Answer("syncCustomRoom",
           [id](::Home::Response& answer) { *answer.mutable_synccustomroom()->add_addmember() = Player(id); });
  }
  Open({Myself()});
  RunUntil([this] { return Players() == "2"; });  // with the one who came while the screen loaded
  Join(8, 8);
  Join(9, 12);
  RunUntil([this] { return TimesSeen("syncCustomRoom") == 3 && Players() == "6"; });
  Join(9, 13);
  Receive([](::Push& push) { push.mutable_customroomleavemember()->set_leavemember(8); });
  EXPECT_EQ(Players(), "6") << "one came twice, and one has left another room";
  Play("wait 0.1");
  EXPECT_EQ(TimesSeen("syncCustomRoom"), 3);
}

TEST_F(RoomTest, AFailedStartIsToldAndTheNextLeadsToTheBattleOnce) {
  Await(data->Bullet->Load(/*forceReload=*/false));
  Open({Myself(), Player(8), Player(9)});
  RunUntil([this] { return TimesSeen("syncCustomRoom") == 1; });
  Answer("syncCustomRoom", [](::Home::Response& answer) { answer.mutable_synccustomroom()->add_removemember(9); });
  Start();
  Change([](::Push& push) { return push.mutable_customroommatchingfailed(); });
  Play(R"(await "バトルを開始できませんでした。"; tap "Window/OK"; gone "Window/OK")");
  EXPECT_FALSE(FindObjectOfType<UIMiniGame>());
  EXPECT_EQ(Players(), "2") << "one has gone to the match";

  Answer("readyCustomRoom", [](::Home::Response& answer) { answer.mutable_readycustomroom(); });
  Answer("finishCustomRoom", [](::Home::Response& answer) { answer.mutable_finishcustomroom(); });
  Play(R"(tap "Start")");
  RunUntil([] { return bool(FindObjectOfType<UIMiniGame>()); });
  for (int i = 0; i < 2; ++i) {
    Change([](::Push& push) {
      push.mutable_customroommatchingcompleted()->mutable_gameliftsession()->set_playersessionid("seat");
      return push.mutable_customroommatchingcompleted();
    });
  }
  AwaitEnd();
  EXPECT_EQ(ends, "closed seat");
  EXPECT_FALSE(FindObjectOfType<UIMiniGame>());
}

TEST_F(RoomTest, ALostConnectionEndsARoomOfOneAndElseThePlayerJoinsAgain) {
  Open({Player(8), Myself()});
  Answer("joinCustomRoom", [this](::Home::Response& answer) {
    *answer.mutable_joincustomroom()->mutable_customroom() = RoomOf({Myself()});
  });
  HomeWebSocket::I()->OnConnect(false);
  HomeWebSocket::I()->OnConnect(true);
  RunUntil([this] { return Players() == "1"; });
  HomeWebSocket::I()->OnConnect(false);
  AwaitText("サーバーとの通信が切断されました");
  AwaitEnd();
  EXPECT_EQ(ends, "closed ");
  EXPECT_EQ(TimesSeen("leaveCustomRoom"), 0);
}

TEST_F(RoomTest, AConnectionThatIsLostWhileTheScreenLoadsClosesItToo) {
  const Task<> opening = StartOpening({Myself()});
  ASSERT_TRUE(screen->IsOpening());
  HomeWebSocket::I()->OnConnect(false);
  AwaitText("サーバーとの通信が切断されました");
  EXPECT_EQ(ends, "closed ");
}

TEST_F(RoomTest, WhoComesInWithoutAConnectionJoinsAgainOnceItIsBack) {
  Await(HomeWebSocket::I()->Close(/*clearUserId=*/true));
  Open({Myself()});
  Answer("joinCustomRoom", [this](::Home::Response& answer) {
    *answer.mutable_joincustomroom()->mutable_customroom() = RoomOf({Myself(), Player(8)});
  });
  HomeWebSocket::I()->Init(account->UserId());
  RunUntil([this] { return Players() == "2"; });
}

TEST_F(RoomTest, ADeviceThatSleepsLongerThanTheServerNeedsDoesNotWaitForTheBattleAgain) {
  Open({Myself(), Player(8)});
  Start();
  RunFrames(1, 1000);
  Start();
  AwaitEnd();
  AwaitText("時間内にバトルが始まりませんでした。");
  EXPECT_FALSE(FindObjectOfType<UIMiniGame>());
}

TEST_F(RoomTest, AfterAFailedStartALostConnectionStillCountsAndWhoCannotComeBackLeaves) {
  Open({Player(8), Myself()});
  Start();
  Change([](::Push& push) { return push.mutable_customroommatchingfailed(); });
  Play(R"(tap "Window/OK"; gone "Window/OK")");
  server->Inject({.on = "joinCustomRoom", .action = Fault::Result{::enm::ERROR_CUSTOM_ROOM_NOT_FOUND}});
  HomeWebSocket::I()->OnConnect(false);
  HomeWebSocket::I()->OnConnect(true);
  Play(R"(tap "Window/Cancel")");
  AwaitEnd();
  RunUntil([this] { return TimesSeen("leaveCustomRoom") == 1; });
}

TEST_F(RoomTest, TheBackKeyLeavesTheRoomUnlessTheServerRefuses) {
  server->Inject({.on = "leaveCustomRoom", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  Open({Myself()});
  Play(R"(key Escape; tap "Window/Cancel"; gone "Window/Cancel"; wait 0.1; key Escape)");
  AwaitEnd();
  EXPECT_EQ(ends, "closed ");
}

class OlderRoomTest : public RoomTest {};

TEST_F(OlderRoomTest, TheRowsTellWhoLeadsAndWhoWatches) {
  Await(manager->ShowCustomRoomView(RoomOf({Myself(), Player(8), Player(9, 0, true)}), /*isAudience=*/false));
  Play(R"(await "P8"; await "P9[観戦]"; await "2 / 36  + 1")");
  Receive([](::Push& push) { push.mutable_customroommatchingfailed()->set_roomid("1234"); });
  Play(R"(await "バトル開始に失敗しました"; tap "Window/OK"; gone "Window/OK"; tap "Close"; gone "P8")");
  EXPECT_EQ(TimesSeen("leaveCustomRoom"), 1);
}

TEST_F(OlderRoomTest, TheHostComesBackToTheStagesAndOnlyAGuestToTheFooter) {
  const auto footer = UIManagerExtension::Register<FooterPresenter>(Modal, HomeUI::FOOTER, nullptr);
  Await(footer);
  for (const bool isHost : {true, false}) {
    std::vector members = {Myself(), Player(8)};
    if (!isHost) std::ranges::reverse(members);
    Await(manager->ShowCustomRoomView(RoomOf(members), /*isAudience=*/false));
    Play(R"(tap "Close"; gone "Close")");
    EXPECT_EQ(footer.Result()->View()->IsVisible(), !isHost);
  }
}

TEST_F(OlderRoomTest, ATypedNumberLeadsToItsRoom) {
  Await(manager->JoinCustomRoom({.roomId = "12", .isAudience = true}));
  server->Inject({.on = "joinCustomRoom", .action = Fault::Result{::enm::ERROR_CUSTOM_ROOM_NOT_FOUND}});
  Answer("joinCustomRoom", [this](::Home::Response& answer) {
    *answer.mutable_joincustomroom()->mutable_customroom() = RoomOf({Player(8), Myself()});
  });
  Play(
      R"(tap "Submit"; tap "UINetworkDialog(Clone)/Cancel"; gone "UINetworkDialog(Clone)/Cancel"; tap "Submit"; await "P8[ホスト]"; gone "Submit")");
}

}  // namespace
}  // namespace Qel
