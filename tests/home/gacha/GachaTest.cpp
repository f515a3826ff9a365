#include "actor/ActorPlayer.h"
#include "home/gacha/BulletGachaScreen.h"
#include "home/gacha/GachaMenu.h"
#include "home/gacha/StateGachaBullet.h"
#include "home/gacha/StateGachaGang.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserManager.h"
#include "tests/game/GameTest.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

using namespace testing;

TEST(GachaOffers, AGachaThatIsUsedUpIsLeftOut) {
  ::Home::GetBulletGacha::Res answer;
  for (const int plays : {2, 3}) {
    auto& gacha = *answer.add_gachalist()->add_gacha();
    gacha.mutable_limitedcount()->set_count(3);
    gacha.mutable_purchaseinfo()->set_count(plays);
    gacha.mutable_rightbutton()->set_playnum(10);
    gacha.mutable_rightbutton()->set_caption("{play1Num} cards");
    gacha.set_payment(::Home::GetBulletGacha::PAYMENT_CREDIT);
  }
  const std::vector<GachaModel> models = ToModels(answer);
  ASSERT_EQ(models.size(), 1u);
  EXPECT_EQ(models[0].right.caption, "10 cards");
  EXPECT_FALSE(models[0].left);
}

TEST(GachaOffers, DollarsArePaidWithDollarsAndAnUnknownPriceNotAtAll) {
  ::Home::GetGangGacha::Res answer;
  for (const int payment : {5, 9}) {
    answer.add_gacha()->mutable_rightbutton()->set_payment(static_cast<::Home::GetGangGacha::Payment>(payment));
  }
  const std::vector<GachaModel> models = ToModels(answer.gacha());
  EXPECT_EQ(std::get<PlayGangGachaParam>(models.at(0).right.param).paymentType, PaymentType::Dollar);
  EXPECT_EQ(std::get<PlayGangGachaParam>(models.at(1).right.param).paymentType, PaymentType::Invalid);
}

TEST(GachaOffers, WhatAVisitHasBroughtIsAddedUp) {
  ::Home::PlayBulletGacha::Res draw;
  draw.add_bulleteffect()->set_limitdollar(500);
  draw.add_bulleteffect()->set_limitdollar(100);
  auto& ticket = *draw.add_ticketeffect();
  ticket.set_id(5);
  ticket.set_count(2);
  GachaGains gains;
  gains.Add(draw);
  gains.Add(draw);
  EXPECT_EQ(gains.limitDollars, 1200);
  ASSERT_EQ(gains.tickets.size(), 1u);
  EXPECT_EQ(gains.tickets[0].count(), 4);
}

class GachaTest : public GameTest {
 protected:
  void OpenMenu() { Play(R"(tap "Toggles/Gacha"; await "Tickets"; wait 0.5)"); }
  void AwaitMenu() {
    PlayUntil([] { return IsIn<StateHomeOnline>() && !UIManager::I()->uiTransitionFade->IsOpen(); });
    Play(R"(await "Tickets")");
  }
  template <class Rpc>
  void Await(Task<Rpc> task) {
    PlayUntil([&] { return task.IsDone(); });
  }
};

TEST_F(GachaTest, ADrawnCardIsKeptAndTheMenuIsThereAgain) {
  LaunchAs("Joe");
  Await(UserData::I()->Bullet->Load(/*forceReload=*/false));
  const auto countCopies = [] {
    int copies = 0;
    for (const auto& bullet : UserData::I()->Bullet->List()) copies += bullet->count();
    return copies;
  };
  const int before = countCopies();
  OpenMenu();
  Play(R"(tap "Bullets/Right")");
  PlayUntil([] { return IsIn<StateGachaBullet>(); });
  EXPECT_EQ(countCopies(), before + 1) << "before the player has seen it";
  // A double press skips the film, and leaves the card.
  Play(R"(tap "Skip"; tap "Skip"; await "CardName"; wait 0.6; tap "Tap")");
  AwaitMenu();
  EXPECT_EQ(TimesSeen("getBulletGacha"), 2);
  PlayUntil([] { return HomeGangManager::I()->Own->actor->IsHomeIdle(); });
}

TEST_F(GachaTest, ADrawnGangJoinsTheOthers) {
  LaunchAs("Joe");
  const size_t before = UserData::I()->Gang->List().size();
  OpenMenu();
  Play(R"(tap "GangTab"; tap "GangDraws/無料")");
  PlayUntil([] { return IsIn<StateGachaGang>(); });
  EXPECT_EQ(UserData::I()->Gang->List().size(), before + 1);
  // A double press skips the film, and leaves the gang.
  Play(R"(await "Tap"; wait 0.5; key Escape; key Escape; wait 1; tap "OK")");
  AwaitMenu();
}

TEST_F(GachaTest, ADrawIsPaidAtOnce) {
  LaunchAs("Joe");
  const auto credits = [] { return ProtocolEx::Total(UserManager::I()->User().credit()); };
  ASSERT_EQ(credits(), 100);
  Await(GachaNetworkClient::PlayGangGacha(
      {{.gachaId = 201, .buttonNo = 1, .paymentType = PaymentType::Credit, .price = 100}}));
  EXPECT_EQ(credits(), 0);
  LaunchAs("Jim");
  Await(GachaNetworkClient::PlayBulletGacha({{.gachaId = 3, .paymentType = PaymentType::Credit, .price = 30}}));
  EXPECT_EQ(credits(), 70);
}

TEST_F(GachaTest, TheBootStaysCoveredIfTheSessionEndsDuringADraw) {
  LaunchAs("Joe");
  OpenMenu();
  Play(R"(tap "Bullets/Right")");
  PlayUntil([] { return IsIn<StateGachaBullet>(); });
  server->EndSessions();
  Play(R"(tap "Skip"; await "CardName"; wait 0.6; tap "Tap"; await "Report"; wait 0.5; key Enter)");
  PlayUntil([] { return !IsIn<StateHomeOnline>(); });
  PlayUntil([] { return IsIn<StateHomeOnline>(); });
  EXPECT_EQ(UIManager::I()->uiTransitionFade->Alpha(), 1);
}

TEST_F(GachaTest, WhatThePlayerCantPayIsNotAskedFor) {
  LaunchAs("Joe");
  UserManager::I()->User().mutable_credit()->set_free(0);
  OpenMenu();
  Play(R"(tap "GangTab"; tap "GangDraws/300"; tap "Window/Cancel"; gone "Window/Cancel")");
  EXPECT_EQ(TimesSeen("playGangGacha"), 0);
}

}  // namespace
}  // namespace Qel
