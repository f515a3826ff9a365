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

  auto found = indexById.begin();
  const auto isAt = [&](int32_t id) { return found != indexById.end() && found->first == id; };
  for (const Shared<Record>& old : previous) {
    const int32_t id = old->objectId;
    if (!isAt(id)) found = std::ranges::lower_bound(indexById, std::pair(id, size_t{0}));  // few have changed places
    if (isAt(id)) {
      next.push_back(std::move(fresh[found->second]));
      ++found;
    } else {
      next.push_back(missing == Missing::Stay ? old : Shared<Record>());
    }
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
