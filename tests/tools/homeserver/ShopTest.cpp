#include "engine/format/Format.h"
#include "tests/tools/homeserver/PlayersTest.h"

namespace Qel::Serving {
namespace {

class ShopTest : public PlayersTest {
 protected:
  static std::string Receipt(const std::string& product, const std::string& transaction) {
    return fmt::format("verifyPurchaseReceipt {{ iapProductCode: '{}' iapTransactionId: '{}' }}", product, transaction);
  }
};

TEST_F(ShopTest, APurchaseIsDeliveredOnceWhoeverReportsIt) {
  EXPECT_FALSE(mika.Send("getPurchaseTicket { productId: 4 }").getpurchaseticket().purchaseticket().empty());
  const std::string receipt = Receipt("jyrn.credits.1200", "T-1");
  const auto answer = mika.Send(receipt).verifypurchasereceipt();
  EXPECT_EQ(answer.receiptresult(), ::Home::VerifyPurchaseReceipt::SUCCESS);
  EXPECT_EQ(answer.reward().cregit().charged(), 1200);
  EXPECT_EQ(answer.reward().ticket(0).id(), 4);
  EXPECT_EQ(answer.product_size(), 2);

  Restart();
  EXPECT_EQ(Resend(mika, receipt).verifypurchasereceipt().DebugString(), answer.DebugString());
  const auto again = mika.Send(receipt).verifypurchasereceipt();  // the store reports it once more
  EXPECT_EQ(again.receiptresult(), ::Home::VerifyPurchaseReceipt::SUCCESS);
  EXPECT_EQ(again.reward().cregit().charged(), 1200);
  EXPECT_EQ(ren.Send(receipt).verifypurchasereceipt().reward().cregit().charged(), 0);
  EXPECT_EQ(User(mikasId).credit().charged(), 1200);

  // The ticket comes with the first one only.
  EXPECT_EQ(mika.Send(Receipt("jyrn.credits.1200", "T-2")).verifypurchasereceipt().reward().ticket_size(), 0);
  EXPECT_EQ(User(mikasId).credit().charged(), 2400);
}

TEST_F(ShopTest, AReceiptForNothingGivesNothing) {
  for (const auto& receipt : {Receipt("jyrn.credits.999", "T-1"), Receipt("", "T-1"), Receipt("jyrn.vip.30", ""),
                              Receipt("jyrn.vip.30", std::string(100'000, 'x'))}) {
    EXPECT_EQ(mika.Send(receipt).verifypurchasereceipt().receiptresult(), ::Home::VerifyPurchaseReceipt::UNPROCESSABLE);
  }
  EXPECT_FALSE(AssetsOf(mikasId).IsVip());
}

TEST_F(ShopTest, TheMembershipRunsOnAndHasItsLimits) {
  mika.Send(Receipt("jyrn.vip.30", "T-1"));
  service->Advance(std::chrono::days(29));
  mika.Send(Receipt("jyrn.vip.30", "T-2"));
  service->Advance(std::chrono::days(30));
  EXPECT_TRUE(AssetsOf(mikasId).IsVip());
  EXPECT_EQ(AssetsOf(mikasId).FreeVaultSlots(), 4);
  service->Advance(std::chrono::days(2));
  EXPECT_EQ(AssetsOf(mikasId).FreeVaultSlots(), 3);
}

TEST_F(ShopTest, AYoungPlayerHasAMonthlyLimit) {
  EXPECT_EQ(mika.ResultOf("setPurchaseAge { purchaseAge: UNDER_16 }"), ::enm::SUCCESS);
  for (int count = 0; count < 4; ++count) mika.Send(Receipt("jyrn.credits.1200", std::to_string(count)));
  const auto refused = mika.Send("getPurchaseTicket { productId: 3 }").getpurchaseticket();
  EXPECT_EQ(refused.purchaseamount(), 5400);
  EXPECT_FALSE(mika.Send("getPurchaseTicket { productId: 2 }").getpurchaseticket().purchaseticket().empty());
  service->Advance(std::chrono::days(31));
  EXPECT_FALSE(mika.Send("getPurchaseTicket { productId: 3 }").getpurchaseticket().purchaseticket().empty());
}

TEST_F(ShopTest, CreditsBuyDollarsAtThePriceOfTheTables) {
  const std::string purchase = "buyNonIapProduct { productId: 5 bill { billCredit { price { free: 50 } } } }";
  const int64_t dollars = User(mikasId).dollar();
  EXPECT_EQ(mika.Send(purchase).buynoniapproduct().reward().dollar(), dollars + 50'000);
  Restart();
  EXPECT_EQ(Resend(mika, purchase).buynoniapproduct().reward().dollar(), dollars + 50'000);
  EXPECT_EQ(User(mikasId).dollar(), dollars + 50'000);
  EXPECT_EQ(User(mikasId).credit().free(), 50);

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
