/*
 * Converts user records and match counters from their wire form into the battle's structures and
 * back, and compares the outcome field by field. The fixture fills three catalogs with a few rows,
 * so the expected card levels and limit breaks can be worked out by hand. ToBattleUser is tried
 * with a User, whose card levels come from the collection in UserData, and with another Player,
 * whose cards are handed over as a second argument. The last two tests need no catalog and turn
 * counters into a score.
 */
#include "battle/session/ProtocolExBattle.h"
#include "battle/session/ResultCounters.h"
#include "battle/session/UserData.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/battle.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/online/net/HomeTest.h"

namespace Qel::ProtocolEx {
namespace {

using testing::ElementsAre;

// The cards 1 to 5 reach level 7 with 100 experience, and their second limit break with 3 copies.
class BattleUserTest : public HomeTest {
 protected:
  using Player = ::common::BattleInitInfo::Player;

  // Card 99 gets no row here, so it serves the tests as a card that the catalog doesn't know.
  BattleUserTest() {
    SceneObject::Create("UserData")->Add<UserData>();
    GiveRows(*BulletDataCatalog::I(),
             {"id: 1 rarity: 1", "id: 2 rarity: 1", "id: 3 rarity: 1", "id: 4 rarity: 1", "id: 5 rarity: 1"});
    GiveRows(*BulletExpCatalog::I(), {"level: 7 expN: 100 expR: 100"});
    GiveRows(*BulletLimitBreakCatalog::I(), {"rarity: 1 level: 2 requiredNum: 3"});
  }

  // The deck is pasted in as the text of the mainBullet field, so it may be one record in braces
  // or a list in brackets. The userId does not fit into 32 bits, so a conversion that narrows it
  // would show.
  static ::common::User JoeWith(const std::string& deck) {
    return ReadRecord<::common::User>(
        "profile { userId: 5000000000 name: 'Joe' } mainCaractor { id: 2 costume {} } "
        "battleRank { rankId: 3 point: 40 bestRankId: 6 } mainBullet: " +
        deck);
  }

  static void ExpectJoe(const Battle::UserData& fighter) {
    EXPECT_EQ(fighter.userId, 5000000000);
    EXPECT_EQ(fighter.name, "Joe");
    EXPECT_EQ(fighter.characterCustomData.value().characterId, Game::CharacterId::Diesel);
    EXPECT_THAT((std::array{fighter.battleRankId, fighter.battlePoint, fighter.bestRankId}), ElementsAre(3, 40, 6));
    ASSERT_TRUE(fighter.battleRank);
    EXPECT_EQ(fighter.battleRank->point(), 40);
  }
};

TEST_F(BattleUserTest, WithoutTheCollectionAShortDeckHasFourLowestLevels) {
  // Card 2 claims 100 experience and 3 copies, enough for level 7 and two limit breaks, yet the
  // lowest values are expected: the deck's own numbers don't count. The two cards still give four
  // levels.
  const Battle::UserData joe = ToBattleUser(JoeWith("[{bulletId: 2 exp: 100 count: 3}, {bulletId: 99}]"));
  ExpectJoe(joe);
  EXPECT_THAT(joe.cardIds, ElementsAre(2, 99));
  EXPECT_THAT(joe.cardLevels, ElementsAre(1, 1, 1, 1));
  EXPECT_THAT(joe.cardLimitBreakCounts, ElementsAre(0, 0, 0, 0));
}

TEST_F(BattleUserTest, TheCollectionGivesTheLevelsEvenBeyondTheFourthCard) {
  LogIn();
  SceneObject::Create("UserManager")->Add<UserManager>()->LogIn(user);
  BulletDataCache& collection = *UserData::I()->Bullet;
  ASSERT_TRUE(Await(collection.Load(true)));
  // With the list emptied, just the five records below decide what the user owns.
  collection.List().clear();
  for (const char* owned : {"bulletId: 1 exp: 100", "bulletId: 3 count: 3", "bulletId: 4",
                            "bulletId: 5 exp: 100 count: 3", "bulletId: 99"}) {
    collection.Overwrite(ReadRecord<::common::Bullet>(owned));
  }
  // The deck contradicts the collection on purpose: card 2 isn't owned and card 4 is owned without
  // experience, so both stay at level 1 despite their exp of 100.
  const Battle::UserData joe = ToBattleUser(
      JoeWith("[{bulletId: 3}, {bulletId: 2 exp: 100}, {bulletId: 1}, {bulletId: 4 exp: 100}, {bulletId: 5}]"));
  EXPECT_THAT(joe.cardIds, ElementsAre(3, 2, 1, 4, 5));
  EXPECT_THAT(joe.cardLevels, ElementsAre(1, 1, 7, 1, 7));
  EXPECT_THAT(joe.cardLimitBreakCounts, ElementsAre(2, 0, 0, 0, 2));
  EXPECT_THAT(ToBattleUser(JoeWith("{bulletId: 99}")).cardLevels, ElementsAre(1, 1, 1, 1));
}

TEST_F(BattleUserTest, AnotherFighterHasJustTheCardsThatAreGiven) {
  // The two user ids differ, and ExpectJoe wants the outer one, not the 8 of the profile. Card 4
  // of the record must not turn up among the cards either.
  const auto player = ReadRecord<Player>(
      "userId: 5000000000 profile { userId: 8 name: 'Joe' } gang { id: 2 costume {} } bullet { bulletId: 4 } "
      "battleRank { rankId: 3 point: 40 bestRankId: 6 }");
  using Bullet = ::common::BattleBullet;
  const Battle::UserData joe =
      ToBattleUser(player, {ReadRecord<Bullet>("bulletId: 2 exp: 100"), ReadRecord<Bullet>("bulletId: 1 count: 3")});
  ExpectJoe(joe);
  EXPECT_THAT(joe.cardIds, ElementsAre(2, 1));
  EXPECT_THAT(joe.cardLevels, ElementsAre(7, 1));
  EXPECT_THAT(joe.cardLimitBreakCounts, ElementsAre(0, 2));
  // Nothing is filled up to four in this form: no cards give no levels, and one unknown card gives
  // one.
  EXPECT_THAT(ToBattleUser(player, {}).cardLevels, ElementsAre());
  EXPECT_THAT(ToBattleUser(player, {ReadRecord<Bullet>("bulletId: 99")}).cardLevels, ElementsAre(1));
}

TEST_F(BattleUserTest, AFighterWithoutProfileOrRankIsRefused) {
  // Each half lacks the other one, so both absences are tried in turn.
  for (const std::string half : {"profile {}", "battleRank {}"}) {
    EXPECT_THROW(ToBattleUser(ReadRecord<::common::User>(half + " mainCaractor { costume {} }")), AbsentRecord) << half;
    EXPECT_THROW(ToBattleUser(ReadRecord<Player>(half + " gang { costume {} }"), {}), AbsentRecord) << half;
  }
}

TEST(ProtocolEx, EveryCounterHasItsPlaceInTheScore) {
  // Each value is different, so two swapped counters would show. Fractions are cut off, not
  // rounded: 1.9 becomes a deadTime of 1.
  const Battle::ResultCounters result{1.9f, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16.9f, 17.9f, 18, 19, 20};
  EXPECT_EQ(ToBattleScore(result).ShortDebugString(),
            "killCount: 3 maxDollar: 2 deadTime: 1 totalDoDamage: 4 enemyDroppedGold: 5 gangActionUsedCount: 6 "
            "gangSkillUsedCount: 7 bulletUsedCount: 8 atmDestroyedCount: 9 transportCarDestroyedCount: 10 "
            "droneKillNum: 12 eliteKillNum: 11 shieldBreakCount: 13 dodgeCount: 14 meleeAttackCount: 15 "
            "totalRecovery: 16 movedDistance: 17 headShotCount: 18 chatCount: 19 emotionCount: 20");
}

TEST(ProtocolEx, AScoreSaturates) {
  using Limits = std::numeric_limits<float>;
  // A plain cast of these three values to an integer would be undefined behaviour in C++, so the
  // conversion has to treat them itself.
  const auto score = ToBattleScore(
      {.deadTime = Limits::max(), .totalRecovery = -Limits::infinity(), .movedDistance = Limits::quiet_NaN()});
  EXPECT_EQ(score.deadtime(), INT32_MAX);
  EXPECT_EQ(score.totalrecovery(), INT32_MIN);
  EXPECT_EQ(score.moveddistance(), 0);
}

}  // namespace
}  // namespace Qel::ProtocolEx
