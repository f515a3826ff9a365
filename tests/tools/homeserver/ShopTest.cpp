/*
 * Plays a purchase from both ends: a device gets a ticket from the home server, an order at the
 * store turns ticket and product code into a sale, and the device reports that sale to the home
 * server for the reward. Trade calls the store directly on the service's own storage, so store and
 * server work on the same stored state. The tests check the answers as well as the stored user and
 * assets. Between steps they restart the service or move its clock to show what lasts and what
 * runs out.
 */
#include "engine/format/Format.h"
#include "tests/proto/ReadRecord.h"
#include "tests/tools/homeserver/PlayersTest.h"
#include "tools/homeserver/AppStore.h"

namespace Qel::Serving {
namespace {

class ShopTest : public PlayersTest {
 protected:
  ::AppStore::Answer Trade(const std::string& request) {
    auto record = ReadRecord<::AppStore::Request>(request);
    // Every order goes under this one customer, whichever player's ticket it carries, so
    // unconfirmed sales pile up over a test until one is confirmed.
    record.set_customer("a phone");
    ::AppStore::Answer answer;
    EXPECT_TRUE(answer.ParseFromString(AppStore::Trade(service->Storage(), {.body = record.SerializeAsString()}).body));
    return answer;
  }
  // Getters of an absent message return defaults, so a refusal comes out as an empty string. The
  // test of the age limit relies on that.
  std::string Ticket(Device& device, int productId) {
    return device.Send(fmt::format("getPurchaseTicket {{ productId: {} }}", productId))
        .getpurchaseticket()
        .purchaseticket();
  }
  ::AppStore::Sale Buy(const std::string& product, const std::string& ticket) {
    const auto answer = Trade(fmt::format("order {{ productCode: '{}' ticket: '{}' }}", product, ticket));
    // Earlier sales may still be unconfirmed, so the newest one, at the end of the list, is taken.
    // There has to be at least one.
    return *answer.unconfirmed().rbegin();
  }
  // As the game reports it when the purchase was under way. `change` overwrites fields.
  static std::string Receipt(const ::AppStore::Sale& sale, const std::string& change = {}) {
    ::Home::Request request;
    auto& receipt = *request.mutable_verifypurchasereceipt();
    receipt.set_purchaseticket(sale.ticket());
    receipt.set_iapproductcode(sale.productcode());
    receipt.set_iaptransactionid(sale.transactionid());
    receipt.set_iapreceipt(sale.receipt());
    // The merge replaces what `change` sets and keeps the rest: with "iapReceipt: 'made up'" the
    // ticket, product code and transaction id remain those of the sale.
    receipt.MergeFrom(ReadRecord<::Home::VerifyPurchaseReceipt::Req>(change));
    return request.ShortDebugString();
  }
  // Goes through ticket, order and report in one step. The product code and the id have to mean
  // the same product, or the server answers UNPROCESSABLE. The sale is not confirmed to the store.
  void Purchase(const std::string& product, int productId) {
    const auto answer = mika.Send(Receipt(Buy(product, Ticket(mika, productId)))).verifypurchasereceipt();
    EXPECT_EQ(answer.receiptresult(), ::Home::VerifyPurchaseReceipt::SUCCESS);
  }
};

TEST_F(ShopTest, APurchaseIsDeliveredOnceWhoeverReportsIt) {
  const std::string ticket = Ticket(mika, 4);
  const auto sale = Buy("jyrn.credits.1200", ticket);
  // A second order with the same ticket must find the first sale instead of making a new one.
  EXPECT_EQ(Buy("jyrn.credits.1200", ticket).transactionid(), sale.transactionid()) << "the order was sent again";
  // The game was killed. Neither another purchase nor a late cancellation takes this one away.
  Ticket(mika, 3);
  mika.Send(fmt::format("cancelPurchaseTicket {{ purchaseTicket: '{}' }}", ticket));

  const std::string receipt = Receipt(sale, "isBackground: true");
  const auto answer = mika.Send(receipt).verifypurchasereceipt();
  EXPECT_EQ(answer.receiptresult(), ::Home::VerifyPurchaseReceipt::SUCCESS);
  EXPECT_EQ(answer.reward().cregit().charged(), 1200);
  EXPECT_EQ(answer.reward().ticket(0).id(), 4);
  // The first purchase of this product brings two things, the credits and a ticket.
  EXPECT_EQ(answer.product_size(), 2);

  Restart();
  // Comparing the full text shows that the answer survives the restart unchanged.
  EXPECT_EQ(Resend(mika, receipt).verifypurchasereceipt().DebugString(), answer.DebugString());
  const auto again = mika.Send(receipt).verifypurchasereceipt();  // the store reports it once more
  EXPECT_EQ(again.receiptresult(), ::Home::VerifyPurchaseReceipt::SUCCESS);
  // The repeated report still names 1200, but the balance below stays at 1200 too, so the reward
  // is told again without being granted again. Another player who reports it gets 0.
  EXPECT_EQ(again.reward().cregit().charged(), 1200);
  EXPECT_EQ(ren.Send(receipt).verifypurchasereceipt().reward().cregit().charged(), 0);
  EXPECT_EQ(User(mikasId).credit().charged(), 1200);

  // One sale, although two orders were sent. Confirming its transaction id takes it off the list.
  EXPECT_EQ(Trade("").unconfirmed_size(), 1);
  EXPECT_EQ(Trade(fmt::format("confirmedTransactionId: '{}'", sale.transactionid())).unconfirmed_size(), 0);
  // The ticket comes with the first one only.
  EXPECT_EQ(mika.Send(Receipt(Buy("jyrn.credits.1200", Ticket(mika, 4)))).verifypurchasereceipt().product_size(), 1);
  // The second sale has a ticket and a transaction of its own, so it does count: 1200 + 1200.
  EXPECT_EQ(User(mikasId).credit().charged(), 2400);
}

TEST_F(ShopTest, AReceiptThatTheStoreOrTheServerDoesntKnowGivesNothing) {
  const auto sale = Buy("jyrn.vip.30", Ticket(mika, 1));
  // The first four cases falsify one field each of a good sale. The others are an order with an
  // invented ticket, a ticket for product 2 used for a different product, and an entirely empty
  // sale. The good sale is never reported as it stands, so neither membership nor credits may
  // appear afterwards.
  for (const auto& receipt :
       {Receipt(sale, "iapReceipt: 'made up'"), Receipt(sale, "iapTransactionId: 'made up'"),
        Receipt(sale, "iapProductCode: 'jyrn.credits.1200'"), Receipt(sale, "purchaseTicket: 'made up'"),
        Receipt(Buy("jyrn.credits.1200", "made up")), Receipt(Buy("jyrn.credits.1200", Ticket(mika, 2))), Receipt({})})
    EXPECT_EQ(mika.Send(receipt).verifypurchasereceipt().receiptresult(), ::Home::VerifyPurchaseReceipt::UNPROCESSABLE);
  EXPECT_FALSE(AssetsOf(mikasId).IsVip());
  EXPECT_EQ(User(mikasId).credit().charged(), 0);
}

TEST_F(ShopTest, TheMembershipRunsOnAndHasItsLimits) {
  Purchase("jyrn.vip.30", 1);
  service->Advance(std::chrono::days(29));
  Purchase("jyrn.vip.30", 1);
  // This is day 59. If the second 30 days had started on day 29, they would be over now; added to
  // the end of the first, they last until day 60.
  service->Advance(std::chrono::days(30));
  EXPECT_TRUE(AssetsOf(mikasId).IsVip());
  EXPECT_EQ(AssetsOf(mikasId).FreeVaultSlots(), 4);
  Change(mikasId, [](Assets& assets) {
    // Fills all four slots, then empties 0 to 2, so that the only vault left is in the last slot,
    // the one that goes with the membership.
    for (int slot = 0; slot < 4; ++slot) assets.GiveVault(1);
    for (int slot = 0; slot < 3; ++slot) assets.TakeVault(slot);
  });
  service->Advance(std::chrono::days(2));
  EXPECT_EQ(AssetsOf(mikasId).FreeVaultSlots(), 3) << "the vault that is left is in none of the ordinary slots";
}

TEST_F(ShopTest, AYoungPlayerHasAMonthlyLimit) {
  EXPECT_EQ(mika.ResultOf("setPurchaseAge { purchaseAge: UNDER_16 }"), ::enm::SUCCESS);
  for (int count = 0; count < 4; ++count) Purchase("jyrn.credits.1200", 4);
  // Four purchases leave too little of the limit for product 3 but enough for the ticket for
  // product 2 below, so the limit weighs each product and does not simply lock the shop.
  const auto refused = mika.Send("getPurchaseTicket { productId: 3 }").getpurchaseticket();
  EXPECT_EQ(refused.purchaseamount(), 5400);
  EXPECT_FALSE(Ticket(mika, 2).empty());
  // 31 days lead into another calendar month from any starting day.
  service->Advance(std::chrono::days(31));
  EXPECT_FALSE(Ticket(mika, 3).empty());
}

TEST_F(ShopTest, CreditsBuyDollarsAtThePriceOfTheTables) {
  const std::string purchase = "buyNonIapProduct { productId: 5 bill { billCredit { price { free: 50 } } } }";
  const int64_t dollars = User(mikasId).dollar();
  EXPECT_EQ(mika.Send(purchase).buynoniapproduct().reward().dollar(), dollars + 50'000);
  Restart();
  // The repeated request reports the same total, and the balance below has risen by 50'000 only
  // once.
  EXPECT_EQ(Resend(mika, purchase).buynoniapproduct().reward().dollar(), dollars + 50'000);
  EXPECT_EQ(User(mikasId).dollar(), dollars + 50'000);
  EXPECT_EQ(User(mikasId).credit().free(), 50);

  // In order: a price that differs from the table's, a product that can't be had this way, an
  // unknown product, a ticket for a product that is paid in credits, and an age that is missing or
  // outside the enum.
  const std::pair<std::string, ::enm::Result> cases[] = {
      {"buyNonIapProduct { productId: 5 bill { billCredit { price { free: 1 } } } }", ::enm::ERROR_DATA_MISMATCH},
      {"buyNonIapProduct { productId: 2 bill { billfree {} } }", ::enm::ERROR_BAD_PARAMERTER},
      {"buyNonIapProduct { productId: 99 }", ::enm::ERROR_BAD_PARAMERTER},
      {"getPurchaseTicket { productId: 5 }", ::enm::ERROR_BAD_PARAMERTER},
      {"setPurchaseAge {}", ::enm::ERROR_BAD_PARAMERTER},
      {"setPurchaseAge { purchaseAge: 77 }", ::enm::ERROR_BAD_PARAMERTER},
  };
  for (const auto& [request, result] : cases) EXPECT_EQ(mika.ResultOf(request), result) << request;
}

TEST_F(ShopTest, TheListIsCompleteAndInTheServersLanguage) {
  const auto products = mika.Send("getProduct {}").getproduct().product();
  // Has to stop the test on failure, because products[3] is read below.
  ASSERT_EQ(products.size(), 5);
  for (const auto& product : products) {
    for (const std::string& text : {product.name(), product.description(), product.buttoncaption()})
      EXPECT_FALSE(text.empty()) << product.id();
    EXPECT_THAT(Format(product.priceformat(), product.price()), testing::Not(testing::IsEmpty()));
  }
  EXPECT_EQ(products[0].name(), "VIPライセンス");
  EXPECT_EQ(products[3].benefit(0).reward().caption(), "SR以上確定チケット");
}

}  // namespace
}  // namespace Qel::Serving
