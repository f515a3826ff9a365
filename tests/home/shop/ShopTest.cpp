#include "engine/app/Option.h"
#include "engine/net/Http.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/platform/DeviceUtility.h"
#include "proto/app_store.pb.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

// The shop, the home server and the local store play together.
class ShopTest : public HomeScreenTest {
 protected:
  ~ShopTest() override { Option::Parse({}); }

  void Open() {
    showing = UIManagerExtension::ShowUntilClosed(Modal, HomeUI::SHOP, nullptr);
    Play(R"(await "100 GC"; wait 0.5)");
  }
  void Close() {
    Play(R"(wait 0.3; tap "Close")");
    Await(showing);
  }
  // The buy button of a product, by its name.
  void Press(const std::string& product) {
    for (const Ref<Text>& text : FindObjectsOfType<Text>()) {
      if (text->GetText() == product && text->object->name == "Name")
        return text->object->Parent()->FindChild("Buy")->Get<Button>()->Click();
    }
    ADD_FAILURE() << "no " << product;
  }
  void Buy(const std::string& product) {
    Press(product);
    Play(R"(tap "Unlimited"; tap "注文する")");
  }
  int Charged() const { return account->User().credit().charged(); }

  // The store's answer to a game that the test plays itself.
  ::AppStore::Sale Trade(::AppStore::Request request) {
    request.set_customer(DeviceUtility::GetDeviceId());
    const HttpResponse response = Await(SendHttp({.method = HttpMethod::Put,
                                                  .url = "http://" + server->Address() + "/store",
                                                  .body = ToBytes(request.SerializeAsString())}));
    ::AppStore::Answer answer;
    EXPECT_TRUE(answer.ParseFromArray(response.body.data(), int(response.body.size())));
    return answer.unconfirmed_size() > 0 ? answer.unconfirmed(0) : ::AppStore::Sale();
  }
  // Buys 550 credits, and is killed after so many steps.
  void BuyAndDie(int steps) {
    ::Home::GetPurchaseTicket::Req asking;
    asking.set_productid(3);
    ::AppStore::Request order;
    order.mutable_order()->set_productcode("jyrn.credits.550");
    order.mutable_order()->set_ticket(Call<::Home::GetPurchaseTicket>(asking).purchaseticket());
    if (steps < 1) return;
    const ::AppStore::Sale sale = Trade(order);
    if (steps < 2) return;
    ::Home::VerifyPurchaseReceipt::Req receipt;
    receipt.set_purchaseticket(sale.ticket());
    receipt.set_iapproductcode(sale.productcode());
    receipt.set_iaptransactionid(sale.transactionid());
    receipt.set_iapreceipt(sale.receipt());
    Call<::Home::VerifyPurchaseReceipt>(receipt);
    if (steps < 3) return;
    ::AppStore::Request end;
    end.set_confirmedtransactionid(sale.transactionid());
    Trade(end);
  }

  Task<> showing;
};

TEST_F(ShopTest, TheWalletGrowsWithEachPurchase) {
  Open();
  Buy("1,200 GC");
  Play(R"(await "1,200 GCを購入しました。"; tap "Window/OK"; gone "Window/OK")");
  EXPECT_EQ(Charged(), 1200);
  Press("50,000ドル");
  const int64_t dollars = account->User().dollar();
  Play(R"(tap "Window/OK"; await "50,000ドルを購入しました。"; tap "Window/OK"; gone "Window/OK")");
  EXPECT_EQ(account->User().dollar(), dollars + 50'000);
  Buy("VIPライセンス");
  Play(R"(await "VIPライセンスを購入しました。"; tap "Window/OK"; gone "Window/OK")");
  EXPECT_TRUE(account->IsVipUser());
  Close();
}

TEST_F(ShopTest, AYoungPlayerMeetsTheirLimit) {
  Open();
  Press("100 GC");
  Play(R"(tap "Under16"; tap "No"; gone "Yes")");
  EXPECT_EQ(TimesSeen("getPurchaseTicket"), 0) << "whoever takes their age back buys nothing";
  Answer("getPurchaseTicket", [](auto& answer) { answer.mutable_getpurchaseticket()->set_purchaseamount(5400); });
  Press("100 GC");
  Play(R"(tap "Under16"; await "1か月に購入できる金額：5,000円まで"; tap "Yes")");
  AwaitText("5,400円");
  Play(R"(tap "Window/OK"; gone "Window/OK")");
  EXPECT_EQ(Charged(), 0);
}

TEST_F(ShopTest, APurchaseArrivesOnceWhereverTheGameWasKilled) {
  for (const int steps : {0, 1, 2, 3}) {
    const int before = Charged();
    BuyAndDie(steps);
    LogIn();
    account->LogIn(user);
    Open();
    const bool isPending = steps == 1 || steps == 2;
    if (isPending) Play(R"(await "550 GCを購入しました。"; tap "Window/OK"; gone "Window/OK")");
    Close();
    EXPECT_EQ(Charged(), before + (steps > 0 ? 550 : 0)) << steps;
    EXPECT_EQ(Trade({}).transactionid(), "") << "the store has forgotten it";
  }
}

TEST_F(ShopTest, AnOrderSurvivesARestartOfTheStore) {
  Open();
  Press("100 GC");
  Play(R"(tap "Unlimited"; await "注文する"; wait 0.3)");
  server.reset();
  Play(R"(tap "注文する"; wait 0.3)");
  StartServer();
  Play(R"(await "100 GCを購入しました。"; tap "Window/OK"; gone "Window/OK")");
  EXPECT_EQ(Charged(), 100);
}

TEST_F(ShopTest, AStoreThatDeclinesLeavesTheShopUsable) {
  Option::Parse(std::vector<std::string>{"--store=declines"});
  Open();
  Press("100 GC");
  Play(R"(tap "Unlimited")");
  AwaitText("購入に失敗しました。");
  Play(R"(tap "Window/OK"; gone "Window/OK")");
  EXPECT_EQ(TimesSeen("cancelPurchaseTicket"), 1);
  Option::Parse({});
  Buy("100 GC");
  Play(R"(await "100 GCを購入しました。"; tap "Window/OK"; gone "Window/OK")");
  EXPECT_EQ(Charged(), 100);
}

}  // namespace
}  // namespace Qel
