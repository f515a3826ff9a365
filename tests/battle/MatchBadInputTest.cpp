// What may go wrong in a team battle. It ends with a right result, or the player gets home.

#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/result/BattleResult.h"
#include "battle/result/Ranking.h"
#include "engine/physics/Rigidbody.h"
#include "home/lobby/StateHomeOnline.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

class MatchBadInputTest : public BattleTest {
 protected:
  using Progress = TeamSurvivalProgress;
  static constexpr int Rate = 10;  // frames a second

  // Phases are compared by their order, so a poll that misses a short phase still succeeds in a
  // later one. The check of `rule` comes first because the battle state can be current before its
  // rule exists.
  static bool HasReached(Progress phase) {
    return IsIn<StateBattle>() && TheBattle().rule && Rule().TeamProgress() >= phase;
  }
};

TEST_F(MatchBadInputTest, ABotGivesUpGoldOutOfReachAndFindsBackToThePathMesh) {
  StartTrial();
  Server().flag.isInvincible.SetValue(true);
  BattleServer& world = *TheBattle().battleServer;
  const Vec3 chest = world.treasureChests.front()->GetOwnerPosition();
  const Vec3 start = Local().GetOwnerPosition() + Vec3(2, 0, 0);
  const Ref<PlayerServer> bot = AddDummy(start);
  bot->flag.isInvincible.SetValue(true);
  const Ref<ItemServer> pile = world.AddItem({.value = 5000, .placement = {start + Axis::Up * 3.0f}});
  bot->SetBot(true);

  // The condition also does work: each poll puts the pile back to 3.9 above the start and stops
  // its fall, so the gold stays in sight but out of reach for as long as the bot tries.
  const auto hasMovedOn = [&] {
    pile->object->Get<Rigidbody>()->SetPosition(start + Axis::Up * 3.9f);
    pile->object->Get<Rigidbody>()->velocity = {};
    return glm::distance(bot->GetOwnerPosition(), start) > 15;
  };
  EXPECT_TRUE(RunUntil(hasMovedOn, 40, 30));

  // No path leads from the top of a chest.
  bot->SetStartPosition(chest + Axis::Up * 4.0f);
  EXPECT_TRUE(RunUntil([&] { return glm::distance(bot->GetOwnerPosition(), chest) > 8; }, 30, 30));
}

TEST_F(MatchBadInputTest, WhenAllAreKnockedOutInOneFrameTheRichestOfThemWins) {
  StartBattle(SmallMatch);
  // Waits until the hits below can count for everyone. Enemies pass at once; a player must be open
  // to attack and no longer invincible.
  const auto isExposed = [](const Ref<PlayerServer>& player) {
    return player->IsEnemy() || (player->IsAttackHitEnable() && !player->IsInvincible());
  };
  const std::vector<Ref<PlayerServer>>& players = TheBattle().battleServer->players;
  ASSERT_TRUE(RunUntil([&] { return Rule().IsPlaying() && std::ranges::all_of(players, isExposed); }, 60, Rate));
  const Ref<PlayerServer> richest = players.back();
  // The gold has to be there before the hits. Every result ends with 0 gold, as checked below, so
  // the final amounts alone could not tell who was richest.
  richest->status.AddGold(500'000);
  for (const Ref<PlayerServer>& player : players) {
    // With one point of life left, a single hit is enough for each player, and all of them fall
    // before the next frame runs.
    player->status.hp.SetValue(1);
    player->ApplyAttacked({.power = 1e5f, .hitSpot = HitSpot::DoNotCheck});
  }
  RunFrames(2);
  ASSERT_EQ(Rule().alivePlayerCount.Value().value, 0);

  ASSERT_TRUE(RunUntil([] { return Rule().IsGameFinish(); }, BattleParams().teamBattle.lastPlayerTime + 1, Rate));
  PlayUntil([] { return TheBattle().battleResult->IsBattleResultFadeOutCompleted(); });
  const std::vector<Battle::UserContext>& contexts = TheBattle().userContexts;
  ASSERT_EQ(contexts.size(), 12u);
  EXPECT_EQ(contexts.front().result.objectId, richest->GetObjectId());
  EXPECT_TRUE(contexts.front().result.isMvp);
  for (const Battle::UserContext& context : contexts) EXPECT_TRUE(context.result.isDead && context.result.gold == 0);
  LeaveBattle();
}

TEST_F(MatchBadInputTest, AMatchCanBeLeftInEveryPhase) {
  Launch();
  RegisterAs("Tester");
  // From the robbery on, every poll sets the clock to 0, so the match finishes without being
  // played out.
  const auto isFinishing = [] {
    if (HasReached(Progress::PlayingRobberyPhase)) SetClock(Rule().timeOfRobberyPhase, 0);
    return HasReached(Progress::Finish);
  };
  const std::pair<const char*, std::function<bool()>> moments[]{
      {"loading", [] { return IsIn<StateBattle>(); }},
      {"spawning", [] { return HasReached(Progress::Invalid); }},
      {"greeting", [] { return HasReached(Progress::Greeting) && Rule().joinedUserCount > 3; }},
      {"fade", [] { return HasReached(Progress::GreetingAfter); }},
      {"opening", [] { return HasReached(Progress::StartEvent); }},
      {"bus", [] { return HasReached(Progress::PlayingRobberyPhase); }},
      {"finish", isFinishing},
  };
  // Each round starts from the home state, so `LeaveBattle` must have brought the player back
  // there before the next one. Errors are checked per round, which ties them to the phase named in
  // the trace.
  for (const auto& [name, hasCome] : moments) {
    SCOPED_TRACE(name);
    GameManager::I()->currentGameState.As<StateHomeOnline>()->GoOfflineBattle(SmallMatch);
    PlayUntil(hasCome);
    LeaveBattle();
    EXPECT_THAT(TakeErrors(), testing::IsEmpty());
  }
}

}  // namespace
}  // namespace Qel
