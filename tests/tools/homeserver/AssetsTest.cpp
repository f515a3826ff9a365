#include "tests/proto/ReadRecord.h"
#include "tests/tools/homeserver/PlayersTest.h"

namespace Qel::Serving {
namespace {

using ::Home::GetBulletGacha;

class AssetsTest : public PlayersTest {
 protected:
  // What comes of paying `price` with a bill in protobuf's text form.
  ::enm::Result Pay(const Price& price, const std::string& text) {
    const auto bill = ReadRecord<::common::Bill>(text);
    try {
      Change(mikasId, [&](Assets& assets) { assets.Pay(price, bill); });
      return ::enm::SUCCESS;
    } catch (const Refusal& refusal) {
      return refusal.result;
    }
  }
};

TEST_F(AssetsTest, ABillIsTakenIfItCoversThePriceAndTheAccountCoversIt) {
  Change(mikasId, [](Assets& assets) {
    assets.User().mutable_credit()->set_charged(50);
    assets.User().mutable_credit()->set_free(100);
    assets.User().set_dollar(1000);
    assets.GiveTickets(2, 1);
  });
  const Price credits{GetBulletGacha::PAYMENT_CREDIT, 30};
  const Price boughtCredits{GetBulletGacha::PAYMENT_CREDIT_CHARGED, 30};
  const Price dollars{GetBulletGacha::PAYMENT_DOLLAR, 600};
  const Price ticket{GetBulletGacha::PAYMENT_TICKET, 1, 2};
  const std::tuple<Price, std::string, ::enm::Result> cases[] = {
      {credits, "billCredit { price { free: 29 } }", ::enm::ERROR_DATA_MISMATCH},
      {credits, "billfree {}", ::enm::ERROR_DATA_MISMATCH},
      {credits, "", ::enm::ERROR_DATA_MISMATCH},
      {credits, "billTicket { ticketId: 2 price: 1 }", ::enm::ERROR_DATA_MISMATCH},
      {credits, "billCredit { price { free: 40 charged: -10 } }", ::enm::ERROR_BAD_PARAMERTER},
      {credits, "billCredit { price { free: 2147483647 charged: 2147483647 } }", ::enm::ERROR_DATA_MISMATCH},
      {credits, "billCredit { price { free: 101 } current { charged: 50 free: 100 } }", ::enm::ERROR_SHORT_GG},
      {credits, "billCredit { price { free: 101 } current { free: 500 } }", ::enm::ERROR_DATA_MISMATCH},
      {credits, "billCredit { price { free: 30 } current { charged: 50 free: 130 } }", ::enm::ERROR_DATA_MISMATCH},
      {boughtCredits, "billCredit { price { free: 30 } }", ::enm::ERROR_DATA_MISMATCH},
      {boughtCredits, "billCredit { price { charged: 51 } current { charged: 50 free: 100 } }",
       ::enm::ERROR_SHORT_GG_CHARGED},
      {dollars, "billDollar { price: 1001 current: 1000 }", ::enm::ERROR_SHORT_DOLLAR},
      {dollars, "billDollar { price: -600 current: 1000 }", ::enm::ERROR_BAD_PARAMERTER},
      {ticket, "billTicket { ticketId: 1 price: 1 }", ::enm::ERROR_DATA_MISMATCH},
      {ticket, "billTicket { ticketId: 2 price: 2 }", ::enm::ERROR_DATA_MISMATCH},
      {ticket, "billTicket { ticketId: 2 price: 1 current: 2 }", ::enm::ERROR_DATA_MISMATCH},
  };
  const std::string before = User(mikasId).DebugString();
  for (const auto& [price, bill, result] : cases) EXPECT_EQ(Pay(price, bill), result) << bill;
  EXPECT_EQ(User(mikasId).DebugString(), before);

  EXPECT_EQ(Pay(credits, "billCredit { price { free: 20 charged: 15 } }"), ::enm::SUCCESS);  // the price has fallen
  EXPECT_EQ(Pay(boughtCredits, "billCredit { price { charged: 30 } }"), ::enm::SUCCESS);
  EXPECT_EQ(Pay(dollars, "billDollar { price: 600 }"), ::enm::SUCCESS);
  EXPECT_EQ(Pay(ticket, "billTicket { ticketId: 2 price: 1 }"), ::enm::SUCCESS);
  EXPECT_EQ(Pay({}, "billfree {}"), ::enm::SUCCESS);
  EXPECT_EQ(User(mikasId).credit().ShortDebugString(), "charged: 5 free: 80");
  EXPECT_EQ(User(mikasId).dollar(), 400);
  EXPECT_EQ(AssetsOf(mikasId).Tickets().ShortDebugString(), "ticket { id: 2 }");
}

TEST_F(AssetsTest, ARewardIsToldAsTotals) {
  Change(mikasId, [&](Assets& assets) {
    const int64_t dollars = assets.User().dollar();
    for (const char* text :
         {"cregit { charged: 5 }", "dollar: 700", "ticket { id: 1 count: 2 }", "ticket { id: 1 count: 1 }",
          "vip { days: 30 }", "vip { days: 30 }", "vault { id: 2 count: 3 }"}) {
      EXPECT_TRUE(assets.Give(ReadRecord<::common::Reward>(text))) << text;
    }
    const auto totals = assets.Totals();
    EXPECT_EQ(totals.cregit().charged(), 5);
    EXPECT_EQ(totals.dollar(), dollars + 700);
    EXPECT_EQ(totals.ticket().rbegin()->count(), 3);
    EXPECT_EQ(totals.viplicense().enddate() - totals.viplicense().startdate(), 60 * SecondsOfADay);
    EXPECT_EQ(totals.vault_size(), 3);

    ::common::Reward vaults;  // a member has four slots
    vaults.mutable_vault()->set_id(1);
    vaults.mutable_vault()->set_count(2);
    EXPECT_FALSE(assets.Give(vaults));
    EXPECT_EQ(assets.Vaults().vault_size(), 3);
    assets.TakeVault(0);
    EXPECT_EQ(assets.GiveVault(1).index(), 0);
  });
}

TEST_F(AssetsTest, ACauseCountsOnceForEachAccount) {
  EXPECT_TRUE(AssetsOf(mikasId).Once("level 2"));
  Restart();
  EXPECT_FALSE(AssetsOf(mikasId).Once("level 2"));
  EXPECT_TRUE(AssetsOf(mikasId).Once("level 3"));
  EXPECT_TRUE(AssetsOf(rensId).Once("level 2"));
}

}  // namespace
}  // namespace Qel::Serving
