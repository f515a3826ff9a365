/*
 * Carries a purchase from the server's ticket to the player's reward. InitializePurchasing has to
 * succeed first: it hands the products to the store and sets isReady, without which BuyProduct
 * refuses. BuyProduct gets a ticket, lets the store sell, and passes the receipt on to Redeem.
 * Purchases that the store hands back at initialization reach Redeem as well, through SendPaid.
 * Redeem sends the receipt to the server, applies the reward to UserData, and confirms to the
 * store last.
 */
#include "home/shop/Purchaser.h"

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/net/Reachability.h"
#include "engine/platform/Platform.h"
#include "engine/task/Combine.h"
#include "home/shop/LocalStore.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

using Product = ::Home::GetProduct::Product;
using Receipt = ::Home::VerifyPurchaseReceipt;

const Registered<Purchaser> registered;

IStoreService& TheStore() { return *Platform::I()->store; }

bool IsOffline() { return Reachability() == NetworkReachability::NotReachable; }

PurchaseReadyError ErrorOf(StoreUnavailable::Reason reason) {
  switch (reason) {
    case StoreUnavailable::NoProductsAvailable: return PurchaseReadyError::Store_Initialize_NoProductsAvailable;
    case StoreUnavailable::AppNotKnown: return PurchaseReadyError::Store_Initialize_AppNotKnown;
    default: return PurchaseReadyError::Store_Initialize_PurchasingUnavailable;
  }
}

// Works by offset, so both enums must keep the same order: reason 4 gives 8 + 4 = 12, which is
// Store_Purchase_UserCancelled.
PurchaseError ErrorOf(PurchaseRefusal::Reason reason) {
  return PurchaseError(int(PurchaseError::Store_Purchase_PurchasingUnavailable) + reason);
}

std::vector<StoreProduct> ProductsOfStore(const std::vector<Product>& products) {
  std::vector<StoreProduct> sold;
  for (const Product& product : products) {
    // What is sold for something other than the store's money never reaches the store, nor do
    // subscriptions.
    if (product.payment() != Product::PAYMENT_IAP || product.businessmodel() == Product::SUBSCRIPTION) continue;
    const auto& code = product.productcode();
    sold.push_back(
        {.id = code.storeiap(),
         .storeIds = {{"AppleAppStore", code.apple()}, {"GooglePlay", code.google()}, {"AmazonApps", code.amazon()}},
         .title = product.name(),
         .isConsumable = product.businessmodel() == Product::CONSUMABLE});
  }
  return sold;
}

// Asks the server to grant what was bought. Run it with UserData::Keep.
Task<PurchaseResult> Redeem(Receipt::Req request, HomeRequestOption option, StorePurchase purchase) {
  request.set_apptype(ProtocolEx::GetAppType());
  request.set_iapproductcode(purchase.productId);
  request.set_iaptransactionid(purchase.transactionId);
  request.set_iapreceipt(purchase.receipt);
  const auto answer = co_await HomeRequest::I()->Send<Receipt>(option, std::move(request));
  // Returning before Confirm leaves the purchase open at the store, so that it can be redeemed
  // another time.
  if (answer.Failed()) co_return {.error = PurchaseError::ServerError};

  PurchaseResult result;
  const Receipt::Res& body = answer.Body();
  // An UNKNOWN result is neither a grant nor an error: the purchase is still confirmed below, and
  // the result stays without any field set.
  if (body.receiptresult() != Receipt::UNKNOWN) {
    // Even a SUCCESS counts as failed if the server lists a single failed receipt. Nothing is
    // added to the assets then, and the purchase stays unconfirmed.
    if (body.receiptresult() != Receipt::SUCCESS || body.failurereceiptinfo_size() > 0)
      co_return {.error = PurchaseError::VerifyPurchaseError};
    UserData::I()->UpdateAssetByReward(body.reward());
    result.granted = std::make_shared<Receipt::Res>(body);
  }
  // If this fails, the purchase comes back, and the server grants nothing again.
  const auto confirmed = co_await Try(TheStore().Confirm(purchase));
  // The grant has been applied by now, so a failed confirmation is logged and the result still
  // tells of the grant.
  if (!confirmed) Log::Warning("a purchase is not confirmed: {}", Log::Describe(confirmed.failure));
  co_return result;
}

// Tells the server that a ticket won't be used, and why. Nobody waits for the answer, so a failure
// here doesn't change what the buyer is told.
void CancelTicket(const std::string& ticket, PurchaseError error, const std::string& productId) {
  ::Home::CancelPurchaseTicket::Req request;
  request.set_purchaseticket(ticket);
  request.set_purchasefailurereason(int(error));
  request.set_productid(productId);
  HomeRequest::I()->Send<::Home::CancelPurchaseTicket>(HomeRequestOption::Pass(), std::move(request)).Ignore();
}

}  // namespace

void Purchaser::OnCreate() {
  // TheStore() dereferences the pointer without a check, so a store has to be in place before
  // anything else here runs.
  if (!Platform::I()->store) Platform::I()->store = MakeOwn<LocalStore>();
}

Task<std::optional<PurchaseReadyError>> Purchaser::InitializePurchasing(std::vector<Product> products) {
  if (IsOffline()) co_return PurchaseReadyError::Offline;
  const auto purchases = co_await Try(TheStore().Initialize(ProductsOfStore(products)));
  // An unavailable store is an expected outcome and becomes a return value. Any other failure is
  // thrown on to the caller.
  if (const auto* unavailable = purchases.FailedWith<StoreUnavailable>()) co_return ErrorOf(unavailable->reason);
  if (!purchases) std::rethrow_exception(purchases.failure);
  isReady = true;
  // Not awaited, so the caller learns at once that the store is ready. SendPaid has its own copy
  // of the list, which outlives this coroutine's.
  SendPaid(*purchases.value).EndWith(this).Ignore();
  co_return std::nullopt;
}

Task<> Purchaser::SendPaid(std::vector<StorePurchase> purchases) {
  for (const StorePurchase& purchase : purchases) {
    Receipt::Req request;
    request.set_isbackground(true);
    // One purchase at a time, with neither ticket nor product id: the request carries just the
    // store's data and the background mark.
    const PurchaseResult result =
        co_await UserData::I()->Keep(Redeem(std::move(request), HomeRequestOption::Cancellation(), purchase));
    // After a ServerError the purchase is still open at the store, so there is no outcome to
    // announce yet.
    if (result.error != PurchaseError::ServerError) BackgroundPurchaseEnded(purchase.productId, result);
  }
}

Task<PurchaseResult> Purchaser::BuyProduct(Product product) {
  if (!isReady) co_return {.error = PurchaseError::NotInitialized};
  if (IsOffline()) co_return {.error = PurchaseError::Offline};
  if (isPurchasing) co_return {.error = PurchaseError::AlreadyPurchasing};
  isPurchasing = true;
  // Clears the flag on every way out from here on. It has to come after the check above, or a
  // refused second call would clear the flag of the purchase that is still running.
  const Finally end([this] { isPurchasing = false; });

  ::Home::GetPurchaseTicket::Req asking;
  asking.set_productid(product.id());
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetPurchaseTicket>(std::move(asking));
  if (answer.Failed()) co_return {.error = PurchaseError::TicketGetError};
  // Above the limit the purchase ends here, before the store is asked for anything.
  if (answer.Body().has_purchaseamount()) co_return {.amountAboveLimit = answer.Body().purchaseamount()};
  const std::string ticket = answer.Body().purchaseticket();
  if (ticket.empty()) co_return {.error = PurchaseError::TicketGetError};

  const std::string& productId = product.productcode().storeiap();
  if (!TheStore().IsAvailable(productId)) co_return {.error = PurchaseError::UnavailableProduct};
  const auto purchase = co_await Try(TheStore().Buy(productId, ticket));
  if (!purchase) {
    const auto* refusal = purchase.FailedWith<PurchaseRefusal>();
    // A failure that isn't a PurchaseRefusal has no reason to translate, so it counts as unknown.
    const PurchaseError error = refusal ? ErrorOf(refusal->reason) : PurchaseError::Store_Purchase_Unknown;
    CancelTicket(ticket, error, productId);
    co_return {.error = error};
  }

  Receipt::Req request;
  request.set_productid(product.id());
  request.set_purchaseticket(ticket);
  for (const auto& benefit : product.benefit()) request.add_rewardid(benefit.reward().id());
  co_return co_await UserData::I()->Keep(Redeem(std::move(request), HomeRequestOption::Default(), *purchase.value));
}

}  // namespace Qel
