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

}  // namespace
}  // namespace Qel
