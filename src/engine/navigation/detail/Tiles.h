#pragma once

#include <span>

#include "engine/navigation/detail/Footprint.h"
#include "engine/navigation/detail/NavMeshLayers.h"

namespace Qel::Detail {

inline constexpr int MostPolygonsInATile = 256;

// Detour's tile for a patch less the footprints; empty if nothing is left of it. On any thread.
Bytes BuildTile(const NavMeshLayers& meshLayers, const Patch& patch, std::span<const Footprint> footprints);

}  // namespace Qel::Detail
