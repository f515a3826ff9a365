/*
 * Tests custom rooms from their creation to the match and what follows it, with three players
 * against a service in the same process. Calls go out as protobuf text, delayed steps come due
 * when a test advances the service's clock, and PushesTo hands out what a player has been pushed
 * since the last look. HostMatches takes a shell command as the battle server: "exec sleep 60"
 * keeps a match running, and "exit 1" makes its start fail.
 */
#include "tests/tools/homeserver/Lobby.h"

namespace Qel::Serving {
namespace {

using namespace std::literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class RoomsTest : public Lobby {
 protected:
  // The players below are built before this body runs, so the host can already create the room
  // that each test starts with.
  RoomsTest() {
    HostMatches("exec sleep 60");
    roomId = Create("").roomid();
  }

  ::common::CustomRoom Create(const std::string& rules) {
    return host.device.Send("createCustomRoom { stageId: 102 " + rules + " }").createcustomroom().customroom();
  }
  ::enm::Result Join(Player& player, const std::string& fields = "") {
    return player.device.ResultOf(fmt::format("joinCustomRoom {{ roomId: '{}' {} }}", roomId, fields));
  }
  ::enm::Result Ask(Player& player, const std::string& call) {
    // With call "leave" this sends leaveCustomRoom for the current roomId.
    return player.device.ResultOf(fmt::format("{}CustomRoom {{ roomId: '{}' }}", call, roomId));
  }
  ::common::CustomRoom RoomOf(Player& player) {
    return player.device.Send(fmt::format("getCustomRoom {{ roomId: '{}' }}", roomId)).getcustomroom().customroom();
  }

  Player host = Enter("Mika");
  Player guest = Enter("Ren");
  Player third = Enter("Yui");
  std::string roomId;
};

TEST_F(RoomsTest, EveryChangeHasItsRevision) {
  Join(guest);
  Join(third, "audience: true");
  // Counting starts with the first join after the creation: Ren's is 1 and Yui's is 2.
  EXPECT_THAT(PushesTo(host.id), ElementsAre(AllOf(HasSubstr("playerName: \"Ren\""), HasSubstr("revision: 1")),
                                             AllOf(HasSubstr("audience: true"), HasSubstr("revision: 2"))));
  EXPECT_EQ(RoomOf(guest).revision(), 2);
  EXPECT_EQ(Join(guest), ::enm::SUCCESS) << "who comes back joins again";
  EXPECT_EQ(RoomOf(guest).member_size(), 3);
  EXPECT_THAT(PushesTo(host.id), IsEmpty());

  EXPECT_EQ(Ask(host, "leave"), ::enm::SUCCESS);
  EXPECT_THAT(PushesTo(third.id),
              ElementsAre(AllOf(HasSubstr("customRoomLeaveMember"),
                                HasSubstr(fmt::format("newHostUserId: {}", guest.id)), HasSubstr("revision: 3"))));
  // The call claims that third knows of host and itself. The room now holds guest and third, so
  // the difference is to add guest and remove host.
  const auto difference = third.device
                              .Send(fmt::format("syncCustomRoom {{ roomId: '{}' currentMemberUserId: [{}, {}] }}",
                                                roomId, host.id, third.id))
                              .synccustomroom();
  EXPECT_EQ(difference.addmember(0).userid(), guest.id);
  EXPECT_THAT(difference.removemember(), ElementsAre(host.id));
  EXPECT_EQ(difference.hostuserid(), guest.id);

  EXPECT_EQ(Ask(host, "leave"), ::enm::SUCCESS) << "or that client could never close its room";
  Ask(guest, "leave");
  Ask(third, "leave");
  // The last to leave closes the room.
  EXPECT_EQ(Join(host), ::enm::ERROR_CUSTOM_ROOM_NOT_FOUND);
}

TEST_F(RoomsTest, PlayersAndAudienceHaveTheirPlaces) {
  EXPECT_EQ(RoomOf(host).customrule(0).ShortDebugString(), "ruleId: 12 valid: true value: 12") << "as the stage has";
  // Rule 12 limits the players and rule 35 the audience. With 2 and 0, an audience member is
  // refused although a player's place is still free; then guest takes that place and third finds
  // none.
  roomId =
      Create("customRule { ruleId: 12 valid: true value: 2 } customRule { ruleId: 35 valid: true value: 0 }").roomid();
  EXPECT_EQ(Join(guest, "audience: true"), ::enm::ERROR_CUSTOM_ROOM_MEMBERE_IS_FULL);
  EXPECT_EQ(Join(guest), ::enm::SUCCESS);
  EXPECT_EQ(Join(third), ::enm::ERROR_CUSTOM_ROOM_MEMBERE_IS_FULL);
}

TEST_F(RoomsTest, TheMatchTakesPlayersAndAudienceAndEarnsNothing) {
  // The audience does not count towards the two players that a start needs.
  Join(third, "audience: true");
  EXPECT_EQ(Ask(host, "ready"), ::enm::ERROR_PERMISSION) << "one player is too few";
  Join(guest);
  EXPECT_EQ(Ask(guest, "ready"), ::enm::ERROR_PERMISSION);
  pushes.clear();
  EXPECT_EQ(Ask(host, "ready"), ::enm::SUCCESS);
  EXPECT_TRUE(pushes.empty()) << "the host has to get the answer first";
  service->Advance(1ms);
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("customRoomMatchingStarted")));
  Player late = Enter("Sora");
  EXPECT_EQ(Join(late), ::enm::ERROR_CUSTOM_ROOM_STARTED);
  OpenMatchOf(host);
  EXPECT_THAT(PushesTo(host.id), IsEmpty()) << "the members' waiting screens are still opening";
  service->Advance(3s);
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("customRoomMatchingCompleted")));

  const Match match = *MatchOf(third);
  const std::string matchId = match.initInfo.battleid();
  EXPECT_EQ(match.initInfo.player_size(), 2);
  EXPECT_EQ(match.initInfo.audience(0).userid(), third.id);
  // The audience gets a seat too: 2 + 1 = 3.
  EXPECT_EQ(match.secrets.seat_size(), 3);
  const auto result = host.device.Send(fmt::format("getBattleResult {{ gameSessionId: '{}' }}", matchId));
  EXPECT_EQ(result.getbattleresult().ShortDebugString(), "");
  // The message is there but empty: the call succeeds and shows no reward. The empty text alone
  // would also fit a missing body.
  EXPECT_TRUE(result.has_getbattleresult());

  for (Player* player : {&host, &guest, &third}) EXPECT_EQ(Ask(*player, "finish"), ::enm::SUCCESS);
  EXPECT_EQ(Join(late), ::enm::ERROR_CUSTOM_ROOM_NOT_FOUND);
}

TEST_F(RoomsTest, AfterAFailedStartTheRoomIsOpenAgain) {
  HostMatches("exit 1");
  Join(guest);
  Ask(host, "ready");
  service->Advance(1ms);
  pushes.clear();
  // The process runs in real time, which advancing the service's clock does not move.
  std::this_thread::sleep_for(200ms);  // for the process to end
  service->Advance(3s);
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(HasSubstr("customRoomMatchingFailed")));
  EXPECT_EQ(Join(third), ::enm::SUCCESS);
  EXPECT_EQ(Ask(host, "ready"), ::enm::SUCCESS);
}

TEST_F(RoomsTest, WhoLosesTheConnectionAtTheStartFollowsToTheMatch) {
  Join(guest);
  Ask(host, "ready");
  // The guest goes before the clock has moved, so the start's delayed pushes find no connection.
  service->Disconnect(guest.id);
  service->Advance(4s);
  OpenMatchOf(host);
  service->Advance(250ms);
  Ask(host, "finish");
  pushes.clear();
  service->Connect(guest.id);
  service->Advance(1ms);
  // The guest still gets the way into the running match, while the host has finished and hears no
  // more of it.
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(HasSubstr("customRoomMatchingCompleted")));
  EXPECT_THAT(PushesTo(host.id), IsEmpty());
}

TEST_F(RoomsTest, ARoomThatReopensWithoutItsHostGetsAnother) {
  Join(guest);
  Join(third);
  Ask(host, "ready");
  service->Advance(1ms);
  service->Disconnect(guest.id);
  OpenMatchOf(host);
  service->Advance(3s);
  // Finishing takes the host out, so the room that reopens has guest and third, and guest, who
  // joined first, becomes its host.
  Ask(host, "finish");
  HostMatches("exit 1");  // the match has ended
  pushes.clear();
  service->Connect(guest.id);
  service->Advance(1ms);
  for (const Player& player : {guest, third}) {
    EXPECT_THAT(PushesTo(player.id), ElementsAre(HasSubstr("customRoomMatchingFailed"),
                                                 AllOf(HasSubstr(fmt::format("leaveMember: {}", host.id)),
                                                       HasSubstr(fmt::format("newHostUserId: {}", guest.id)))));
  }
  EXPECT_EQ(Ask(guest, "ready"), ::enm::SUCCESS);
}

TEST_F(RoomsTest, WhoIsAwayWhenAStartFailsHasLeftTheRoom) {
  Join(guest);
  Join(third);
  // The rounds build on each other. In the first, guest is away and host stays the host, which the
  // push names all the same. In the second, guest is already gone, so third follows the missing
  // host.
  struct {
    Player& away;
    Player& newHost;
  } starts[] = {{guest, host}, {host, third}};
  for (const auto& [away, newHost] : starts) {
    EXPECT_EQ(Ask(host, "ready"), ::enm::SUCCESS);
    service->Advance(1ms);
    service->Disconnect(away.id);
    // The new command ends this round's match and also serves the next round's start.
    HostMatches("exec sleep 60");  // the match has ended
    pushes.clear();
    service->Advance(3s);
    EXPECT_THAT(PushesTo(third.id), ElementsAre(HasSubstr("customRoomMatchingFailed"),
                                                AllOf(HasSubstr(fmt::format("leaveMember: {}", away.id)),
                                                      HasSubstr(fmt::format("newHostUserId: {}", newHost.id)))));
    service->Connect(away.id);
    EXPECT_EQ(Ask(away, "get"), ::enm::ERROR_PERMISSION);
  }
}

TEST_F(RoomsTest, WhoStartsTheGameAnewHasLeftTheRoomUnlessItsMatchHasBegun) {
  const auto startAnew = [this] {
    guest.device.Boot();
    guest.device.LogIn();
  };
  Join(guest);
  startAnew();
  EXPECT_EQ(RoomOf(host).member_size(), 1);
  Join(guest);
  Ask(host, "ready");
  // No time has passed since the host's ready, yet it already holds the guest in the room.
  startAnew();
  EXPECT_EQ(RoomOf(guest).member_size(), 2);
}

TEST_F(RoomsTest, ATeamComesAndGoesTogether) {
  const int teamId = guest.device.Send("createTeam {}").createteam().team().teamid();
  third.device.Send(fmt::format("joinTeam {{ byInput {{ teamId: {} }} }}", teamId));
  third.device.Send("changeTeamMemberState { data { preparation: true } }");
  const auto decide = [&](const std::string& id) {
    return guest.device.ResultOf(
        fmt::format("changeTeamMemberState {{ data {{ preparationHost {{ flag: true "
                    "customBattleSettings {{ join {{ roomId: '{}' }} }} }} }} }}",
                    id));
  };
  // The room is not looked up yet: "1x" is accepted, and the failure reaches third as a push once
  // the clock has moved.
  EXPECT_EQ(decide("1x"), ::enm::SUCCESS);
  pushes.clear();
  service->Advance(4s);
  EXPECT_THAT(PushesTo(third.id), ElementsAre("teamCustomRoomFailed { error: ERROR_CUSTOM_ROOM_NOT_FOUND }"));

  third.device.Send("changeTeamMemberState { data { preparation: true } }");
  decide(roomId);
  pushes.clear();
  service->Advance(4s);
  EXPECT_THAT(PushesTo(third.id), ElementsAre(HasSubstr("teamCustomRoomStarted")));
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("customRoomJoinTeam")));
  // The host is member 0, so member 2 is the second of the two who came as a team.
  EXPECT_EQ(RoomOf(host).member(2).teamid(), teamId);

  pushes.clear();
  // One member's leaving takes the whole team out: of three members only the host remains.
  EXPECT_EQ(Ask(third, "leave"), ::enm::SUCCESS);
  EXPECT_THAT(PushesTo(guest.id), ElementsAre(HasSubstr("teamCustomRoomCanceled")));
  EXPECT_THAT(PushesTo(host.id), ElementsAre(HasSubstr("customRoomLeaveTeam")));
  EXPECT_EQ(RoomOf(host).member_size(), 1);
}

TEST_F(RoomsTest, RefusesRulesThatNoClientOffers) {
  // Stages and rules that are refused, a rule given twice, and values out of range. Comparing nan
  // with a bound is false either way, so a check for too small or too large alone would let it
  // pass.
  for (const char* wrong : {"stageId: 1", "stageId: 77", "stageId: 102 customRule { ruleId: 99 }",
                            "stageId: 102 customRule { ruleId: 12 } customRule { ruleId: 12 }",
                            "stageId: 102 customRule { ruleId: 12 valid: true value: nan }",
                            "stageId: 102 customRule { ruleId: 12 valid: true value: 1e30 }"}) {
    EXPECT_EQ(host.device.ResultOf(fmt::format("createCustomRoom {{ {} }}", wrong)), ::enm::ERROR_BAD_PARAMERTER)
        << wrong;
  }
  EXPECT_EQ(Ask(guest, "get"), ::enm::ERROR_PERMISSION);
  EXPECT_EQ(RoomOf(host).roomid(), roomId) << "a refused call changes nothing";
}

}  // namespace
}  // namespace Qel::Serving
