/*
 * Measures how far apart two placed convex shapes are, and builds overlap tests, closest points
 * and sweeps on that one number. GapBetween has its own formulas for round shapes and for a round
 * shape near a box, and leaves other pairs to Bullet. ForEachPiece hands out a triangle mesh as
 * single convex triangles, so the public functions treat meshes and convex solids alike. Results
 * are in world space, and nothing is kept between calls.
 */
#include "engine/physics/detail/Proximity.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

namespace Qel::Detail {
namespace {

// Advance stops at this width but aims for half of it, so that a straight approach to a flat face
// arrives in one move and rounding doesn't leave it just short.
constexpr float Touching = 5e-4f;
// Ends a sweep that creeps on without arriving. It then counts as a miss.
constexpr int MostAdvances = 24;

struct Gap {
  float width = 0;  // 0 or less where they overlap
  Vec3 point;       // on the second shape
  Vec3 normal;      // from that point towards the first shape
};

bool IsRound(const btConvexShape& shape) {
  return shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE || shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE;
}

// From the centre of a sphere or capsule to the end of its line. The margin of such a shape is its radius.
Vec3 HalfLineOf(const btConvexShape& round) {
  Vec3 halfLine;
  if (round.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
    const auto& capsule = static_cast<const btCapsuleShape&>(round);
    halfLine[capsule.getUpAxis()] = capsule.getHalfHeight();
  }
  return halfLine;
}

// Shots and hit boxes.
Gap GapBetweenRound(const Convex& a, const Convex& b) {
  const Vec3 lineA = a.pose.rotation * HalfLineOf(a.shape);
  const Vec3 lineB = b.pose.rotation * HalfLineOf(b.shape);
  const Vec3 apart = a.pose.position - b.pose.position;
  const float squareA = glm::dot(lineA, lineA), squareB = glm::dot(lineB, lineB), both = glm::dot(lineA, lineB);
  const float alongA = glm::dot(lineA, apart), alongB = glm::dot(lineB, apart);
  // A place on either line is a factor from -1 to 1 of its half line. A sphere's half line is
  // zero, and so is its divisor, which gives 0, the centre. Parallel lines make the first divisor
  // zero in the same way.
  const auto within = [](float dividend, float divisor) {
    return divisor > 0 ? glm::clamp(dividend / divisor, -1.0f, 1.0f) : 0;
  };
  // The place on A nearest to the endless line B, from there the nearest on B itself, and from there on A.
  const float first = within(both * alongB - squareB * alongA, squareA * squareB - both * both);
  const float onB = within(both * first + alongB, squareB);
  const float onA = within(both * onB - alongA, squareA);

  const Vec3 offset = apart + lineA * onA - lineB * onB;
  const Vec3 normal = Normalized(offset);
  // Spheres of radius 0.5 and 1 whose centres are 3 apart have a width of 3 - 0.5 - 1 = 1.5.
  return {glm::length(offset) - a.shape.getMargin() - b.shape.getMargin(),
          b.pose.position + lineB * onB + normal * b.shape.getMargin(), normal};
}

// A sphere or capsule near a box is the most common case, and the general method loses precision on street-sized boxes.
Gap GapToBox(const Convex& round, const Convex& box) {
  constexpr int Halvings = 8;
  const RigidPose local = box.pose.ToLocal(round.pose);
  const Vec3 halfLine = local.rotation * HalfLineOf(round.shape);
  const Vec3 halfSize = FromBullet(static_cast<const btBoxShape&>(box.shape).getHalfExtentsWithMargin());
  const auto offsetAt = [&](float along) {
    const Vec3 point = local.position + halfLine * along;
    // The clamped point is the box's nearest one, so the offset is zero for a point inside.
    return point - glm::clamp(point, -halfSize, halfSize);
  };
  const auto slopeAt = [&](float along) { return glm::dot(offsetAt(along), halfLine); };

  // The distance's derivative only increases along the line, so bisection finds its zero.
  float along = slopeAt(-1) >= 0 ? -1 : 1;
  // If the distance still shrinks at the far end, that end is the nearest. A sphere has a slope of
  // 0 everywhere and stays at -1, which its zero half line makes harmless.
  if (along > 0 && slopeAt(1) > 0) {
    float low = -1, high = 1;
    for (int i = 0; i < Halvings; ++i) (slopeAt((low + high) / 2) > 0 ? high : low) = (low + high) / 2;
    // Eight halvings narrow the stretch from 2 to 2/256, and a straight line between the two
    // slopes gives the rest: -1 and 3 put the zero a quarter of the way along. The slope is above
    // 0 at `high` but not at `low`, so the divisor can't be 0.
    along = low + (high - low) * slopeAt(low) / (slopeAt(low) - slopeAt(high));
  }
  const Vec3 offset = offsetAt(along);
  return {glm::length(offset) - round.shape.getMargin(), box.pose.ToWorld(local.position + halfLine * along - offset),
          box.pose.rotation * Normalized(offset)};
}

Gap GapBetween(const Convex& a, const Convex& b) {
  if (IsRound(a.shape) && IsRound(b.shape)) return GapBetweenRound(a, b);
  if (IsRound(a.shape) && b.shape.getShapeType() == BOX_SHAPE_PROXYTYPE) return GapToBox(a, b);
  if (IsRound(b.shape) && a.shape.getShapeType() == BOX_SHAPE_PROXYTYPE) {
    const Gap gap = GapToBox(b, a);
    // GapToBox answered with a point on the box, which is the first shape here, so point and
    // normal both change sides.
    return {gap.width, gap.point + gap.normal * gap.width, -gap.normal};
  }

  // Bullet measures between the shapes without their margins.
  btGjkEpaSolver2::sResults cores;
  const btVector3 guess = ToBullet(a.pose.position - b.pose.position);
  const bool areApart = btGjkEpaSolver2::Distance(&a.shape, ToBullet(a.pose), &b.shape, ToBullet(b.pose), guess, cores);
  // Overlapping cores yield no normal. Advance recognizes that by the zero vector.
  if (!areApart) return {0, a.pose.position};
  const Vec3 normal = Normalized(a.pose.rotation * FromBullet(cores.normal));
  return {cores.distance - a.shape.getMargin() - b.shape.getMargin(),
          FromBullet(cores.witnesses[1]) + normal * b.shape.getMargin(), normal};
}

// Calls `visit` with the solid itself, or with those of its triangles that are near `bounds`.
template <class Visit>
void ForEachPiece(const PlacedSolid& placed, const Bounds& bounds, Visit visit) {
  if (const std::optional<Convex> convex = placed.AsConvex()) return visit(*convex);

  struct Triangles : btTriangleCallback {
    Triangles(Visit& visit, const RigidPose& pose) : visit(visit), pose(pose) {}
    void processTriangle(btVector3* corners, int, int) override {
      btTriangleShape triangle(corners[0], corners[1], corners[2]);
      // A new triangle has Bullet's default margin, which GapBetween would take off the width.
      triangle.setMargin(0);
      // The triangle lives only during this call, so `visit` must not keep the Convex.
      visit(Convex{triangle, pose});
    }
    Visit& visit;
    const RigidPose& pose;
  } triangles(visit, placed.pose);
  // The mesh looks up its triangles in its own space, but `bounds` is in the world's.
  const Bounds local = bounds.Transformed(glm::inverse(Compose(placed.pose.position, placed.pose.rotation, Vec3(1))));
  static_cast<const btConcaveShape&>(placed.solid.ForBullet())
      .processAllTriangles(&triangles, ToBullet(local.Min()), ToBullet(local.Max()));
}

// Conservative advancement: each iteration moves by a distance that is known to be free.
std::optional<Impact> Advance(Convex moving, const Vec3& direction, float reach, const Convex& other, AtStart atStart) {
  const Vec3 start = moving.pose.position;
  Gap gap = GapBetween(moving, other);
  if (gap.width <= Touching) {
    return atStart == AtStart::Report ? std::optional(Impact{0, start, -direction}) : std::nullopt;
  }
  float distance = 0;
  for (int round = 0; round < MostAdvances; ++round) {
    const float approach = -glm::dot(gap.normal, direction);
    // The normal and the width describe an empty slab between the shapes. Whoever moves along it
    // or away from it never crosses it.
    if (approach <= 0) return std::nullopt;
    // With a width of 1 and an approach of 0.5, the shape may go (1 - 0.00025) / 0.5 = 1.9995
    // before it has used up the slab. `direction` must have a length of 1, or the distances would
    // be wrong.
    const float advance = (gap.width - Touching / 2) / approach;
    distance += advance;
    if (distance > reach) return std::nullopt;

    moving.pose.position = start + direction * distance;
    const Gap next = GapBetween(moving, other);
    // Without a new normal, the impact gets the last one that was found, and its point.
    if (next.normal != Vec3()) gap = next;
    if (next.width <= Touching) return Impact{distance, gap.point, gap.normal};
  }
  return std::nullopt;
}

}  // namespace

std::optional<Convex> PlacedSolid::AsConvex() const {
  if (!solid.ForBullet().isConvex()) return std::nullopt;
  return Convex{static_cast<const btConvexShape&>(solid.ForBullet()), pose};
}

Bounds BoundsOf(const btCollisionShape& shape, const RigidPose& pose) {
  btVector3 min, max;
  shape.getAabb(ToBullet(pose), min, max);
  return Bounds::MinMax(FromBullet(min), FromBullet(max));
}

bool Overlaps(const Convex& convex, const PlacedSolid& other) {
  bool found = false;
  ForEachPiece(other, BoundsOf(convex),
               [&](const Convex& piece) { found = found || GapBetween(convex, piece).width <= 0; });
  return found;
}

bool Overlaps(const PlacedSolid& a, const PlacedSolid& b) {
  if (const std::optional<Convex> convex = a.AsConvex()) return Overlaps(*convex, b);
  // Overlap is symmetric, so a mesh can be tested from the other solid's side.
  const std::optional<Convex> convex = b.AsConvex();
  return convex && Overlaps(*convex, a);
}

Vec3 ClosestPoint(const PlacedSolid& placed, const Vec3& point) {
  const btSphereShape dot(0);
  // Stays the point itself if no piece is visited.
  Gap nearest{std::numeric_limits<float>::max(), point};
  ForEachPiece(placed, BoundsOf(placed.solid.ForBullet(), placed.pose), [&](const Convex& piece) {
    const Gap gap = GapBetween({dot, {point}}, piece);
    if (gap.width < nearest.width) nearest = gap;
  });
  return nearest.width <= 0 ? point : nearest.point;
}

std::optional<Impact> Sweep(const Convex& moving, const Vec3& direction, float reach, const PlacedSolid& other,
                            AtStart atStart) {
  const Bounds atFirst = BoundsOf(moving);
  const Vec3 halfWay = direction * (reach / 2);
  std::optional<Impact> nearest;
  // The bounds cover the whole path: a sphere of radius 0.5 that goes 4 along x from 0 gets a
  // centre of 2 and an extent of 2.5, thus -0.5 to 4.5.
  ForEachPiece(other, {atFirst.center + halfWay, atFirst.extents + glm::abs(halfWay)}, [&](const Convex& piece) {
    // The reach shrinks to the nearest impact so far, so a later one can replace it without a
    // comparison. `atStart` applies to each triangle by itself: a mesh that is touched at the
    // start can still be hit elsewhere.
    const std::optional<Impact> impact =
        Advance(moving, direction, nearest ? nearest->distance : reach, piece, atStart);
    if (impact) nearest = impact;
  });
  return nearest;
}

}  // namespace Qel::Detail
