/*
 * Takes the hero of the walking example off its scripted tour and checks what then happens to the
 * camera, the walking, the followers, the stage and the shooting. The fixture loads and populates
 * the town, then keeps the hero, its Walker and the camera for the tests. A test steers in one of
 * two ways: Play feeds an input script to the hero, or TakeOverAt switches the Pilot off and the
 * test writes `walker->wantedVelocity` itself. Places are given relative to Town::Origin.
 */
#include "engine/animation/Animator.h"
#include "engine/input/InputScript.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Search.h"
#include "examples/walk/Follower.h"
#include "examples/walk/Pilot.h"
#include "examples/walk/Town.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

using State = Walker::State;

// What a player does who doesn't keep to the tour.
class RoamTest : public EngineTest {
 protected:
  RoamTest() {
    // The hero is found by its Pilot, so the town has to be populated before the search.
    Town::LoadStage();
    Town::Populate();
    hero = FindObjectOfType<Pilot>()->object;
    walker = hero->Get<Walker>();
    camera = hero->Parent()->FindChild("Camera");
  }

  // From then on the test leads the hero, alone.
  void TakeOverAt(const Vec3& place) {
    hero->Get<Pilot>()->SetEnabled(false);
    for (const Ref<Follower>& follower : FindObjectsOfType<Follower>()) DestroyNow(follower->object);
    hero->SetPosition(Town::Origin + place);
  }
  void Play(std::string script, const std::function<void()>& eachFrame) {
    const Task<> playing = InputScript::Play(std::move(script));
    RunUntil([&] {
      // Runs inside the condition, before the script is asked, so the frame in which the script
      // ends is measured too.
      eachFrame();
      return playing.IsDone();
    });
  }

  Ref<SceneObject> hero, camera;
  Ref<Walker> walker;
  const QueryFilter ground{Town::Ground, Side::Both};
};

TEST_F(RoamTest, TheCameraKeepsOutOfTheWallThatTheHeroBacksInto) {
  hero->SetPosition(Town::Origin + Vec3(0, 0, -11));
  RunFor(1);
  int framesInAWall = 0, framesInTheHead = 0;
  Play("hold S; wait 2; release S; wait 1; hold A; wait 1; release A; hold S; wait 2; key P; wait 4", [&] {
    // Room for one collider is enough, since only an empty result counts as being clear of the
    // walls.
    Ref<Collider> around[1];
    framesInAWall += !Physics::OverlapSphere(camera->Position(), 0.1f, ground, around).empty();
    framesInTheHead += glm::distance(camera->Position(), hero->FindDeepChild("Character1_Head")->Position()) < 1;
  });
  EXPECT_EQ(framesInAWall, 0);
  EXPECT_EQ(framesInTheHead, 0);
}

TEST_F(RoamTest, AWalkerTurnsToRunAlongAWallAndStandsBeforeIt) {
  TakeOverAt({-4, 0, -13});
  // The wall takes the z part of this velocity and leaves (2, 0, 0), which is also the way the
  // body has to face.
  walker->wantedVelocity = {2, 0, -2};
  RunFor(2);
  EXPECT_THAT(hero->Forward(), IsNear(Axis::Right, 0.05f)) << "or its feet would slide sideways";
  EXPECT_THAT(hero->Get<Rigidbody>()->velocity, IsNear(Vec3(2, 0, 0), 0.1f));

  // Straight at the wall nothing is left to run along, so the walker has to stand instead of
  // treading on the spot.
  walker->wantedVelocity = {0, 0, -3};
  RunFor(1);
  EXPECT_EQ(walker->Doing(), State::Idle);
}

TEST_F(RoamTest, AWalkerGetsOffTwoEdgesThatItHangsBetween) {
  // Boxes one unit wide around x = -0.7 and 0.7 leave a gap from -0.2 to 0.2, with their tops at
  // 1.5. From 1.6 the hero sinks between the two edges and finds no floor.
  for (const float x : {-0.7f, 0.7f}) {
    const Ref<SceneObject> crate = SceneObject::Create("Crate");
    crate->SetPosition(Town::Origin + Vec3(x, 1, 0));
    crate->Add<BoxCollider>();
  }
  TakeOverAt({0, 1.6f, 0});
  RunFor(2);
  // Without the hang there is nothing to get off, so the test stops here if the walker found a
  // footing.
  ASSERT_EQ(walker->Doing(), State::Fall);
  walker->wantedVelocity = {0, 0, 3};
  RunFor(2);
  EXPECT_EQ(walker->Doing(), State::Walk);
}

TEST_F(RoamTest, FollowersDontStandOnALeaderWhoLiesByAWall) {
  hero->SetPosition(Town::Origin + Vec3(-8.2f, 0.14f, 6));
  RunFor(4);
  walker->PushOver({0, 0, -2});
  // The distances are taken at the moment the hero begins to get up, while it is still where it
  // fell.
  RunUntil([&] { return walker->Doing() == State::GetUp; });
  for (const Ref<Follower>& follower : FindObjectsOfType<Follower>()) {
    EXPECT_GT(glm::distance(follower->object->Position(), hero->Position()), 1);
  }
}

TEST_F(RoamTest, NoCornerOfTheStageHasASeam) {
  for (const Vec2& corner :
       {Vec2(45, 10), {45, 46}, {-45, 58}, {-45, 94}, {33, 106}, {33, 118}, {-33, 106}, {-33, 118}}) {
    Ref<Collider> around[8];
    // The corner's y is the z of the stage. The small sphere at height 1 has to touch three
    // colliders at once, and the array leaves room for more.
    EXPECT_THAT(Physics::OverlapSphere(Town::Origin + Vec3(corner.x, 1, corner.y), 0.1f, ground, around),
                testing::SizeIs(testing::Ge(3)))
        << "two houses and what closes the seam, at " << corner.x << ", " << corner.y;
  }
}

TEST_F(RoamTest, AnInvisibleServerBodyShootsWhenItsClipSaysSo) {
  TakeOverAt({0, 0, 20});
  hero->SetSide(Side::Server);
  for (const Ref<Renderer>& renderer : hero->GetAllInChildren<Renderer>()) renderer->SetEnabled(false);
  const Ref<Animator> figure = hero->GetInChildren<Animator>();
  const Ref<Animator> target = hero->Parent()->FindChild("StreetTarget")->Get<Animator>();
  walker->wantsToAim = true;
  // The shot is still ahead while the animator only blends towards the firing state, so the clip
  // can be stopped before it.
  RunUntil([&] { return figure->NextState().IsTag("fire"); }, 2);

  // With the clip frozen, 0.3 seconds of game time must not set off the shot. A shot on a timer of
  // its own would hit the target here.
  figure->speed = 0;
  RunFor(0.3);
  EXPECT_TRUE(target->CurrentState().IsName("still")) << "time passes, but not in the clip";
  figure->speed = 1;
  RunFrames(4);
  EXPECT_TRUE(target->CurrentState().IsName("spin"));
}

}  // namespace
}  // namespace Qel
