/*
 * Opens vaults and draws cards, gangs and costumes, checking the price, the prize and what is
 * booked. Change gives the account exactly the credit, tickets or cards that a case needs. Prizes
 * are random, so the tests compare the answer with the store or with a repeated answer rather than
 * expect a certain card. The last tests skip the requests and draw from CardDraw directly to check
 * odds and ranks.
 */
#include "proto/account.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/CardPool.pb.h"
#include "tests/tools/homeserver/PlayersTest.h"
#include "tools/homeserver/CardDraw.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

using testing::ElementsAre;

class GachaTest : public PlayersTest {
 protected:
  std::vector<int> GachasOf(Device& device) {
    std::vector<int> ids;
    const auto answer = device.Send("getBulletGacha {}");
    for (const auto& gacha : answer.getbulletgacha().gachalist(0).gacha()) ids.push_back(gacha.gachaid());
    return ids;
  }
  // Button 1 draws ten cards for 270; without a button number it is one card for 30.
  const std::string tenCards = "playBulletGacha { gachaId: 3 buttonNo: 1 bill { billCredit { price { free: 270 } } } }";
};

TEST_F(GachaTest, AVaultOpensOnceHoweverOftenItIsAskedFor) {
  Change(mikasId, [](Assets& assets) { assets.GiveVault(3); });
  const auto first = mika.Send("openVault { bill { billfree {} } }").openvault();  // the first one never waits
  ASSERT_EQ(first.bulletoverwrite_size(), 1);
  // The effect tells what was gained, the overwrite how many are owned afterwards.
  EXPECT_EQ(first.bulleteffect(0).bulletid(), first.bulletoverwrite(0).bulletid());
  EXPECT_EQ(first.bulleteffect(0).count(), 3);

  const int copies = first.bulletoverwrite(0).count();
  Restart();
  const std::string again = "openVault { bill { billfree {} } }";
  // Even after a restart the repeated request gets the first answer. A new draw could give another
  // card, so the answer itself has to be stored.
  EXPECT_EQ(Resend(mika, again).openvault().DebugString(), first.DebugString());
  // Giving 0 copies only reads the card, whose count must not have grown.
  EXPECT_EQ(AssetsOf(mikasId).GiveCard(first.bulletoverwrite(0).bulletid(), 0).count(), copies);
  // As a new request it finds no vault left to open.
  EXPECT_EQ(mika.ResultOf(again), ::enm::ERROR_DATA_MISMATCH);
  EXPECT_THAT(mika.Send("getTutorial {}").gettutorial().tutorialid(),
              testing::Contains(::enm::TUTORIAL_ID_SEQ_HOME_PHONEMENUVAULT))
      << "the lesson would ask for a second free vault";
}

TEST_F(GachaTest, AVaultThatWaitsHasItsPrice) {
  Change(mikasId, [](Assets& assets) {
    // Uses up the free first opening, so that the waiting time counts.
    assets.Once("first vault");
    for (const int kind : {2, 2}) assets.GiveVault(kind);  // an hour each
  });
  EXPECT_EQ(mika.ResultOf("openVault { bill { billfree {} } }"), ::enm::ERROR_DATA_MISMATCH);
  // A full hour of waiting costs 12, so 11 is refused. The 100 credits of a new account then
  // shrink to 88.
  EXPECT_EQ(mika.ResultOf("openVault { bill { billCredit { price { free: 11 } } } }"), ::enm::ERROR_DATA_MISMATCH);
  EXPECT_EQ(mika.ResultOf("openVault { bill { billCredit { price { free: 12 } } } }"), ::enm::SUCCESS);
  EXPECT_EQ(User(mikasId).credit().free(), 88);
  service->Advance(std::chrono::hours(1));
  // The second vault keeps index 1 although the one before it is gone.
  EXPECT_EQ(mika.ResultOf("openVault { vaultIndex: 1 bill { billfree {} } }"), ::enm::SUCCESS);
  // Slot 1 has just been emptied, and the others don't exist.
  for (const int slot : {-1, 1, 7})
    EXPECT_EQ(mika.ResultOf(fmt::format("openVault {{ vaultIndex: {} }}", slot)), ::enm::ERROR_DATA_MISMATCH);
}

TEST_F(GachaTest, FreeCardsComeOnceAndOnceADay) {
  EXPECT_THAT(GachasOf(mika), ElementsAre(1, 2, 3, 4, 5));
  EXPECT_EQ(mika.ResultOf("playBulletGacha { gachaId: 1 buttonNo: 1 bill { billfree {} } }"), ::enm::SUCCESS);
  // The card that comes once leaves the list for good, while the daily one stays in it, marked
  // invalid until the next day.
  EXPECT_THAT(GachasOf(mika), ElementsAre(2, 3, 4, 5));
  const std::string daily = "playBulletGacha { gachaId: 2 buttonNo: 1 bill { billfree {} } }";
  EXPECT_EQ(mika.ResultOf(daily), ::enm::SUCCESS);
  EXPECT_EQ(mika.Send("getBulletGacha {}").getbulletgacha().gachalist(0).gacha(0).gachastatus(),
            ::Home::GetBulletGacha::INVALID);
  EXPECT_EQ(mika.ResultOf(daily), ::enm::ERROR_PASSED_DATE);
  // If a day meant 24 hours since the last draw, this would still be refused.
  service->Advance(std::chrono::hours(21));  // the next evening, somewhat earlier
  EXPECT_EQ(mika.ResultOf(daily), ::enm::SUCCESS);
}

TEST_F(GachaTest, AClockThatWentBackMakesNobodyWaitLonger) {
  const int64_t now = service->Place().clock.UnixTime();
  Change(mikasId, [&](Assets& assets) {
    assets.GiveVault(2);
    // Such a date is left behind when the clock was a year ahead while the vault was stored.
    assets.Vaults().mutable_vault(0)->set_dateopen(now + 365 * SecondsOfADay);
  });
  // The wait is cut to the full hour of this vault, counted from now.
  EXPECT_EQ(mika.Send("getVault {}").getvault().vault(0).dateopen(), now + 3600);

  ::Account::GachaPlays plays;
  plays.add_gacha()->set_gachaid(2);
  // A last draw in the future must not block today's. The new draw replaces that date, so the
  // second request is refused as usual.
  plays.mutable_gacha(0)->set_lastdate(now + 365 * SecondsOfADay);
  service->Storage().Save(mikasId, plays);
  EXPECT_EQ(mika.ResultOf("playBulletGacha { gachaId: 2 buttonNo: 1 }"), ::enm::SUCCESS);
  EXPECT_EQ(mika.ResultOf("playBulletGacha { gachaId: 2 buttonNo: 1 }"), ::enm::ERROR_PASSED_DATE);
}

TEST_F(GachaTest, TenCardsCostWhatTheTablesSayAndAreBookedOnce) {
  // Five draws at 270 use 1,350 of the 1,360 credits. The remaining 10 can't pay a sixth, and
  // would be less if a repeated request were charged again.
  Change(mikasId, [](Assets& assets) { assets.User().mutable_credit()->set_free(270 * 5 + 10); });
  // The request's own number is nobody's business.
  const std::string greedy = "playBulletGacha { gachaId: 3 buttonNo: 1 playNum: 1000 bill { billfree {} } }";
  EXPECT_EQ(mika.ResultOf(greedy), ::enm::ERROR_DATA_MISMATCH);

  int tickets = 0;
  for (int draw = 1; draw <= 5; ++draw) {
    const auto answer = mika.Send(tenCards).playbulletgacha();
    Restart();
    EXPECT_EQ(Resend(mika, tenCards).playbulletgacha().DebugString(), answer.DebugString());
    int cards = 0;
    ASSERT_EQ(answer.bulletoverwrite_size(), answer.bulleteffect_size());
    for (int i = 0; i < answer.bulleteffect_size(); ++i) {
      const auto& effect = answer.bulleteffect(i);
      EXPECT_EQ(effect.bulletid(), answer.bulletoverwrite(i).bulletid());
      // A card is new exactly when all its copies come from this draw, that is, when the gain
      // equals the total.
      EXPECT_EQ(effect.first(), effect.count() == answer.bulletoverwrite(i).count());
      // Equal cards share one effect, so the counts add up to ten, not the entries.
      cards += effect.count();
    }
    EXPECT_EQ(cards, 10);
    EXPECT_EQ(answer.dollaroverwrite(), User(mikasId).dollar());
    tickets += answer.ticketeffect_size();
  }
  // The five draws together earn a single ticket.
  EXPECT_EQ(tickets, 1);
  EXPECT_EQ(AssetsOf(mikasId).Tickets().ShortDebugString(), "ticket { id: 4 count: 1 }");
  EXPECT_EQ(User(mikasId).credit().free(), 10);
  EXPECT_EQ(mika.ResultOf(tenCards), ::enm::ERROR_DATA_MISMATCH);
}

TEST_F(GachaTest, CopiesThatNoLimitBreakNeedsPayDollars) {
  Change(mikasId, [&](Assets& assets) {
    assets.User().mutable_credit()->set_free(30);
    // With 1,000 copies of every card, whichever is drawn has to be paid out in dollars.
    for (const auto& card : Rows<::BulletData::Store>(service->Place())) assets.GiveCard(card.id(), 1000);
  });
  const int64_t dollars = User(mikasId).dollar();
  const auto answer =
      mika.Send("playBulletGacha { gachaId: 3 bill { billCredit { price { free: 30 } } } }").playbulletgacha();
  ASSERT_EQ(answer.bulleteffect_size(), 1);
  EXPECT_GE(answer.bulleteffect(0).limitdollar(), 500);
  EXPECT_EQ(answer.dollaroverwrite(), dollars + answer.bulleteffect(0).limitdollar());

  Change(mikasId, [](Assets& assets) { assets.GiveVault(2); });
  const auto vault = mika.Send("openVault { bill { billfree {} } }").openvault();
  EXPECT_GT(vault.bulleteffect(0).limitdollar(), 0);
  EXPECT_EQ(User(mikasId).dollar(), answer.dollaroverwrite() + vault.bulleteffect(0).limitdollar());
}

TEST_F(GachaTest, TheFirstGangIsANewOneAndAnOwnedOnePaysDollars) {
  const auto first = mika.Send("playGangGacha { gachaId: 101 buttonNo: 1 bill { billfree {} } }").playganggacha();
  EXPECT_EQ(first.gang().gangoverwrite().count(), 1);
  EXPECT_EQ(first.gang().gangoverwrite().costume_size(), 1);
  EXPECT_EQ(mika.Send("getGang {}").getgang().gangster_size(), 2);
  // Either button uses up the free draw, so neither works a second time.
  EXPECT_EQ(mika.ResultOf("playGangGacha { gachaId: 101 buttonNo: 1 bill { billfree {} } }"), ::enm::ERROR_PASSED_DATE);
  EXPECT_EQ(mika.ResultOf("playGangGacha { gachaId: 101 bill { billfree {} } }"), ::enm::ERROR_PASSED_DATE);

  Change(mikasId, [](Assets& assets) {
    // Once all these gangs are owned, a draw can only give a double. Those already there are
    // skipped to keep each count at 1, which the draw then raises to 2.
    for (const int id : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 501}) {
      if (!assets.FindGang(id)) assets.GiveGang(id);
    }
    assets.GiveTickets(2, 1);
  });
  const int64_t dollars = User(mikasId).dollar();
  const auto second =
      mika.Send("playGangGacha { gachaId: 102 bill { billTicket { ticketId: 2 price: 1 } } }").playganggacha();
  EXPECT_EQ(second.gangoverlapping().gangcount(), 2);
  EXPECT_EQ(second.gangoverlapping().dollaroverwrite(), dollars + 30'000);
  const auto gachas = ren.Send("getGangGacha {}").getganggacha();
  EXPECT_EQ(gachas.gacha_size(), 2);
  EXPECT_EQ(gachas.partsgacha_size(), 1);
}

TEST_F(GachaTest, ACostumeIsForAnOwnedGangAndMissingOnesComeFirst) {
  Change(mikasId, [](Assets& assets) {
    assets.GiveGang(2);
    assets.GiveTickets(3, 3);
  });
  const std::string play = "playGangGacha { gachaId: 201 bill { billTicket { ticketId: 3 price: 1 } } }";
  std::set<int64_t> parts;
  // The owned gangs lack two costumes, so the first two draws bring new ones. The third repeats
  // one and pays 10,000 dollars instead.
  for (const bool isNew : {true, true, false}) {
    const auto prize = mika.Send(play).playganggacha().parts();
    EXPECT_EQ(parts.insert(prize.partseffect(0).partsid()).second, isNew);
    EXPECT_EQ(prize.partsoverwrite_size(), 3);
    EXPECT_EQ(prize.dollareffect(), isNew ? 0 : 10'000);
  }
}

TEST_F(GachaTest, TenThousandDrawsMeetTheirOdds) {
  constexpr int Draws = 10'000;
  const Site& site = service->Place();
  std::map<int, int> rarities;
  for (const auto& card : Rows<::BulletData::Store>(site)) rarities[card.id()] = card.rarity();
  for (const auto& pool : Rows<::CardPool::Store>(site)) {
    const CardDraw draw(site, pool.id(), 505);
    std::array<int, 4> drawn{};
    // A card without a row or a rarity outside 0 to 3 throws here instead of being miscounted.
    for (int count = 0; count < Draws; ++count) ++drawn.at(rarities.at(draw.Draw()));
    const std::array percent = {pool.n(), pool.r(), pool.sr(), pool.ur()};
    for (int rarity = 0; rarity < 4; ++rarity) {
      const double chance = percent[rarity] / 100;
      // This is the standard deviation of a binomial count. At a chance of 3%, 300 cards are
      // expected with a deviation of about 17, so anything within 85 passes. Five deviations keep
      // chance failures to about one in a million. A chance of 0 allows no card at all.
      const double deviation = std::sqrt(Draws * chance * (1 - chance));
      EXPECT_NEAR(drawn[rarity], Draws * chance, 5 * deviation) << "pool " << pool.id() << ", rarity " << rarity;
    }
  }
}

TEST_F(GachaTest, NoCardIsAboveThePlayersBestRank) {
  const CardDraw draw(service->Place(), 4, 101);
  std::set<int> drawn;
  // The set folds repeated cards, so each is looked up once.
  for (int count = 0; count < 500; ++count) drawn.insert(draw.Draw());
  for (const int id : drawn) EXPECT_EQ(RowOf<::BulletData::Store>(service->Place(), id).unlockrank(), 101);
}

}  // namespace
}  // namespace Qel::Serving
