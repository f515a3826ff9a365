// The curves of the bazooka's rocket and of a throw's preview.

#include "battle/kits/emma/ParabolicOrbit.h"
#include "battle/kits/rose/RocketArc.h"
#include "engine/effects/LineRenderer.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

TEST(BazookaBallisticsTest, EachDistanceCanBeHit) {
  const BazookaBallistics bazooka{.speed = 24, .maxAngle = 30, .maxDistance = 24};
  // Steps of 0.5 are exact in a float, so the loop reaches 24 itself after 45 distances.
  for (float distance = 2; distance <= bazooka.maxDistance; distance += 0.5f) {
    const float angle = bazooka.CalcAngleRadByDistance(distance);
    const RocketArc arc{Axis::Up * BazookaBallistics::BazookaShootHeight,
                        Vec3(0, std::sin(angle), std::cos(angle)) * bazooka.speed, bazooka.ShootGravity()};
    // It passes the chosen place within a player's height.
    const float height = arc.PositionAt(distance / arc.velocity.z).y;
    EXPECT_THAT(height, testing::AllOf(testing::Gt(-0.01f), testing::Lt(1.7f))) << distance;
    // Nearer than a level shot would fall, the bazooka must point down; from that distance on it
    // points level or up.
    EXPECT_EQ(angle < 0, distance < bazooka.FreefallDistance()) << distance;
  }
  EXPECT_NEAR(bazooka.CalcAngleRadByDistance(bazooka.maxDistance), Radians(bazooka.maxAngle), 0.001f);
}

class ParabolicOrbitTest : public EngineTest {};

TEST_F(ParabolicOrbitTest, TheLineEndsBeforeTheGround) {
  // The box is 1 high with its centre at -0.5, so the ground's top is at 0 and the level throw
  // falls exactly 1.
  const AssetRef<Template> scene = ParseTemplate(R"({"children": [
    {"name": "Ground", "position": [0, -0.5, 0], "components": {"BoxCollider": {"size": [100, 1, 100]}}},
    {"name": "Orbit", "position": [0, 1, 0], "components": {"LineRenderer": {}, "ParabolicOrbit": {"lineRenderer": "Orbit",
     "iterationLength": 20, "iterationTimeLength": 0.1, "isCheckCollision": true, "initialSpeed": 10, "initialAngle": 0}}}]})");
  const Ref<SceneObject> orbit = Instantiate(scene->Root())->FindDeepChild("Orbit");
  RunFrames(2);
  const float fallTime = std::sqrt(2 / glm::length(Physics::Gravity()));
  EXPECT_TRUE(orbit->Get<ParabolicOrbit>()->IsHitCollision());
  // One point at the start and one per 0.1 s of fall: with a gravity of 9.81 the fall takes 0.45
  // s, which gives 4 + 1 points, far fewer than the 20 iterations allowed.
  EXPECT_EQ(orbit->Get<LineRenderer>()->points.size(), size_t(fallTime / 0.1f) + 1);
}

}  // namespace
}  // namespace Qel
