/*
 * Keeps the registered clearing functions sorted by place and runs them in that order.
 */
#include "core/StaticReferenceUtility.h"

#include <map>

namespace Qel::StaticReferenceUtility {
namespace {

auto& Clearers() {
  // Built on first use, because Clearers in other files may register during static initialisation,
  // in no fixed order.
  static std::multimap<Place, std::function<void()>> clearers;
  return clearers;
}

}  // namespace

Clearer::Clearer(Place place, std::function<void()> clear) { Clearers().emplace(place, std::move(clear)); }

void ClearAll() {
  for (const auto& [place, clear] : Clearers()) clear();
}

}  // namespace Qel::StaticReferenceUtility
