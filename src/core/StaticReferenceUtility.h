#pragma once

#include <functional>

// What outlives a battle in static pools and long-lived objects, and is dropped between home and battle.
namespace Qel::StaticReferenceUtility {

// In this order: what an earlier one lets go of may land in a later one's pool.
enum class Place { SceneAssets, Messages, Rentables, StatusEffects, Outlines, Weapons };

// Joins ClearAll for the rest of the run. One line in the owner's file:
//   const StaticReferenceUtility::Clearer pools(StaticReferenceUtility::Place::Messages, &ClearPools);
struct Clearer {
  Clearer(Place place, std::function<void()> clear);
};

// The home and battle states call it when they start. What is in use stays untouched.
void ClearAll();

}  // namespace Qel::StaticReferenceUtility
