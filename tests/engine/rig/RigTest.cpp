/*
 * Builds a small doll from a template and checks the solvers that change its pose after animation:
 * aiming, looking, foot placement, springs, constraints and followers. Make() puts the component
 * under test on the root or the tail, frames are run, and the world positions of named nodes are
 * compared with geometry worked out by hand. No clip writes the bones, so each solver must start
 * again from the rest pose in every frame instead of from its own last result.
 */
#include "engine/physics/Colliders.h"
#include "engine/rig/AimIK.h"
#include "engine/rig/FollowTransform.h"
#include "engine/rig/FootIK.h"
#include "engine/rig/LookAtIK.h"
#include "engine/rig/RotationConstraint.h"
#include "engine/rig/SpringBone.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// The distance must be strictly smaller, so a NaN position fails the match, and the real position
// is printed with the failure.
MATCHER_P2(IsWithin, expected, metres, "") {
  *result_listener << fmt::format("is ({}, {}, {})", arg.x, arg.y, arg.z);
  return glm::distance(arg, expected) < metres;
}

class RigTest : public EngineTest {
 protected:
  // A doll with one leg, which no clip poses.
  void Make(std::string_view components, std::string_view tailComponents = "") {
    // Doubled braces are how fmt writes a single one; the two real placeholders take the
    // components of the root and of the tail. At rest the foot is at y = 0.1, from 1 less twice
    // 0.45.
    root = Instantiate(ParseTemplate(fmt::format(R"({{"components": {{{}}}, "children": [
        {{"name": "Target", "position": [5, 1.5, 5]}},
        {{"name": "Ball", "position": [0, 0.7, -0.5], "components": {{"SpringSphereCollider": {{"radius": 0.2}}}}}},
        {{"name": "Hips", "position": [0, 1, 0], "children": [
          {{"name": "Thigh", "children": [{{"name": "Shin", "position": [0, -0.45, 0.05],
                                            "children": [{{"name": "Foot", "position": [0, -0.45, -0.05]}}]}}]}},
          {{"name": "Tail", "components": {{{}}}, "children": [{{"name": "Tip", "position": [0, 0, -0.5]}}]}},
          {{"name": "Spine", "children": [{{"name": "Head", "position": [0, 0.5, 0]}},
                                          {{"name": "Gun", "position": [0.3, 0.3, 0.4]}}]}}]}}]}})",
                                                 components, tailComponents)));
  }
  SceneObject& Node(std::string_view name) const { return *root->FindDeepChild(name); }
  float DegreesOffTarget(std::string_view name) const {
    return Angle(Node(name).Forward(), Node("Target").Position() - Node(name).Position());
  }

  Ref<SceneObject> root;
};

TEST_F(RigTest, AimHitsByItsWeightAndNothingAddsUp) {
  Make(
      R"("AimIK": {"target": "Target", "aimer": "**/Gun", "chain": [{"bone": "Hips", "weight": 0.3}, {"bone": "**/Spine"}]})");
  const float atRest = DegreesOffTarget("Gun");
  RunFrames();
  EXPECT_LT(DegreesOffTarget("Gun"), 0.01f);
  root->Get<AimIK>()->weight = 0.5f;
  // If half a correction were applied to the last frame's result, twenty frames would close the
  // gap; it must stay at half.
  RunFrames(20);
  EXPECT_NEAR(DegreesOffTarget("Gun"), atRest / 2, 2);

  root->Get<AimIK>()->weight = 1;
  Node("Target").SetPosition({NAN, 0, 0});
  RunFrames();
  EXPECT_TRUE(IsFinite(Node("Gun").Position()));
  DestroyNow(&Node("Target"));
  RunFrames();
  // With the target gone, the bones are back at rest exactly, with nothing left of the NaN either.
  EXPECT_EQ(Node("Gun").Forward(), Axis::Forward);
}

TEST_F(RigTest, TheLookIsSharedLimitedAndLevel) {
  Make(R"("LookAtIK": {"target": "Target", "head": "**/Head", "spine": ["**/Spine"], "bodyWeight": 0.5})");
  RunFrames(2);
  EXPECT_LT(DegreesOffTarget("Head"), 0.01f);
  // The target is at 45 degrees from the head, and the spine takes its bodyWeight of 0.5 from
  // that.
  EXPECT_NEAR(Angle(Node("Spine").Forward(), Axis::Forward), 22.5f, 0.1f);
  // This direction is more than 90 degrees off, so the head stops at its limit of 75, and without
  // tilting sideways.
  Node("Target").SetPosition({5, 4, -1});
  RunFrames();
  EXPECT_NEAR(Angle(Node("Head").Forward(), Axis::Forward), 75, 0.1f);
  EXPECT_NEAR(Node("Head").Right().y, 0, 1e-4f);
  // For a target straight behind, the look is given up instead of being held at the limit.
  Node("Target").SetPosition({0, 1.5f, -5});
  RunFrames();
  EXPECT_LT(Angle(Node("Head").Forward(), Axis::Forward), 0.1f);
}

TEST_F(RigTest, AFootFindsAStepUpOrDownButNoAbyss) {
  Make(R"("FootIK": {"hips": "Hips", "feet": ["**/Foot"]})");
  const Ref<SceneObject> step = SceneObject::Create("Step");
  step->Add<BoxCollider>();
  // The foot rests 0.1 above the ground. A step up bends the leg alone; a step down is beyond the
  // leg's reach of about 0.9, so the hips sink by 0.25; a drop of 2 metres is ignored.
  for (const auto& [top, foot, hips] : {std::array{0.25f, 0.35f, 1.0f}, {-0.25f, -0.15f, 0.75f}, {-2.0f, 0.1f, 1.0f}}) {
    // The box is one metre high around its centre, so its centre goes half a metre below the
    // wanted top.
    step->SetPosition({0, top - 0.5f, 0});
    RunFor(0.5);
    EXPECT_THAT(Node("Foot").Position(), IsWithin(Vec3(0, foot, 0), 0.005f));
    EXPECT_NEAR(Node("Hips").Position().y, hips, 0.005f);
    // The knee must keep bending forwards.
    EXPECT_GT(Node("Shin").Position().z, 0.04f);
  }
}

TEST_F(RigTest, ASpringTrailsAndSettles) {
  Make(R"("SpringManager": {"gravity": [0, 0, 0]})", R"("SpringBone": {"maxDegrees": 30})");
  for (int frame = 0; frame < 20; ++frame) {
    root->SetPosition(root->Position() + Axis::Right * 0.2f);
    RunFrames();
  }
  // The tail is 0.5 long and held to 30 degrees, so its tip trails by 0.5 times sin 30, or 0.25,
  // against the movement.
  EXPECT_NEAR(root->PointToLocal(Node("Tip").Position()).x, -0.25f, 0.001f);
  RunFor(3);
  EXPECT_THAT(root->PointToLocal(Node("Tip").Position()), IsWithin(Vec3(0, 1, -0.5f), 0.001f));

  // A jump this long must carry the tail along at once, without a swing.
  root->SetPosition({0, 100, 0});
  RunFrames();
  EXPECT_THAT(Node("Tip").Position(), IsWithin(Vec3(0, 101, -0.5f), 0.001f));
}

TEST_F(RigTest, ASpringSwingsAlikeAtAnyFrameRate) {
  const auto tipsWhileRunning = [this](int framesPerSecond) {
    // A new doll for each run, so the second does not begin with the first one's swing.
    Make(R"("SpringManager": {})", R"("SpringBone": {})");
    RunFrames();
    std::vector<Vec3> tips;
    for (int frame = 1; frame <= framesPerSecond; ++frame) {
      root->SetPosition(Axis::Right * (6.0f * float(frame) / float(framesPerSecond)));
      RunFrames(1, 1.0 / framesPerSecond);
      // Takes 20 samples a second, every third frame at 60 and each one at 20, so equal indices
      // mean equal moments.
      if (frame % (framesPerSecond / 20) == 0) tips.push_back(root->PointToLocal(Node("Tip").Position()));
    }
    return tips;
  };
  const std::vector<Vec3> smooth = tipsWhileRunning(60);
  const std::vector<Vec3> slow = tipsWhileRunning(20);
  for (size_t i = 0; i < slow.size(); ++i) EXPECT_THAT(slow[i], IsWithin(smooth[i], 0.01f));
}

TEST_F(RigTest, ASpringRestsOnCollidersAndTheGround) {
  Make(R"("SpringManager": {"groundHeight": 0.6, "collideWithGround": true})",
       R"("SpringBone": {"stiffness": 0, "colliders": ["Ball"]})");
  RunFor(2);
  // The ball's radius of 0.2 and the bone's own 0.03 keep the centres 0.23 apart. The same 0.03
  // over the ground at 0.6 gives the 0.63 below.
  EXPECT_NEAR(glm::distance(Node("Tip").Position(), Node("Ball").Position()), 0.23f, 0.005f);
  // Turns off the ball only; the ground must still hold the tip.
  root->Get<SpringManager>()->enableCollision = false;
  RunFor(2);
  EXPECT_NEAR(Node("Tip").Position().y, 0.63f, 0.005f);
  root->Get<SpringManager>()->SetEnabled(false);
  RunFrames();
  EXPECT_EQ(Node("Tip").Position().y, 1);
}

TEST_F(RigTest, ASpringBearsAnyStiffnessLongFramesAndABodyAtInfinity) {
  // Such a stiffness with steps of 0.3 seconds would make a plain integration explode, and the
  // infinite position after it must leave nothing in the spring's state.
  Make(R"("SpringManager": {})", R"("SpringBone": {"stiffness": 1e7})");
  RunFrames(5, 0.3);
  root->SetPosition({INFINITY, 0, 0});
  RunFrames(2);
  root->SetPosition({});
  RunFrames(5, 0.3);
  EXPECT_THAT(Node("Tip").Position(), IsWithin(Vec3(0, 1, -0.5f), 0.001f));
}

TEST_F(RigTest, ConstraintsAndFollowersSeeTheSolvedPose) {
  Make(R"("LookAtIK": {"target": "Target", "head": "**/Head"})",
       R"("RotationConstraint": {"sources": [{"bone": "**/Head"}], "weight": 0.5, "rotationAxis": 2})");
  // Created before the one it follows, so the order of creation would leave it a frame behind; it
  // has to run later by its type.
  const Ref<FollowTransform> second = SceneObject::Create("Second")->Add<FollowTransformAfterIK>();
  const Ref<FollowTransform> first = SceneObject::Create("First")->Add<FollowTransform>();
  first->target = &Node("Head");
  // The head is as far from the target as this offset is long, about 7.07, so once it has turned,
  // the follower sits exactly on the target.
  first->positionOffset = Axis::Forward * glm::length(Vec2(5, 5));
  second->target = first->object;
  RunFrames();
  EXPECT_THAT(second->object->Position(), IsWithin(Node("Target").Position(), 0.001f));
  // Half of the head's solved 45 degrees; the pose before the look would give 0.
  EXPECT_NEAR(ToEuler(Node("Tail").Rotation()).y, 22.5f, 0.01f);
}

}  // namespace Qel
