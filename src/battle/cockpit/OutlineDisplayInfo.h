#pragma once

#include <cstdint>

namespace Qel {

// The viewer's reasons to see the outline of one player, drone or chest. The cockpit keeps one for each object id.
struct OutlineDisplayInfo {
  bool IsVisible() const {
    return forceVisibleDuration > 0 || isMarking || isInTreasureChestSearchRange ||
           (isInRadarSight && isInWeaponRange) || isReticleCandidate;
  }

  int32_t objectId = 0;
  float forceVisibleDuration = 0;  // seconds left after a hit
  bool isInRadarSight = false;
  bool isInWeaponRange = false;
  bool isInWeaponSight = false;
  bool isInTreasureChestSearchRange = false;
  bool isMarking = false;
  bool isStealth = false;
  bool isReticleCandidate = false;
};

}  // namespace Qel
