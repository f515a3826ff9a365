/*
 * Runs the debug commands in a real battle with a server and a local player, and checks their
 * effect on both. Most tests issue a command by name through Run, let time pass and then read the
 * state of the server's player, the local one or the battle. The longer ones follow a player
 * through knock-out, watching others and coming back, in a trial and in a match. Waiting is done
 * by condition with a time limit where the moment of the effect isn't fixed.
 */
#include "actor/Actor.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/match/UIBusRouteLine.h"
#include "battle/rules/team/BusrunController.h"
#include "devtools/TestComponents.h"
#include "devtools/debug/DebugCommands.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

class DebugCommandsTest : public BattleTest {
 protected:
  DebugCommandsTest() { StartTrial(); }

  void Run(std::string_view command, float amount) {
    // The name must match an entry of DebugCommands() exactly, since the entry found is called
    // without a further look.
    std::ranges::find(DebugCommands(), command, &DebugCommand::command)->callback(*CommandedPlayer(), amount);
    // Gives the effect time to reach both server and local player before the caller checks it.
    RunFor(0.2f);
  }
};

TEST_F(DebugCommandsTest, TheyActOnTheServersPlayer) {
  const int32_t gold = Server().status.gold.Value();
  Run("Add Gold", 1000);
  EXPECT_EQ(Server().status.gold.Value(), gold + 1000);

  const float life = Server().status.hp.Value();
  Run("Muteki", 1);
  Run("Add Damage", 100);
  // The same damage is dealt with Muteki on and off, so the second half proves that the first
  // would have hurt.
  EXPECT_EQ(Server().status.hp.Value(), life);
  Run("Muteki", 0);
  Run("Add Damage", 100);
  EXPECT_LT(Server().status.hp.Value(), life);

  Run("Add Bad Status/Stun", 5);
  EXPECT_EQ(Server().GetState(), PlayerStateId::Stun);
  EXPECT_EQ(Local().GetState(), PlayerStateId::Stun);
  Run("Time/Set Zero", 0);
  EXPECT_FALSE(TheBattle().IsResultStarted()) << "a trial has no time";
}

TEST_F(DebugCommandsTest, AKnockedOutPlayerComesBackWithTheirFigureAndWalks) {
  AddDummy(Local().GetOwnerPosition() + Vec3(5, 0, 0));  // somebody to watch
  // With one point of health left, a single blow is sure to knock the player out.
  Server().status.hp.SetValue(1);
  Run("Add Damage", 200);
  ASSERT_TRUE(RunUntil([] { return TheBattle().cockpit->IsAudience(); }, 20));
  RunFor(2);  // until the fades are over

  // Resurrect is a task that needs the battle to go on, so frames have to be played until it is
  // done.
  const Task<> returning = Resurrect(CommandedPlayer());
  PlayUntil([&] { return returning.IsDone(); });
  EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Idle; }, 3));
  EXPECT_EQ(Server().GetState(), PlayerStateId::Idle);
  EXPECT_TRUE(Local().actor->isPartsCombined);

  const Vec3 start = Server().GetOwnerPosition();
  Play("hold W; wait 1; release W");
  // The distance is measured on the server, which shows that the keys take effect there and not
  // just in the local figure.
  EXPECT_GT(glm::distance(start, Server().GetOwnerPosition()), 1);
}

TEST_F(DebugCommandsTest, APlayerOfAMatchChangesTheBusAndWatchesOthersAfterEachKnockOut) {
  LeaveBattle();
  StartBattle(SmallMatch);
  const auto isDriving = [] {
    // The controller may not exist yet while the match starts, so it is tested before its phase is
    // read.
    const Ref<BusrunController> run = Rule().busrunController;
    return run && run->CurPhase() == BusrunController::Phase::Run;
  };
  ASSERT_TRUE(RunUntil(isDriving, 30, 20));
  // The modulo leads from the last route back to the first, so the number is valid whichever route
  // the player has.
  const int next = (Local().busRouteIndex + 1) % Rule().busrunController->RouteCount();
  Run("Stage/BusRoute", float(next));
  const auto isFilmed = [] {
    return glm::distance(TheBattle().cockpit->camera->object->Position(), Local().GetOwnerPosition()) < 30;
  };
  EXPECT_TRUE(RunUntil(isFilmed, 3, 20));
  // The bus of the player's route lies above the others.
  const Ref<UIBusRouteLine> routes = FindObjectOfType<UIBusRouteLine>();
  // Routes are lettered by index: 0 is BusA, 1 is BusB.
  const Ref<SceneObject> bus = routes->object->FindDeepChild(fmt::format("Bus{:c}", 'A' + next));
  // The last sibling is the one drawn on top.
  EXPECT_EQ(bus->SiblingIndex(), bus->Parent()->ChildCount() - 1);

  Keys().trgBusTakeOff = true;
  const auto knockOut = [this] {
    // The comma makes every poll deal the damage again before it looks, so a blow that has no
    // effect yet is simply repeated.
    ASSERT_TRUE(RunUntil([this] { return Run("Add Damage", 1e5f), Server().IsKnockOut(); }, 10));
    ASSERT_TRUE(RunUntil([] { return TheBattle().cockpit->IsAudience(); }, 20, 20));
    EXPECT_TRUE(RunUntil([] { return TheBattle().battleServer->Viewers().front().IsDelayed(); }, 3, 20))
        << "the server doesn't hear whom they watch";
  };
  knockOut();
  RunFor(5, 20);
  const Task<> returning = Resurrect(CommandedPlayer());
  ASSERT_TRUE(RunUntil([&] { return returning.IsDone(); }, 10, 20));
  // The second round shows that coming back leaves nothing behind that would stop the player from
  // watching again.
  knockOut();
}

TEST_F(DebugCommandsTest, TheBattleMovesToAnotherStage) {
  Run("Stage/Id", 999999);
  EXPECT_EQ(TheBattle().regulation.stageId, TrialStageId) << "there is no such stage";
  Run("Stage/Id", 102);
  // The stage id alone isn't enough: the battle must also be the current state again and ready
  // before its rule is read.
  PlayUntil([] { return IsIn<StateBattle>() && TheBattle().regulation.stageId == 102 && TheBattle().IsReady(); });
  EXPECT_EQ(TheBattle().regulation.rule, Battle::Rule::Trial);
}

TEST_F(DebugCommandsTest, AViewerShowsWhatABotHasInMind) {
  const Ref<PlayerServer> bot = AddDummy(Local().GetOwnerPosition() + Vec3(0, 0, 5));
  bot->SetBot(true);
  const Ref<BotInfoViewer> viewer = bot->object->Add<BotInfoViewer>();
  viewer->Init(bot);
  EXPECT_TRUE(RunUntil([&] { return viewer->isLeader && viewer->target; }));
  // The bot leads itself, so there is a target to show but no other leader.
  EXPECT_FALSE(viewer->leader);
}

}  // namespace
}  // namespace Qel
