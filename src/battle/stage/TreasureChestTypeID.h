#pragma once

#include <cstdint>

namespace Qel {

// The kinds of treasure chest. The numbers are sent, and index the chests' settings.
enum class TreasureChestTypeID : int32_t {
  Invalid = -1,
  Truck,
  ATM,
  CashTransportCar,
  ATM_Triangle,
  BankSafe,
  BankSafeCasino,
};

}  // namespace Qel
