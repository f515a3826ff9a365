/*
 * Gathers the triangles of an effect in two lists in main memory and hands them to a draw list as
 * a single draw. Each Add method numbers its indices from the vertices that are already there, so
 * quads, meshes and ribbons can follow one another in any order between Clear and Submit.
 */
#include "engine/effects/EffectMesh.h"

#include "engine/render/DrawList.h"

namespace Qel {
namespace {

// At a bend, a ribbon is widened by up to this factor so that it doesn't look pinched.
constexpr float LongestMitre = 1.5f;
// Few effects draw more at once, so the lists of most never grow.
constexpr size_t UsualQuads = 16;

}  // namespace

void EffectMesh::Clear() {
  vertices.clear();
  indices.clear();
}

void EffectMesh::AddQuad(const Vec3& center, const Vec3& right, const Vec3& up, const Color& color, const Rect& uv) {
  if (vertices.empty()) {
    vertices.reserve(UsualQuads * 4);
    indices.reserve(UsualQuads * 6);
  }
  const Color32 bytes = Color32::From(color);
  // JoinLastFour relies on this order: the two ends of one side, then the two ends of the opposite
  // side in the same direction.
  for (const Vec2& corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 0), Vec2(1, 1)}) {
    const Vec3 position = center + right * (corner.x - 0.5f) + up * (corner.y - 0.5f);
    vertices.push_back({position, bytes, uv.Min() + uv.Size() * corner});
  }
  JoinLastFour();
}

void EffectMesh::AddMesh(const MeshData& mesh, const Vec3& position, const Mat3& axes, const Color& color,
                         const Rect& uv) {
  // The indices come first, while the vertex count is still the offset of this mesh: after one
  // quad, its index 2 becomes 6.
  for (const uint32_t index : mesh.indices) indices.push_back(static_cast<uint32_t>(vertices.size()) + index);
  for (size_t i = 0; i < mesh.positions.size(); ++i) {
    vertices.push_back({position + axes * mesh.positions[i],
                        Color32::From(mesh.colors.empty() ? color : color * mesh.colors[i].ToColor()),
                        uv.Min() + uv.Size() * (mesh.uvs.empty() ? Vec2(0.5f) : mesh.uvs[i])});
  }
}

void EffectMesh::AddRibbon(std::span<const RibbonPoint> points, const Vec4& eye) {
  if (points.size() < 2) return;
  const size_t last = points.size() - 1;
  const bool isClosed = points.front().position == points.back().position;
  // The direction to the left of the segment that starts at `from`, as seen by the camera. Zero for an empty segment.
  const auto leftOf = [&](size_t from) {
    const Vec3& start = points[from].position;
    const Vec3 across = glm::cross(Vec3(eye) - start * eye.w, points[from + 1].position - start);
    return Normalized(-across);
  };

  // In a closed band, the first point also bends from the last segment, so both ends get the same
  // edge.
  Vec3 before = isClosed ? leftOf(last - 1) : Vec3();
  for (size_t i = 0; i <= last; ++i) {
    const Vec3 after = i < last ? leftOf(i) : isClosed ? leftOf(0) : Vec3();
    const Vec3 left = Normalized(before + after);
    // At a right angle both products are 0.71, which widens the band by 1.41; sharper bends stop
    // at 1.5. At an open end one product is 0 and the other 1, so the width stays.
    const float mitre = 1 / std::max({glm::dot(left, before), glm::dot(left, after), 1 / LongestMitre});
    const RibbonPoint& point = points[i];
    const Vec3 half = left * (point.width * mitre / 2);
    const Color32 color = Color32::From(point.color);
    vertices.push_back({point.position - half, color, {point.u, 0}});
    vertices.push_back({point.position + half, color, {point.u, 1}});
    if (i > 0) JoinLastFour();
    // A repeated point gives no direction, so the last real one is kept for the next bend.
    if (after != Vec3()) before = after;
  }
}

void EffectMesh::JoinLastFour() {
  const auto first = static_cast<uint32_t>(vertices.size() - 4);
  for (const uint32_t corner : {0, 1, 2, 2, 1, 3}) indices.push_back(first + corner);
}

void EffectMesh::Submit(DrawList& list, const Material* material, const Mat4& model) {
  if (!material || indices.empty()) return;
  stream.SetVertices(vertices);
  stream.SetIndices(indices);
  list.Add(*material, stream, stream.All(), model);
}

}  // namespace Qel
