// Whatever goes wrong while a battle starts, the player is told, and is never left behind the loading screen.

#include "battle/protocol/Messages.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/net/HomeRequest.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using testing::HasSubstr;

// Launches the game and registers a player, then starts battles that fail or are left early. The
// name Tester seen at the door afterwards shows that the way home was completed.
class BadStartTest : public BattleTest {
 protected:
  BadStartTest() {
    Launch();
    RegisterAs("Tester");
  }

  // Returns in the battle's first frame.
  void Depart(int32_t stageId = TrialStageId) {
    // The current state must be the home screen, so a test has to be back there before it departs
    // again.
    const auto home = GameManager::I()->currentGameState.As<StateHomeOnline>();
    home->GoOfflineBattle({.rule = Battle::Rule::Trial, .stageId = stageId});
    PlayUntil(&IsIn<StateBattle>);
  }

  void ExpectAMessageAndTheWayHome(const std::string& loggedReason) {
    // The tap needs the message to be on screen, so this also proves that the player was told.
    Play(R"(tap "OK")");
    EXPECT_EQ(AwaitDoor(), "Tester");
    EXPECT_THAT(LogText(), HasSubstr(loggedReason));
  }
};

TEST_F(BadStartTest, AnUnknownStageOrABrokenTemplate) {
  Depart(987654);
  ExpectAMessageAndTheWayHome("there is no stage 987654");

  // Each is needed earlier than the one before it.
  for (const std::string path : {"Player/LocalPlayer.prefab", "Attack/AttackServer.prefab"}) {
    // The first template stays broken in the second round. Because the attack server is needed
    // earlier, its path is the one that gets logged.
    AddAsset(path, "broken");
    Depart();
    ExpectAMessageAndTheWayHome(path);
  }
}

TEST_F(BadStartTest, MissingSettings) {
  Depart();
  PlayUntil([this] {
    // Released again at each check until the start gives up, so settings loaded in between do not
    // rescue it.
    GameManager::I()->ReleaseSettings();
    return LogText().find("the battle could not start") != std::string::npos;
  });
  ExpectAMessageAndTheWayHome("Settings");
}

TEST_F(BadStartTest, AJoinWithoutAnAnswer) {
  Depart();
  PlayUntil([] { return bool(TheBattle().rule); });
  // The empty handler accepts the join request and sends nothing back, which leaves the client
  // waiting until it gives up. It can be set once the rule exists, as the server is there by then.
  TheBattle().battleServer->Link().On<Packet::JoinRequest>([](auto, const auto&) {});
  ExpectAMessageAndTheWayHome("the server has not let this client in");
}

TEST_F(BadStartTest, AnExitOrARebootAtAnyStep) {
  const std::function<bool()> steps[] = {
      [] { return true; },
      [] { return bool(TheBattle().battleClient); },
      [] { return bool(TheBattle().rule); },
      [] { return TheBattle().battleClient && TheBattle().battleClient->IsJoinComplete(); },
  };
  // Each step is reached twice, once to leave the battle and once to reboot. The first condition
  // holds at once, which covers the battle's very first frame.
  for (const auto& hasReached : steps) {
    Depart();
    PlayUntil(hasReached);
    LeaveBattle();

    Depart();
    PlayUntil(hasReached);
    HomeRequest::I()->DoReboot();
    EXPECT_EQ(AwaitDoor(), "Tester");
  }
  // After eight aborted starts a normal battle must still begin.
  StartTrial();
}

}  // namespace
}  // namespace Qel
