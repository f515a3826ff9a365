/*
 * Bakes a small yard of colliders into a path mesh, loads it as an asset and checks the paths and
 * nearest points found on it. Each test starts with a fresh bake and a surface in the scene, and
 * Find runs the engine until the search is done. The expected lengths follow from the measures of
 * the yard, with tolerances for the walker's radius and the coarseness of the mesh.
 */
#include "engine/crypto/Deflate.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/navigation/PathMesh.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

// A yard with a house in its middle, and in the north a deck that a ramp leads to and that one can walk under.
constexpr std::string_view Yard = R"({"children": [
  {"components": {"BoxCollider": {"center": [0, -0.5, 0], "size": [60, 1, 60]}}},
  {"components": {"BoxCollider": {"center": [0, 5, 0], "size": [10, 10, 10]}}},
  {"components": {"BoxCollider": {"center": [0, 2.9, 20], "size": [8, 0.2, 4]}}},
  {"components": {"MeshCollider": {"points": [[4, 3, 18], [4, 3, 22], [4, 0, 18], [4, 0, 22], [14, 0, 18], [14, 0, 22]]}}},
  {"components": {"BoxCollider": {"center": [0, 0, -20], "size": [60, 9, 1], "isTrigger": true}}},
  {"components": {"BoxCollider": {"center": [0, 0, -20], "size": [60, 9, 1]}, "Rigidbody": {}}},
  {"components": {"BoxCollider": {"center": [0, 0, -20], "size": [60, 9, 1]}}, "layer": 8},
  {"components": {"BoxCollider": {"size": [0, 0, 0]}}},
]})";

// Sums the straight pieces between neighbouring corners. A path with no corners or a single one
// has length 0.
float LengthOf(const Path& path) {
  float length = 0;
  for (size_t i = 1; i < path.corners.size(); ++i) length += glm::distance(path.corners[i - 1], path.corners[i]);
  return length;
}

class NavigationTest : public EngineTest {
 protected:
  NavigationTest() {
    // `baked` is a member with an initialiser, so it is ready before this body runs. The asset
    // must be there before the template that names it is instantiated.
    AddAsset("Yard.paths", AsText(baked));
    surface = Instantiate(ParseTemplate(R"({"components": {"PathSurface": {"mesh": "@Yard.paths"}}})"));
  }
  Path Find(const Vec3& start, const Vec3& goal) { return Await(Navigation::FindPath(start, goal)); }

  const Bytes baked = BakePathMesh(ParseTemplate(Yard)->Root(), {.layers = LayerMask::Of(0)});
  Ref<SceneObject> surface;
};

TEST_F(NavigationTest, LeadsAroundAHouseAtAWalkersDistance) {
  const Path path = Find({-10, 0.5f, 1}, {10, 0, 1});
  ASSERT_GE(path.corners.size(), 4u);
  EXPECT_FALSE(path.isPartial);
  EXPECT_THAT(path.corners.front(), IsNear(Vec3(-10, 0, 1), 0.01f));
  EXPECT_THAT(path.corners.back(), IsNear(Vec3(10, 0, 1), 0.01f));
  // The house reaches 5 from the middle on both axes, and the walker's own radius keeps corners a
  // little further out.
  for (const Vec3& corner : path.corners) EXPECT_GT(std::max(std::abs(corner.x), std::abs(corner.z)), 5.3f);
  // A way round by (-5.4, 5.4) and (5.4, 5.4) is about 6.4 + 10.8 + 6.4 = 23.6 long, so 26 rules
  // out larger detours.
  EXPECT_LT(LengthOf(path), 26);
  // Three walls cross the yard at z = -20: a trigger, one with a rigidbody and one on layer 8. Had
  // any of them been baked, the way would not be a straight 10.
  EXPECT_NEAR(LengthOf(Find({0, 0, -25}, {0, 0, -15})), 10, 0.01f) << "only what is solid and fixed is in the way";
}

TEST_F(NavigationTest, ReachesADeckFromBelowByItsRamp) {
  const Path path = Find({0, 0, 20}, {0, 3, 20});
  EXPECT_FALSE(path.isPartial);
  // The goal is 3 above the start, but the way leads out towards the foot of the ramp at x = 14
  // and back up a slope of about 10.4.
  EXPECT_GT(LengthOf(path), 24);
  for (const float x : {5.0f, 8.0f, 12.0f}) {
    // The ramp falls from 3 at x = 4 to 0 at x = 14, so at x = 5 its height is 9 * 0.3 = 2.7.
    const Vec3 onRamp{x, (14 - x) * 0.3f, 20};
    EXPECT_THAT(Navigation::NearestPoint(onRamp, 1).value(), IsNear(onRamp, 0.15f));
  }
}

TEST_F(NavigationTest, TellsWhatIsOutOfReach) {
  EXPECT_TRUE(Find({-10, 0, 0}, {0, 10, 0}).isPartial) << "the roof";
  // Without a place on the mesh for the goal there are no corners at all, whereas the unreachable
  // roof still gives a partial path.
  EXPECT_TRUE(Find({-10, 0, 0}, {0, 0, 0}).corners.empty()) << "inside the house";
  EXPECT_TRUE(Find({-10, 0, 0}, Vec3(NAN)).corners.empty());
  // The yard ends at 30. Its corner is about 5.7 away from here, beyond the 5 allowed, while the
  // edge in the next check is only 4 away.
  EXPECT_FALSE(Navigation::NearestPoint({34, 0, 34}, 5));
  EXPECT_THAT(Navigation::NearestPoint({34, 0, 0}, 5).value(), IsNear(Vec3(29.6f, 0, 0), 0.3f));
  Destroy(surface);
  // The surface has to be gone before the search, so a frame runs after Destroy.
  RunFrames();
  EXPECT_TRUE(Find({-10, 0, 0}, {10, 0, 0}).corners.empty());
}

TEST_F(NavigationTest, AnObstacleIsInTheWayWhileItIsThere) {
  const auto length = [&] { return LengthOf(Find({-20, 0, -14}, {-20, 0, -6})); };
  const Ref<NavigationObstacle> obstacle = SceneObject::Create("Van")->Add<NavigationObstacle>();
  // The turn lays the side of 10 across the way, from x = -25 to -15. Going round one end takes
  // about 6.2 + 1.8 + 6.2 = 14.2, where the free way is 8.
  obstacle->object->SetPose({-20, 0, -10}, FromEuler({0, 90, 0}));
  obstacle->size = {1, 2, 10};
  EXPECT_NEAR(length(), 14.5f, 1);
  obstacle->shape = NavigationObstacle::Form::Capsule;
  obstacle->radius = 2;
  EXPECT_NEAR(length(), 9.8f, 0.7f);
  // Lifted by 5, the obstacle no longer touches the ground, and the way is straight again.
  obstacle->object->SetPosition({-20, 5, -10});
  EXPECT_NEAR(length(), 8, 0.01f);
}

TEST_F(NavigationTest, SearchesTakeFramesAndBearMovingObstaclesAndCancellation) {
  const Ref<SceneObject> cart = SceneObject::Create("Cart")->Add<NavigationObstacle>()->object;
  const Task<Path> dropped = Navigation::FindPath({-28, 0, -28}, {0, 10, 0});
  // The roof can't be reached, so the search has to go through whatever it can reach before it
  // gives up, which takes more than the two frames below.
  const Task<Path> kept = Navigation::FindPath({-28, 0, -28}, {0, 10, 0});
  RunFrames(2);
  EXPECT_FALSE(kept.IsDone());
  // Dropping one of two equal searches must not disturb the other.
  dropped.Cancel();
  RunUntil(
      [&] {
        // Moving the cart in every round changes the obstacles while the search is still under
        // way.
        cart->SetPosition(cart->Position() + Vec3(-1, 0, -1));
        return kept.IsDone();
      },
      1);
  // Even a partial path counts here: from (-28, -28) to the near corner of the house it is about
  // 32 long.
  EXPECT_GT(LengthOf(kept.Result()), 30);
  Navigation::FindPath({-28, 0, -28}, {0, 10, 0}).Ignore();  // still under way at the shutdown
  RunFrames();
}

TEST_F(NavigationTest, RefusesBadFilesAndEmptyStages) {
  constexpr size_t MagicSize = 4;
  // The damage is done to the unpacked content, which is then packed again. Changing the
  // compressed bytes could fail in Inflate already and never reach the checks behind it.
  Bytes plain = Inflate(ByteView(baked).subspan(MagicSize), SIZE_MAX / 2);
  plain.back() = 0xff;  // connections that lead off the tile
  const Bytes damaged = ToBytes("QPM1" + std::string(AsText(Deflate(plain))));
  for (const ByteView bytes : {ByteView(), ByteView(baked).first(baked.size() / 2), ByteView(damaged)}) {
    EXPECT_THROW(PathMesh::Decode(bytes), std::runtime_error);
  }
  // An empty stage has no ground to bake, and a negative radius is refused even for a good one.
  EXPECT_THROW(BakePathMesh(ParseTemplate("{}")->Root(), {}), std::runtime_error);
  EXPECT_THROW(BakePathMesh(ParseTemplate(Yard)->Root(), {.radius = -1}), std::runtime_error);
}

}  // namespace
}  // namespace Qel
