#pragma once

#include <cstdint>

namespace Qel {

// What is being broken open.
enum class TreasureChestType : int32_t {
  Invalid = -1,
  Truck = 0,
  ATM = 1,
  CashTransportCar = 2,
  ATM_Triangle = 3,
  BankSafe = 4,
  BankSafeCasino = 5,
};

// How far that has come.
enum class TreasureChestState : int32_t {
  Invalid = 0,
  Locked = 1,
  Unlocking = 2,
  Unlock = 3,
  EmitGold = 4,
  Exit = 5,
};

}  // namespace Qel
