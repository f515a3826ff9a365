/*
 * Checks the conversions from the server's records to what the game works with: characters, bullet
 * levels, magazines, rewards and products. The records are mostly written as protobuf text,
 * converted and compared. Tests that need master data or the server run on the HomeTest fixture
 * and load their catalogues before converting, except where the loading itself is tested.
 */
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/net/HomeRequestHelper.h"
#include "online/net/ProtocolEx.h"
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
using ProtocolExTest = HomeTest;
using Character = ::common::Character;
using Reward = ::common::Reward;

std::vector<std::string> Granted(const std::string& product) {
  std::vector<std::string> texts;
  for (const Reward& reward : ToReward(ReadRecord<::Home::GetProduct::Product>(product))) {
    texts.push_back(reward.ShortDebugString());
  }
  return texts;
}

TEST_F(ProtocolExTest, ACostumeBecomesVariationsAndColoursByKind) {
  // A missing costume is an error, while a costume whose only part is 0 is valid.
  EXPECT_THROW(ToBattle(ReadRecord<Character>("id: 2")), AbsentRecord);
  EXPECT_NO_THROW(ToBattle(ReadRecord<Character>("id: 2 costume { partsId: 0 }")));

  // Both parts are of type 1 and so compete for slot 1. Part 8 comes later in the costume and wins
  // with variation 3 and color 2; part 0 and the unknown part 99 change nothing.
  GiveRows(*GangPartsDataCatalog::I(), {"id: 7 type: 1 variation: 9 color: 9", "id: 8 type: 1 variation: 3 color: 2"});
  const Game::Character look = ToBattle(ReadRecord<Character>("id: 2 costume { partsId: [0, 7, 8, 99] }"));
  EXPECT_EQ(look.characterId, Game::CharacterId::Diesel);
  EXPECT_THAT(look.partsIds, ElementsAre(0, 3, 0, 0, 0, 0, 0, 0));
  EXPECT_THAT(look.colorIds, ElementsAre(0, 2, 0, 0, 0, 0, 0, 0));
}

TEST(ProtocolEx, AGangsterWearsTheChosenCostume) {
  auto gangster =
      ReadRecord<::common::Gangster>("gangId: 2 costumeIndex: 1 costume {} costume { index: 1 partsId: 5 }");
  const Character worn = ToCharacter(gangster);
  EXPECT_FALSE(ModelEquals(worn, nullptr));
  // Id, costume index and parts must all agree; each of the last four records differs in one of
  // them or has no costume.
  const std::pair<const char*, bool> others[] = {{"id: 2 costume { index: 1 partsId: 5 }", true},
                                                 {"id: 3 costume { index: 1 partsId: 5 }", false},
                                                 {"id: 2 costume { partsId: 5 }", false},
                                                 {"id: 2 costume { index: 1 }", false},
                                                 {"id: 2", false}};
  for (const auto& [text, same] : others) {
    const auto other = ReadRecord<Character>(text);
    EXPECT_EQ(ModelEquals(worn, &other), same) << text;
  }
  // There are two costumes, so -1 and 2 lie just outside the range at either end.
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
  bullet.set_exp(-1);
  bullet.set_count(-1);
  EXPECT_EQ(GetBulletLevel(bullet), BulletLevel());
  // The count is still -1 here, so experience raises the level but not the limit break; that takes
  // copies, which follow below.
  bullet.set_exp(INT64_MAX);
  EXPECT_GT(GetBulletLevel(bullet).level, 1);
  EXPECT_EQ(GetBulletLevel(bullet).limitBreakCount, 0);
  bullet.set_count(INT32_MAX);
  EXPECT_GT(GetBulletLevel(bullet).limitBreakCount, 0);
  // A bullet without data gets the default level, even with the highest experience and count.
  bullet.set_bulletid(-1);
  EXPECT_EQ(GetBulletLevel(bullet), BulletLevel());
}

TEST(ProtocolEx, AMagazineListsItsBulletsByPosition) {
  // A position left out counts as 0, and equal positions keep their order in the record: 9 and 3
  // share 0, then come 5 at 1 and 1 at 2.
  EXPECT_THAT(
      GetBulletIds(ReadRecord<::common::Magazine>(
          "loadedBullet: [{position: 2 bulletId: 1}, {bulletId: 9}, {position: 1 bulletId: 5}, {bulletId: 3}]")),
      ElementsAre(9, 3, 5, 1));
}

TEST_F(ProtocolExTest, RewardsAreNamedAndCounted) {
  Await(ParamTextCatalog::I()->Load(TextType::TextUICommon, true));
  // Each case holds a reward, its name and its count. Charged currency decides name and count when
  // free currency is there too, and the dollars exceed 32 bits. A caption alone makes no reward.
  const std::array<std::string, 3> cases[] = {
      {"cregit { free: 5 }", "無償GC", "×5"},
      {"cregit { charged: 2147483647 free: 5 }", "有償GC", "×2,147,483,647"},
      {"dollar: 5000000000", "ドル", "＄5,000,000,000"},
      {"icon: 3 caption: 'Skull'", "アイコン", "Skull"},
      {"vip { days: 30 }", "VIPライセンス", "30日"},
      {"caption: 'unused'", "なし", ""},
  };
  for (const auto& [text, name, count] : cases) {
    EXPECT_EQ(Await(Name(ReadRecord<Reward>(text))), name);
    EXPECT_EQ(CountString(ReadRecord<Reward>(text)), count);
  }
}

TEST_F(ProtocolExTest, ARewardsNameLoadsWhatItNeedsOnce) {
  const std::string name = Await(Name(ReadRecord<Reward>("gang { id: 1 }")));
  EXPECT_FALSE(name.empty());
  EXPECT_EQ(name, GangDataExt::Name(GangDataCatalog::I()->GetById(1)));
  EXPECT_THROW(Await(Name(ReadRecord<Reward>("gang { id: -1 }"))), ParamException);
  // Two requests cover both names, since the second finds loaded what the first needed.
  EXPECT_EQ(TimesSeen("masterData"), 2);
}

TEST(ProtocolEx, AProductGrantsItsContentAndThenItsBonus) {
  // Without a type, param1 is the charged and param2 the free amount, and a param2 of -1 leaves
  // the free part out. The bonus follows as a reward of its own.
  EXPECT_THAT(Granted("param1: 100 param2: -1 bonusDollar: 500"),
              ElementsAre("cregit { charged: 100 }", "dollar: 500"));
  EXPECT_THAT(Granted("param1: 100 param2: 7"), ElementsAre("cregit { charged: 100 free: 7 }"));
  EXPECT_THAT(Granted("type: TYPE_VIP param1: 30"), ElementsAre("vip { days: 30 }"));
  EXPECT_THAT(Granted("type: TYPE_DOLLAR param1: 9"), ElementsAre("dollar: 9"));
  // An unknown type grants nothing and is not taken for one of the others.
  EXPECT_THAT(Granted("type: 77 param1: 9"), ElementsAre());
}

TEST_F(ProtocolExTest, AReportThatFailsMayBeGivenUp) {
  LogIn();
  server->Inject({.on = "doMissionAction", .action = Fault::Drop{}});
  // With `retries` at 0 the dialog is answered by closing, and Request must then return without
  // throwing.
  Await(HomeRequestHelper::Request(IdMission::TargetTwitter));
  ASSERT_EQ(dialogs->shown.size(), 1);
  EXPECT_EQ(dialogs->shown[0].buttonMode, NetworkButtonMode::RETRY_AND_CANCEL);
}

}  // namespace
}  // namespace Qel::ProtocolEx
