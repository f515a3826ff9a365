#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/task/Task.h"

namespace Qel {

struct StoreProduct {
  std::string id;
  std::map<std::string, std::string> storeIds;  // by the store's name
  std::string title;                            // for a store that has no list of its own
  bool isConsumable = true;                     // it can be bought again
};

// What the player has paid for. The receipt proves it to a server.
struct StorePurchase {
  std::string productId;
  std::string payload;  // from the purchase's start
  std::string transactionId;
  std::string receipt;
};

// Why a store can't be used.
struct StoreUnavailable : std::runtime_error {
  enum Reason { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };

  explicit StoreUnavailable(Reason reason) : runtime_error("the store can't be used"), reason(reason) {}

  Reason reason;
};

// Why nothing was bought.
struct PurchaseRefusal : std::runtime_error {
  enum Reason {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown,
  };

  explicit PurchaseRefusal(Reason reason) : runtime_error("nothing was bought"), reason(reason) {}

  Reason reason;
};

// The platform's store, which takes the player's money. The Platform owns it. It may never answer, and a purchase may
// succeed although the game hears nothing of it. So it keeps each one until the game has confirmed it.
class IStoreService : public Object {
 public:
  // Registers what the game sells. Returns the purchases that were never confirmed, or fails with StoreUnavailable.
  virtual Task<std::vector<StorePurchase>> Initialize(std::vector<StoreProduct> products) = 0;
  virtual bool IsAvailable(const std::string& productId) const = 0;
  // Shows a screen of its own. Fails with PurchaseRefusal.
  virtual Task<StorePurchase> Buy(std::string productId, std::string payload) = 0;
  // Call it once the player has what they paid for.
  virtual Task<> Confirm(StorePurchase purchase) = 0;
};

}  // namespace Qel
