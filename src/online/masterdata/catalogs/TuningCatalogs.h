#pragma once

#include <cstdint>
#include <string_view>

#include "online/masterdata/Catalog.h"

namespace Qel {

// Tuning by name. What the parameters of each row mean stands beside it in content/masterdata.
template <class Store>
class TuningCatalog : public Catalog<Store> {
 public:
  using Item = Catalog<Store>::Item;

  const Item* FindByKey(std::string_view key) const;
  const Item& GetByKey(std::string_view key) const { return this->Found(FindByKey(key), key); }
};

extern template class TuningCatalog<::ParamAll::Store>;
extern template class TuningCatalog<::ParamClient::Store>;

// The tuning that client and server share.
class ParamAllCatalog final : public Service<ParamAllCatalog, TuningCatalog<::ParamAll::Store>> {
 public:
  bool IsAgeVerification() const;
  int64_t GetDollarToObtainVault() const;
  // The price of opening a vault that many seconds early.
  int GetVaultOpenCost(int64_t secondsLeft) const;
};

// The tuning of the client alone.
class ParamClientCatalog final : public Service<ParamClientCatalog, TuningCatalog<::ParamClient::Store>> {
 public:
  // Never throws: without the row it is off.
  bool IsVoiceChatEnabled() const;
};

}  // namespace Qel
