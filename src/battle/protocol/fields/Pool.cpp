#include "battle/protocol/fields/Pool.h"

#include <vector>

#include "core/StaticReferenceUtility.h"

namespace Qel::Packet {
namespace {

std::vector<void (*)()>& Pools() {
  static std::vector<void (*)()> pools;
  return pools;
}

const StaticReferenceUtility::Clearer clearer(StaticReferenceUtility::Place::Messages, &ClearPools);

}  // namespace

void RegisterPool(void (*clear)()) { Pools().push_back(clear); }

void ClearPools() {
  for (const auto clear : Pools()) clear();
}

}  // namespace Qel::Packet
