/*
 * Reads the player's vaults and slots, and works out the time and cost left until a vault opens.
 * It keeps no state: the caller passes in the current time, and HasBlankSlot checks the caller's
 * list against SlotCount.
 */
#include "home/vault/VaultUtility.h"

#include <algorithm>

#include <fmt/format.h>

#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/tables/GangLicense.pb.h"

namespace Qel {

std::vector<::common::Vault> VaultUtility::HeldVaults() {
  std::vector<::common::Vault> vaults;
  if (!UserData::I()->Vault->IsLoaded()) return vaults;
  for (const auto& vault : UserData::I()->Vault->List()) {
    // Entries with id 0 are left out, so they fill no slot when this list goes to HasBlankSlot.
    if (vault->vaultid() != 0) vaults.push_back(*vault);
  }
  return vaults;
}

int VaultUtility::SlotCount() {
  const auto* license = GangLicenseCatalog::I()->Get(UserManager::I()->IsVipUser());
  // Without a license row there are no slots, and so no blank one.
  return license ? license->vaultslotcount() : 0;
}

bool VaultUtility::HasBlankSlot(const std::vector<::common::Vault>& vaults) {
  // Slots count from 0, so a vault whose index is SlotCount or more fills none of them.
  for (int slot = SlotCount() - 1; slot >= 0; --slot) {
    if (std::ranges::none_of(vaults, [slot](const ::common::Vault& vault) { return vault.index() == slot; }))
      return true;
  }
  return false;
}

std::string VaultUtility::GetTimeLeftText(int64_t timeOpen, int64_t now) {
  // A time that has passed gives "0s". 3605 seconds give "1h": the minutes are 0, and seconds are
  // dropped beside hours.
  const int64_t left = std::max<int64_t>(timeOpen - now, 0);
  const int64_t hours = left / 3600, minutes = left / 60 % 60, seconds = left % 60;
  if (hours > 0) return minutes > 0 ? fmt::format("{}h {}m", hours, minutes) : fmt::format("{}h", hours);
  if (minutes > 0) return seconds > 0 ? fmt::format("{}m {}s", minutes, seconds) : fmt::format("{}m", minutes);
  return fmt::format("{}s", seconds);
}

int VaultUtility::CalcUnlockBoostCost(int64_t timeOpen, int64_t now) {
  return timeOpen > now ? ParamAllCatalog::I()->GetVaultOpenCost(timeOpen - now) : 0;
}

}  // namespace Qel
