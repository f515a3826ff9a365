#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "proto/Forward.h"

// The arithmetic of the vaults. Times are in Unix seconds of the server's clock.
namespace Qel::VaultUtility {

// The player's vaults. Empty while they aren't loaded.
std::vector<::common::Vault> HeldVaults();
// How many vaults this player can hold.
int SlotCount();
bool HasBlankSlot(const std::vector<::common::Vault>& vaults);
// In its two largest units, such as "3h 20m" or "50s".
std::string GetTimeLeftText(int64_t timeOpen, int64_t now);
// What it costs to open the vault now, in credits.
int CalcUnlockBoostCost(int64_t timeOpen, int64_t now);

}  // namespace Qel::VaultUtility
