/*
 * Collects coloured, textured triangles on the CPU, joins meshes and clips them to a convex
 * polygon. Three indices in a row form a triangle, which clipping and the search for plain runs
 * rely on. Shapes made by AddCorners leave the uv at its default, and by a zero uv AppendPlainRuns
 * recognizes plain colour.
 */
#include "engine/ui/canvas/UiMesh.h"

#include <numeric>

namespace Qel {

VertexLayout UiVertex::Layout() {
  static constexpr VertexAttribute attributes[] = {{Attribute::Position, 2, offsetof(UiVertex, position)},
                                                   {Attribute::Color, 4, offsetof(UiVertex, color)},
                                                   {Attribute::Uv, 2, offsetof(UiVertex, uv)}};
  return {sizeof(UiVertex), attributes};
}

void UiMesh::Clear() {
  vertices.clear();
  indices.clear();
}

void UiMesh::Append(const UiMesh& other) {
  if (other.IsEmpty()) return;
  const auto base = static_cast<uint32_t>(vertices.size());
  vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
  const auto added = indices.insert(indices.end(), other.indices.begin(), other.indices.end());
  // The other mesh counts its vertices from 0. Behind 4 existing vertices, its triangle 0, 1, 2
  // becomes 4, 5, 6.
  std::for_each(added, indices.end(), [base](uint32_t& index) { index += base; });
}

void UiMesh::AddQuad(const Rect& rect, const Color& color, const Rect& uv) {
  const auto first = static_cast<uint32_t>(vertices.size());
  const Color32 bytes = Color32::From(color);
  for (const Vec2& corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
    vertices.push_back({rect.Min() + rect.Size() * corner, bytes, uv.Min() + uv.Size() * corner});
  }
  indices.insert(indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

// Returns the index of the first new vertex; the others follow it in the polygon's order.
uint32_t UiMesh::AddCorners(const Polygon& polygon, const Color& color) {
  const Color32 bytes = Color32::From(color);
  for (const Vec2& corner : polygon) vertices.push_back({corner, bytes});
  return static_cast<uint32_t>(vertices.size() - polygon.size());
}

// Cuts off the corner with the shortest chord, again and again.
void UiMesh::AddConvex(const Polygon& polygon, const Color& color) {
  // The vertices that aren't cut off yet. Each round adds one triangle and drops its middle
  // corner, so six corners give four triangles. Every round measures all remaining chords, so the
  // time grows with the square of the corner count.
  RecycledVector<uint32_t> left(polygon.size());
  std::iota(left.begin(), left.end(), AddCorners(polygon, color));
  const auto corner = [&left](size_t place) { return left[place % left.size()]; };
  const auto chord = [&](size_t place) {
    return SquaredLength(vertices[corner(place)].position - vertices[corner(place + 2)].position);
  };
  while (left.size() >= 3) {
    const size_t place = std::ranges::min(std::views::iota(size_t(0), left.size()), {}, chord);
    indices.insert(indices.end(), {corner(place), corner(place + 1), corner(place + 2)});
    left.erase(left.begin() + (place + 1) % left.size());
  }
}

void UiMesh::AddFan(const Polygon& polygon, const Color& color) {
  const auto count = static_cast<uint32_t>(polygon.size());
  // The average of the corners, which lies inside a convex polygon.
  const uint32_t middle = AddCorners({std::reduce(polygon.begin(), polygon.end()) / static_cast<float>(count)}, color);
  const uint32_t first = AddCorners(polygon, color);
  for (uint32_t i = 0; i < count; ++i) indices.insert(indices.end(), {middle, first + i, first + (i + 1) % count});
}

// Joins corner i of one polygon to corner i of the other, so both need the same number of corners
// in matching order, as Shrunk returns them.
void UiMesh::AddRing(const Polygon& outer, const Color& outerColor, const Polygon& inner, const Color& innerColor) {
  const auto count = static_cast<uint32_t>(outer.size());
  const uint32_t out = AddCorners(outer, outerColor);
  const uint32_t in = AddCorners(inner, innerColor);
  for (uint32_t i = 0; i < count; ++i) {
    const uint32_t next = (i + 1) % count;
    indices.insert(indices.end(), {out + i, out + next, in + next, out + i, in + next, in + i});
  }
}

uint32_t UiMesh::AddBetween(uint32_t from, uint32_t to, float factor) {
  // Copies, not references, because push_back may move the vertices to new memory.
  const UiVertex first = vertices[from];
  const UiVertex second = vertices[to];
  vertices.push_back({glm::mix(first.position, second.position, factor),
                      Color32::From(Lerp(first.color.ToColor(), second.color.ToColor(), factor)),
                      glm::mix(first.uv, second.uv, factor)});
  return static_cast<uint32_t>(vertices.size() - 1);
}

void UiMesh::KeepLeftOf(Vec2 from, Vec2 to) {
  const auto depth = [&](uint32_t index) { return LeftOf(from, to, vertices[index].position); };
  const auto isInside = [&](const UiVertex& vertex) { return LeftOf(from, to, vertex.position) >= 0; };
  // The common case of nothing to cut leaves the mesh untouched.
  if (IsEmpty() || std::ranges::all_of(vertices, isInside)) return;

  // The clipped triangles are appended after the original ones, so that the memory is reused.
  const size_t uncutCount = indices.size();
  for (size_t triangle = 0; triangle < uncutCount; triangle += 3) {
    // A line leaves at most four corners of a triangle: with one corner outside, the two others
    // and two crossing points; with two outside, one corner and two crossing points.
    uint32_t kept[4];
    size_t count = 0;
    for (size_t corner = 0; corner < 3; ++corner) {
      const uint32_t here = indices[triangle + corner];
      const uint32_t next = indices[triangle + (corner + 1) % 3];
      if (depth(here) >= 0) kept[count++] = here;
      // Strictly negative, so that a corner on the line, which is kept above, isn't followed by a
      // copy of itself.
      if (depth(here) * depth(next) < 0)
        kept[count++] = AddBetween(here, next, depth(here) / (depth(here) - depth(next)));
    }
    // Four corners make two triangles that share the first corner; a triangle wholly outside adds
    // none.
    for (size_t i = 2; i < count; ++i) indices.insert(indices.end(), {kept[0], kept[i - 1], kept[i]});
  }
  // Only indices are removed. Vertices that no triangle uses any more stay, so that the new
  // indices remain right.
  indices.erase(indices.begin(), indices.begin() + static_cast<ptrdiff_t>(uncutCount));
}

void UiMesh::AppendPlainRuns(float leastArea, std::vector<IndexRange>& runs) const {
  const auto position = [this](uint32_t place) { return vertices[indices[place]].position; };
  // The inner loop stops at the first textured triangle, or at the end, and the step here passes
  // over that triangle.
  for (uint32_t next = 0; next < indices.size(); next += 3) {
    const uint32_t start = next;
    float area = 0;
    for (; next < indices.size() && vertices[indices[next]].uv == Vec2(); next += 3) {
      // LeftOf gives twice the triangle's area, with a sign that depends on its direction of
      // turning.
      area += std::abs(LeftOf(position(next), position(next + 1), position(next + 2))) / 2;
    }
    if (area > leastArea) runs.push_back({start, next - start});
  }
}

void UiMesh::KeepInside(const Polygon& convex) {
  // An empty region shows nothing, but has no edges for the loop to cut by.
  if (convex.empty()) Clear();
  constexpr float Rounding = 1e-2f;  // an edge this short, where a circle's arcs meet, has no reliable direction
  for (size_t i = 0; i < convex.size(); ++i) {
    const Vec2 next = convex[(i + 1) % convex.size()];
    if (glm::distance(convex[i], next) > Rounding) KeepLeftOf(convex[i], next);
  }
}

}  // namespace Qel
