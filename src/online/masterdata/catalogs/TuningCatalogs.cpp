/*
 * Finds tuning rows by name and turns their numeric parameters into switches, an amount and a
 * price. FindByKey is defined here and instantiated for the two stores below, so a further store
 * needs its own line there.
 */
#include "online/masterdata/catalogs/TuningCatalogs.h"

#include <cmath>

#include "core/helpers/Numbers.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ParamClient.pb.h"

namespace Qel {

template <class Store>
auto TuningCatalog<Store>::FindByKey(std::string_view key) const -> const Item* {
  return this->FindIf([key](const Item* row) { return row->name() == key; });
}

template class TuningCatalog<::ParamAll::Store>;
template class TuningCatalog<::ParamClient::Store>;

bool ParamAllCatalog::IsAgeVerification() const { return GetByKey("PURCHASE_LIMIT_BY_AGE").param01() == 1; }

int64_t ParamAllCatalog::GetDollarToObtainVault() const {
  return FloorToLong(std::trunc(GetByKey("VAULT_01").param01()));
}

// A minute that has begun counts in full. The first param02 minutes cost param01 each and the rest
// param03 each, and both parts are rounded up separately. If the three were 2, 60 and 1, 3700
// seconds would be 62 minutes and cost 60 * 2 + 2 * 1 = 122.
int ParamAllCatalog::GetVaultOpenCost(int64_t secondsLeft) const {
  if (secondsLeft < 0) return 0;
  const Item& row = GetByKey("VAULT_DATA_OPEN_COST");
  const auto minutes = static_cast<float>(std::ceil(static_cast<double>(secondsLeft) / 60));
  const float firstMinutes = std::min(minutes, row.param02());
  return Ceil(std::ceil(firstMinutes * row.param01()) + std::ceil((minutes - firstMinutes) * row.param03()));
}

bool ParamClientCatalog::IsVoiceChatEnabled() const {
  try {
    // The fraction is cut off first, so 1.5 counts as on, while IsAgeVerification wants exactly 1.
    return std::trunc(GetByKey("VOICECHAT_ENABLE").param01()) == 1;
  } catch (const ParamException&) {
    return false;
  }
}

}  // namespace Qel
