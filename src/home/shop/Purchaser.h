#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/platform/IStoreService.h"
#include "engine/scene/Component.h"
#include "proto/Forward.h"

namespace Qel {

// The numbers go to the home server.
enum class PurchaseReadyError {
  Offline,
  FailedToGetProducts,
  Store_Initialize_AppNotKnown,
  Store_Initialize_NoProductsAvailable,
  Store_Initialize_PurchasingUnavailable,
};

// The numbers go to the home server, and the player sees them.
enum class PurchaseError {
  Offline,
  NotInitialized,
  AlreadyPurchasing,
  TicketGetError,
  UnavailableProduct,
  RetryFailed,
  VerifyPurchaseError,
  ServerError,
  Store_Purchase_PurchasingUnavailable,  // from here on in the order of PurchaseRefusal's reasons
  Store_Purchase_ExistingPurchasePending,
  Store_Purchase_ProductUnavailable,
  Store_Purchase_SignatureInvalid,
  Store_Purchase_UserCancelled,
  Store_Purchase_PaymentDeclined,
  Store_Purchase_DuplicateTransaction,
  Store_Purchase_Unknown,
  UnknownError,
};

// How a purchase has ended. If no field is set, there is nothing to tell.
struct PurchaseResult {
  std::shared_ptr<const ::Home::VerifyPurchaseReceipt_Res> granted;
  std::optional<PurchaseError> error;
  int32_t amountAboveLimit = 0;  // in yen: what this month's purchases would come to
};

// Buys from the platform's store, beside the shop's presenter. The home server gives a ticket for each purchase, and
// grants the product for the store's receipt. Only then is the purchase confirmed to the store: one that was cut off
// anywhere before comes back when the shop is opened again.
class Purchaser final : public Component {
 public:
  using Product = ::Home::GetProduct_Product;

  // Ends when the store is ready, or can't be. Purchases that come back are dealt with after that.
  Task<std::optional<PurchaseReadyError>> InitializePurchasing(std::vector<Product> products);
  // The player's data has changed already when it returns a grant. It waits as long as the store does, maybe for ever.
  Task<PurchaseResult> BuyProduct(Product product);

  // Of a purchase that has come back, with the store's id of the product.
  Event<const std::string&, const PurchaseResult&> BackgroundPurchaseEnded;

 private:
  void OnCreate() override;
  Task<> SendPaid(std::vector<StorePurchase> purchases);

  bool isReady = false;
  bool isPurchasing = false;
};

}  // namespace Qel
