#pragma once

#include <cstdint>
#include <string>

namespace Qel::Game {

enum class AccountRank : int32_t { F = -6, E, D, C, B, A, S1, S2, S3, S4, S5, S6, S7, S8, S9, Initial = F };

// What the home's top screen shows of an account. A fresh one is a new player's.
struct Account {
  using Rank = AccountRank;

  int64_t Gem() const { return int64_t{paidGem} + freeGem; }

  int64_t userId = 0;
  std::string name;
  std::string comment;
  int32_t iconNo = 0;
  int32_t level = 1;
  int32_t exp = 0;
  Rank rank = Rank::Initial;
  int32_t energy = 0;
  int32_t paidGem = 0;
  int32_t freeGem = 0;
  uint32_t primeEndDate = 0;
};

}  // namespace Qel::Game
