/*
 * Checks that a spline maps shares of its length to places at an even pace, open or closed, and
 * copes with having no points.
 */
#include "engine/animation/Spline.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using SplineTest = EngineTest;

TEST_F(SplineTest, EvenSharesAreEvenDistancesHoweverThePointsAreSpaced) {
  const Ref<Spline> spline = SceneObject::Create("Route")->Add<Spline>();
  spline->object->SetPosition({0, 5, 0});
  spline->SetPoints({{0, 0, 0}, {0, 0, 2}, {0, 0, 40}, {6, 0, 46}, {30, 0, 46}});
  // A share beyond 1 stays at the end of an open spline, and the object's height of 5 is added to
  // the point.
  EXPECT_LT(glm::distance(spline->Point(2), Vec3(30, 5, 46)), 1e-3f);
  EXPECT_LT(glm::distance(spline->Direction(1), Axis::Right), 1e-3f);
  for (int i = 0; i < 100; ++i) {
    const float step = glm::distance(spline->Point(i / 100.0f), spline->Point((i + 1) / 100.0f));
    EXPECT_NEAR(step, spline->Length() / 100, 0.01f);
  }
}

TEST_F(SplineTest, AClosedOneWrapsAroundAndOneWithoutPointsStandsStill) {
  const Ref<Spline> spline = SceneObject::Create("Route")->Add<Spline>();
  EXPECT_EQ(spline->Length(), 0);
  EXPECT_EQ(spline->Direction(0.5f), Vec3());
  spline->SetPoints({{0, 0, 10}, {10, 0, 0}, {0, 0, -10}, {-10, 0, 0}}, true);
  // The four points lie on a circle of radius 10, which the curve only approximates, hence the
  // wide tolerance.
  EXPECT_NEAR(spline->Length(), 20 * Pi, 1.5f);
  // 1.25 wraps to 0.25, the second of four evenly spaced points.
  EXPECT_LT(glm::distance(spline->Point(1.25f), Vec3(10, 0, 0)), 1e-2f);
}

}  // namespace
}  // namespace Qel
