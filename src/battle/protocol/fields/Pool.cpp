#include "battle/protocol/fields/Pool.h"

#include <vector>

#include "core/StaticReferenceUtility.h"

namespace Qel::Packet {
namespace {

std::vector<bool (*)()>& Pools() {
  static std::vector<bool (*)()> pools;
  return pools;
}

const StaticReferenceUtility::Clearer clearer(StaticReferenceUtility::Place::Messages, &ClearPools);

}  // namespace

void RegisterPool(bool (*clear)()) { Pools().push_back(clear); }

void ClearPools() {
  // A freed record releases those inside it, perhaps into a pool that has had its turn.
  for (bool freedAny = true; freedAny;) {
    freedAny = false;
    for (const auto clear : Pools()) freedAny |= clear();
  }
}

}  // namespace Qel::Packet
