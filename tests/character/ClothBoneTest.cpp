/*
 * Simulates a small hanging chain and compares where its bones come to rest with positions worked
 * out by hand. The fixture builds the chain from a template, and each test changes one influence,
 * lets the chain settle and reads the scene objects, which the simulation moves. The last test
 * needs no scene and checks how a frame is divided into steps.
 */
#include "character/cloth_bone/ClothBoneProxies.h"
#include "engine/frame/Time.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

// A chain of two links of half a metre, which starts out level, 2 m above the ground.
class ClothBoneTest : public EngineTest {
 protected:
  // The inverse mass of 0 holds the pin in place. The bone list names the tip before the middle,
  // unlike the hierarchy. The leg starts 9 m away, out of the chain's reach.
  const Ref<SceneObject> body = Instantiate(ParseTemplate(R"({"position": [0, 2, 0],
    "components": {"ClothBoneGroupProxy": {"bones": ["Pin", "**/Tip", "**/Middle"], "capsuleColliders": ["Leg"]}},
    "children": [
      {"name": "Leg", "position": [9, -0.5, 0], "components": {"ClothBoneCapsuleColliderProxy": {"radius": 0.3, "axis": "Z"}}},
      {"name": "Pin", "components": {"ClothBoneProxy": {"inverseMass": 0}}, "children": [
        {"name": "Middle", "position": [0.5, 0, 0], "components": {"ClothBoneProxy": {}}, "children": [
          {"name": "Tip", "position": [0.5, 0, 0], "components": {"ClothBoneProxy": {}}}]}]}]})"));
  const Ref<ClothBoneGroupProxy> group = body->Get<ClothBoneGroupProxy>();
  const Ref<SceneObject> middle = body->FindDeepChild("Middle");
  const Ref<SceneObject> tip = body->FindDeepChild("Tip");
};

TEST_F(ClothBoneTest, AChainFallsKeepsItsLengthAndTurnsItsBones) {
  RunFor(8);
  EXPECT_LT(glm::distance(tip->Position(), Vec3(0, 1, 0)), 0.02f);
  EXPECT_LT(middle->Right().y, -0.99f);

  // A frame without time must leave the bones hanging, not put them back in their starting pose.
  Time::SetScale(0);
  RunFrames(2);
  EXPECT_LT(glm::distance(tip->Position(), Vec3(0, 1, 0)), 0.02f);

  // Suspending gives the bones back their level pose, even though time still stands.
  group->SetSuspended(true);
  RunFrames();
  EXPECT_LT(glm::distance(tip->Position(), Vec3(1, 2, 0)), 0.001f);
}

TEST_F(ClothBoneTest, BonesStayOutOfCapsulesAndTheGround) {
  // This puts the capsule at (0, 1.5, 0), just where the middle would hang. The distance asked for
  // is greater than the capsule's radius of 0.3, so a bone whose centre lies on the surface would
  // fail.
  body->FindChild("Leg")->SetLocalPosition({0, -0.5f, 0});
  RunFor(4);
  EXPECT_GT(glm::distance(middle->Position(), Vec3(0, 1.5f, 0)), 0.38f);
  group->UpdateGroundCollisionParameters(true, 1.6f);
  RunFor(2);
  EXPECT_GT(tip->Position().y, 1.68f);
}

TEST_F(ClothBoneTest, WindAndStretchConstraintsMoveTheChain) {
  group->stretchConstraints = {{group->bones[0], group->bones[1], 1, 1}, {group->bones[0], nullptr}};
  group->ReInitialize();
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("StrechConstraint 1 have invalid bone.")));
  const auto wind = SceneObject::Create("Wind")->Add<ClothBoneAdditionalAccelerationProxy>();
  wind->weight = 1;
  wind->amplitude = 0;
  RunFor(6);
  // The chain is 1 m long, so the wind along z must lift it until it is nearly level.
  EXPECT_GT(tip->Position().z, 0.95f);
}

// Time that does not fill a step is dropped: 0.05 s gives one step of 1/30, not two. From 0.2 s
// only three steps are taken, so half of it is lost.
TEST(ClothBoneSteps, AFrameIsOneToThreeStepsOfAtMostAThirtieth) {
  const struct {
    float seconds, scale;
    int count;
    float timeStep;
  } cases[] = {{0.01f, 1, 1, 0.01f},    {0.05f, 1, 1, 1 / 30.0f},        {0.1f, 1, 3, 1 / 30.0f},
               {0.2f, 1, 3, 1 / 30.0f}, {1 / 60.0f, 0.5f, 1, 1 / 60.0f}, {0, 1, 0, 0}};
  for (const auto& [seconds, scale, count, timeStep] : cases) {
    EXPECT_EQ(ClothBoneSteps::Of(seconds, scale).count, count) << seconds;
    EXPECT_FLOAT_EQ(ClothBoneSteps::Of(seconds, scale).timeStep, timeStep) << seconds;
  }
}

}  // namespace
}  // namespace Qel
