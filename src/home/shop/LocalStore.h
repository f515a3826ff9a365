#pragma once

#include <map>

#include "engine/platform/IStoreService.h"
#include "proto/Forward.h"

namespace Qel {

// The store of a machine that has none: the local home server keeps its sales, and no money is taken. With any other
// home server it can't be used. The Platform owns it.
class LocalStore final : public IStoreService {
 public:
  Task<std::vector<StorePurchase>> Initialize(std::vector<StoreProduct> products) override;
  bool IsAvailable(const std::string& productId) const override { return titles.contains(productId); }
  Task<StorePurchase> Buy(std::string productId, std::string payload) override;
  Task<> Confirm(StorePurchase purchase) override;

 private:
  // Returns the purchases that are not confirmed, which it also keeps.
  Task<std::vector<StorePurchase>> Trade(std::string request);

  std::map<std::string, std::string> titles;  // of the products, by their ids
  std::vector<StorePurchase> unconfirmed;
};

}  // namespace Qel
