/*
 * Leads a team through joining, chat, preparation and the search for a match, by sending requests
 * as text and reading what the server pushes to the other members. Each test starts with Mika as
 * host and Ren as guest, and with the pushes of their joining already cleared. Countdown, search
 * and the removal of absent players are driven by advancing the service's clock. The exact lists
 * of pushes therefore depend on where a test clears them and how far it advances.
 */
#include "tests/tools/homeserver/Lobby.h"
#include "tools/homeserver/Assets.h"

namespace Qel::Serving {
namespace {

using namespace std::literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class TeamsTest : public Lobby {
 protected:
  TeamsTest() {
    // A command that does nothing but stay alive for a minute takes the place of a real match.
    HostMatches("exec sleep 60");
    team = host.device.Send("createTeam {}").createteam().team();
    Join(guest);
    pushes.clear();
  }

  ::enm::Result Join(Player& player) {
    // Uses the id from the constructor, so it aims at the first team even after that team has
    // changed or ceased to exist.
    return player.device.ResultOf(fmt::format("joinTeam {{ byInput {{ teamId: {} }} }}", team.teamid()));
  }
  static ::enm::Result Say(Player& player, const std::string& content) {
    return player.device.ResultOf(fmt::format("sendTeamChat {{ chat {{ {} }} }}", content));
  }
  // Returns whether the team is prepared.
  static bool Change(Player& player, const std::string& data) {
    // Meant for changes that should succeed: a refusal fails the test with the server's message
    // and returns false. Tests that expect an error use ResultOf instead.
    const auto answer = player.device.Send(fmt::format("changeTeamMemberState {{ data {{ {} }} }}", data));
    EXPECT_TRUE(answer.has_changeteammemberstate()) << answer.header().errormessage();
    return answer.changeteammemberstate().teamprepared();
  }
  // Asks the server for the present state; the field `team` is a snapshot from before the guest
  // joined.
  static ::common::HomeTeam TeamOf(Player& player) { return player.device.Send("getTeam {}").getteam().team(); }

  // Makes the host ready and chooses the match in one change.
  static constexpr const char* RankMatch = "preparationHost { flag: true rankBattleSettings { rankMatchiId: 1 } }";

  Player host = Enter("Mika");
  Player guest = Enter("Ren");
  ::common::HomeTeam team;
};

TEST_F(TeamsTest, MembersSeeEachOtherJoinAndLeave) {
  EXPECT_EQ(TeamOf(host).DebugString(), TeamOf(guest).DebugString());
  EXPECT_EQ(TeamOf(guest).member(1).playername(), "Ren");

  Player third = Enter("Yui");
  Player fourth = Enter("Sora");
  EXPECT_EQ(Join(third), ::enm::SUCCESS);
  EXPECT_THAT(PushesTo(host.id), ElementsAre(AllOf(HasSubstr("teamMemberJoined"), HasSubstr("Yui"))));
  // The one who joins learns of the team from the answer, so there is no push for the third
  // player.
  EXPECT_THAT(PushesTo(third.id), IsEmpty());
  // Three members are the most a team takes.
  EXPECT_EQ(Join(fourth), ::enm::ERROR_HOME_TEAM_MEMBERE_FULL);
  EXPECT_EQ(fourth.device.ResultOf("joinTeam { byUriScheme { teamId: 100000 } }"), ::enm::ERROR_HOME_TEAM_NOT_FOUND);

  host.device.Send("leaveTeam {}");
  // When the host goes, the next member takes over. Contains is needed here because the guest was
  // also told that the third player joined.
  EXPECT_THAT(PushesTo(guest.id),
              testing::Contains(HasSubstr(fmt::format("leaveMember: {} newHostUserId: {}", host.id, guest.id))));
  // A new team takes a player out of the old one.
  guest.device.Send("createTeam {}");
  EXPECT_EQ(TeamOf(third).hostid(), third.id);
  EXPECT_EQ(TeamOf(third).member_size(), 1);
  third.device.Send("leaveTeam {}");
  // The last member has left, and the team is gone with them.
  EXPECT_EQ(Join(fourth), ::enm::ERROR_HOME_TEAM_NOT_FOUND);
}

TEST_F(TeamsTest, MembersHearOfAnothersNewGang) {
  // Gives the guest the gang directly in storage. It has to be saved before the request, which can
  // only see what is stored.
  Assets assets(service->Storage(), service->Place(), guest.id);
  assets.GiveGang(2);
  assets.Save();
  EXPECT_EQ(guest.device.ResultOf("setMainGang { gangId: 2 }"), ::enm::SUCCESS);
  // The blank after the 2 keeps an id such as 20 from matching.
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("gang { id: 2 ")));
  EXPECT_EQ(TeamOf(host).member(1).gang().id(), 2);
}

TEST_F(TeamsTest, TheServerSignsWhatMembersSayAndKeepsTheWords) {
  // The sender's claim to be user 1 named 'Boss' must not get through: the host sees "Ren" with
  // the message unchanged.
  EXPECT_EQ(Say(guest, "userId: 1 userName: 'Boss' message: 'Ready?'"), ::enm::SUCCESS);
  EXPECT_EQ(Say(guest, "homeReactionIdx: 2"), ::enm::SUCCESS);
  EXPECT_THAT(PushesTo(host.id), ElementsAre(AllOf(HasSubstr("userName: \"Ren\""), HasSubstr("message: \"Ready?\"")),
                                             HasSubstr("homeReactionIdx: 2")));
  EXPECT_THAT(PushesTo(guest.id), IsEmpty());
  const std::string longest(45, 'x');
  EXPECT_EQ(Say(host, "message: '" + longest + "'"), ::enm::SUCCESS);
  // 45 characters were accepted above, and one more is refused. The suffix s gives all elements
  // the type std::string, without which the list would have no common type to deduce.
  for (const std::string& wrong : {"message: '" + longest + "x'", "message: ''"s, ""s, "battleChatId: 77777"s,
                                   "systemChatId: 77777"s, "battleEmotionId: -1"s, "homeReactionIdx: -1"s}) {
    EXPECT_EQ(Say(host, wrong), ::enm::ERROR_BAD_PARAMERTER) << wrong;
  }
  for (int line = 0; line < 60; ++line) Say(host, fmt::format("message: '{}'", line));
  // Only the newest 50 lines are kept. After 60 more, these are "10" to "59", so index 49 holds
  // "59".
  EXPECT_EQ(TeamOf(guest).teamchat_size(), 50);
  EXPECT_EQ(TeamOf(guest).teamchat(49).message(), "59");
  Player stranger = Enter("Yui");
  EXPECT_EQ(Say(stranger, "message: 'Hi'"), ::enm::ERROR_PERMISSION);
}

TEST_F(TeamsTest, WhenAllAreReadyTheSearchBeginsAfterTheCountdown) {
  // False because the host isn't ready yet; the host's own change then completes the team and
  // starts the countdown.
  EXPECT_FALSE(Change(guest, "preparation: true"));
  EXPECT_TRUE(Change(host, RankMatch));
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(AllOf(HasSubstr("rankMatchiId: 1"), HasSubstr("teamPrepared: true"))));
  // The countdown takes four seconds. Clearing after three leaves only what the fourth brings.
  service->Advance(3s);
  pushes.clear();
  service->Advance(1s);
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("teamMatchingStarted")));
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(HasSubstr("teamMatchingStarted")));
  // The start of the search uses up the readiness, so another search needs everybody to prepare
  // again.
  EXPECT_TRUE(std::ranges::none_of(TeamOf(host).member(), &::common::HomeTeam::Member::ready));

  // The members' screens have to open before the next push.
  service->Advance(4s);
  EXPECT_THAT(PushesTo(host.id), IsEmpty());
  service->Advance(1s);
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("matchingSucceeded")));
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(HasSubstr("matchingSucceeded")));
}

TEST_F(TeamsTest, WhoLeavesAsTheSearchBeginsHearsOfItsEndToo) {
  Change(guest, "preparation: true");
  Change(host, RankMatch);
  pushes.clear();
  service->Advance(4s);
  // The search is already running for the guest, so leaving has to end it on that device as well.
  guest.device.Send("leaveTeam {}");
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(HasSubstr("teamMatchingStarted"), HasSubstr("matchingCanceled")));
}

TEST_F(TeamsTest, TheCountdownStopsWhenSomebodyWithdrawsJoinsOrLeaves) {
  // Returns the answer to the guest's change, which comes last and so tells whether the whole team
  // is ready.
  const auto prepare = [&] {
    Change(host, RankMatch);
    return Change(guest, "preparation: true");
  };
  EXPECT_TRUE(prepare());
  EXPECT_FALSE(Change(guest, "preparation: false"));
  EXPECT_TRUE(prepare());
  pushes.clear();
  Player third = Enter("Yui");
  Join(third);
  // Someone joining withdraws the readiness of both earlier members, one push for each, before the
  // join itself is announced.
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("data { preparation: false }"),
                                             HasSubstr("data { preparation: false }"), HasSubstr("teamMemberJoined")));
  // Ten seconds are well past the countdown of four, so silence means that it was stopped.
  service->Advance(10s);
  EXPECT_THAT(PushesTo(third.id), IsEmpty());

  // Who is left was waiting for nobody else.
  EXPECT_FALSE(prepare());
  pushes.clear();
  // The third player was the only one not ready. Without them the two others are complete, and the
  // countdown starts anew until the guest leaves too.
  third.device.Send("leaveTeam {}");
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(HasSubstr("teamMemberLeft"), HasSubstr("teamPrepared: true")));
  guest.device.Send("leaveTeam {}");
  pushes.clear();
  service->Advance(10s);
  EXPECT_THAT(PushesTo(host.id), IsEmpty());
}

TEST_F(TeamsTest, OnlyTheHostDecidesAndOnlyWhatThereIs) {
  // Unlike Change, this returns the error code and expects no success.
  const auto result = [](Player& player, const std::string& data) {
    return player.device.ResultOf(fmt::format("changeTeamMemberState {{ data {{ {} }} }}", data));
  };
  EXPECT_EQ(result(guest, RankMatch), ::enm::ERROR_PERMISSION);
  // Nothing at all, a field that a member can't set this way, readiness without a match, an
  // unknown rank match, and a custom match on a stage that isn't accepted.
  for (const char* wrong : {"", "playerName: 'Boss'", "preparationHost { flag: true }",
                            "preparationHost { flag: true rankBattleSettings { rankMatchiId: 9 } }",
                            "preparationHost { flag: true customBattleSettings { create { stageId: 1 } } }"}) {
    EXPECT_EQ(result(host, wrong), ::enm::ERROR_BAD_PARAMERTER) << wrong;
  }
  EXPECT_EQ(result(host, "preparationHost { flag: true freeBattleSettings { freeMatchiId: 1 } }"),
            ::enm::ERROR_PERMISSION)
      << "free matches need a rank";
}

TEST_F(TeamsTest, WhoStaysAwayIsNotReadyAndLeavesTheTeamAfterAWhile) {
  Change(host, RankMatch);
  Change(guest, "preparation: true");
  service->Disconnect(guest.id);
  // One second short of the 30 after which an absent player is removed. The guest keeps the place
  // but loses the readiness, so no search starts although both had prepared.
  service->Advance(29s);
  service->Connect(guest.id);
  service->Advance(60s);
  EXPECT_EQ(TeamOf(host).member_size(), 2);
  EXPECT_FALSE(TeamOf(host).member(1).ready());
  EXPECT_THAT(PushesTo(host.id), Not(testing::Contains(HasSubstr("teamMatchingStarted"))));

  // Connections don't outlast a restart. Only the host returns, and the guest's absence is counted
  // from here: still a member after 29 seconds, removed at 30.
  Restart();
  service->Connect(host.id);
  service->Advance(29s);
  EXPECT_EQ(TeamOf(host).member_size(), 2);
  pushes.clear();
  service->Advance(1s);
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("teamMemberLeft")));
}

}  // namespace
}  // namespace Qel::Serving
