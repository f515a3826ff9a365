/*
 * Loads the game's stages and checks with path searches, physics steps and casts that they can be
 * played: markers can be reached, low ledges stop no runner, bus lines and camera flights are
 * clear, and the tutorial can't be left. Each test starts with Load, which packs the content if
 * needed, sets the server and opens a stage's collision and placement scenes. The fixture's other
 * helpers work on whatever those scenes hold, so they need Load to have run.
 */
#include "assets/Assets.h"
#include "battle/stage/BusController.h"
#include "battle/stage/BusRoute.h"
#include "battle/stage/CollisionChecker.h"
#include "battle/stage/SpawnAreas.h"
#include "battle/stage/Stage.h"
#include "battle/stage/StageGimmicks.h"
#include "battle/stage/TopPlayerScreen.h"
#include "core/game/Layers.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/animation/Spline.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/navigation/Navigation.h"
#include "engine/net/Url.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "tests/engine/physics/PhysicsTest.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

// The tutorial tests start from this fixed point and don't look it up in the scene, so it must
// move along with the stage.
constexpr Vec3 Spawn{-100, 0, -370};

// A stage as a battle's server loads it, with the paths that the packer has baked.
class StagesTest : public PhysicsTest {
 protected:
  void Load(const std::string& scene) {
    PackIfChanged(GameContent());
    Assets::UseServer(Url::OfFile(GameContent().output).Text(), GameContent().catalogKey);
    // Single replaces what was loaded and Additive joins it, so the collision scene has to come
    // first.
    Await(StageAssets::LoadSceneAsync(scene + "_collision", SceneMode::Single));
    Await(StageAssets::LoadSceneAsync(scene + "_placement", SceneMode::Additive));
  }

  // Steers a capsule like a player's along the path, and returns where it ends up.
  Vec3 Walk(const Vec3& from, const Vec3& to, float speed) {
    const Ref<CapsuleCollider> capsule = Make<CapsuleCollider>(from, "Walker");
    capsule->object->SetLayer(Game::LayerPlayer);
    capsule->SetRadius(0.3f);
    capsule->SetCenter({0, 1, 0});
    capsule->material = BuiltinAssets::I()->LoadNow<PhysicsMaterial>("Physics/Frictionless.physmat");
    const Ref<Rigidbody> body = capsule->object->Add<Rigidbody>();
    // Without this the capsule would topple at the first bump, and its round foot would no longer
    // be what meets the ground.
    body->frozenRotation = Rigidbody::Frozen::All();
    // A search without corners leaves the capsule at its start. A corner that isn't reached in
    // time raises no error either: the walk turns to the next one, and the caller notices by the
    // returned place.
    for (const Vec3& corner : Await(Navigation::FindPath(from, to, 8192)).corners) {
      // Height is left out, so a corner on a slope or a stair counts as reached once the body is
      // beside it on the plan. It is measured anew on each call, because the body moves.
      const auto way = [&] { return ProjectOnPlane(corner - body->Position(), Axis::Up); };
      // Each corner gets twice the time that a straight run needs, plus one second. Six units at
      // speed 6 allow 2 * 6 / 6 + 1 = 3 seconds, so a blocked body can't keep the test running
      // forever.
      for (float left = 2 * glm::length(way()) / speed + 1; left > 0 && glm::length(way()) > 0.15f;
           left -= Time::FixedDelta()) {
        // Falling speed is kept so that gravity still works, but upward speed is cut to zero, so a
        // bump or a ramp can't throw the body over an obstacle.
        body->velocity = Normalized(way()) * speed + Axis::Up * std::min(body->velocity.y, 0.0f);
        RunSteps();
      }
    }
    const Vec3 end = body->Position();
    // The capsule must be gone at once, or it would stand in the way of the next walk or cast.
    DestroyNow(capsule->object);
    return end;
  }

  // A bot that starts at `start` must find its way to every marker, and a body must get to every chest on that way.
  void ExpectAllMarkersReachable(const Vec3& start) {
    std::vector<Ref<SceneObject>> markers;
    for (const Ref<SpawnArea>& area : FindObjectsOfType<SpawnArea>()) markers.push_back(area->object);
    for (const Ref<GreetingArea>& area : FindObjectsOfType<GreetingArea>()) markers.push_back(area->object);
    for (const Ref<EnemySpawnArea>& area : FindObjectsOfType<EnemySpawnArea>()) {
      // Patrol points are scene objects of their own, so they are checked in place of the enemy
      // area that lists them.
      markers.insert(markers.end(), area->patrolPosition.begin(), area->patrolPosition.end());
    }
    for (const Ref<SceneObject>& marker : markers) {
      const Vec3 place = marker->Position();
      SCOPED_TRACE(fmt::format("{} at {}, {}, {}", marker->name, place.x, place.y, place.z));
      const Path path = Await(Navigation::FindPath(start, place, 8192));
      // This leaves only the helper, not the test, and protects the call of back() below from an
      // empty list.
      ASSERT_FALSE(path.corners.empty());
      // A search may end at the closest place it can reach, so having corners isn't enough: the
      // last one must lie within 1 of the marker.
      EXPECT_THAT(path.corners.back(), IsNear(place, 1));
      // Walking takes many physics steps, so it is kept for chests and for markers higher than 1,
      // where a path alone says too little about the climb.
      if (marker->Get<TreasureChestSpawnArea>() || place.y > 1) EXPECT_THAT(Walk(start, place, 6), IsNear(place, 1));
    }
  }

  // A player can't step up. What is higher than a knee looks like an obstacle, and past a narrow post one slips.
  void ExpectNoLowLedges(int reach) {
    constexpr float Knee = 0.35f, Thigh = 0.7f, Breast = 1;
    const QueryFilter solid{LayerMask::Of(Game::LayerDefault, Game::LayerCharacterObstacle), Side::Both};
    std::array<Ref<Collider>, 1> buffer;
    // The points form a square grid with a spacing of 1 and run from -reach to reach - 1 on both
    // axes. With a reach of 30, place 61 gives x = 61 % 60 - 30 = -29 and z = 61 / 60 - 30 = -29.
    for (int place = 0; place < 4 * reach * reach; ++place) {
      const Vec3 above(place % (2 * reach) - reach, Breast, place / (2 * reach) - reach);
      const RaycastHit ground = Physics::Raycast({above, -Axis::Up}, 2, solid);
      // Ground that leans more than about 18 degrees is skipped, and so are spots where a body
      // would already touch something solid. One slot in the buffer is enough, since only the
      // presence of a hit counts.
      if (ground.normal.y < 0.95f || !Physics::OverlapSphere(above, 0.3f, solid, buffer).empty()) continue;
      for (const Vec3& way : {Axis::Forward, Axis::Right, -Axis::Forward, -Axis::Right}) {
        const RaycastHit ledge = Physics::Raycast({ground.point + Axis::Up * Knee, way}, 1, solid);
        // A surface whose normal points up by more than 0.6 is taken as a slope to run up, not as
        // a ledge.
        if (!ledge || ledge.normal.y > 0.6f || dynamic_cast<CapsuleCollider*>(ledge.collider.Get())) continue;
        // What stops the knee must also show at thigh height, at most 0.5 further on. A ledge hit
        // at 0.4 is fine if the upper ray meets something within 0.9, as with a wall behind a
        // plinth. A lone box 0.5 high fails.
        EXPECT_TRUE(Physics::Raycast({ground.point + Axis::Up * Thigh, way}, ledge.distance + 0.5f, solid))
            << ledge.collider->Describe() << " stops a runner at " << ledge.point.x << ", " << ledge.point.z;
      }
    }
  }
};

TEST_F(StagesTest, EverythingInTheTrialCanBeReached) {
  Load("stage_trial");
  EXPECT_TRUE(FindObjectOfType<Stage>()->stageSettings->HasTacticalPoint());
  ExpectAllMarkersReachable(FindObjectOfType<PlayerSpawnArea>()->object->Position());
  ExpectNoLowLedges(30);
}

TEST_F(StagesTest, EverythingInTheCityCanBeReachedAndNothingStandsInTheWayOfABus) {
  Load("stage_city");
  ExpectAllMarkersReachable(FindObjectOfType<GreetingArea>()->object->Position());
  // The grid grows with the square of the reach: 118 gives 55,696 points, against 3,600 for the
  // trial.
  ExpectNoLowLedges(118);

  const Ref<SceneObject> run = Instantiate(FindObjectOfType<Stage>()->stageSettings->busrunPrefab);
  ASSERT_EQ(run->ChildCount(), 5u);
  for (const Ref<BusRoute>& route : run->GetAllInChildren<BusRoute>()) {
    const Spline& line = *route->busController->spline;
    // Each cast below looks 2 ahead, and t advances by 2 divided by the length, so on an evenly
    // measured line the casts join without gaps. A line of length 200 gets about 100 samples.
    for (float t = 0; t < 1; t += 2 / line.Length()) {
      // The bus, and those who jump off its roof side by side.
      for (const Vec3& place : {Vec3(0, 1.4f, 0), Vec3(-1.5f, 4.8f, 0), Vec3(0, 4.8f, 0), Vec3(1.5f, 4.8f, 0)}) {
        // The place is turned with the line, so the sideways offsets stay across the bus in a
        // bend. A radius of 1.15 at height 1.4 reaches from 0.25 to 2.55 and so stays off the
        // road. The three roof places overlap and cover 2.65 to each side.
        const Ray ahead{line.Point(t) + LookRotation(line.Direction(t)) * place, line.Direction(t)};
        const RaycastHit hit = Physics::SphereCast(ahead, 1.15f, 2, everything);
        // The message is built only on failure, so the collider isn't read when nothing was hit.
        EXPECT_FALSE(hit) << route->object->name << " hits " << hit.collider->Describe();
      }
    }
  }
}

TEST_F(StagesTest, TheCitysCameraFlightsMoveAndPassThroughNothing) {
  Load("stage_city");
  const StageSettings& settings = *FindObjectOfType<Stage>()->stageSettings;
  const QueryFilter visible{LayerMask::Of(Game::LayerDefault), Side::Both};
  for (const auto& flight : {settings.cameraEventPrefabGreeting, settings.cameraEventPrefabDestination}) {
    const Ref<SceneObject> rig = Instantiate(flight);
    const Ref<SceneObject> camera = rig->FindChild("Camera");
    const Vec3 start = camera->Position();
    // The flight is followed step by step, and the camera's way within each step is swept, so a
    // thin wall between two positions is found too.
    for (float left = rig->Get<PlayableDirectorController>()->Duration(); left > 0; left -= Time::FixedDelta()) {
      const Vec3 before = camera->Position();
      RunSteps();
      const Vec3 way = camera->Position() - before;
      // A camera at rest has no direction to normalize, so such steps are left out.
      if (way != Vec3()) EXPECT_FALSE(Physics::SphereCast({before, Normalized(way)}, 0.5f, glm::length(way), visible));
    }
    // A flight that never plays would pass every sweep above, so the camera must also end more
    // than 10 from its start.
    EXPECT_GT(glm::distance(start, camera->Position()), 10);
  }
}

TEST_F(StagesTest, TheCitysBlocksAreDetailedOnlyNearTheViewer) {
  Load("stage_city");
  Await(StageAssets::LoadSceneAsync("stage_city_proxy", SceneMode::Additive));
  SceneObject::Create("Viewer")->Add<SceneOptimizationViewPositionProxy>();
  const Ref<SceneOptimizationRuntime> blocks = FindObjectOfType<SceneOptimizationRuntime>();
  using State = SceneOptimizationRuntime::RuntimeNodeState;
  // The state is waited for, as the blocks near the viewer don't turn detailed at once. Only then
  // does the far block's state mean anything, because it shows that the viewer has been taken into
  // account.
  RunUntil([&] { return blocks->QueryRuntimeNodeState({0, 1, 0}) == State::Detailed; });
  EXPECT_EQ(blocks->QueryRuntimeNodeState({100, 1, 100}), State::HLOD);
  EXPECT_TRUE(TopPlayerScreenManager::I()->TryFindTopPlayerScreenRenderTexture());
}

TEST_F(StagesTest, EveryGimmickOfTheTrialSeesAPlayerWhoHeadsAcrossIt) {
  Load("stage_trial");
  const Ref<CapsuleCollider> player = Make<CapsuleCollider>({}, "Player");
  player->object->SetLayer(Game::LayerPlayer);
  player->SetRadius(0.3f);
  player->SetCenter({0, 1, 0});
  const auto gimmicks = FindObjectsOfType<StageGimmickBase>();
  // With no gimmicks the loop would check nothing and the test would still pass.
  EXPECT_FALSE(gimmicks.empty());
  for (const Ref<StageGimmickBase>& gimmick : gimmicks) {
    // The player stands 0.7 behind the gimmick on the gimmick's own axis and faces the same way,
    // so its forward direction leads across it however the gimmick is turned.
    player->object->SetPose(gimmick->object->PointToWorld({0, 0, -0.7f}), gimmick->object->Rotation());
    RunSteps(2);
    EXPECT_TRUE(gimmick->collision->IsEnter()) << gimmick->Describe();
    EXPECT_TRUE(gimmick->ApproachedWallNormal(*player, player->object->Forward())) << gimmick->Describe();
  }
}

TEST_F(StagesTest, ASlowBodyTakesTheTutorialsKerbs) {
  Load("stage_tutorial");
  const Vec3 pavement = Spawn + Vec3(7.5f, 0.14f, 6);
  // Walk gives no upward speed, so the capsule has to climb the kerb of 0.14 by pushing against
  // it, and at speed 1 it has little momentum to help.
  EXPECT_THAT(Walk(Spawn, pavement, 1), IsNear(pavement, 0.2f));
}

TEST_F(StagesTest, TheTutorialHasAFreeWayToWhatItSetsUpAndNoWayOut) {
  Load("stage_tutorial");
  const Vec3 chestsAndEnemy[] = {
      {-97.5f, 0, -317.5f}, {-97.5f, 0, -267.5f}, {-97.5f, 0, -217.5f}, {-100.5f, 0, -222.5f}};
  for (const Vec3& place : chestsAndEnemy) {
    const Path path = Await(Navigation::FindPath(Spawn, place));
    ASSERT_FALSE(path.corners.empty());
    EXPECT_THAT(path.corners.back(), IsNear(place, 0.01f));
    // A sphere of radius 0.8 at height 1 spans 0.2 to 1.8, so it passes over the ground but meets
    // whatever would block a straight run.
    EXPECT_FALSE(Physics::SphereCast({Spawn + Axis::Up, place - Spawn}, 0.8f, glm::distance(place, Spawn), everything));
  }
  EXPECT_EQ(Physics::Raycast({Spawn + Axis::Up, -Axis::Up}, 2, everything).collider->material->Name(), "Stage_Stone");

  const Vec3 behindTheHouses[] = {{-40, 0, 0}, {40, 0, -8}, {40, 0, 80}, {-40, 0, 150}, {40, 0, 150}};
  for (const Vec3& place : behindTheHouses) {
    // A partial path means that the search couldn't get to the place. A complete one would show a
    // gap between the houses.
    EXPECT_TRUE(Await(Navigation::FindPath(Spawn, Spawn + place, 8192)).isPartial) << place.x << ", " << place.z;
  }
}

}  // namespace
}  // namespace Qel
