/*
 * Simplifies each triangle list on its own with meshoptimizer, then renumbers the surviving
 * vertices across all lists, so that a vertex used by two of them is kept once.
 */
#include "engine/decimation/Decimate.h"

#include <stdexcept>

#include <meshoptimizer.h>

namespace Qel {
namespace {

constexpr float MaxError = 0.008f;  // as a share of the mesh's size; with more, plumes and thin tails vanish
constexpr uint32_t Unused = ~0u;

std::vector<uint32_t> Simplified(std::span<const Vec3> positions, const std::vector<uint32_t>& indices, float quality) {
  if (indices.empty()) return {};
  if (indices.size() % 3 != 0 || std::ranges::max(indices) >= positions.size()) {
    throw std::out_of_range("a triangle names a vertex that isn't there");
  }
  // This counts indices, not triangles: 300 indices at quality 0.5 ask for 150. MaxError may stop
  // it earlier, with more left.
  const auto wanted = static_cast<size_t>(static_cast<float>(indices.size()) * Clamp01(quality));
  std::vector<uint32_t> result(indices.size());
  // The buffer starts at the full input size because the simplifier may need that much room; the
  // returned count then trims it.
  result.resize(meshopt_simplify(result.data(), indices.data(), indices.size(), &positions[0].x, positions.size(),
                                 sizeof(Vec3), wanted, MaxError, meshopt_SimplifyLockBorder, nullptr));
  meshopt_optimizeVertexCache(result.data(), result.data(), result.size(), positions.size());
  return result;
}

}  // namespace

DecimatedMesh Decimate(std::span<const Vec3> positions, std::span<const std::vector<uint32_t>> triangles,
                       float quality) {
  DecimatedMesh mesh;
  std::vector<uint32_t> newIndices(positions.size(), Unused);
  for (const std::vector<uint32_t>& list : triangles) {
    for (uint32_t& index : mesh.triangles.emplace_back(Simplified(positions, list, quality))) {
      // The first use of a vertex gives it the next free number.
      if (newIndices[index] == Unused) {
        newIndices[index] = static_cast<uint32_t>(mesh.sourceVertices.size());
        mesh.sourceVertices.push_back(index);
      }
      index = newIndices[index];
    }
  }
  return mesh;
}

}  // namespace Qel
