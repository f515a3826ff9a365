/*
 * Splits a set of points into triangles once, then answers each query with up to three points and
 * their weights. A place inside a triangle gets its barycentric weights; any other place is moved
 * to the nearest point on an edge. Points that form no triangle, because they are few or in line,
 * are joined into a chain, and queries then use the edges alone.
 */
#include "engine/animation/BlendSpace.h"

#include <numeric>

namespace Qel {
namespace {

float Cross(const Vec2& a, const Vec2& b) { return a.x * b.y - a.y * b.x; }

}  // namespace

BlendSpace::BlendSpace(std::vector<Vec2> places) : points(std::move(places)) {
  // This tries each triple against all points, which is affordable for small sets: 32 points make
  // 4960 triples.
  for (size_t a = 0; a < points.size(); ++a) {
    for (size_t b = a + 1; b < points.size(); ++b) {
      for (size_t c = b + 1; c < points.size(); ++c) {
        if (!IsDelaunay({a, b, c})) continue;
        triangles.push_back({a, b, c});
        // Each edge has its smaller index first, so that an edge shared by two triangles appears
        // twice in the same form and the duplicate can be erased.
        edges.insert(edges.end(), {{a, b}, {b, c}, {a, c}});
      }
    }
  }
  if (triangles.empty()) JoinInLine();
  std::ranges::sort(edges);
  edges.erase(std::ranges::unique(edges).begin(), edges.end());
}

void BlendSpace::JoinInLine() {
  std::vector<size_t> order(points.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, {}, [this](size_t i) { return std::pair(points[i].x, points[i].y); });
  for (size_t i = 1; i < order.size(); ++i) edges.push_back({order[i - 1], order[i]});
}

// The weights add up to 1 everywhere, and one turns negative beyond the side opposite its corner.
// For the corners (0,0), (1,0), (0,1) and the place (0.25,0.25) they are 0.5, 0.25, 0.25. The
// corners must not be in line, or the divisor is 0.
Vec3 BlendSpace::Barycentric(const Triangle& triangle, const Vec2& place) const {
  const Vec2 a = points[triangle[0]] - place;
  const Vec2 b = points[triangle[1]] - place;
  const Vec2 c = points[triangle[2]] - place;
  return Vec3(Cross(b, c), Cross(c, a), Cross(a, b)) / Cross(b - a, c - a);
}

// A triangle is Delaunay if, with all points lifted onto a paraboloid, no point lies below its plane. Each point is
// lifted by a slightly different amount, which decides between the two diagonals of a rectangle.
bool BlendSpace::IsDelaunay(const Triangle& triangle) const {
  constexpr float Flat = 1e-4f;
  constexpr float TieBreak = 1e-3f;
  const Vec2 origin = points[triangle[0]];
  if (!(std::abs(Cross(points[triangle[1]] - origin, points[triangle[2]] - origin)) > Flat)) return false;
  const auto height = [this](size_t i) {
    // The corners (0,0), (1,0), (0,1), (1,1) would have the heights 0, 1, 1, 2, which lie in one
    // plane, and overlapping triangles would pass. With the factor the two diagonals differ, about
    // 2.0001 against 2.0008, and the lower one stays.
    return SquaredLength(points[i]) * (1 + TieBreak * std::sin(static_cast<float>(i * i)));
  };
  const Vec3 corners(height(triangle[0]), height(triangle[1]), height(triangle[2]));
  for (size_t i = 0; i < points.size(); ++i) {
    if (std::ranges::find(triangle, i) != triangle.end()) continue;
    if (height(i) < glm::dot(corners, Barycentric(triangle, points[i]))) return false;
  }
  return true;
}

std::array<BlendSpace::Share, 3> BlendSpace::SharesAt(const Vec2& place) const {
  for (const Triangle& triangle : triangles) {
    const Vec3 weights = Barycentric(triangle, place);
    if (weights.x >= 0 && weights.y >= 0 && weights.z >= 0) {
      return {{{triangle[0], weights.x}, {triangle[1], weights.y}, {triangle[2], weights.z}}};
    }
  }
  // A single point has no edges and keeps the whole weight.
  std::array<Share, 3> shares{{{0, 1}}};
  float nearest = std::numeric_limits<float>::infinity();
  for (const auto& [from, to] : edges) {
    const Vec2 along = points[to] - points[from];
    // On an edge from (0,0) to (2,0), x = 0.5 gives the part 0.25 and so the weights 0.75 and
    // 0.25; x = 3 gives 1.5, which is clamped to the end.
    const float part = Clamp01(glm::dot(place - points[from], along) / SquaredLength(along));
    const float distance = SquaredLength(points[from] + along * part - place);
    if (!(distance < nearest)) continue;
    nearest = distance;
    shares = {{{from, 1 - part}, {to, part}}};
  }
  return shares;
}

}  // namespace Qel
