/*
 * Plays the part of a platform store by exchanging protobuf messages with the home server over
 * HTTP. Each operation builds a request with the device id as the customer, and Trade sends it and
 * replaces the unconfirmed list with the one in the answer. Initialize has to come before Buy,
 * because it fills the titles that the question to the player shows. While a purchase is in the
 * unconfirmed list, Buy refuses another of the same product.
 */
#include "home/shop/LocalStore.h"

#include "engine/app/Option.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "engine/task/Source.h"
#include "engine/text/RichText.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/NetworkConfig.h"
#include "online/platform/DeviceUtility.h"
#include "proto/app_store.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

constexpr const char* Path = "/store";
constexpr double LongestSeconds = 6;
constexpr size_t LargestAnswer = 1'000'000;
// Counts the first send too. At worst Buy spends about 5 * 6 + 4 * 1 = 34 seconds on an order
// before it gives up.
constexpr int OrderAttempts = 5;
constexpr double SecondsBetweenAttempts = 1;

Option behaviour("store", "declines|silent", "what the local store does with an order instead of asking the player");

}  // namespace

Task<std::vector<StorePurchase>> LocalStore::Trade(std::string request) {
  // Path begins with a slash, so it replaces the service address's own path instead of extending
  // it.
  const Url address = Url::Parse(NetworkConfig::I()->ServiceURI()).Resolve(Path);
  const HttpResponse response = co_await SendHttp({.method = HttpMethod::Put,
                                                   .url = address.Text(),
                                                   .body = ToBytes(request),
                                                   .totalSeconds = LongestSeconds,
                                                   .maxBodySize = LargestAnswer});
  ::AppStore::Answer answer;
  // A bad status and an unreadable body both throw before unconfirmed is touched, so the last
  // known list outlives a failed call.
  if (!response.IsSuccess() || !answer.ParseFromArray(response.body.data(), int(response.body.size())))
    throw std::runtime_error("the local store answers " + HttpStatusName(response.status));

  unconfirmed.clear();
  for (const ::AppStore::Sale& sale : answer.unconfirmed())
    unconfirmed.push_back({sale.productcode(), sale.ticket(), sale.transactionid(), sale.receipt()});
  co_return unconfirmed;
}

Task<std::vector<StorePurchase>> LocalStore::Initialize(std::vector<StoreProduct> products) {
  for (const StoreProduct& product : products) titles[product.id] = product.title;
  ::AppStore::Request request;
  request.set_customer(DeviceUtility::GetDeviceId());
  const auto purchases = co_await Try(Trade(request.SerializeAsString()));
  if (!purchases) throw StoreUnavailable(StoreUnavailable::PurchasingUnavailable);
  co_return *purchases.value;
}

Task<StorePurchase> LocalStore::Buy(std::string productId, std::string payload) {
  using enum PurchaseRefusal::Reason;
  // Nothing else holds this Source, so no answer comes and the order hangs.
  if (behaviour.Text() == "silent") co_await Source<>(this).Answer();
  if (behaviour.Text() == "declines") throw PurchaseRefusal(PaymentDeclined);
  if (std::ranges::count(unconfirmed, productId, &StorePurchase::productId) > 0)
    throw PurchaseRefusal(DuplicateTransaction);
  const bool isWanted = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUIShop::LOCAL_STORE_CONFIRM, RichText::Escape(titles[productId])), TextOf(TextUIShop::LOCAL_STORE_BUY),
      TextOf(TextUICommon::TX_HOME_COMMON_CANCEL), UI::Canvas::System);
  if (!isWanted) throw PurchaseRefusal(UserCancelled);

  ::AppStore::Request request;
  request.set_customer(DeviceUtility::GetDeviceId());
  request.mutable_order()->set_productcode(productId);
  request.mutable_order()->set_ticket(payload);
  // An order without an answer may have been carried out. It can be sent again, since a ticket is good for one sale.
  auto purchases = co_await Try(Trade(request.SerializeAsString()));
  for (int attempt = 1; !purchases && attempt < OrderAttempts; ++attempt) {
    co_await Delay(SecondsBetweenAttempts);
    purchases = co_await Try(Trade(request.SerializeAsString()));
  }
  if (purchases) {
    for (const StorePurchase& purchase : *purchases.value) {
      // The answer can list other open purchases too. The ticket, sent as the payload, picks out
      // the one that this order made.
      if (purchase.payload == payload) co_return purchase;
    }
  }
  // Reached when every attempt has failed, or when an answer lacks this ticket. After failed
  // attempts the sale may still exist on the server.
  throw PurchaseRefusal(Unknown);
}

Task<> LocalStore::Confirm(StorePurchase purchase) {
  ::AppStore::Request request;
  request.set_customer(DeviceUtility::GetDeviceId());
  request.set_confirmedtransactionid(purchase.transactionId);
  // There is no second attempt here. A failure goes to the caller, and the purchase stays in
  // unconfirmed.
  co_await Trade(request.SerializeAsString());
}

}  // namespace Qel
