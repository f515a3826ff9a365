/*
 * Checks the conversions between protocol messages and the game's own types: costumes, card
 * levels, battle users, scores, magazines, rewards and products. Messages are written as protobuf
 * text and parsed by Read, and where exact values matter the catalogs get a few rows of their own.
 * BattleUserTest builds the same player, Joe, from two sources: a user with a deck, and a battle
 * player whose cards come separately. The last test is about a request that gets lost.
 */
#include "app/user/UserData.h"
#include "battle/session/ResultCounters.h"
#include "battle/session/UserData.h"
#include "home/net/HomeRequestHelper.h"
#include "home/net/ProtocolEx.h"
#include "masterdata/catalogs/BulletCatalogs.h"
#include "masterdata/catalogs/GangCatalogs.h"
#include "proto/battle.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "tests/home/net/HomeTest.h"
#include "tests/masterdata/Rows.h"

namespace Qel::ProtocolEx {
namespace {

using testing::ElementsAre;
using ProtocolExTest = HomeTest;
using Character = ::common::Character;
using Reward = ::common::Reward;

// Malformed text throws instead of giving a half-filled record. The exception type differs from
// those the tests expect, so a typo inside an EXPECT_THROW can't pass for the refusal under test.
template <class Record>
Record Read(const std::string& text) {
  Record record;
  if (!google::protobuf::TextFormat::ParseFromString(text, &record)) throw std::invalid_argument(text);
  return record;
}

// The texts keep the order of the rewards, so a test can also check that the bonus comes last.
std::vector<std::string> Granted(const std::string& product) {
  std::vector<std::string> texts;
  for (const Reward& reward : ToReward(Read<::Home::GetProduct::Product>(product))) {
    texts.push_back(reward.ShortDebugString());
  }
  return texts;
}

TEST_F(ProtocolExTest, ACostumeBecomesVariationsAndColoursByKind) {
  // A character without a costume is refused, but a costume whose one part is 0 is fine.
  EXPECT_THROW(ToBattle(Read<Character>("id: 2")), AbsentRecord);
  EXPECT_NO_THROW(ToBattle(Read<Character>("id: 2 costume { partsId: 0 }")));

  // Both parts have type 1, so they compete for place 1 of the arrays. Part 8 comes later in the
  // costume and replaces the 9s of part 7 with 3 and 2; part 0 and part 99, which has no row,
  // leave no trace.
  GiveRows(*GangPartsDataCatalog::I(), {"id: 7 type: 1 variation: 9 color: 9", "id: 8 type: 1 variation: 3 color: 2"});
  const Game::Character look = ToBattle(Read<Character>("id: 2 costume { partsId: [0, 7, 8, 99] }"));
  EXPECT_EQ(look.characterId, Game::CharacterId::Diesel);
  EXPECT_THAT(look.partsIds, ElementsAre(0, 3, 0, 0, 0, 0, 0, 0));
  EXPECT_THAT(look.colorIds, ElementsAre(0, 2, 0, 0, 0, 0, 0, 0));
}

TEST(ProtocolEx, AGangsterWearsTheChosenCostume) {
  auto gangster = Read<::common::Gangster>("gangId: 2 costumeIndex: 1 costume {} costume { index: 1 partsId: 5 }");
  const Character worn = ToCharacter(gangster);
  EXPECT_FALSE(ModelEquals(worn, nullptr));
  // Each entry after the first differs from the worn character in one respect: the id, the
  // costume's index, its parts, or the costume being there at all.
  const std::pair<const char*, bool> others[] = {{"id: 2 costume { index: 1 partsId: 5 }", true},
                                                 {"id: 3 costume { index: 1 partsId: 5 }", false},
                                                 {"id: 2 costume { partsId: 5 }", false},
                                                 {"id: 2 costume { index: 1 }", false},
                                                 {"id: 2", false}};
  for (const auto& [text, same] : others) {
    const auto other = Read<Character>(text);
    EXPECT_EQ(ModelEquals(worn, &other), same) << text;
  }
  // There are two costumes, so -1 and 2 lie just outside the range on either side.
  for (const int index : {-1, 2}) {
    gangster.set_costumeindex(index);
    EXPECT_THROW(ToCharacter(gangster), std::out_of_range);
  }
}

TEST_F(ProtocolExTest, ABulletsLevelFollowsFromItsExperienceAndCopies) {
  LogIn();
  Await(BulletDataCatalog::I()->Load(true));
  Await(BulletExpCatalog::I()->Load(true));
  Await(BulletLimitBreakCatalog::I()->Load(true));
  ::common::BattleBullet bullet = user.mainbullet(0);
  // Negative experience and copies count as none and give the default level.
  bullet.set_exp(-1);
  bullet.set_count(-1);
  EXPECT_EQ(GetBulletLevel(bullet), BulletLevel());
  // The count is still -1 here, so the level rises by experience alone and the limit break stays
  // at 0.
  bullet.set_exp(INT64_MAX);
  EXPECT_GT(GetBulletLevel(bullet).level, 1);
  EXPECT_EQ(GetBulletLevel(bullet).limitBreakCount, 0);
  bullet.set_count(INT32_MAX);
  EXPECT_GT(GetBulletLevel(bullet).limitBreakCount, 0);
  bullet.set_bulletid(-1);
  EXPECT_THROW(GetBulletLevel(bullet), ParamException);
}

// The cards 1 to 5 reach level 7 with 100 experience, and their second limit break with 3 copies.
class BattleUserTest : public HomeTest {
 protected:
  using Player = ::common::BattleInitInfo::Player;

  BattleUserTest() {
    SceneObject::Create("UserData")->Add<UserData>();
    GiveRows(*BulletDataCatalog::I(),
             {"id: 1 rarity: 1", "id: 2 rarity: 1", "id: 3 rarity: 1", "id: 4 rarity: 1", "id: 5 rarity: 1"});
    // With a single row in each table the outcomes are few: level 7 from 100 experience and level
    // 1 below it, limit break 2 from 3 copies and 0 below them.
    GiveRows(*BulletExpCatalog::I(), {"level: 7 expN: 100 expR: 100"});
    GiveRows(*BulletLimitBreakCatalog::I(), {"rarity: 1 level: 2 requiredNum: 3"});
  }

  // The deck is pasted in after "mainBullet:", so it may be a list in brackets or a single message
  // in braces. The user id exceeds 32 bits, which would expose a narrowing on the way.
  static ::common::User JoeWith(const std::string& deck) {
    return Read<::common::User>(
        "profile { userId: 5000000000 name: 'Joe' } mainCaractor { id: 2 costume {} } "
        "battleRank { rankId: 3 point: 40 bestRankId: 6 } mainBullet: " +
        deck);
  }

  static void ExpectJoe(const Battle::UserData& fighter) {
    EXPECT_EQ(fighter.userId, 5000000000);
    EXPECT_EQ(fighter.name, "Joe");
    EXPECT_EQ(fighter.characterCustomData.value().characterId, Game::CharacterId::Diesel);
    EXPECT_THAT((std::array{fighter.battleRankId, fighter.battlePoint, fighter.bestRankId}), ElementsAre(3, 40, 6));
    // ASSERT_TRUE returns from this helper alone, not from the test, and it needs the helper to
    // return void. It keeps the next line from reading an absent rank.
    ASSERT_TRUE(fighter.battleRank);
    EXPECT_EQ(fighter.battleRank->point(), 40);
  }
};

TEST_F(BattleUserTest, WithoutTheCollectionAShortDeckHasFourLowestLevels) {
  // Card 2 carries enough experience and copies for level 7 and limit break 2, yet gets 1 and 0:
  // what the deck says about them is not used. Nor is card 99 looked up, so its lack of a row does
  // no harm. The levels are filled up to four although there are two cards.
  const Battle::UserData joe = ToBattleUser(JoeWith("[{bulletId: 2 exp: 100 count: 3}, {bulletId: 99}]"));
  ExpectJoe(joe);
  EXPECT_THAT(joe.cardIds, ElementsAre(2, 99));
  EXPECT_THAT(joe.cardLevels, ElementsAre(1, 1, 1, 1));
  EXPECT_THAT(joe.cardLimitBreakCounts, ElementsAre(0, 0, 0, 0));
}

TEST_F(BattleUserTest, TheCollectionGivesTheLevelsEvenBeyondTheFourthCard) {
  LogIn();
  BulletDataCache& collection = *UserData::I()->Bullet;
  ASSERT_TRUE(Await(collection.Load(true)));
  // The cards that came with the login would otherwise mix with the ones below.
  collection.List().clear();
  for (const char* owned : {"bulletId: 1 exp: 100", "bulletId: 3 count: 3", "bulletId: 4",
                            "bulletId: 5 exp: 100 count: 3", "bulletId: 99"}) {
    collection.Overwrite(Read<::common::Bullet>(owned));
  }
  // Levels come from the owned card, not from the deck. Card 3 has 3 copies and no experience, so
  // 1 and 2; card 2 is not owned, so 1 and 0 despite its 100; card 1 gets 7 and 0; card 4 is owned
  // without experience and stays at 1; card 5 gets 7 and 2.
  const Battle::UserData joe = ToBattleUser(
      JoeWith("[{bulletId: 3}, {bulletId: 2 exp: 100}, {bulletId: 1}, {bulletId: 4 exp: 100}, {bulletId: 5}]"));
  EXPECT_THAT(joe.cardIds, ElementsAre(3, 2, 1, 4, 5));
  EXPECT_THAT(joe.cardLevels, ElementsAre(1, 1, 7, 1, 7));
  EXPECT_THAT(joe.cardLimitBreakCounts, ElementsAre(2, 0, 0, 0, 2));
  // Card 99 is owned but has no row, so this time the lookup takes place and fails.
  EXPECT_THROW(ToBattleUser(JoeWith("{bulletId: 99}")), ParamException);
}

TEST_F(BattleUserTest, AnotherFighterHasJustTheCardsThatAreGiven) {
  // The profile's id 8 and the player's own bullet 4 are decoys: the result takes the outer user
  // id and the cards of the second argument.
  const auto player = Read<Player>(
      "userId: 5000000000 profile { userId: 8 name: 'Joe' } gang { id: 2 costume {} } bullet { bulletId: 4 } "
      "battleRank { rankId: 3 point: 40 bestRankId: 6 }");
  using Bullet = ::common::BattleBullet;
  const Battle::UserData joe =
      ToBattleUser(player, {Read<Bullet>("bulletId: 2 exp: 100"), Read<Bullet>("bulletId: 1 count: 3")});
  ExpectJoe(joe);
  EXPECT_THAT(joe.cardIds, ElementsAre(2, 1));
  EXPECT_THAT(joe.cardLevels, ElementsAre(7, 1));
  EXPECT_THAT(joe.cardLimitBreakCounts, ElementsAre(0, 2));
  // No filling up to four here: no cards give no levels.
  EXPECT_THAT(ToBattleUser(player, {}).cardLevels, ElementsAre());
  EXPECT_THROW(ToBattleUser(player, {Read<Bullet>("bulletId: 99")}), ParamException);
}

TEST_F(BattleUserTest, AFighterWithoutProfileOrRankIsRefused) {
  // Each half leaves out the other one, while the costume is present both times and so can't be
  // the cause of the refusal.
  for (const std::string half : {"profile {}", "battleRank {}"}) {
    EXPECT_THROW(ToBattleUser(Read<::common::User>(half + " mainCaractor { costume {} }")), AbsentRecord) << half;
    EXPECT_THROW(ToBattleUser(Read<Player>(half + " gang { costume {} }"), {}), AbsentRecord) << half;
  }
}

TEST(ProtocolEx, EveryCounterHasItsPlaceInTheScore) {
  // The numbers are all different, so two swapped counters would show. Fractions are cut off, not
  // rounded: 1.9 becomes 1 and 16.9 becomes 16. The text follows the order of the message's
  // fields, which is why 12 stands before 11.
  const Battle::ResultCounters result{1.9f, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16.9f, 17.9f, 18, 19, 20};
  EXPECT_EQ(ToBattleScore(result).ShortDebugString(),
            "killCount: 3 maxDollar: 2 deadTime: 1 totalDoDamage: 4 enemyDroppedGold: 5 gangActionUsedCount: 6 "
            "gangSkillUsedCount: 7 bulletUsedCount: 8 atmDestroyedCount: 9 transportCarDestroyedCount: 10 "
            "droneKillNum: 12 eliteKillNum: 11 shieldBreakCount: 13 dodgeCount: 14 meleeAttackCount: 15 "
            "totalRecovery: 16 movedDistance: 17 headShotCount: 18 chatCount: 19 emotionCount: 20");
}

TEST(ProtocolEx, AScoreSaturates) {
  using Limits = std::numeric_limits<float>;
  // Converting such floats straight to int is undefined in C++, so they are clamped to the nearest
  // limit, and NaN becomes 0.
  const auto score = ToBattleScore(
      {.deadTime = Limits::max(), .totalRecovery = -Limits::infinity(), .movedDistance = Limits::quiet_NaN()});
  EXPECT_EQ(score.deadtime(), INT32_MAX);
  EXPECT_EQ(score.totalrecovery(), INT32_MIN);
  EXPECT_EQ(score.moveddistance(), 0);
}

TEST(ProtocolEx, AMagazineListsItsBulletsByPosition) {
  // A bullet without a position reads as position 0. Bullets 9 and 3 share it and keep their order
  // in the message, so the sort has to be stable.
  EXPECT_THAT(
      GetBulletIds(Read<::common::Magazine>(
          "loadedBullet: [{position: 2 bulletId: 1}, {bulletId: 9}, {position: 1 bulletId: 5}, {bulletId: 3}]")),
      ElementsAre(9, 3, 5, 1));
}

TEST_F(ProtocolExTest, RewardsAreNamedAndCounted) {
  Await(ParamTextCatalog::I()->Load(TextType::TextUICommon, true));
  // Charged credits win over free ones when both are set. An icon shows its caption in place of a
  // count, and a caption alone makes no reward.
  const std::array<std::string, 3> cases[] = {
      {"cregit { free: 5 }", "無償GC", "×5"},
      {"cregit { charged: 2147483647 free: 5 }", "有償GC", "×2,147,483,647"},
      {"dollar: 5000000000", "ドル", "＄5,000,000,000"},
      {"icon: 3 caption: 'Skull'", "アイコン", "Skull"},
      {"vip { days: 30 }", "VIPライセンス", "30日"},
      {"caption: 'unused'", "なし", ""},
  };
  for (const auto& [text, name, count] : cases) {
    EXPECT_EQ(Await(Name(Read<Reward>(text))), name);
    EXPECT_EQ(CountString(Read<Reward>(text)), count);
  }
}

TEST_F(ProtocolExTest, ARewardsNameLoadsWhatItNeedsOnce) {
  const std::string name = Await(Name(Read<Reward>("gang { id: 1 }")));
  // Without this check two empty names would satisfy the comparison below.
  EXPECT_FALSE(name.empty());
  EXPECT_EQ(name, GangDataExt::Name(GangDataCatalog::I()->GetById(1)));
  EXPECT_THROW(Await(Name(Read<Reward>("gang { id: -1 }"))), ParamException);
  // Counted after both calls, so a second load by the failing one would show as well.
  EXPECT_EQ(TimesSeen("masterData"), 2);
}

TEST(ProtocolEx, AProductGrantsItsContentAndThenItsBonus) {
  // A param2 of -1 adds no free credits, whereas 7 below does. The bonus is a reward of its own
  // after the content.
  EXPECT_THAT(Granted("param1: 100 param2: -1 bonusDollar: 500"),
              ElementsAre("cregit { charged: 100 }", "dollar: 500"));
  EXPECT_THAT(Granted("param1: 100 param2: 7"), ElementsAre("cregit { charged: 100 free: 7 }"));
  EXPECT_THAT(Granted("type: TYPE_VIP param1: 30"), ElementsAre("vip { days: 30 }"));
  EXPECT_THAT(Granted("type: TYPE_DOLLAR param1: 9"), ElementsAre("dollar: 9"));
  // An unknown type grants nothing and does not throw.
  EXPECT_THAT(Granted("type: 77 param1: 9"), ElementsAre());
}

TEST_F(ProtocolExTest, AReportThatFailsMayBeGivenUp) {
  LogIn();
  server->Inject({.on = "doMissionAction", .action = Fault::Drop{}});
  // The lost request doesn't keep this from finishing: one dialog is shown, and it offers
  // cancelling besides a retry.
  Await(HomeRequestHelper::Request(IdMission::TargetTwitter));
  ASSERT_EQ(dialogs->shown.size(), 1);
  EXPECT_EQ(dialogs->shown[0].buttonMode, NetworkButtonMode::RETRY_AND_CANCEL);
}

}  // namespace
}  // namespace Qel::ProtocolEx
