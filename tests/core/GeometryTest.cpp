/*
 * Checks flat and spatial geometry: the nearest point on a segment, containment and nearest sides
 * for polygons, and a frustum cut out of a camera's view. The expected values lie on or just
 * beside the borders, where a wrong sign or a missing clamp shows first.
 */
#include "core/geometry/FrustumPlane.h"
#include "core/geometry/Geometry.h"
#include "core/geometry/Polygon2D.h"
#include "engine/render/Camera.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

Quadrilateral Outline(const std::array<Vec2, 4>& corners) {
  Quadrilateral outline;
  for (size_t i = 0; i < corners.size(); ++i) outline[i] = corners[i];
  return outline;
}

TEST(GeometryTest, TheNearestPointStaysOnTheSegment) {
  const Vec3 start(1, 0, 0);
  const Vec3 end(3, 0, 0);
  EXPECT_EQ(Geometry::NearestPointOnLineSegment(Vec3(2, 5, 0), start, end), Vec3(2, 0, 0));
  EXPECT_EQ(Geometry::NearestPointOnLineSegment(Vec3(9, 5, 0), start, end), end);
  EXPECT_EQ(Geometry::NearestPointOnLineSegment(Vec3(-9, 5, 0), start, end), start);
  // A segment without length has no direction to project on, so its single point is the answer.
  EXPECT_EQ(Geometry::NearestPointOnLineSegment(Vec3(9, 5, 0), start, start), start);
}

TEST(GeometryTest, AClockwisePolygonContainsItsSidesButNotTheirExtensions) {
  const Quadrilateral square = Outline({{{0, 0}, {0, 1}, {1, 1}, {1, 0}}});
  EXPECT_TRUE(square.IsPointInside_VerticesAreClockwise({0.5f, 0.5f}));
  EXPECT_TRUE(square.IsPointInside_VerticesAreClockwise({0, 0.5f}));
  // This point lies on the line through the left side but beyond its end, so a test against that
  // side alone would let it in.
  EXPECT_FALSE(square.IsPointInside_VerticesAreClockwise({0, 2}));
  EXPECT_FALSE(square.IsPointInside_VerticesAreClockwise({1.5f, 0.5f}));
  EXPECT_FALSE(square.IsPointInside_VerticesAreClockwise({0.5f, -1}));
  // The same square in the opposite order doesn't even contain its middle, so callers must keep
  // the vertices clockwise.
  EXPECT_FALSE(Outline({{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}).IsPointInside_VerticesAreClockwise({0.5f, 0.5f}));
  EXPECT_THROW(Polygon2D(2), std::invalid_argument);
}

TEST(GeometryTest, APointIsKeptOnTheNearestSideOfATurnedPolygon) {
  Quadrilateral square = Outline({{{0, 0}, {0, 1}, {1, 1}, {1, 0}}});
  // The middle is 0.5 from all four sides, and the tie goes to the first one, from (0, 0) to (0,
  // 1).
  EXPECT_EQ(square.NearestPointOnSideSegment({0.5f, 0.5f}), Vec2(0, 0.5f));
  EXPECT_EQ(square.NearestPointOnSideSegment({0.25f, -3}), Vec2(0.25f, 0));
  // A positive angle turns counterclockwise and takes the corner (1, 1) to (-1, 1). Turned the
  // other way, the square's nearest point to (-5, 5) would be (0, 0).
  square.RotateDegree({0, 0}, 90);
  EXPECT_LT(glm::distance(square.NearestPointOnSideSegment({-5, 5}), Vec2(-1, 1)), 1e-5f);
}

using FrustumPlaneTest = EngineTest;

TEST_F(FrustumPlaneTest, HoldsWhatHalfOfItsScreenRectangleShowsWithinItsRange) {
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  camera->object->SetPose({30, 2, -7}, FromEuler({10, 120, 0}));
  FrustumPlane aim;
  aim.InitByHeightBaseScreenRate(*camera, 2, 100.0f / camera->PixelSize().y, 20);
  // The planes stay zero until ApplyTransform has placed them, so that call must come before any
  // query.
  EXPECT_EQ(aim.Planes().planes[0].normal, Vec3());
  aim.ApplyTransform(camera->object->Position(), camera->object->Rotation());

  const auto holds = [&](const Vec3& fromMiddle) {
    const Vec3 middle(Vec2(camera->PixelSize()) / 2.0f, 0);
    // The offsets are pixels from the middle of the screen, and z is the depth in front of the
    // camera. A sphere given only a centre stands for a point.
    return aim.Planes().Touches(Sphere{camera->ScreenToWorld(middle + fromMiddle)});
  };
  // The borders lie near 50 pixels sideways, 25 pixels up and down, and depths of 0.3 and 20. The
  // points sit just inside them here and just outside below.
  for (const Vec3& inside : {Vec3(49, 24, 19.9f), Vec3(-49, -24, 0.31f)}) EXPECT_TRUE(holds(inside));
  for (const Vec3& outside :
       {Vec3(51, 0, 9), Vec3(-51, 0, 9), Vec3(0, 26, 9), Vec3(0, -26, 9), Vec3(0, 0, 20.1f), Vec3(0, 0, 0.29f)}) {
    EXPECT_FALSE(holds(outside)) << outside.x << ' ' << outside.y << ' ' << outside.z;
  }
}

}  // namespace
}  // namespace Qel
