#include "actor/Actor.h"
#include "battle/cockpit/Cockpit.h"
#include "devtools/TestComponents.h"
#include "devtools/debug/DebugCommands.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

class DebugCommandsTest : public BattleTest {
 protected:
  DebugCommandsTest() { StartTrial(); }

  void Run(std::string_view command, float amount) {
    std::ranges::find(DebugCommands(), command, &DebugCommand::command)->callback(*CommandedPlayer(), amount);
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
  Server().status.hp.SetValue(1);
  Run("Add Damage", 200);
  ASSERT_TRUE(RunUntil([] { return TheBattle().cockpit->IsAudience(); }, 20));
  RunFor(2);  // the server now shows the world late

  const Task<> returning = Resurrect(CommandedPlayer());
  PlayUntil([&] { return returning.IsDone(); });
  EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Idle; }, 3));
  EXPECT_EQ(Server().GetState(), PlayerStateId::Idle);
  EXPECT_TRUE(Local().actor->isPartsCombined);

  const Vec3 start = Server().GetOwnerPosition();
  Play("hold W; wait 1; release W");
  EXPECT_GT(glm::distance(start, Server().GetOwnerPosition()), 1);
}

TEST_F(DebugCommandsTest, TheBattleMovesToAnotherStage) {
  Run("Stage/Id", 999999);
  EXPECT_EQ(TheBattle().regulation.stageId, TrialStageId) << "there is no such stage";
  Run("Stage/Id", 102);
  PlayUntil([] { return IsIn<StateBattle>() && TheBattle().regulation.stageId == 102 && TheBattle().IsReady(); });
  EXPECT_EQ(TheBattle().regulation.rule, Battle::Rule::Trial);
}

TEST_F(DebugCommandsTest, AViewerShowsWhatABotHasInMind) {
  const Ref<PlayerServer> bot = AddDummy(Local().GetOwnerPosition() + Vec3(0, 0, 5));
  bot->SetBot(true);
  const Ref<BotInfoViewer> viewer = bot->object->Add<BotInfoViewer>();
  viewer->Init(bot);
  EXPECT_TRUE(RunUntil([&] { return viewer->isLeader && viewer->target; }));
  EXPECT_FALSE(viewer->leader);
}

}  // namespace
}  // namespace Qel
