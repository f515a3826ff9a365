#include "tests/tools/homeserver/Lobby.h"
#include "tools/homeserver/Matching.h"
#include "tools/homeserver/Outbox.h"

namespace Qel::Serving {
namespace {

using namespace std::literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class MatchingTest : public Lobby {
 protected:
  MatchingTest() { HostMatches("exec sleep 60"); }

  static std::string Search(Player& player, const std::string& mode = "BATTLE_MODE_RANK") {
    return player.device.Send(fmt::format("startMatching {{ battleMode: {} battleMatchId: 1 }}", mode))
        .startmatching()
        .matchingticket();
  }
  static ::enm::Result Stop(Player& player, const std::string& ticket) {
    return player.device.ResultOf(fmt::format("stopMatching {{ matchingTicket: '{}' }}", ticket));
  }
  // The host chooses the team's battle, and is ready by that.
  static void DecideOnRankedBattle(Player& host) {
    host.device.Send(
        "changeTeamMemberState { data { preparationHost { flag: true rankBattleSettings { rankMatchiId: 1 } } } }");
  }
  // Starts a match that nobody has asked for, as the operator can. Returns its id.
  std::string Invite(const std::vector<Seat>& seats) {
    Outbox outbox;
    Context context{service->Storage(), service->Place(), outbox};
    Match match;
    context.store.Transact([&] {
      match = SeatPlayers(context.store, context.site, seats, 103);
      OpenTicket(context, match);
    });
    battleServers->Start(match);
    outbox.Send(context.site);
    return match.initInfo.battleid();
  }
  void AwaitEnd(const std::string& battleId) {
    for (int attempt = 0; battleServers->Find(battleId); ++attempt) {
      ASSERT_LT(attempt, 1000) << "it still runs";
      std::this_thread::sleep_for(10ms);
    }
  }

  Player mika = Enter("Mika");
  Player ren = Enter("Ren");
};

TEST_F(MatchingTest, TheLobbyLearnsWhichMatchesThereAre) {
  const auto current = mika.device.Send("getCurrentMatch {}").getcurrentmatch();
  EXPECT_EQ(current.rankmatch().rankmatchid(), 1);
  EXPECT_EQ(current.freematch().freematchid(), 1);
  EXPECT_GT(current.availabledollar(), 0);
}

TEST_F(MatchingTest, WhoSearchesAtTheSameTimeFightsInOneMatch) {
  const std::string ticket = Search(mika);
  service->Advance(5s);
  EXPECT_THAT(PushesTo(mika.id), IsEmpty()) << "Ren might come";
  Search(ren);
  service->Advance(250ms);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("matchingSucceeded")));
  EXPECT_EQ(Stop(mika, ticket), ::enm::ERROR_MATCHING_INVALID_OPERATION);
  service->Advance(20s);
  EXPECT_THAT(PushesTo(mika.id), IsEmpty()) << "the battle server is still loading";
  OpenMatchOf(mika);
  service->Advance(250ms);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr(fmt::format("matchingTicket: \"{}\"", ticket))));
  EXPECT_EQ(Stop(mika, ticket), ::enm::ERROR_MATCHING_DELETED);

  const auto& roster = MatchOf(mika)->initInfo;
  ASSERT_EQ(roster.player_size(), 2);
  EXPECT_EQ(roster.player(1).userid(), ren.id);
  EXPECT_EQ(roster.player(0).teamno(), 0) << "they are rivals";
}

TEST_F(MatchingTest, ADayMayPassWhileABattleServerStarts) {
  Search(mika);
  Search(ren);
  service->Advance(250ms);
  pushes.clear();
  service->Advance(24h);
  OpenMatchOf(mika);
  service->Advance(250ms);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("matchingCompleted")));
}

TEST_F(MatchingTest, ALonelySearchEndsWithBots) {
  Search(mika);
  service->Advance(9s);
  EXPECT_THAT(PushesTo(mika.id), IsEmpty());
  service->Advance(2s);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("matchingSucceeded")));
}

TEST_F(MatchingTest, TeamMatesFightOnOneSide) {
  const int teamId = mika.device.Send("createTeam {}").createteam().team().teamid();
  ren.device.Send(fmt::format("joinTeam {{ byInput {{ teamId: {} }} }}", teamId));
  EXPECT_EQ(Search(ren), "") << "a team searches as one";
  ren.device.Send("changeTeamMemberState { data { preparation: true } }");
  DecideOnRankedBattle(mika);
  service->Advance(11s);
  EXPECT_EQ(MatchOf(ren)->initInfo.player(0).teamno(), teamId);
  EXPECT_EQ(MatchOf(ren)->initInfo.player(1).teamno(), teamId);
}

TEST_F(MatchingTest, ASearchEndsWithItsConnection) {
  const std::string ticket = Search(mika);
  service->Disconnect(mika.id);
  EXPECT_EQ(Stop(mika, ticket), ::enm::ERROR_MATCHING_DELETED);
  service->Advance(20s);
  EXPECT_TRUE(pushes.empty());
  EXPECT_NE(Search(mika), "");
}

TEST_F(MatchingTest, AMatchAwaitsWhoLosesTheConnectionForAMoment) {
  Search(mika);
  Search(ren);
  service->Advance(250ms);
  OpenMatchOf(mika);
  service->Disconnect(mika.id);
  pushes.clear();
  service->Advance(1s);
  EXPECT_THAT(PushesTo(ren.id), ElementsAre(HasSubstr("matchingCompleted")));
  EXPECT_THAT(PushesTo(mika.id), IsEmpty());
  service->Connect(mika.id);
  service->Advance(250ms);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("teamMatchingStarted"), HasSubstr("matchingCompleted")))
      << "her game may have been started anew";
}

TEST_F(MatchingTest, WhoIsInvitedTwiceGoesToTheSecondMatchAndTheOthersToTheFirst) {
  const Player joe = Enter("Joe");
  const std::string first = Invite({{mika.id}, {ren.id}, {joe.id}});
  const std::string second = Invite({{mika.id}, {ren.id}});
  OpenMatchOf(mika);
  OpenMatchOf(joe);
  service->Advance(6s);
  EXPECT_THAT(PushesTo(joe.id), ElementsAre(HasSubstr("teamMatchingStarted"), HasSubstr(first)));
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("teamMatchingStarted"), HasSubstr(second)));
  EXPECT_THAT(PushesTo(ren.id), ElementsAre(HasSubstr("teamMatchingStarted"), HasSubstr(second)));
}

TEST_F(MatchingTest, AnInvitationTakesATeamOutOfItsSearchIntoTheMatch) {
  Outbox outbox;
  Context context{service->Storage(), service->Place(), outbox};
  context.store.Transact([&] { OpenTicket(context, ::enm::BATTLE_MODE_RANK, std::array{mika.id, ren.id}, 7); });
  const std::string match = Invite({{mika.id}, {ren.id}});
  OpenMatchOf(mika);
  service->Advance(6s);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("matchingSucceeded"), HasSubstr(match)));
  EXPECT_THAT(PushesTo(ren.id), ElementsAre(HasSubstr("matchingSucceeded"), HasSubstr(match)));
}

TEST_F(MatchingTest, AnInvitationDuringATeamsCountdownLeadsIntoOneMatch) {
  const int teamId = mika.device.Send("createTeam {}").createteam().team().teamid();
  ren.device.Send(fmt::format("joinTeam {{ byInput {{ teamId: {} }} }}", teamId));
  ren.device.Send("changeTeamMemberState { data { preparation: true } }");
  DecideOnRankedBattle(mika);
  pushes.clear();
  Invite({{mika.id}, {ren.id}});
  OpenMatchOf(mika);
  service->Advance(70s);
  EXPECT_THAT(PushesTo(ren.id), Contains(HasSubstr("teamMatchingStarted")).Times(1));
}

TEST_F(MatchingTest, ASearchThatComesJustAfterAnInvitationGetsThatMatch) {
  const std::string match = Invite({{mika.id}, {ren.id}});
  const std::string ticket = Search(mika);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr(fmt::format("matchingTicket: \"{}\"", ticket))));
  OpenMatchOf(mika);
  service->Advance(6s);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr(match)));
}

TEST_F(MatchingTest, AHostWhoIsReadyJustAfterAnInvitationStartsNoSecondSearch) {
  mika.device.Send("createTeam {}");
  Invite({{mika.id}, {ren.id}});
  DecideOnRankedBattle(mika);
  OpenMatchOf(mika);
  service->Advance(70s);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("teamMatchingStarted"), HasSubstr("preparation: false"),
                                             HasSubstr("matchingCompleted")));
}

TEST_F(MatchingTest, ABattleServerThatCannotStartCostsNobodyTheLobby) {
  HostMatches("exit 1");
  Search(mika);
  Search(ren);
  service->Advance(250ms);  // the battle server may have ended already
  for (int attempt = 0; MatchOf(mika) && attempt < 1000; ++attempt) std::this_thread::sleep_for(10ms);
  service->Advance(1s);
  EXPECT_THAT(PushesTo(mika.id), ElementsAre(HasSubstr("matchingSucceeded"), HasSubstr("matchingFailed")));
  EXPECT_NE(Search(mika), "");
}

TEST_F(MatchingTest, ABattleServerThatNeverOpensIsGivenUp) {
  battleServers->Start({.timeToOpen = 0s});
  AwaitEnd("");
}

TEST_F(MatchingTest, ANewMatchEndsTheServerOfTheOneThatWasNeverJoined) {
  service->Disconnect(ren.id);
  Search(mika);
  service->Advance(2s);
  const std::string first = MatchOf(mika)->initInfo.battleid();
  OpenMatchOf(mika);
  service->Advance(250ms);
  Search(mika);
  service->Advance(2s);
  AwaitEnd(first);
  EXPECT_NE(MatchOf(mika)->initInfo.battleid(), first);
}

TEST_F(MatchingTest, RefusesSearchesThatNoClientStarts) {
  const std::pair<const char*, ::enm::Result> cases[] = {
      {"battleMode: BATTLE_MODE_CUSTOM", ::enm::ERROR_BAD_PARAMERTER},
      {"battleMode: BATTLE_MODE_RANK battleMatchId: 2", ::enm::ERROR_BAD_PARAMERTER},
      {"battleMode: BATTLE_MODE_FREE battleMatchId: 1", ::enm::ERROR_PERMISSION},
  };
  for (const auto& [fields, result] : cases)
    EXPECT_EQ(mika.device.ResultOf(fmt::format("startMatching {{ {} }}", fields)), result) << fields;
  Search(mika);
  EXPECT_EQ(mika.device.ResultOf("startMatching { battleMode: BATTLE_MODE_RANK }"),
            ::enm::ERROR_MATCHING_INVALID_OPERATION);
}

}  // namespace
}  // namespace Qel::Serving
