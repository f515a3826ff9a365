/*
 * Runs bots, enemies and drones in a trial battle and checks what they do within a time limit. A
 * test places them near the player, often provokes them with a blow in the player's name, and then
 * lets the battle run until a condition holds. Server() is the player as the server has it and
 * Local() the same player on the client, while World() is the server's battle. Where a test needs
 * certain behaviour, it hands the bot settings with the rates pushed up or the random parts
 * removed.
 */
#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/drones/DroneClient.h"
#include "battle/drones/DroneServer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "engine/physics/Colliders.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

class BotTest : public BattleTest {
 protected:
  static BattleServer& World() { return *TheBattle().battleServer; }
  static float Distance(const AimTarget& a, const AimTarget& b) {
    return glm::distance(a.GetOwnerPosition(), b.GetOwnerPosition());
  }
  static AttackParam Blow(float power) {
    return {.ownerObjectId = Server().GetObjectId(), .power = power, .hitSpot = HitSpot::DoNotCheck};
  }
  // An inactive pile may still be in the list, so it counts as nothing.
  static int32_t GoldOnTheGround() {
    int32_t gold = 0;
    for (const Ref<ItemServer>& pile : World().items) gold += pile->IsActive() ? pile->goldValue : 0;
    return gold;
  }
  // Without a team id the bot keeps the team that AddDummy gave it.
  Ref<PlayerServer> AddBot(const Vec3& position, std::optional<int32_t> teamId = {}) {
    const Ref<PlayerServer> bot = AddDummy(position);
    bot->teamId = teamId.value_or(bot->teamId);
    bot->SetBot(true);
    return bot;
  }
};

TEST_F(BotTest, ABotBreaksAChestAndTakesItsGold) {
  StartTrial();
  // Both are made invincible, so that no fight between them can cut the search for gold short.
  Server().flag.isInvincible.SetValue(true);
  const Ref<PlayerServer> bot = AddBot(Local().GetOwnerPosition() + Vec3(2, 0, 0));
  bot->flag.isInvincible.SetValue(true);

  // The bot draws what it does next, so the limits leave room for detours.
  ASSERT_TRUE(
      RunUntil([&] { return bot->result.atmDestroyedCount + bot->result.transportCarDestroyedCount > 0; }, 150));
  // Read only after the chest has broken, so that the 3000 has to come from what the bot picks up
  // afterwards.
  const int32_t before = bot->status.gold.Value();
  EXPECT_TRUE(RunUntil([&] { return bot->status.gold.Value() >= before + 3000; }, 60));
}

TEST_F(BotTest, ABotFightsBack) {
  StartTrial();
  // This is a copy, so changing it leaves the shared settings alone. The bot gets it by pointer,
  // and being static it outlives the test's body.
  static BotSettings sharp = EnemySettings::Current().GetBotOfGang(Game::CharacterId{1});
  sharp.targetPositionRandomOffset_Player = {};
  const Ref<PlayerServer> bot = AddDummy(Local().GetOwnerPosition() + Vec3(5, 0, 0));
  bot->SetBot(true, {.botData = &sharp});
  bot->ApplyAttacked(Blow(10));
  EXPECT_TRUE(RunUntil([] { return Server().GetOwnerHPRate() < 1; }, 20));
}

TEST_F(BotTest, ABotThatIsHitOutOfItsDodgesDodgesAgain) {
  StartTrial();
  static BotSettings nimble = EnemySettings::Current().GetBotOfGang(Game::CharacterId{1});
  nimble.avoidRate = nimble.avoidSlideRate = 1;
  nimble.avoidSlideCooltime = nimble.retreatRate = 0;
  const Ref<PlayerServer> bot = AddDummy(Local().GetOwnerPosition() + Vec3(5, 0, 0));
  bot->SetBot(true, {.botData = &nimble});
  // The power is tiny because the push is wanted and not the damage: thirty such hits should not
  // kill the bot.
  AttackParam push = Blow(0.01f);
  push.damageReaction = AttackReaction::KnockBack;
  // Thirty hits 0.3 seconds apart take nine seconds. A bot that stopped dodging after its first
  // interrupted dodge would stay far below the count that is asked for.
  for (int hits = 0; hits < 30; ++hits) {
    bot->ApplyAttacked(push);
    RunFor(0.3f);
  }
  EXPECT_GT(bot->result.dodgeCount, 8);
}

TEST_F(BotTest, ABotCarriesAChainOfCutsToItsEnd) {
  constexpr Game::CharacterId Voriv{501};
  StartTrial();
  static BotSettings eager = EnemySettings::Current().GetBotOfGang(Voriv);
  eager.gangActionRate = 1;
  const Ref<PlayerServer> bot = AddDummy(Local().GetOwnerPosition() + Vec3(3, 0, 0), Voriv);
  bot->SetBot(true, {.botData = &eager});
  bot->ApplyAttacked(Blow(10));

  // Only the last cut knocks its victim down.
  bool isDown = false;
  // The listener writes to a local variable, so it has to be removed before the test returns.
  const ListenerId listener = Server().onDamage.Add(bot.Get(), [&](PlayerShared&, const AttackParam& attack) {
    isDown |= attack.Has(AttackAttr::GangAction) && attack.damageReaction == AttackReaction::Down;
  });
  // The comma runs both parts: each check first puts the player's life back to 1000, so that the
  // earlier cuts can't kill them, and then returns isDown.
  EXPECT_TRUE(RunUntil([&] { return Server().status.hp.SetValue(1000), isDown; }, 60));
  Server().onDamage.Remove(listener);

  // It lets the button go, or it would stand there and charge the next one.
  ASSERT_TRUE(RunUntil([&] { return bot->GetState() != PlayerStateId::GangAction; }, 3));
  EXPECT_FALSE(bot->localTempKey.isInputGangAction);
}

TEST_F(BotTest, ADriverWithoutAPlanWalksAtRandomAndShootsAtWhomItSees) {
  StartTrial();
  const Ref<PlayerServer> bot = AddBot(Local().GetOwnerPosition() + Vec3(4, 0, 0));
  static const BotSettings sharp{.randomMoveTimerMin = 0.3f,
                                 .randomMoveTimerMax = 0.3f,
                                 .enemySearchRadius = 8,
                                 .targetPositionRandomOffset_Bot = {}};
  // Takes the place of the control the bot had after SetBot, so that this one decides with the
  // settings above. PostInit follows once the bot owns it.
  bot->intelligenceBotControl = MakeOwn<PlayerIntelligenceBotControl>(*bot, sharp);
  bot->intelligenceBotControl->PostInit();
  const Vec3 start = bot->GetOwnerPosition();

  // The player stands 4 metres away, well inside the search radius of 8, so the bot can find them
  // without being hit first.
  EXPECT_TRUE(RunUntil([] { return Server().GetOwnerHPRate() < 1; }, 10, 30));
  EXPECT_GT(glm::distance(bot->GetOwnerPosition(), start), 0.2f);
}

TEST_F(BotTest, APointNearThePathMeshIsMovedOntoIt) {
  StartTrial();
  const Vec3 floor = Navigation::NearestPoint(Local().GetOwnerPosition(), 1).value();
  Vec3 nearest;
  // The test is stricter than the search: the mesh is looked for within 5 metres, yet a point just
  // 0.2 below it does not count as being on it.
  EXPECT_TRUE(PlayerNavigator::IsOnNavMesh(floor + Axis::Up * 0.05f, nearest, 5));
  EXPECT_FALSE(PlayerNavigator::IsOnNavMesh(floor - Axis::Up * 0.2f, nearest, 5));
  EXPECT_NEAR(PlayerNavigator::AdjustNavPosition(floor - Axis::Up * 3.0f).y, floor.y, 0.1f);
  // Six metres is further than the adjustment reaches, and the point then comes back unchanged.
  // From three metres below it is lifted to the floor.
  EXPECT_EQ(PlayerNavigator::AdjustNavPosition(floor - Axis::Up * 6.0f), floor - Axis::Up * 6.0f);
}

TEST_F(BotTest, WhoeverFallsOffTheirPathSearchesAnother) {
  using enum PlayerNavigator::Status;
  StartTrial();
  const Vec3 start = Local().GetOwnerPosition();
  PlayerNavigator way;
  way.FindPath(start, start + Vec3(4, 0, 0));
  // The path is not ready as soon as it is asked for, so Update is called until the navigator
  // walks.
  ASSERT_TRUE(RunUntil([&] { return way.Update(start) == Walking; }, 1));
  EXPECT_EQ(way.Update(way.GetWaypoint() - Axis::Up * 3.0f), Searching);
}

TEST_F(BotTest, ATeamMateFollowsItsUserAndLeadsItselfOnceThatIsDown) {
  StartTrial();
  const Vec3 start = Local().GetOwnerPosition();
  const Ref<PlayerServer> mate = AddBot(start + Vec3(2, 0, 0), Server().teamId);
  EXPECT_EQ(mate->intelligenceBotControl->Leader(), &Server());

  // The blow comes from the user, who is in the same team. The mate must not take them for an
  // enemy because of it, which is checked after the walk.
  mate->ApplyAttacked(Blow(10));
  // This puts the user about 38 metres from the start, so the mate has to walk some 20 metres to
  // come within 18.
  Place(start + Vec3(3, 0, 38));
  EXPECT_TRUE(RunUntil([&] { return Distance(*mate, Server()) < 18; }, 20));
  EXPECT_NE(mate->attackTarget, &Server());

  EXPECT_FALSE(mate->intelligenceBotControl->IsLeader());
  Server().SetState(PlayerStateId::Dead);
  EXPECT_TRUE(mate->intelligenceBotControl->IsLeader());
}

TEST_F(BotTest, ATeamMateWhosePlaceIsBehindAWallDoesNotFreeze) {
  StartTrial();
  const Vec3 user = Local().GetOwnerPosition();
  Place(user, 0);
  const Ref<SceneObject> wall = SceneObject::Create("Wall");
  // The wall's centre is a metre behind the user and the mate starts 2.5 metres in front, so the
  // wall lies between the mate and a place at the user's back.
  wall->SetPosition(user + Vec3(0, 1, -1));
  wall->Add<BoxCollider>()->SetSize({14, 4, 0.5f});
  const Ref<PlayerServer> mate = AddBot(user + Vec3(0, 0, 2.5f), Server().teamId);
  // With both rates at zero the mate doesn't leave for money or chests, so a movement can't be
  // explained by looting.
  static const BotSettings noLooter{.stateGatherMoneyRate = 0, .stateTreasureRate = 0};
  mate->intelligenceBotControl = MakeOwn<PlayerIntelligenceBotControlPlayer>(*mate, noLooter);
  mate->intelligenceBotControl->PostInit();
  const Vec3 start = mate->GetOwnerPosition();

  // It strolls only by chance, every few seconds. A frozen bot never does.
  EXPECT_TRUE(RunUntil([&] { return glm::distance(mate->GetOwnerPosition(), start) > 1; }, 180, 30));
}

TEST_F(BotTest, ABotTakesOverFromAUserWhoHasGone) {
  StartTrial();
  PlayerServer& player = Server();
  const Vec3 start = player.GetOwnerPosition();
  // The same player object lives on after this and a bot drives it, so the reference taken above
  // stays in use.
  World().Link().disconnected(*player.connectionId);

  EXPECT_TRUE(player.IsBot());
  EXPECT_TRUE(RunUntil([&] { return glm::distance(player.GetOwnerPosition(), start) > 3; }, 3));
}

TEST_F(BotTest, TheBalanceKeepsABotsShareOfLife) {
  StartTrial();
  const Ref<PlayerServer> bot = AddBot(Local().GetOwnerPosition() + Vec3(5, 0, 0));
  const int32_t plain = bot->status.maxHp.Value();
  bot->status.hp.SetValue(float(plain) / 2);

  static const EnemyBalanceSetting weak{.bot = {.hp = 0.5f}};
  // The world keeps only a pointer to the setting, which is why it is static. UpdateComputerStats
  // then applies it to a bot that already exists.
  World().enemyBalanceSetting = &weak;
  bot->UpdateComputerStats();
  EXPECT_LT(bot->status.maxHp.Value(), plain);
  // The share is kept and not the amount: a bot with 500 of 1000 would have 300 if its maximum
  // fell to 600.
  EXPECT_FLOAT_EQ(bot->GetOwnerHPRate(), 0.5f);
}

TEST_F(BotTest, AnEnemyShootsAnIntruderAndComesBackAfterItsDeath) {
  StartTrial();
  const Ref<PlayerServer> enemy = World().players.front();
  ASSERT_TRUE(enemy->IsEnemy());
  Place(enemy->GetOwnerPosition() + Vec3(2, 0, 0));
  ASSERT_TRUE(RunUntil([&] { return enemy->result.totalDoDamage > 0; }, 10));
  const Ref<PlayerClient> shown = TheBattle().battleClient->GetPlayer(enemy->GetObjectId());
  ASSERT_TRUE(shown);

  // The player must outlive the enemy's return, so they can't be hurt from here on.
  Server().flag.isInvincible.SetValue(true);
  enemy->ApplyAttacked(Blow(1e5f));
  ASSERT_TRUE(RunUntil([&] { return shown->IsKnockOut(); }, 1));
  EXPECT_EQ(Server().result.eliteKillNum, 1);
  // The client's copy is watched, so both the death and the return have to reach it from the
  // server. The gold is checked last because the enemy should carry some again.
  EXPECT_TRUE(RunUntil([&] { return !shown->IsKnockOut(); }, 16));
  EXPECT_GT(enemy->status.gold.Value(), 0);
}

TEST_F(BotTest, ADroneFiresBreaksOnceAndComesBack) {
  StartTrial();
  const Ref<DroneServer> drone = World().drones.at(0);
  int hits = 0;
  // Only hits by this drone count, since others may shoot at the player too.
  Server().onHurt.Add(&Server(), [&](Ref<AimTarget> attacker, int32_t) { hits += attacker == drone; });
  Place(drone->GetOwnerPosition() + Vec3(0, 0, -3.5f));
  ASSERT_TRUE(RunUntil([&] { return hits > 0; }, 20));
  const Ref<DroneClient> shown = TheBattle().battleClient->GetObject<DroneClient>(drone->GetObjectId());
  ASSERT_TRUE(shown);
  EXPECT_LT(Distance(*shown, *drone), 1);

  Server().flag.isInvincible.SetValue(true);
  const int32_t goldBefore = GoldOnTheGround();
  drone->ApplyAttacked(Blow(1e5f));
  // The second blow meets a drone that is already broken. It must add neither a kill nor a second
  // heap of gold.
  drone->ApplyAttacked(Blow(1e5f));
  ASSERT_TRUE(RunUntil([&] { return shown->IsBroken(); }, 0.5f));
  EXPECT_EQ(Server().result.droneKillNum, 1);
  EXPECT_EQ(GoldOnTheGround(), goldBefore + drone->gold);

  ASSERT_TRUE(RunUntil([&] { return !shown->IsBroken(); }, 16));
  EXPECT_EQ(shown->hp, shown->maxHp);
  // A blow that is no player's breaks it too, and rewards nobody.
  drone->ApplyAttacked({.power = 1e5f});
  EXPECT_TRUE(RunUntil([&] { return drone->IsBroken(); }, 0.1f));
  EXPECT_EQ(Server().result.droneKillNum, 1);
}

}  // namespace
}  // namespace Qel
