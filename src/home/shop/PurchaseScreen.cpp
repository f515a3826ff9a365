/*
 * Runs the shop: it fetches the products, shows those on offer and sells them for credits or
 * through the platform's store. Prepare fills products, and once the view is open PrepareStore
 * passes them to the Purchaser and sets state, which must be OnReady before BuyFromStore places an
 * order. A press goes through OnPurchase to one of the two ways of paying. Store results, whether
 * prompt, late or from the background, meet in Conclude. A success with a known product ends in
 * OnPurchaseSucceeded, which updates the shared product and redraws the list.
 */
#include "home/shop/PurchaseScreen.h"

#include "core/OpenViewCancelledException.h"
#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/text/RichText.h"
#include "engine/ui/controls/Button.h"
#include "home/inbox/VipStatusSaveData.h"
#include "home/shop/AgeVerification.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/net/ServerDateTime.h"
#include "online/platform/AdjustManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {
namespace {

using Product = ::Home::GetProduct::Product;
using Buying = ::Home::BuyNonIapProduct;

const Registered<PurchaseView, PurchasePresenter> registered;

constexpr double LongestWaitForStore = 10;  // in seconds. The purchase goes on, but the player is free again

Task<> Tell(std::string message) { co_await DialogHelper::ShowInformationDialog(message, UI::Canvas::Modal); }

bool IsShown(const Product& product) {
  // A limit of 0 means no limit, and then display isn't looked at. With a limit of 3, a product
  // bought twice shows as long as display isn't 0, and one bought three times doesn't show.
  return product.limitedcount() == 0 || (product.purchasedcount() < product.limitedcount() && product.display() != 0);
}

bool IsSoldOut(const Product& product) {
  return product.limitedcount() != 0 && product.purchasedcount() >= product.limitedcount();
}

PaymentType ToPaymentType(Product::Payment payment) {
  if (payment == Product::PAYMENT_CREDIT_CHARGED) return PaymentType::CreditCharged;
  // PAYMENT_IAP becomes Invalid too, since no credit balance pays for it.
  return payment == Product::PAYMENT_CREDIT ? PaymentType::Credit : PaymentType::Invalid;
}

// Whether the player can and wants to pay with credits.
Task<bool> AskToBuyProduct(ShopProduct product) {
  const PaymentType payment = ToPaymentType(product->payment());
  if (payment == PaymentType::Invalid) {
    co_await Tell(TextOf(TextUIShop::INVALID_PAYMENT));
    co_return false;
  }
  const bool onlyBought = payment == PaymentType::CreditCharged;
  const int64_t held = UserData::I()->BalanceFor(payment);
  // A short balance ends the purchase before the question is asked. Holding exactly the price is
  // enough.
  if (held < product->price()) {
    co_await Tell(TextOf(onlyBought ? TextUIShop::SHORT_PAID_GANG_CREDIT : TextUIShop::SHORT_GANG_CREDIT));
    co_return false;
  }
  // The name is escaped so that characters that rich text would take as markup show as written.
  const std::string question =
      TextOf(onlyBought ? TextUIShop::CONFIRM_PURCHASE_PAID_GC : TextUIShop::CONFIRM_PURCHASE_GC, held,
             product->price(), RichText::Escape(product->name()));
  co_return co_await DialogHelper::ShowConfirmDialog(question, "OK", "CANCEL", UI::Canvas::Modal);
}

// Returns what came with the product, or nothing if the call has failed.
Task<std::optional<std::vector<::common::Reward>>> SendPurchase(Buying::Req request) {
  const auto answer = co_await HomeRequest::I()->Send<Buying>(HomeRequestOption::Cancellation(), std::move(request));
  if (answer.Failed()) co_return std::nullopt;
  // The rewards go into the local UserData here, while the benefits are handed back for the reward
  // dialog.
  UserData::I()->UpdateAssetByReward(answer.Body().reward());
  const auto& benefits = answer.Body().benefit();
  co_return std::vector<::common::Reward>(benefits.begin(), benefits.end());
}

// Returns when the purchase is done or the time is up, whichever comes first. It doesn't cancel
// the purchase, so the caller has to ask IsDone which it was.
Task<> ShowLoading(Task<PurchaseResult> purchase) {
  const Ref<UILoading> loading = UIManager::I()->uiLoading;
  // Closes the loading view however the wait ends. The Ref is tested again then, because the view
  // may have gone in the meantime.
  const Finally close([loading] {
    if (loading) loading->Close();
  });
  if (loading) loading->Open(0);
  const double end = Time::Real() + LongestWaitForStore;
  while (!purchase.IsDone() && Time::Real() < end) co_await NextFrame();
}

std::string BoughtText(const Product& product) {
  return TextOf(TextUIShop::BOUGHT_ITEM, RichText::Escape(product.name()));
}

}  // namespace

void PurchaseView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("purchaseList", purchaseList);
  f("btnClose", btnClose);
}

LoadSet PurchasePresenter::RequiredMasterData() const {
  return {ParamAllCatalog::I(), Texts(TextType::TextUICommon), Texts(TextType::TextUIShop)};
}

void PurchasePresenter::Setup() {
  purchaser = object->Get<Purchaser>();
  purchaser->BackgroundPurchaseEnded.Add(this, [this](const std::string& storeCode, const PurchaseResult& result) {
    // A background purchase brings only its store code, so the product is looked up by it. Without
    // a match Conclude gets null and still reports the result.
    const auto bought = std::ranges::find_if(
        products, [&](const ShopProduct& product) { return product->productcode().storeiap() == storeCode; });
    Conclude(bought == products.end() ? nullptr : *bought, result).EndWith(this).Ignore();
  });
  view->btnClose->onClick.Add(this, &PurchasePresenter::OnPressBackKey);
  // The store's news are for an open shop.
  view->OnViewOpened.Add(this, [this] { PrepareStore().EndWith(this).Ignore(); });
  view->purchaseList->onRowMade.Add(this, [this](PurchaseRow& row) {
    // Header rows are announced here as well, and they have no button to wire.
    auto* product = dynamic_cast<PurchaseProductRow*>(&row);
    if (!product) return;
    // The product is taken at the press and passed as a shared pointer, so the purchase keeps it
    // even if the row shows another one later.
    product->btnSubmit->onClick.Add(product, [this, product] { WhileBusy(*view, OnPurchase(product->Product())); });
  });
}

Task<> PurchasePresenter::Prepare() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetProduct>(HomeRequestOption::Cancellation(), {});
  if (answer.Failed()) throw OpenViewCancelledException();
  products.clear();
  std::vector<ShopProduct> shown;
  for (const Product& product : answer.Body().product()) {
    // Hidden products are kept too, so that a background purchase of one still finds its entry.
    products.push_back(std::make_shared<Product>(product));
    if (IsShown(product)) shown.push_back(products.back());
  }
  view->purchaseList->SetProducts(shown);
}

Task<> PurchasePresenter::PrepareStore() {
  std::vector<Product> records;
  // The Purchaser gets copies, so the counts that the shop raises later don't reach it.
  for (const ShopProduct& product : products) records.push_back(*product);
  // Without store products the store isn't started and state stays as it was. Buying for credits
  // doesn't depend on it.
  if (std::ranges::count(records, Product::PAYMENT_IAP, &Product::payment) == 0) co_return;
  const std::optional<PurchaseReadyError> error = co_await purchaser->InitializePurchasing(std::move(records));
  // Set before the wait in OnReadyFailed, so that a press in the meantime already sees the
  // outcome.
  state = error ? PurchaserState::OnReadyFailed : PurchaserState::OnReady;
  if (error) co_await OnReadyFailed(*error);
}

Task<> PurchasePresenter::OnReadyFailed(PurchaseReadyError error) {
  ::Home::ErrorReport::Req report;
  report.set_code(int(error));
  // Nobody waits for this report. The player gets the message whether or not it arrives.
  HomeRequest::I()->Send<::Home::ErrorReport>(HomeRequestOption::Pass(), std::move(report)).Ignore();
  co_await Tell(TextOf(TextUIShop::SHOPP_READY_FAILED));
  CloseWith();
}

Task<> PurchasePresenter::OnPurchase(ShopProduct product) {
  // This applies to both ways of paying, so it comes before the choice between them.
  if (co_await IsMembershipTooEarly(product)) co_return;
  co_await (product->payment() == Product::PAYMENT_IAP ? BuyFromStore(product) : BuyForCredits(product));
}

// A membership can be extended only in its last days. Tells the player if it is too early.
Task<bool> PurchasePresenter::IsMembershipTooEarly(ShopProduct product) const {
  if (product->type() != Product::TYPE_VIP || !UserManager::I()->IsVipUser()) co_return false;
  const auto days = int64_t(ParamAllCatalog::I()->GetByKey("VIP_ACCOUNT_01").param03());
  const int64_t end = UserManager::I()->User().vip().enddate();
  // With days at 7, a membership that ends in 8 days is too early to extend, and one that ends in
  // exactly 7 isn't. The server's time decides, not the device's clock.
  if (ServerDateTime::I()->NowUnixTime() >= end - days * SecondsOfADay) co_return false;
  co_await Tell(TextOf(TextUIShop::VIP_BUY_LIMIT, days));
  co_return true;
}

Task<> PurchasePresenter::BuyForCredits(ShopProduct product) {
  if (!co_await AskToBuyProduct(product)) co_return;
  Buying::Req request;
  request.set_productid(product->id());
  *request.mutable_bill() = UserData::I()->CreateBillData(ToPaymentType(product->payment()), product->price(), 0);
  // OnPurchaseSucceeded takes used-up benefits off the product, so a later request no longer names
  // them.
  for (const auto& benefit : product->benefit()) request.add_rewardid(benefit.reward().id());
  const auto benefits = co_await UserData::I()->Keep(SendPurchase(std::move(request)));
  // Null means that the call failed, and then no count may change. An empty list is still a
  // success.
  if (!benefits) co_return;
  std::vector<::common::Reward> rewards = ProtocolEx::ToReward(*product);
  rewards.insert(rewards.end(), benefits->begin(), benefits->end());
  // The list is up to date before the dialog opens over it. The product survives the removal of
  // its row, because this coroutine holds a shared pointer to it.
  OnPurchaseSucceeded(product);
  co_await DialogHelper::ShowGetRewardDialog(BoughtText(*product), rewards, UI::Canvas::Modal);
}

Task<> PurchasePresenter::BuyFromStore(ShopProduct product) {
  // While IsAgeVerification holds, each store purchase asks again, since no earlier answer is kept
  // here.
  if (ParamAllCatalog::I()->IsAgeVerification() && !co_await VerifyPurchaseAge()) co_return;
  // No order goes out before the store is ready. The message tells a store that is still preparing
  // from one that has failed.
  if (state != PurchaserState::OnReady)
    co_return co_await Tell(
        TextOf(state == PurchaserState::InPreparation ? TextUIShop::SHOP_PREPARATION : TextUIShop::SHOPP_READY_FAILED));

  const Task<PurchaseResult> purchase = purchaser->BuyProduct(*product).EndWith(this);
  co_await ShowLoading(purchase);
  if (purchase.IsDone()) {
    co_await Conclude(product, purchase.Result());
  } else {
    // The wait ran out but the order is still open. This call ends so that the player can go on,
    // and the result is reported when it comes.
    ConcludeLater(product, purchase).EndWith(this).Ignore();
  }
}

Task<> PurchasePresenter::ConcludeLater(ShopProduct product, Task<PurchaseResult> purchase) {
  PurchaseResult result = co_await purchase;
  co_await Conclude(product, std::move(result));
}

// Reports how a store purchase ended, and updates the shop if it was granted. The product is null
// when a background purchase matches none: the messages then carry id 0, the reward dialog has no
// heading, and no count changes.
Task<> PurchasePresenter::Conclude(ShopProduct product, PurchaseResult result) {
  const int productId = product ? product->id() : 0;
  if (result.amountAboveLimit > 0)
    co_return co_await Tell(TextOf(TextUIShop::PURCHASE_AMOUNT, result.amountAboveLimit));
  // Cancelling was the player's own choice, so no message follows. This has to come before the
  // general error test, which would report a failure.
  if (result.error == PurchaseError::Store_Purchase_UserCancelled) co_return;
  if (result.error == PurchaseError::Store_Purchase_DuplicateTransaction ||
      result.error == PurchaseError::AlreadyPurchasing)
    co_return co_await Tell(TextOf(TextUIShop::PURCASE_PROCESSING, productId));
  if (result.error) co_return co_await Tell(TextOf(TextUIShop::BUY_ITEM_FAILED, productId, int(*result.error)));
  // With neither an error nor a grant there is nothing to show, and the counts must stay as they
  // are.
  if (!result.granted) co_return;

  if (product) {
    // There may be no AdjustManager, and the purchase is counted in the shop all the same.
    if (const auto adjust = AdjustManager::I()) adjust->SendPurchase(product->price());
    OnPurchaseSucceeded(product);
  }
  const auto& rewards = result.granted->product();
  co_await DialogHelper::ShowGetRewardDialog(product ? BoughtText(*product) : "", {rewards.begin(), rewards.end()},
                                             UI::Canvas::Modal);
}

Task<bool> PurchasePresenter::VerifyPurchaseAge() const {
  const auto age = co_await UIManagerExtension::Show<AgeVerificationPresenter>(UI::Canvas::Modal,
                                                                               HomeUI::AGE_VERIFICATION, view->owner);
  if (age.result == ::enm::PURCHASE_AGE_NONE) co_return false;
  // An unlimited age skips the second dialog, which has limits only for the two younger groups.
  if (age.result != ::enm::PURCHASE_AGE_UNLIMITED) {
    const auto isRight = co_await UIManagerExtension::Show<AgeConfirmPresenter>(
        UI::Canvas::Modal, HomeUI::AGE_VERIFICATION2, view->owner, age.result);
    if (!isRight.result) co_return false;
  }
  ::Home::SetPurchaseAge::Req request;
  request.set_purchaseage(age.result);
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::SetPurchaseAge>(HomeRequestOption::Cancellation(), std::move(request));
  // The purchase goes on only if the server has accepted the age.
  co_return answer.Succeeded();
}

// The player has the product. Now the shop has to follow.
void PurchasePresenter::OnPurchaseSucceeded(ShopProduct product) {
  if (product->type() == Product::TYPE_VIP) VipStatusSaveData().Save();  // the new membership's end is still to be told
  // The rows point to this same object, so Refresh is enough to show what changed.
  product->set_purchasedcount(product->purchasedcount() + 1);
  auto& benefits = *product->mutable_benefit();
  for (auto& benefit : benefits) benefit.set_purchasedcount(benefit.purchasedcount() + 1);
  // A benefit with a limit of 1 goes after its first purchase, when its count rises from 0 to 1.
  // Unlike for a product, a limit of 0 doesn't mean unlimited here.
  const auto usedUp = std::ranges::remove_if(
      benefits, [](const auto& benefit) { return benefit.purchasedcount() >= benefit.limitedcount(); });
  benefits.erase(usedUp.begin(), usedUp.end());
  // Rows are matched by pointer, so a header, whose product is null, is never the one removed.
  if (IsSoldOut(*product))
    RemoveOne(view->purchaseList->Data(), [&](const auto& row) { return row.value.product == product; });
  view->purchaseList->Refresh();
}

}  // namespace Qel
