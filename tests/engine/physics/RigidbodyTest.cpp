/*
 * Runs rigid bodies through steps and frames and checks where they end up, how fast they are and
 * whether they sleep. A body and its object each have a position, and the tests tell them apart: a
 * move asked of the body reaches the object with a later step, while a position set on the object
 * shows on the body at once. Expected values follow from a fixed step of 0.02 seconds and a
 * gravity of 9.81, with tolerances for what the solver leaves over.
 */
#include "engine/physics/Joint.h"
#include "engine/scene/LayerMatrix.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

using RigidbodyTest = PhysicsTest;

TEST_F(RigidbodyTest, FallsRestsAndWakesWhenTheFloorGoes) {
  const Ref<Collider> floor = MakeFloor();
  const Ref<Rigidbody> body = MakeBody<BoxCollider>({0, 5.5f, 0});
  // 25 steps of 0.02 seconds are half a second of free fall. The box has dropped only about 1.2 of
  // the 5 to the floor by then.
  RunSteps(25);
  EXPECT_NEAR(body->velocity.y, -9.81f / 2, 0.01f);
  RunFor(5);
  EXPECT_THAT(body->object->Position(), IsNear(Vec3(0, 0.5f, 0), 0.03f));
  EXPECT_TRUE(body->IsSleeping());
  // The body sleeps at this point and has to be woken by the loss of what it rests on.
  floor->SetEnabled(false);
  RunFor(1);
  EXPECT_LT(body->Position().y, -3);
}

TEST_F(RigidbodyTest, AMovedDynamicBodyAlsoGoesOnByItsVelocity) {
  const Ref<Rigidbody> body = MakeBody({});
  body->useGravity = false;
  body->velocity = {10, 0, 0};
  body->MovePosition({0, 0, 3});
  body->MoveRotation(FromEuler({0, 90, 0}));
  // The move is only noted until the next step.
  EXPECT_EQ(body->object->Position(), Vec3());
  RunSteps();
  // The move gives z = 3, and the velocity adds 10 * 0.02 = 0.2 along X in the same step.
  EXPECT_THAT(body->Position(), IsNear(Vec3(0.2f, 0, 3), 1e-5f));
  EXPECT_THAT(body->object->Forward(), IsNear(Axis::Right, 1e-5f));

  body->isKinematic = true;
  body->MovePosition({1, 1, 1});
  RunSteps(2);
  // The velocity of 10 is still set, but a kinematic body stops exactly at its target, even with a
  // step to spare.
  EXPECT_EQ(body->object->Position(), Vec3(1, 1, 1));
  body->object->SetPosition({7, 0, 0});
  EXPECT_EQ(body->Position(), Vec3(7, 0, 0));
}

TEST_F(RigidbodyTest, TheMovesOfSeveralFramesBetweenTwoStepsAddUp) {
  const Ref<Rigidbody> body = MakeBody({});
  body->useGravity = false;
  for (int frame = 0; frame < 30; ++frame) {
    // Three frames share a step, so Rotation and Position must already include the moves still
    // waiting; otherwise two of three would be lost. In total 30 * 3 makes 90 degrees and 30 * 0.1
    // makes 3.
    body->MoveRotation(body->Rotation() * AngleAxis(3, Axis::Up));
    body->MovePosition(body->Position() + Vec3(0.1f, 0, 0));
    RunFrames(1, Time::FixedDelta() / 3);
  }
  RunSteps();
  EXPECT_THAT(body->object->Forward(), IsNear(Axis::Right, 1e-4f));
  EXPECT_THAT(body->object->Position(), IsNear(Vec3(3, 0, 0), 1e-4f));
}

TEST_F(RigidbodyTest, ACorrectionInEveryFrameKeepsTheInterpolationEven) {
  const Ref<Rigidbody> body = MakeBody({});
  body->useGravity = false;
  body->interpolate = true;
  body->velocity = {6, 0, 0};
  RunSteps(3);
  for (int frame = 1; frame <= 30; ++frame) {
    const Vec3 before = body->object->Position();
    body->CorrectPosition(body->Position() + Vec3(0.01f, 0, 0));
    body->CorrectRotation(AngleAxis(3, Axis::Up) * body->Rotation());
    RunFrames(1, 1.0f / 60);
    // 6 / 60 = 0.1 from the velocity plus the correction of 0.01. Frames are shorter than steps
    // here, so some of them get no step and rely on the interpolation.
    EXPECT_NEAR(body->object->Position().x - before.x, 0.11f, 1e-3f);
  }
  EXPECT_THAT(body->object->Forward(), IsNear(Axis::Right, 1e-4f));
}

TEST_F(RigidbodyTest, ForcesFollowTheirModeAndSpareFrozenAxes) {
  // A force lasts for one step, though two are run: 100 / 4 * 0.02 = 0.5. An acceleration leaves
  // out the mass, 100 * 0.02 = 2, an impulse leaves out the time, 100 / 4 = 25, and a velocity
  // change leaves out both.
  const std::pair<ForceMode, float> cases[] = {{ForceMode::Force, 0.5f},
                                               {ForceMode::Acceleration, 2},
                                               {ForceMode::Impulse, 25},
                                               {ForceMode::VelocityChange, 100}};
  for (const auto& [mode, speed] : cases) {
    const Ref<Rigidbody> body = MakeBody({});
    body->mass = 4;
    // Holds back the upward part of the force and gravity as well, so that the velocity stays
    // purely along X.
    body->frozenPosition.y = true;
    body->AddForce({100, 100, 0}, mode);
    body->AddTorque({0, 1, 0}, mode);
    RunSteps(2);
    EXPECT_THAT(body->velocity, IsNear(Vec3(speed, 0, 0), 1e-4f));
    EXPECT_GT(body->object->Forward().x, 0);
    DestroyNow(body->object);
  }
}

TEST_F(RigidbodyTest, AKinematicBodyPushesAlsoAfterALongRest) {
  MakeFloor();
  const Ref<Rigidbody> crate = MakeBody<BoxCollider>({2, 0.5f, 0});
  const Ref<Rigidbody> pusher = MakeBody<BoxCollider>({0, 0.5f, 0});
  pusher->isKinematic = true;
  // Gives both boxes time to come to rest, so that the first move has to set a resting crate in
  // motion.
  RunFor(5);
  for (int step = 1; step <= 100; ++step) {
    pusher->MovePosition({step * 0.04f, 0.5f, 0});
    RunSteps();
  }
  // The pusher ends at x = 4, and two half boxes of 0.5 put the crate at 5.
  EXPECT_NEAR(crate->Position().x, 5, 0.2f);
}

TEST_F(RigidbodyTest, AKinematicBodyGoesAlongWithItsParentAndADynamicOneDoesNot) {
  const Ref<Rigidbody> carried = MakeBody({0, 2, 0});
  const Ref<Rigidbody> loose = MakeBody({0, 4, 0});
  const Ref<Rigidbody> carrier = MakeBody({});
  carried->isKinematic = true;
  carrier->useGravity = loose->useGravity = false;
  carrier->velocity = {5, 0, 0};
  for (const Ref<Rigidbody>& child : {carried, loose}) child->object->SetParent(carrier->object);
  RunSteps(50);
  // One second at a speed of 5 takes the carrier and its kinematic child to x = 5. The dynamic
  // child keeps its place in the world, although its parent moves.
  EXPECT_THAT(carried->Position(), IsNear(Vec3(5, 2, 0), 1e-3f));
  EXPECT_THAT(loose->Position(), IsNear(Vec3(0, 4, 0), 1e-3f));
}

TEST_F(RigidbodyTest, OnlyAContinuousBodyIsStoppedByAThinWallAtAnySpeed) {
  Make<BoxCollider>({0, 0, 10})->SetSize({50, 50, 0.1f});
  for (const bool isContinuous : {false, true}) {
    const Ref<Rigidbody> body = MakeBody({0, 0, 1});
    body->isContinuous = isContinuous;
    // Covers 300 * 0.02 = 6 in a step, from z = 1 to 7 to 13, and so never stands in the wall at
    // 10 unless the way between is checked.
    body->velocity = {0, 0, 300};
    RunSteps(10);
    EXPECT_EQ(body->Position().z < 9.5f, isContinuous);
    DestroyNow(body->object);
  }
}

TEST_F(RigidbodyTest, EachPartCollidesByItsOwnLayerAndSide) {
  // Layer 1 meets only the floor's layer 0, and layer 2 only itself. Players thus stand on the
  // floor by their bodies and push each other by their larger spheres, which would otherwise touch
  // the floor.
  const LayerMatrix matrix({{1, LayerMask::Of(0)}, {2, LayerMask::Of(2)}}, {});
  MakeFloor();
  const auto makePlayer = [](float x, Side side) {
    const Ref<Rigidbody> body = MakeBody({x, 0.5f, 0});
    body->frozenRotation = Rigidbody::Frozen::All();
    body->object->SetLayer(1);
    body->object->SetSide(side);
    const Ref<SphereCollider> push = Make<SphereCollider>({x, 0.5f, 0}, "Push", body->object);
    push->SetRadius(1);
    push->object->SetLayer(2);
    return body;
  };
  const Ref<Rigidbody> server = makePlayer(0, Side::Server);
  const Ref<Rigidbody> twin = makePlayer(0.1f, Side::Client);
  RunFor(1);
  // The spheres overlap almost fully, but on different sides they don't push.
  EXPECT_THAT(server->Position(), IsNear(Vec3(0, 0.5f, 0), 0.01f));
  twin->object->SetSide(Side::Server);
  RunFor(1);
  // On the same side the two spheres of radius 1 part until their centres are 2 apart.
  EXPECT_NEAR(twin->Position().x - server->Position().x, 2, 0.05f);
}

TEST_F(RigidbodyTest, MaterialsSlideAndBounce) {
  AddAsset("Rubber.physmat",
           R"({"friction": 0, "frictionCombine": "Minimum", "bounciness": 0.8, "bounceCombine": "Maximum"})");
  MakeFloor();
  const Ref<SceneObject> ball = Instantiate(ParseTemplate(
      R"({"position": [0, 2, 0], "components": {"SphereCollider": {"material": "@Rubber.physmat"}, "Rigidbody": {}}})"));
  const Ref<Rigidbody> body = ball->Get<Rigidbody>();
  body->velocity.x = 3;
  // A fall of 1.5 arrives at about 5.4, and the bounciness of 0.8 returns about 4.3 of it. The
  // Maximum rule keeps the floor from lowering that, and Minimum keeps its friction from slowing
  // the slide.
  RunUntil([&] { return body->velocity.y > 3; }, 1);
  EXPECT_NEAR(body->velocity.x, 3, 0.01f);
  EXPECT_EQ(ball->Get<Collider>()->material->Name(), "Rubber");
}

TEST_F(RigidbodyTest, AnInterpolatedObjectMovesEvenlyInEveryFrame) {
  const Ref<Rigidbody> body = MakeBody({});
  body->useGravity = false;
  body->interpolate = true;
  body->velocity = {6, 0, 0};
  RunFrames(5);
  for (int frame = 0; frame < 20; ++frame) {
    const float before = body->object->Position().x;
    RunFrames();
    // A frame covers 6 / 60 = 0.1. Steps are longer than frames, so without interpolation the
    // object would stand still in some frames and jump 0.12 in others.
    EXPECT_NEAR(body->object->Position().x - before, 0.1f, 1e-3f);
  }
}

TEST_F(RigidbodyTest, ABodyAtInfinityComesBackAndTheRestGoesOn) {
  MakeFloor();
  const Ref<Rigidbody> placed = MakeBody({0, 0.5f, 0}, "Placed");
  const Ref<Rigidbody> thrown = MakeBody({3, 0.5f, 0}, "Thrown");
  const Ref<Rigidbody> other = MakeBody({6, 2, 0});
  RunSteps();
  // One body is spoiled through its object's position and the other through its velocity. Both
  // must return to where they last stood, and the third must not notice.
  placed->object->SetPosition(Vec3(INFINITY));
  thrown->velocity.x = NAN;
  RunFor(2);
  EXPECT_THAT(LogText(), testing::AllOf(testing::HasSubstr("Placed"), testing::HasSubstr("Thrown")));
  EXPECT_THAT(placed->object->Position(), IsNear(Vec3(0, 0.5f, 0), 0.02f));
  EXPECT_THAT(thrown->Position(), IsNear(Vec3(3, 0.5f, 0), 0.02f));
  EXPECT_THAT(other->Position(), IsNear(Vec3(6, 0.5f, 0), 0.02f));
}

TEST_F(RigidbodyTest, AJointHoldsWithinItsAnglesUntilItsBodyGoes) {
  const Ref<SceneObject> post = Instantiate(ParseTemplate(R"({"components": {"Rigidbody": {"isKinematic": true}},
    "children": [{"name": "Arm", "position": [0, 3, 0], "components": {
      "BoxCollider": {"size": [0.2, 0.2, 2], "center": [0, 0, 1]}, "Rigidbody": {},
      "Joint": {"connectedBody": ".", "minAngles": [-80, 0, 0], "maxAngles": [30, 0, 0]}}}]})"));
  const Ref<SceneObject> arm = post->FindChild("Arm");
  RunFor(3);
  // The box reaches forward from its pivot, so gravity swings it down about X until the upper
  // limit of 30 degrees holds it.
  EXPECT_NEAR(ToEuler(arm->Rotation()).x, 30, 1);
  EXPECT_THAT(arm->Position(), IsNear(Vec3(0, 3, 0), 0.02f));
  // With the connected body gone the joint lets go, and a second of free fall takes the arm from 3
  // to about -1.9.
  DestroyNow(post->Get<Rigidbody>());
  RunFor(1);
  EXPECT_LT(arm->Position().y, 0);
}

}  // namespace
}  // namespace Qel
