/*
 * Turns a collider shape into what the queries need: a Bullet shape, and for rays either planes, a
 * capsule formula or a searchable mesh. The constructor chooses a Build by the kind of shape, and
 * Raycast later chooses its method by what that Build left behind. HullAround serves both hulls
 * and Triangulate, which makes triangles of any shape. Shapes must pass IsValid before they get to
 * either, since the building code reads first points and indices unchecked.
 */
#include "engine/physics/detail/Solid.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <LinearMath/btConvexHullComputer.h>

namespace Qel::Detail {
namespace {

// Bullet's margin for boxes and hulls, and also the least half size of a box.
constexpr float Margin = 0.002f;
constexpr float SmallestSize = 1e-5f;

// An empty list fails: any_of finds nothing, and points[0] is never read. Points that all lie on
// one line or plane pass.
bool AreSpreadOut(const RecycledVector<Vec3>& points) {
  return std::ranges::all_of(points, [](const Vec3& point) { return IsValid(point); }) &&
         std::ranges::any_of(points, [&](const Vec3& point) { return glm::distance(point, points[0]) > SmallestSize; });
}

// The triangles are wound so that cross(b - a, c - a) points outwards.
TriangleShape HullAround(const RecycledVector<Vec3>& points) {
  btConvexHullComputer hull;
  hull.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
  TriangleShape result;
  result.points.reserve(hull.vertices.size());
  // The list holds each edge once per direction, so a cube has 24 of them, and 24 - 2 * 6 = 12
  // triangles.
  result.indices.reserve(3 * (hull.edges.size() - 2 * hull.faces.size()));  // a face with n edges has n - 2 triangles
  // Use the original points, because the hull's own vertices are rounded to a grid.
  for (int i = 0; i < hull.vertices.size(); ++i) result.points.push_back(points[hull.original_vertex_index[i]]);
  for (int i = 0; i < hull.faces.size(); ++i) {
    const btConvexHullComputer::Edge* first = &hull.edges[hull.faces[i]];
    const int corner = first->getSourceVertex();
    // Makes a fan around the first corner: a face with corners 0, 1, 2, 3 becomes 0 1 2 and 0 2 3.
    // The triangles of a face follow each other directly, which the hull's Build relies on.
    for (auto* edge = first->getNextEdgeOfFace(); edge->getTargetVertex() != corner; edge = edge->getNextEdgeOfFace()) {
      result.indices.insert(result.indices.end(), {corner, edge->getSourceVertex(), edge->getTargetVertex()});
    }
  }
  return result;
}

// Calls `place` with each of the 26 directions from a cube's centre to its faces, edges and corners.
template <class Place>
RecycledVector<Vec3> AllAround(Place place) {
  RecycledVector<Vec3> points;
  for (const float x : {-1.0f, 0.0f, 1.0f}) {
    for (const float y : {-1.0f, 0.0f, 1.0f}) {
      for (const float z : {-1.0f, 0.0f, 1.0f}) place(Vec3(x, y, z), points);
    }
  }
  return points;
}

// The ray is inside between the last face through which it enters and the first through which it
// leaves. At a box of half size 1, a ray from x = -3 along x enters at 2 and would leave at 4, so
// it hits at 2. One that starts inside enters through no face and hits nothing.
std::optional<Impact> RayAtFaces(std::span<const Plane> faces, const Ray& ray, float reach) {
  const Plane* entered = nullptr;
  float entry = 0;
  float exit = reach;
  for (const Plane& face : faces) {
    const float height = face.DistanceTo(ray.origin);
    const float descent = -glm::dot(face.normal, ray.direction);
    // The same as height / descent >= entry. Because entry starts at 0, a face that the ray starts
    // behind is no entrance.
    if (descent > 0 && height >= entry * descent) {
      entry = height / descent;
      entered = &face;
    } else if (descent < 0) {
      exit = std::min(exit, height / descent);
    } else if (descent == 0 && height > 0) {
      return std::nullopt;
    }
    // `exit` starts as the reach, so this also drops what is too far away.
    if (entry > exit) return std::nullopt;
  }
  if (!entered) return std::nullopt;
  return Impact{entry, ray.At(entry), entered->normal};
}

// When a point that starts at `offset` and moves by `velocity` comes within `radius` of the origin.
std::optional<float> TimeOfEntry(const Vec3& offset, const Vec3& velocity, float radius) {
  const float squaredSpeed = SquaredLength(velocity);
  if (squaredSpeed == 0) return std::nullopt;
  // From an offset of -5, with a velocity of 1 and a radius of 1, the nearest point comes at 5 and
  // the entry at 5 - 1 = 4. The velocity may have any length but 0.
  const float nearest = -glm::dot(offset, velocity) / squaredSpeed;
  const float squaredDepth = radius * radius - SquaredLength(offset + velocity * nearest);
  if (squaredDepth < 0) return std::nullopt;
  const float time = nearest - std::sqrt(squaredDepth / squaredSpeed);
  // An entry in the past means that the start is already inside or beyond.
  return time >= 0 ? std::optional(time) : std::nullopt;
}

std::optional<Impact> RayAtCapsule(const CapsuleShape& capsule, const Ray& ray, float reach) {
  const Vec3 axis = Normalized(capsule.halfLine);
  const float halfLength = glm::length(capsule.halfLine);
  const auto fromLine = [&](const Vec3& p) {
    return p - axis * std::clamp(glm::dot(p, axis), -halfLength, halfLength);
  };
  const auto across = [&](const Vec3& v) { return v - axis * glm::dot(v, axis); };
  if (glm::length(fromLine(ray.origin)) < capsule.radius) return std::nullopt;

  // Seen along the axis, the capsule's side is a circle. The direction isn't normalized again
  // after it is flattened, so the time remains a distance along the ray itself.
  std::optional<float> time = TimeOfEntry(across(ray.origin), across(ray.direction), capsule.radius);
  // The endless cylinder was hit past the capsule's end, where only the spheres at the ends count.
  if (time && std::abs(glm::dot(ray.At(*time), axis)) > halfLength) time.reset();
  for (const Vec3& end : {capsule.halfLine, -capsule.halfLine}) {
    const std::optional<float> atEnd = TimeOfEntry(ray.origin - end, ray.direction, capsule.radius);
    if (atEnd && (!time || *atEnd < *time)) time = atEnd;
  }
  if (!time || *time > reach) return std::nullopt;
  return Impact{*time, ray.At(*time), Normalized(fromLine(ray.At(*time)))};
}

std::optional<Impact> RayAtTriangles(btBvhTriangleMeshShape& mesh, const Ray& ray, float reach) {
  struct Nearest : btTriangleRaycastCallback {
    using btTriangleRaycastCallback::btTriangleRaycastCallback;
    btScalar reportHit(const btVector3& hitNormal, btScalar fraction, int, int) override {
      normal = FromBullet(hitNormal);
      // Bullet takes the returned fraction as its new limit and reports only nearer triangles from
      // then on, so the last normal stored is that of the nearest.
      return fraction;
    }
    std::optional<Vec3> normal;
  };
  // Bullet measures in fractions of the ray, so a shorter ray is more precise.
  const float farthestCorner = glm::length(glm::max(glm::abs(FromBullet(mesh.getLocalAabbMin()) - ray.origin),
                                                    glm::abs(FromBullet(mesh.getLocalAabbMax()) - ray.origin)));
  // No triangle lies beyond the farthest corner of the bounds. From (10, 0, 0), a mesh between -1
  // and 1 on each axis needs about 11.1 + 1, even if the reach is 1000.
  const float length = std::min(reach, farthestCorner + 1);
  Nearest nearest(ToBullet(ray.origin), ToBullet(ray.At(length)));
  mesh.performRaycast(&nearest, nearest.m_from, nearest.m_to);
  if (!nearest.normal) return std::nullopt;
  const float distance = length * nearest.m_hitFraction;
  return Impact{distance, ray.At(distance), *nearest.normal};
}

}  // namespace

bool IsValid(const ColliderShape& shape) {
  if (const auto* box = std::get_if<BoxShape>(&shape)) {
    // One long side is enough, so a flat box is valid.
    return IsValid(box->halfSize) && glm::length(box->halfSize) > SmallestSize;
  }
  if (const auto* capsule = std::get_if<CapsuleShape>(&shape)) {
    // A radius that is NaN fails both comparisons. A zero half line is allowed and makes a sphere.
    return IsValid(capsule->halfLine) && capsule->radius > SmallestSize && capsule->radius < WorldLimit;
  }
  if (const auto* hull = std::get_if<HullShape>(&shape)) return AreSpreadOut(hull->points);
  const auto& [points, indices] = std::get<TriangleShape>(shape);
  return AreSpreadOut(points) && indices.size() % 3 == 0 &&
         std::ranges::all_of(indices, [&](int index) { return index >= 0 && index < std::ssize(points); });
}

TriangleShape Triangulate(const ColliderShape& shape) {
  if (const auto* box = std::get_if<BoxShape>(&shape)) {
    return HullAround(AllAround([box](const Vec3& direction, RecycledVector<Vec3>& points) {
      // Only the eight corners have no zero among their coordinates.
      if (direction.x * direction.y * direction.z != 0) points.push_back(direction * box->halfSize);
    }));
  }
  if (const auto* capsule = std::get_if<CapsuleShape>(&shape)) {
    return HullAround(AllAround([capsule](const Vec3& direction, RecycledVector<Vec3>& points) {
      // Each direction is used at both ends, and the hull leaves out the points that end up
      // inside.
      points.push_back(Normalized(direction) * capsule->radius + capsule->halfLine);
      points.push_back(Normalized(direction) * capsule->radius - capsule->halfLine);
    }));
  }
  if (const auto* hull = std::get_if<HullShape>(&shape)) return HullAround(hull->points);
  return std::get<TriangleShape>(shape);
}

// Bullet's box keeps its outer size and puts the margin inside it, so a half size below the margin
// would leave a negative core. (1, 0, 1) becomes (1, 0.002, 1).
SharpBox::SharpBox(const Vec3& halfSize) : btBoxShape(ToBullet(glm::max(glm::abs(halfSize), Vec3(Margin)))) {
  setMargin(Margin);
}

// `shape` is the first member and complete before the body runs, so Build reads from it and not
// from the argument, which has been moved from.
Solid::Solid(ColliderShape soundShape) : shape(std::move(soundShape)) {
  std::visit([this](const auto& kind) { Build(kind); }, shape);
}

void Solid::Build(const BoxShape& box) {
  bullet = std::make_unique<SharpBox>(box.halfSize);
  // The planes use the shape's own half size and not the one that SharpBox may have raised, so a
  // flat box is flat for rays.
  for (const Vec3& axis : {Axis::Up, Axis::Right, Axis::Forward}) {
    const float distance = -glm::dot(axis, box.halfSize);
    faces.insert(faces.end(), {{axis, distance}, {-axis, distance}});
  }
}

void Solid::Build(const CapsuleShape& capsule) {
  // Bullet's length leaves out the round ends: a half line of 0.5 and a radius of 0.3 give 1, and
  // 1.6 overall. The half line must lie along one axis, because the branches below choose x or z
  // by a single coordinate and otherwise take y.
  const float length = 2 * glm::length(capsule.halfLine);
  if (length == 0) {
    bullet = std::make_unique<btSphereShape>(capsule.radius);
  } else if (capsule.halfLine.x != 0) {
    bullet = std::make_unique<btCapsuleShapeX>(capsule.radius, length);
  } else if (capsule.halfLine.z != 0) {
    bullet = std::make_unique<btCapsuleShapeZ>(capsule.radius, length);
  } else {
    bullet = std::make_unique<btCapsuleShape>(capsule.radius, length);
  }
}

void Solid::Build(const HullShape& hull) {
  const auto [points, indices] = HullAround(hull.points);
  auto convex = std::make_unique<btConvexHullShape>(&points[0].x, static_cast<int>(points.size()), sizeof(Vec3));
  convex->setMargin(Margin);
  // The constructor has already stored bounds that include Bullet's default margin.
  convex->recalcLocalAabb();
  bullet = std::move(convex);

  for (size_t i = 0; i < indices.size(); i += 3) {
    const Vec3& corner = points[indices[i]];
    const Vec3 normal = Normalized(glm::cross(points[indices[i + 1]] - corner, points[indices[i + 2]] - corner));
    // Comparing with the last plane is enough to merge a face's triangles, as they are neighbours
    // in the list. A cube's 12 triangles leave 6 planes.
    const bool isNew = faces.empty() || !Approximately(faces.back().normal, normal);
    if (isNew) faces.push_back({normal, -glm::dot(normal, corner)});
  }
}

void Solid::Build(const TriangleShape& triangles) {
  mesh = std::make_unique<btTriangleMesh>();
  const auto corner = [&](size_t i) { return ToBullet(triangles.points[triangles.indices[i]]); };
  for (size_t i = 0; i < triangles.indices.size(); i += 3) mesh->addTriangle(corner(i), corner(i + 1), corner(i + 2));
  // Bullet only points to the mesh. `mesh` is declared before `bullet` and therefore destroyed
  // after it.
  bullet = std::make_unique<btBvhTriangleMeshShape>(mesh.get(), true);
}

std::optional<Impact> Solid::Raycast(const Ray& ray, float reach) const {
  // Only triangles have a mesh, and after the capsule only boxes and hulls are left, which have
  // planes.
  if (mesh) return RayAtTriangles(static_cast<btBvhTriangleMeshShape&>(*bullet), ray, reach);
  if (const auto* capsule = std::get_if<CapsuleShape>(&shape)) return RayAtCapsule(*capsule, ray, reach);
  return RayAtFaces(faces, ray, reach);
}

}  // namespace Qel::Detail
