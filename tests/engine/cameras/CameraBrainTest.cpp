/*
 * Runs a scene frame by frame and checks which virtual camera the brain shows, how it blends from
 * one to the next, and how a camera follows its target past walls. The result of the chosen camera
 * ends up in the brain's own object, whose position and rotation the tests read. Changes to
 * cameras and targets show there after the next frames, so frames have to run before a check.
 */
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/ImpulseSource.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Camera.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

class CameraBrainTest : public EngineTest {
 protected:
  CameraBrainTest() {
    brain->object->Add<Camera>();
    // A linear blend of one second lets tests work out the position: halfway from 0 to 10 is 5.
    brain->defaultBlend = {BlendStyle::Linear, 1};
  }

  static Ref<VirtualCamera> AddCamera(std::string name, float x, int priority) {
    const Ref<VirtualCamera> camera = SceneObject::Create(std::move(name))->Add<VirtualCamera>();
    camera->object->SetPosition({x, 0, 0});
    camera->SetPriority(priority);
    return camera;
  }
  Ref<VirtualCamera> AddRig() const {
    const Ref<VirtualCamera> rig = AddCamera("Rig", 0, 1);
    rig->follow = rig->lookAt = target;
    // Sits 4 behind the target, with a damping of 0.5 on each axis.
    rig->transposer = {{0, 0, -4}, {0.5f, 0.5f, 0.5f}};
    rig->composer.emplace();
    rig->wallAvoidance.emplace();
    return rig;
  }
  Ref<SceneObject> AddBox(Vec3 position, Vec3 size) {
    const Ref<SceneObject> box = Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {}}})"));
    box->SetPosition(position);
    box->SetLocalScale(size);
    return box;
  }
  Vec3 Position() const { return brain->object->Position(); }

  const Ref<CameraBrain> brain = SceneObject::Create("Main")->Add<CameraBrain>();
  const Ref<SceneObject> target = SceneObject::Create("Target");
};

TEST_F(CameraBrainTest, ShowsTheHighestOfItsChannelAndTheLastRaisedAmongEquals) {
  const auto first = AddCamera("First", 1, 0);
  AddCamera("Other", 9, 50)->channel = "Screen";
  RunFrames();
  // First has priority 0 and Other is on another channel, so neither is shown.
  EXPECT_FALSE(brain->ActiveCamera());

  const auto second = AddCamera("Second", 2, 1);
  second->isolated = target;
  RunFrames();
  EXPECT_EQ(Position().x, 2);
  EXPECT_EQ(brain->object->Get<Camera>()->isolated, target);
  // Now both have priority 1, and First wins as the one raised last.
  first->SetPriority(1);
  RunFrames();
  EXPECT_FALSE(brain->object->Get<Camera>()->isolated);
  EXPECT_EQ(brain->ActiveCamera(), first);
  EXPECT_EQ(brain->ActiveBlend()->from, second);
}

TEST_F(CameraBrainTest, ABlendThatIsInterruptedOrLosesItsCameraNeverJumps) {
  AddCamera("A", 0, 1);
  RunFrames();
  const auto b = AddCamera("B", 10, 2);
  RunFor(0.5);
  EXPECT_NEAR(Position().x, 5, 0.2);

  // Falling straight back to A would be a step of about 5, far over the 0.4 let through.
  Destroy(b->object);
  for (int frame = 0; frame < 70; ++frame) {
    const float before = Position().x;
    RunFrames();
    ASSERT_NEAR(Position().x, before, 0.4);
  }
  EXPECT_FALSE(brain->IsBlending());
  EXPECT_EQ(Position().x, 0);
}

TEST_F(CameraBrainTest, TheMostExactCustomBlendWinsAndACutSkipsIt) {
  // From A to B the second entry, which names the camera blended to, beats the first, which names
  // the one left. The third starts from C and doesn't apply.
  brain->customBlends = {{"A", "", {BlendStyle::Linear, 2}}, {"", "B", {BlendStyle::Linear, 3}}, {"C", "B", {}}};
  AddCamera("A", 0, 1);
  RunFrames();
  AddCamera("B", 10, 2);
  RunFrames();
  EXPECT_EQ(brain->ActiveBlend()->duration, 3);
  brain->Cut();
  RunFrames();
  EXPECT_EQ(Position().x, 10);
}

TEST_F(CameraBrainTest, DampingTrailsAlikeAtAnyFrameRateAndNeverTurnsTheView) {
  AddRig();
  for (const int rate : {20, 120}) {
    target->SetPosition({});
    // Brings the camera to rest behind the target, so both rates start alike.
    brain->Cut();
    RunFrames();
    target->SetPosition({1, 0, 0});
    // A quarter of a second at either rate, 5 frames or 30. The expected 0.9 fits a damping that
    // leaves 1% after 0.5 s: 1 - 0.01^(0.25 / 0.5) = 0.9.
    RunFrames(rate / 4, 1.0 / rate);
    EXPECT_NEAR(Position().x, 0.9, 0.01) << rate;
    EXPECT_NEAR(brain->object->Forward().z, 1, 1e-5);
  }
}

TEST_F(CameraBrainTest, AWallDrawsTheCameraInSmoothlyAtItsHeightButAPoleDoesNot) {
  const Ref<VirtualCamera> rig = AddRig();
  rig->transposer->followOffset = {0.5f, 1.5f, -4};
  AddBox({0, 0, -1}, {0.2f, 9, 0.2f});
  RunFrames();
  EXPECT_THAT(Position(), IsNear(Vec3(0.5f, 1.5f, -4), 0.01f));

  const auto expectSmoothWayTo = [&](const Vec3& goal) {
    for (int frame = 0; frame < 60; ++frame) {
      const Vec3 before = Position();
      RunFrames();
      EXPECT_LT(glm::distance(Position(), before), 0.5f);
    }
    EXPECT_THAT(Position(), IsNear(goal, 0.08f));
  };
  // The wall's near face is at z = -2 + 0.5 = -1.5 and the ceiling's lower one at y = 1.5 - 0.5 =
  // 1; the camera keeps 0.22 from each.
  const Ref<SceneObject> wall = AddBox({0, 0, -2}, {5, 9, 1});
  expectSmoothWayTo({0.5f, 1.5f, -1.28f});
  const Ref<SceneObject> ceiling = AddBox({0, 1.5f, 0}, {5, 1, 9});
  expectSmoothWayTo({0.5f, 0.78f, -1.28f});
  DestroyNow(wall);
  DestroyNow(ceiling);
  expectSmoothWayTo({0.5f, 1.5f, -4});
}

TEST_F(CameraBrainTest, AlongALongWallTheCameraStepsAsideAndAWallBehindTheTargetItEnters) {
  const Ref<VirtualCamera> rig = AddRig();
  rig->transposer->followOffset = {0, 1, -4};
  rig->wallAvoidance->minDistance = 3.6f;
  rig->wallAvoidance->maxStepAside = 0.2f;
  rig->wallAvoidance->minDistanceAside = 2.4f;
  AddBox({-1, 0, 0}, {1, 9, 20});
  // Unhindered, the camera would be at x = -4 * sin(10°) = -0.69, inside the wall, whose face is
  // at x = -0.5.
  target->SetRotation(FromEuler({0, 10, 0}));
  RunFor(1);
  EXPECT_GT(Position().x, -0.3f);
  EXPECT_LT(Position().z, -3.5f);
  EXPECT_NEAR(ToEuler(brain->object->Rotation()).y, 10, 0.1f) << "only the target turns the view";
  // Now the way back runs deep into the wall, and minDistance wins: the camera stays 3.6 away,
  // inside it.
  target->SetRotation(FromEuler({0, 60, 0}));
  RunFor(1);
  EXPECT_NEAR(glm::length(Vec2(Position().x, Position().z)), 3.6f, 0.05f);
}

TEST_F(CameraBrainTest, ACameraCloseBehindItsTargetTurnsDownToKeepItInView) {
  const Ref<VirtualCamera> rig = AddRig();
  rig->transposer->followOffset = {0, 1, -4};
  rig->composer->trackedObjectOffset = {0, 1, 0};
  rig->wallAvoidance->maxTilt = 20;
  RunFrames();
  EXPECT_NEAR(ToEuler(brain->object->Rotation()).x, 0, 0.1f);
  // Drawn close, the camera turns down as far as maxTilt lets it.
  AddBox({0, 0, -2}, {5, 9, 1});
  RunFor(1);
  EXPECT_NEAR(ToEuler(brain->object->Rotation()).x, 20, 0.1f);
}

TEST_F(CameraBrainTest, AnImpulseShakesAndDiesAway) {
  AddCamera("A", 0, 1)->listensToImpulses = true;
  target->Add<ImpulseSource>()->GenerateImpulse({0, 1, 0});
  RunFrames(2);
  EXPECT_GT(std::abs(Position().y), 0.1);
  RunFor(0.4);
  EXPECT_EQ(Position(), Vec3());
}

}  // namespace
}  // namespace Qel
