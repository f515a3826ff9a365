#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace Qel {

// A mesh with fewer triangles. Decimation only picks among the given vertices, so all their attributes stay exact.
struct DecimatedMesh {
  std::vector<uint32_t> sourceVertices;          // for each vertex, which of the given ones it is
  std::vector<std::vector<uint32_t>> triangles;  // one list for each given list, in the same order
};

// Keeps about the share `quality` of each list's triangles, or more where fewer would ruin the shape. Open borders stay
// in place, so that neighbouring pieces still meet. Any thread may call it. Throws std::out_of_range for a bad index.
DecimatedMesh Decimate(std::span<const Vec3> positions, std::span<const std::vector<uint32_t>> triangles,
                       float quality);

}  // namespace Qel
