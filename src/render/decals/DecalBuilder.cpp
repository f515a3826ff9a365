/*
 * Cuts a surface into a mesh that lies on it inside the decal's box, which reaches from -0.5 to
 * 0.5 on each axis. AddSurface moves each triangle into the decal's space, drops those that face
 * away, and clips the rest against the six planes. AddPolygon splits what is left into triangles,
 * whose corners AddVertex merges with near ones. Everything gathers in `mesh` until Finish adds
 * the texture coordinates and hands it over.
 */
#include "render/decals/DecalBuilder.h"

#include "engine/physics/Collider.h"
#include "engine/render/MeshRenderer.h"

namespace Qel {
namespace {

constexpr float HalfBox = 0.5f;
// The square of 0.01, measured in the decal's space.
constexpr float SquaredWeldDistance = 0.0001f;
constexpr Vec3 Backward{0, 0, -1};
constexpr Vec3 Square[] = {
    {-HalfBox, HalfBox, 0}, {HalfBox, HalfBox, 0}, {HalfBox, -HalfBox, 0}, {-HalfBox, -HalfBox, 0}};

// A convex polygon. A triangle gains at most one corner at each of the box's six planes.
struct DecalPolygon {
  void Add(const Vec3& corner) {
    if (count < vertices.size()) vertices[count++] = corner;
  }

  std::array<Vec3, 9> vertices;
  size_t count = 0;
};

DecalPolygon Clip(const DecalPolygon& polygon, const Vec3& outwards) {
  DecalPolygon kept;
  for (size_t i = 0; i < polygon.count; ++i) {
    const Vec3& from = polygon.vertices[i];
    const Vec3& to = polygon.vertices[(i + 1) % polygon.count];
    const float fromHeight = glm::dot(from, outwards) - HalfBox;
    const float toHeight = glm::dot(to, outwards) - HalfBox;
    if (fromHeight < 0) kept.Add(from);
    // An edge that crosses the plane gains a corner there. Heights of -0.3 and 0.1 give a share of
    // 0.3 / 0.4 = 0.75. Just one of the two heights is negative, so the divisor is not zero.
    if ((fromHeight < 0) != (toHeight < 0)) kept.Add(Lerp(from, to, fromHeight / (fromHeight - toHeight)));
  }
  return kept;
}

}  // namespace

void DecalBuilder::BuildDecalForObject(const Mat4& worldToDecal, const SceneObject* affected, float maxAngle) {
  if (!affected) return;
  if (const auto drawn = affected->GetInChildren<MeshRenderer>(); drawn && drawn->mesh) {
    const MeshData& data = drawn->mesh->Data();
    if (AddSurface(data.positions, data.indices, worldToDecal * drawn->object->LocalToWorld(), maxAngle) > 0) return;
  }
  if (const auto collider = affected->GetInChildren<Collider>()) {
    // These points are in world space already, unlike the mesh's, so they take `worldToDecal`
    // alone.
    const Collider::Surface surface = collider->WorldSurface();
    const std::vector<uint32_t> indices(surface.triangles.indices.begin(), surface.triangles.indices.end());
    AddSurface(surface.triangles.points, indices, worldToDecal, maxAngle);
  }
}

int DecalBuilder::AddSurface(std::span<const Vec3> positions, std::span<const uint32_t> indices, const Mat4& toDecal,
                             float maxAngle) {
  int kept = 0;
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    DecalPolygon polygon;
    for (const uint32_t index : indices.subspan(i, 3)) polygon.Add(TransformPoint(toDecal, positions[index]));
    const auto& corner = polygon.vertices;
    const Vec3 normal = Normalized(glm::cross(corner[1] - corner[0], corner[2] - corner[0]));
    if (normal == Vec3() || Angle(Backward, normal) >= maxAngle) continue;
    for (const Vec3& axis : {Axis::Right, Axis::Up, Axis::Forward}) polygon = Clip(Clip(polygon, axis), -axis);
    if (polygon.count < 3) continue;
    AddPolygon(std::span(polygon.vertices).first(polygon.count), normal);
    ++kept;
  }
  return kept;
}

void DecalBuilder::AddPolygon(std::span<const Vec3> corners, const Vec3& normal) {
  const uint32_t first = AddVertex(corners[0], normal);
  // A fan from the first corner, which works because the polygon is convex: five corners give
  // 0-1-2, 0-2-3 and 0-3-4.
  for (size_t i = 1; i + 1 < corners.size(); ++i) {
    mesh.indices.insert(mesh.indices.end(), {first, AddVertex(corners[i], normal), AddVertex(corners[i + 1], normal)});
  }
}

uint32_t DecalBuilder::AddVertex(const Vec3& position, const Vec3& normal) {
  for (uint32_t i = 0; i < mesh.positions.size(); ++i) {
    if (SquaredLength(mesh.positions[i] - position) >= SquaredWeldDistance) continue;
    mesh.normals[i] = Normalized(mesh.normals[i] + normal);
    return i;
  }
  mesh.positions.push_back(position);
  mesh.normals.push_back(normal);
  return static_cast<uint32_t>(mesh.positions.size() - 1);
}

MeshData DecalBuilder::Finish(const Rect& uv, float pushDistance) {
  if (!HasSurface()) {
    // A single uncut triangle has too few corners to count, and must not remain beside the square.
    mesh = {};
    AddPolygon(Square, Backward);
  }
  for (size_t i = 0; i < mesh.positions.size(); ++i) {
    // Comes before the lift, which can shift x and y along a slanted normal. With `uv` from 0.5 to
    // 1, an x of 0.25 gives 0.5 + 0.5 * 0.75 = 0.875.
    mesh.uvs.push_back(uv.Min() + uv.Size() * (Vec2(mesh.positions[i]) + HalfBox));
    mesh.positions[i] += mesh.normals[i] * pushDistance;
  }
  return std::exchange(mesh, {});
}

}  // namespace Qel
