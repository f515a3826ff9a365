#include "actor/ActorPlayer.h"
#include "home/collection/GangMenu.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/tables/GangData.pb.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

using namespace testing;

class GangMenuTest : public GameTest {
 protected:
  static std::string NameOf(int32_t gangId) { return GangDataExt::Name(GangDataCatalog::I()->GetById(gangId)); }
  void OpenMenu() { Play(R"(tap "Toggles/Gang"; await "Dress"; wait 0.5)"); }
  void CloseMenu() { Play(R"(tap "HomeTop"; gone "Dress")"); }
};

TEST_F(GangMenuTest, AnOwnGangIsDressedAndThenStandsOnTheStreet) {
  LaunchAs("Joe");
  const Task<int32_t> draw = DrawGang();
  PlayUntil([&] { return draw.IsDone(); });
  const int32_t chosen = draw.Result();
  OpenMenu();
  Play(fmt::format(R"(tap "Gangs/{}"; tap "Dress"; tap "Costumes/Next"; tap "Done"; await "Dress")", NameOf(chosen)));
  CloseMenu();
  EXPECT_EQ(UserManager::I()->GetMainCharacter().id(), chosen);
  EXPECT_EQ(UserManager::I()->GetMainCharacter().costume().index(), 1);
  const Ref<HomePlayer> own = HomeGangManager::I()->Own;
  PlayUntil([&] { return own->actor && int(own->actor->character.characterId) == chosen; });

  LaunchAs("Jim");
  const int32_t before = UserManager::I()->GetMainCharacter().id();
  const ::GangData::Item* missing = nullptr;
  for (const auto* gang : GangDataCatalog::I()->List()) {
    if (!missing && !UserData::I()->Gang->Get(gang->id())) missing = gang;
  }
  OpenMenu();
  Play(fmt::format(R"(tap "Gangs/{}"; gone "Dress"; tap "HomeTop"; gone "Gangs")", NameOf(missing->id())));
  EXPECT_EQ(UserManager::I()->GetMainCharacter().id(), before) << "a gang that the player lacks is only looked at";
  EXPECT_EQ(TimesSeen("setMainGang"), 1);
}

TEST_F(GangMenuTest, ACostumeCanBeChangedThoughOneOfItsPartsIsGoneFromTheTables) {
  LaunchAs("Joe");
  const auto gang = UserData::I()->Gang->Get(UserManager::I()->GetMainCharacter().id());
  gang->mutable_costume(0)->set_partsid(int(Game::PartsKind::Head), 999);
  gang->mutable_costume(0)->set_partsid(int(Game::PartsKind::Accessory), 170201);
  OpenMenu();
  Play(R"(tap "Dress"; tap "Accessory"; tap "なし"; tap "Done"; await "Dress")");
  EXPECT_EQ(gang->costume(0).partsid(int(Game::PartsKind::Accessory)), 0);
  Play(R"(tap "Dress"; await "Done"; tap "UIGangSelect/Close"; await "Dress"; tap ~0,0; wait 1)");
  Play(R"(await "Dress")");  // a double tap closes only the editor
}

TEST_F(GangMenuTest, AnotherGangTakesThePlaceOfOneThatIsGoneAndOneWithoutADateIsNotListed) {
  LaunchAs("Joe");
  const Task<int32_t> draw = DrawGang();
  PlayUntil([&] { return draw.IsDone(); });
  const int32_t main = UserManager::I()->GetMainCharacter().id();
  ::GangData::Store changed;
  std::string undated;
  for (const auto* gang : GangDataCatalog::I()->List()) {
    if (gang->id() == main) continue;
    ::GangData::Item& row = *changed.add_items();
    row = *gang;
    if (!undated.empty() || gang->id() == draw.Result()) continue;
    undated = GangDataExt::Name(*gang);
    row.set_releasedata("soon");
  }
  GangDataCatalog::I()->Accept(AsBytes(changed.SerializeAsString()));
  OpenMenu();
  Play(fmt::format(R"(await "Gangs/{}"; gone "Gangs/{}")", NameOf(draw.Result()), undated));
  CloseMenu();
  EXPECT_EQ(UserManager::I()->GetMainCharacter().id(), draw.Result());
}

TEST(GangStats, WhatTheCardsAddIsRoundedUp) {
  EXPECT_EQ(GangStatBonus(0, 60, 1), 0);
  EXPECT_EQ(GangStatBonus(0.022f, 60, 1), 2);
  EXPECT_EQ(GangStatBonus(0.0066f, 60, 10), 4);
}

}  // namespace
}  // namespace Qel
