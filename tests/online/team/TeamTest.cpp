/*
 * Checks the client's picture of a team, which answers to its own requests and pushes about the
 * others both change. The fixture logs in, sets up the TeamManager and writes each event it raises
 * into `log`, so that tests can compare events and their order. Answer prepares the server's reply
 * to the next call of a name, while Receive hands a push straight to the handler. Join has to come
 * before tests that need a team.
 */
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/team/TeamChatSender.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "proto/home_push.pb.h"
#include "proto/tables/NgWord.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using namespace testing;

constexpr int32_t Id = 42;
constexpr int64_t Host = 2'000'001, Friend = 2'000'002, Stranger = 2'000'003;

// The test plays the other members: it writes the server's answers and pushes.
class TeamTest : public HomeTest {
 protected:
  TeamTest() {
    LogIn();
    SceneObject::Create("UserManager")->Add<UserManager>()->LogIn(user);
    self = user.profile().userid();
    // param01 bounds the team ids, and param02 is the number of chat messages kept, here three.
    GiveRows(*ParamAllCatalog::I(), {R"(name: "HOME_TEAM" param01: 99999.9 param02: 3)"});
    Await(team->Setup());
    team->OnTeamMemberChangedPreparation.Add(listener.Get(), [this](int64_t member, bool ready) {
      log.push_back(fmt::format("{} {}", member, ready ? "ready" : "not ready"));
    });
    team->OnTeamPrepared.Add(listener.Get(), [this] { log.push_back("prepared"); });
    team->OnHostUserChanged.Add(listener.Get(), [this](int64_t next, int64_t previous) {
      log.push_back(fmt::format("{} hosts after {}", next, previous));
    });
    team->OnTeamMemberLeft.Add(listener.Get(),
                               [this](int64_t member) { log.push_back(fmt::format("{} left", member)); });
    team->OnTeamChatReceived.Add(listener.Get(), [this] { log.push_back("chat"); });
  }

  // The next call of this name gets the answer that `fill` writes.
  template <class Fill>
  void Answer(const std::string& call, Fill fill) {
    ::Home::Response answer;
    // Touching the header makes it present in the message although its fields keep their defaults.
    answer.mutable_header();
    fill(answer);
    server->Inject({.on = call, .action = Fault::Body{answer.SerializeAsString()}});
  }
  // The gang ids matter for IsSameGangInMember, so Join gives its three members different ones.
  static void AddMember(::common::HomeTeam& record, int64_t userId, int gangId) {
    auto& member = *record.add_member();
    member.set_userid(userId);
    member.mutable_gang()->set_id(gangId);
  }
  // The player's team, with Host and Friend in it.
  void Join() {
    Answer("joinTeam", [this](::Home::Response& answer) {
      ::common::HomeTeam& record = *answer.mutable_jointeam()->mutable_team();
      record.set_teamid(Id);
      record.set_hostid(Host);
      AddMember(record, Host, 1);
      AddMember(record, Friend, 2);
      AddMember(record, self, 3);
    });
    ASSERT_TRUE(Await(team->JoinTeamByInputId(Id)).Succeeded());
  }
  // Returns what the push and its predecessors have raised.
  std::vector<std::string> Receive(const std::function<void(::Push&)>& fill) {
    ::Push push;
    fill(push);
    // The push skips the socket, so its events have been raised when Handle returns.
    HomeWebSocket::I()->Push().Handle(push);
    // Hands out the log and empties it, so the next push is judged by its own events, provided
    // that nothing else was raised in between.
    return std::exchange(log, {});
  }
  auto Leaves(int64_t member, int64_t newHost) {
    return Receive([&](::Push& push) {
      push.mutable_teammemberleft()->set_teamid(Id);
      push.mutable_teammemberleft()->set_leavemember(member);
      push.mutable_teammemberleft()->set_newhostuserid(newHost);
    });
  }
  auto Changes(int64_t member, const std::function<void(::common::TeamMemberStateChangeData&)>& fill,
               bool teamPrepared = false) {
    return Receive([&](::Push& push) {
      push.mutable_teammemberstatechanged()->set_sourceuserid(member);
      // `fill` may leave the data empty; the push then tells only whether the whole team is
      // prepared.
      fill(*push.mutable_teammemberstatechanged()->mutable_data());
      push.mutable_teammemberstatechanged()->set_teamprepared(teamPrepared);
    });
  }
  auto Says(const std::string& message, int32_t teamId = Id) {
    return Receive([&](::Push& push) {
      push.mutable_teamchatreceived()->set_teamid(teamId);
      push.mutable_teamchatreceived()->mutable_chat()->set_message(message);
    });
  }
  std::vector<std::string> Chat() {
    std::vector<std::string> messages;
    for (const auto& chat : team->TeamChatList()) messages.push_back(chat.message());
    return messages;
  }

  const Ref<TeamManager> team = SceneObject::Create("TeamManager")->Add<TeamManager>();
  int64_t self = 0;
  std::vector<std::string> log;
};

TEST_F(TeamTest, TheMembersReadyFlagsFollowThePushes) {
  Join();
  EXPECT_THAT(Changes(Friend, [](auto& data) { data.set_preparation(true); }),
              ElementsAre(fmt::format("{} ready", Friend)));
  EXPECT_TRUE(team->IsPlayerReady(Friend));
  // A push about someone outside the team is ignored as a whole, including its word that the team
  // is prepared.
  EXPECT_THAT(Changes(Stranger, [](auto& data) { data.set_preparation(true); }, /*teamPrepared=*/true), IsEmpty());
  EXPECT_THAT(Changes(Host, [](auto&) {}, /*teamPrepared=*/true), ElementsAre("prepared"));

  // The host leaves, and the new one has decided nothing yet.
  EXPECT_THAT(Leaves(Host, Friend),
              ElementsAre(fmt::format("{} left", Host), fmt::format("{} hosts after {}", Friend, Host),
                          fmt::format("{} not ready", Friend)));
  // Stranger isn't a member and Friend is the host already, so nothing changes.
  EXPECT_THAT(Leaves(Stranger, Friend), IsEmpty());
  // The leaving member is unknown here too, but the new host still counts.
  EXPECT_THAT(Leaves(Stranger, self), ElementsAre(fmt::format("{} hosts after {}", self, Friend)));
  EXPECT_TRUE(team->IsTeamHost());
  EXPECT_EQ(team->TeamMemberCount(), 2);
}

TEST_F(TeamTest, AMemberJoinsOnce) {
  Join();
  ::Push push;
  push.mutable_teammemberjoined()->set_teamid(Id);
  push.mutable_teammemberjoined()->mutable_joinmember()->set_userid(Stranger);
  push.mutable_teammemberjoined()->mutable_joinmember()->mutable_gang()->set_id(1);
  EXPECT_FALSE(team->IsSameGangInMember());
  // The same push twice adds one member: three and Stranger make four. Stranger's gang 1 is also
  // Host's, so the team now has a double.
  for (int i = 0; i < 2; ++i) HomeWebSocket::I()->Push().Handle(push);
  EXPECT_EQ(team->TeamMemberCount(), 4);
  EXPECT_TRUE(team->IsSameGangInMember());
}

TEST_F(TeamTest, AnAnswerThatAPushHasOvertakenIsAskedForAgain) {
  Answer("joinTeam", [this](::Home::Response& answer) {
    ::common::HomeTeam& record = *answer.mutable_jointeam()->mutable_team();
    record.set_teamid(Id);
    AddMember(record, Friend, 2);
    AddMember(record, self, 3);
  });
  // Not awaited yet, so that the push below comes in while the request is under way. The prepared
  // answer still lists Friend and is out of date by then.
  const auto joining = team->JoinTeamByInputId(Id);
  Leaves(Friend, self);  // from a team that the client doesn't know yet
  // Prepared before Await lets the join go on, because the client asks for the team anew once it
  // sees that the first answer is stale.
  Answer("getTeam", [this](::Home::Response& answer) {
    answer.mutable_getteam()->mutable_team()->set_teamid(Id);
    AddMember(*answer.mutable_getteam()->mutable_team(), self, 3);
  });
  Await(joining);
  // Only the player is left; a count of 2 would mean that the stale answer had won.
  EXPECT_EQ(team->TeamMemberCount(), 1);

  // Both a push and a local reset can overtake an answer. In either case the late "ready" must not
  // be applied over the newer state.
  const std::function<void()> events[] = {[this] { Leaves(Friend, self); }, [this] { team->ResetBattleReady(); }};
  for (const auto& happen : events) {
    Answer("changeTeamMemberState", [](auto& answer) { answer.mutable_changeteammemberstate(); });
    const auto changing = team->ChangePreparationStatus(true);
    happen();  // and the player is no longer ready
    Answer("getTeam", [this](::Home::Response& answer) {
      answer.mutable_getteam()->mutable_team()->set_teamid(Id);
      AddMember(*answer.mutable_getteam()->mutable_team(), self, 3);
    });
    Await(changing);
    EXPECT_FALSE(team->IsPlayerReady(self));
  }
}

TEST_F(TeamTest, AMemberWhoChangesAllTheTimeKeepsNobodyOutOfTheLobby) {
  Join();
  // Nine answers are more than the client may use, so the count below shows its own limit and not
  // a lack of answers.
  for (int count = 0; count < 9; ++count) {
    Answer("getTeam", [](::Home::Response& answer) {
      answer.mutable_getteam()->mutable_team()->set_teamid(Id);
      AddMember(*answer.mutable_getteam()->mutable_team(), Friend, 2);
    });
  }
  const auto loading = team->LoadTeamStatus();
  RunUntil([&] {
    // Each check of the condition brings another change, so every answer is overtaken before it
    // can be used.
    Changes(Friend, [](auto& data) { data.set_preparation(true); });
    return loading.IsDone();
  });
  // After the fifth request the client stops asking, and the loading ends in spite of further
  // changes.
  EXPECT_EQ(std::ranges::count(server->Seen(), "getTeam"), 5);
}

TEST_F(TeamTest, TheHostsLastDecisionCounts) {
  Join();
  Changes(Host, [](auto& data) { data.mutable_preparationhost()->mutable_rankbattlesettings()->set_rankmatchiid(7); });
  EXPECT_EQ(std::pair(team->BattleMode(), team->MatchId()), std::pair(::enm::BATTLE_MODE_RANK, 7));
  Changes(Host, [](auto& data) { data.mutable_preparationhost()->mutable_freebattlesettings()->set_freematchiid(8); });
  EXPECT_EQ(std::pair(team->BattleMode(), team->MatchId()), std::pair(::enm::BATTLE_MODE_FREE, 8));
  // A custom battle has no match id, so the 8 of the free battle must go back to 0.
  Changes(Host, [](auto& data) { data.mutable_preparationhost()->mutable_custombattlesettings(); });
  EXPECT_EQ(std::pair(team->BattleMode(), team->MatchId()), std::pair(::enm::BATTLE_MODE_CUSTOM, 0));
}

TEST_F(TeamTest, ThePlayersOwnChangeCountsOnceTheServerHasTakenIt) {
  Join();
  server->Inject({.on = "changeTeamMemberState", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  EXPECT_FALSE(Await(team->ChangePreparationStatus(true)));
  // The server refused the change, so neither the flag nor an event may show it.
  EXPECT_THAT(log, IsEmpty());

  Answer("changeTeamMemberState", [](auto& answer) { answer.mutable_changeteammemberstate()->set_teamprepared(true); });
  EXPECT_FALSE(Await(team->ReadyBattle()));
  // The test sends no push here: both events come from the server's answer to the player's own
  // call, first the member's and then the team's.
  EXPECT_THAT(log, ElementsAre(fmt::format("{} ready", self), "prepared"));
  EXPECT_TRUE(team->IsPlayerReady(self));
}

TEST_F(TeamTest, WhoLeavesIsToldBeforeTheTeamIsGone) {
  Join();
  int32_t idWhileLeaving = 0;
  // The listener reads the id during the event, which must therefore be raised before the team is
  // cleared.
  team->OnTeamLeaved.Add(listener.Get(), [&] { idWhileLeaving = team->TeamId(); });
  Answer("leaveTeam", [](auto& answer) { answer.mutable_leaveteam(); });
  EXPECT_TRUE(Await(team->LeaveTeam()));
  EXPECT_EQ(idWhileLeaving, Id);
  EXPECT_FALSE(team->IsTeaming());
  // The message carries the old team's id, but there is no team left that it could belong to.
  EXPECT_THAT(Says("too late"), IsEmpty());
}

TEST_F(TeamTest, ATeamThatIsNotFoundShowsNoDialogAndAnotherAccountInheritsNone) {
  Join();
  server->Inject({.on = "joinTeam", .action = Fault::Result{::enm::ERROR_HOME_TEAM_NOT_FOUND}});
  EXPECT_EQ(Await(team->JoinTeamByInputId(1)).Result(), ::enm::ERROR_HOME_TEAM_NOT_FOUND);
  EXPECT_THAT(dialogs->shown, IsEmpty());
  // A failed attempt to join another team leaves the present one as it is.
  EXPECT_EQ(team->TeamId(), Id);

  // Preparing a reboot clears the team, so the next account doesn't start with it.
  Await(HomeRequest::I()->PrepareReboot());
  EXPECT_EQ(team->TeamId(), 0);
}

TEST_F(TeamTest, TheChatKeepsTheLatestMessages) {
  Join();
  // With three kept, the fourth message pushes out "1".
  for (const char* message : {"1", "2", "3", "4"}) EXPECT_THAT(Says(message), ElementsAre("chat"));
  EXPECT_THAT(Says("elsewhere", Id + 1), IsEmpty());
  EXPECT_THAT(Chat(), ElementsAre("2", "3", "4"));

  Answer("sendTeamChat", [](auto& answer) { answer.mutable_sendteamchat(); });
  EXPECT_TRUE(Await(team->SendBattleEmotion(1)));
  // An emotion raises the chat event but takes no place among the messages.
  EXPECT_THAT(log, ElementsAre("chat"));
  EXPECT_THAT(Chat(), ElementsAre("2", "3", "4"));

  // A negative limit keeps nothing, and it applies from the next message on.
  GiveRows(*ParamAllCatalog::I(), {R"(name: "HOME_TEAM" param02: -1)"});
  Says("5");
  EXPECT_THAT(Chat(), IsEmpty());
}

TEST_F(TeamTest, TypedTextIsSentMaskedAndNeverBlankOrTooLong) {
  Join();
  GiveRows(*NgWordCatalog::I(), {R"(ngWord: "darn")"});
  // The zero-width space counts as blank although it is a character, and 46 letters are one too
  // many.
  for (const std::string& refused : {std::string(), std::string("  "), std::string("\u200b"), std::string(46, 'a')})
    EXPECT_FALSE(Await(TeamChatSender::Send(refused))) << refused;
  for (int i = 0; i < 2; ++i) Answer("sendTeamChat", [](auto& answer) { answer.mutable_sendteamchat(); });
  EXPECT_TRUE(Await(TeamChatSender::Send(std::string(45, 'a'))));
  // Spaces between the letters don't hide a listed word. The star replaces the whole stretch with
  // the spaces around it, which turns "oh d a r n it" into "oh*it".
  EXPECT_TRUE(Await(TeamChatSender::Send("oh d a r n it")));
  EXPECT_THAT(Chat(), ElementsAre(std::string(45, 'a'), "oh*it"));
}

TEST_F(TeamTest, TheIdsLengthFollowsFromTheLargestOne) {
  // The fraction is cut off and not rounded: 99999.9 has five digits, where 100000 would have six.
  // A largest id of 0 gives no digits at all.
  for (const auto& [largest, digits] : {std::pair("99999.9", 5), {"10", 2}, {"9", 1}, {"0", 0}}) {
    GiveRows(*ParamAllCatalog::I(), {fmt::format(R"(name: "HOME_TEAM" param01: {})", largest)});
    EXPECT_EQ(TeamManager::TeamIdNumOfDigits(), digits) << largest;
  }
}

}  // namespace
}  // namespace Qel
