#include "engine/ui/graphics/Text.h"
#include "home/collection/BulletBoostWindow.h"
#include "home/collection/BulletMenu.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/net/ProtocolEx.h"
#include "proto/tables/BulletData.pb.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

// A new account has the cards 1 to 4 in its magazine, and 10,000 dollars. Here it also has card 5, "スリ".
class BulletMenuTest : public HomeScreenTest {
 protected:
  BulletMenuTest() {
    Await(data->Bullet->Load(/*forceReload=*/true));
    ::common::Bullet fifth;
    fifth.set_bulletid(5);
    fifth.set_count(1);
    data->Bullet->Overwrite(fifth);
  }
  void Open() {
    showing = UIManagerExtension::ShowUntilClosed(Modal, HomeUI::BULLET_SELECT, nullptr);
    Play(R"(await "Slot1"; wait 0.5)");
  }
  void Close() {
    Play(R"(tap "Close")");
    Await(showing);
  }
  static std::string Drag(const std::string& from, const std::string& to) {
    return fmt::format(R"(down 1 "{}"; wait 0.3; move 1 "{}" 0.2; wait 0.1; up 1; wait 0.1;)", from, to);
  }

  Task<> showing;
};

TEST_F(BulletMenuTest, CardsAreDraggedIntoTheMagazineAndExchangedThere) {
  Open();
  Answer("setMagazine", [](::Home::Response& answer) { answer.mutable_setmagazine(); });
  Play(Drag("Cards/スリ", "Slot2") + Drag("Slot1", "Slot4"));
  Close();
  EXPECT_THAT(account->GetMainBulletIdList(), ElementsAre(4, 5, 3, 1));
  EXPECT_EQ(TimesSeen("setMagazine"), 1);

  Open();
  Close();
  EXPECT_EQ(TimesSeen("setMagazine"), 1) << "nothing has changed";
}

TEST_F(BulletMenuTest, ACardThatIsGoneLeavesAPlaceForAnother) {
  Await(data->Magazine->Load(/*forceReload=*/true));
  const auto magazine = data->Magazine->Get(0);
  magazine->mutable_loadedbullet(1)->set_bulletid(901);
  magazine->mutable_loadedbullet(2)->set_bulletid(902);
  Open();
  Answer("setMagazine", [](::Home::Response& answer) { answer.mutable_setmagazine(); });
  Play(Drag("Cards/スリ", "Slot2") + R"(tap "Slot3"; wait 0.2;)" + Drag("Slot3", "Slot1"));
  Close();
  EXPECT_THAT(ProtocolEx::GetBulletIds(*data->Magazine->Get(0)), ElementsAre(1, 5, 902, 4));
}

TEST_F(BulletMenuTest, ACardWithoutAReadableReleaseDateIsNotListed) {
  Await(BulletDataCatalog::I()->Load(/*useCache=*/false));
  ::BulletData::Store changed;
  for (const auto* bullet : BulletDataCatalog::I()->List()) *changed.add_items() = *bullet;
  changed.mutable_items(4)->clear_releasedate();
  BulletDataCatalog::I()->Accept(AsBytes(changed.SerializeAsString()));
  Open();
  Play(R"(await "Cards/栄養"; gone "Cards/スリ")");
  Close();
}

TEST_F(BulletMenuTest, ARefusedMagazineStaysOnTheScreenForTheNextTry) {
  Open();
  server->Inject({.on = "setMagazine", .action = Fault::Result{::enm::ERROR_BAD_PARAMERTER}});
  Play(Drag("Slot1", "Slot4") + R"(tap "Magazine2"; tap "Window/Cancel"; gone "Window/Cancel"; wait 0.2)");
  EXPECT_THAT(account->GetMainBulletIdList(), ElementsAre(1, 2, 3, 4));
  Close();
  EXPECT_THAT(account->GetMainBulletIdList(), ElementsAre(4, 2, 3, 1));
}

TEST_F(BulletMenuTest, TheMagazineThatIsShownAtTheEndIsTheMainOne) {
  Open();
  Play(R"(tap "Magazine2"; wait 0.2)");
  Close();
  EXPECT_EQ(account->User().mainmagazineidx(), 1);
  EXPECT_EQ(TimesSeen("setMagazine"), 1) << "the second one was never stored";
}

TEST_F(BulletMenuTest, AHeldButtonRaisesTheLevelAsFarAsTheDollarsGo) {
  Open();
  Play(R"(tap "Slot1"; press "Boost" 4; wait 0.3)");
  EXPECT_EQ(data->Bullet->Get(1)->exp(), 7500) << "the sixth level takes 12,000 dollars";
  EXPECT_EQ(account->User().dollar(), 2500);
  EXPECT_EQ(account->User().mainbullet(0).exp(), 7500);
  EXPECT_FALSE(FindObjectOfType<BulletBoostWindow>()->CanBoost());
  Play(R"(key Escape; gone "Boost")");
  Close();
}

TEST_F(BulletMenuTest, AllLevelsAtOnceAskFirst) {
  Open();
  Play(R"(tap "Slot1"; tap "BoostToLimit"; tap "Window/Cancel"; gone "Window/Cancel")");
  EXPECT_EQ(TimesSeen("boostBullet"), 0);
  Play(R"(tap "BoostToLimit"; tap "Window/OK"; gone "Window/OK"; wait 0.3)");
  EXPECT_EQ(account->User().dollar(), 2500);
}

TEST_F(BulletMenuTest, AStatusAndACategoryFilterTheCardsTogether) {
  Open();
  Play(R"(tap "Heal"; tap "GangAction")");
  const std::string onlyBoth = R"(await "Cards/栄養"; await "Cards/治癒"; gone "Cards/応急"; gone "Cards/鈍足")";
  Play(onlyBoth);
  Close();
  Open();
  Play(onlyBoth);
}

}  // namespace
}  // namespace Qel
