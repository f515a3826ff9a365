#pragma once

#include <functional>

// Clears the static pools and long-lived references that would otherwise outlive a battle or the home.
namespace Qel::StaticReferenceUtility {

// They are cleared in this order, because clearing one may return objects to a later one's pool.
enum class Place { SceneAssets, Messages, Rentables, StatusEffects, Outlines, Weapons };

// Joins ClearAll for the rest of the run. One line in the owner's file:
//   const StaticReferenceUtility::Clearer pools(StaticReferenceUtility::Place::Messages, &ClearPools);
struct Clearer {
  Clearer(Place place, std::function<void()> clear);
};

// The home and battle states call it when they start. What is in use stays untouched.
void ClearAll();

}  // namespace Qel::StaticReferenceUtility
