#include "battle/protocol/snapshot/SteadyOrder.h"

#include <algorithm>

namespace Qel::Packet {
namespace {

enum class Missing { Leave, Stay };

template <class Record>
void KeepPlacesIn(List<Shared<Record>>& next, const List<Shared<Record>>& previous, Missing missing) {
  if (std::ranges::equal(next, previous, [](auto& a, auto& b) { return a->objectId == b->objectId; })) return;
  static List<Shared<Record>> fresh;  // empty between the calls, and used again
  static std::vector<std::pair<int32_t, size_t>> indexById;
  fresh.swap(next);
  indexById.clear();
  for (size_t i = 0; i < fresh.size(); ++i) indexById.emplace_back(fresh[i]->objectId, i);
  if (!std::ranges::is_sorted(indexById)) std::ranges::sort(indexById);  // the server lists objects by their age

  for (const Shared<Record>& old : previous) {
    const auto found = std::ranges::lower_bound(indexById, std::pair(old->objectId, size_t{0}));
    const bool isThere = found != indexById.end() && found->first == old->objectId;
    next.push_back(isThere ? std::move(fresh[found->second]) : missing == Missing::Stay ? old : Shared<Record>());
  }
  for (Shared<Record>& newcomer : fresh) {
    if (newcomer) next.push_back(std::move(newcomer));
  }
  fresh.clear();

  // The last entries, the newcomers first, fill the places of those that have left.
  for (size_t i = 0; i < next.size();) {
    if (next[i]) {
      ++i;
    } else {
      std::swap(next[i], next.back());
      next.pop_back();
    }
  }
}

}  // namespace

void KeepPlaces(WorldSnapshot& next, const WorldSnapshot& previous) {
  KeepPlacesIn(next.playerSyncs, previous.playerSyncs, Missing::Stay);
  KeepPlacesIn(next.bulletSyncs, previous.bulletSyncs, Missing::Leave);
  KeepPlacesIn(next.itemSyncs, previous.itemSyncs, Missing::Leave);
  KeepPlacesIn(next.droneSyncs, previous.droneSyncs, Missing::Leave);
}

}  // namespace Qel::Packet
