/*
 * Collects line segments with a box around them and tests meshes against them. AreCrossedBy
 * compares boxes in world space first, then moves the lines into the mesh's space and tests them
 * against the triangles near that box, stopping at the first hit.
 */
#include "render/scene/SightLines.h"

#include "engine/base/Recycled.h"
#include "engine/render/MeshRenderer.h"

namespace Qel {
namespace {

// Solves for the point where line and plane meet: u and v place it within the triangle, share
// along the line. From (0, 0, -1) with way (0, 0, 2), a triangle in the plane z = 0 is met at
// share 0.5.
bool Crosses(const Vec3& from, const Vec3& way, const Vec3& a, const Vec3& b, const Vec3& c) {
  const Vec3 ab = b - a, ac = c - a;
  const Vec3 slope = glm::cross(way, ac);
  const float determinant = glm::dot(ab, slope);
  if (determinant == 0) return false;
  const Vec3 offset = from - a;
  const float u = glm::dot(offset, slope) / determinant;
  if (u < 0 || u > 1) return false;
  const Vec3 side = glm::cross(offset, ab);
  const float v = glm::dot(way, side) / determinant;
  const float share = glm::dot(ac, side) / determinant;
  return v >= 0 && u + v <= 1 && share >= 0 && share <= 1;
}

bool Overlap(const Bounds& a, const Bounds& b) {
  return glm::all(glm::lessThanEqual(glm::abs(a.center - b.center), a.extents + b.extents));
}

}  // namespace

void SightLines::Add(const Vec3& from, const Vec3& to) {
  // Clear leaves the old box, so the first line starts a new one.
  if (lines.empty()) bounds = {from, {}};
  bounds.Encapsulate(from);
  bounds.Encapsulate(to);
  lines.push_back({from, to - from});
}

bool SightLines::AreCrossedBy(const MeshRenderer& renderer) const {
  if (lines.empty() || !renderer.mesh || !Overlap(bounds, renderer.WorldBounds())) return false;
  const Mat4 toMesh = glm::inverse(renderer.object->LocalToWorld());
  const MeshData& mesh = renderer.mesh->Data();
  const Bounds near = bounds.Transformed(toMesh);
  const Vec3 low = near.Min(), high = near.Max();
  RecycledVector<Line> linesInMesh;
  // The w of 1 moves a point fully; the w of 0 keeps translation out of a direction.
  for (const auto& [from, way] : lines)
    linesInMesh.push_back({Vec3(toMesh * Vec4(from, 1)), Vec3(toMesh * Vec4(way, 0))});
  for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
    const Vec3& a = mesh.positions[mesh.indices[i]];
    const Vec3& b = mesh.positions[mesh.indices[i + 1]];
    const Vec3& c = mesh.positions[mesh.indices[i + 2]];
    if (glm::any(glm::lessThan(glm::max(glm::max(a, b), c), low))) continue;
    if (glm::any(glm::greaterThan(glm::min(glm::min(a, b), c), high))) continue;
    for (const auto& [from, way] : linesInMesh) {
      if (Crosses(from, way, a, b, c)) return true;
    }
  }
  return false;
}

}  // namespace Qel
