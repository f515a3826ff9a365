/*
 * Packs the tutorial stage by itself into a temporary folder, loads it from there, and checks that
 * a player can go straight to the chests and the enemy but can't get behind the houses. The
 * fixture's constructor does all the packing and loading, so each test starts with both scenes
 * open.
 */
#include "assets/Assets.h"
#include "engine/navigation/Navigation.h"
#include "engine/net/Url.h"
#include "tests/engine/physics/PhysicsTest.h"
#include "tools/pack/Packer.h"

namespace Qel {
namespace {

constexpr Vec3 Spawn{-100, 0, -370};

// The stage as a battle's server loads it, with the paths that the packer has baked.
class TutorialStageTest : public PhysicsTest {
 protected:
  TutorialStageTest() {
    const std::filesystem::path content = QEL_CONTENT_FOLDER;
    const PackOptions options{.content = folder.path / "content", .output = folder.path / "packed"};
    // Only the stage group is declared, which keeps the rest of the served content out of this
    // pack.
    folder.Write("content/served/groups.json", R"({"stage": {}})");
    std::filesystem::create_directory_symlink(content / "builtin", options.content / "builtin");
    // The copy below creates just the last folder of its target, so the parents must exist.
    // Without the recursive option it takes the files directly in Tutorial and no subfolders.
    std::filesystem::create_directories(options.content / "served/stage");
    std::filesystem::copy(content / "served/stage/Tutorial", options.content / "served/stage/Tutorial");
    Pack(options);
    // The same options supply the folder and the key, so what is read matches what Pack has just
    // written.
    Assets::UseServer(Url::OfFile(options.output).Text(), options.catalogKey);
    Await(StageAssets::LoadSceneAsync("stage_tutorial_collision", SceneMode::Single));
    Await(StageAssets::LoadSceneAsync("stage_tutorial_placement", SceneMode::Additive));
  }
};

TEST_F(TutorialStageTest, HasAFreeWayToWhatTheTutorialSetsUpAndNoWayOut) {
  const Vec3 chestsAndEnemy[] = {
      {-97.5f, 0, -317.5f}, {-97.5f, 0, -267.5f}, {-97.5f, 0, -217.5f}, {-100.5f, 0, -222.5f}};
  for (const Vec3& place : chestsAndEnemy) {
    const Path path = Await(Navigation::FindPath(Spawn, place));
    ASSERT_FALSE(path.corners.empty());
    EXPECT_THAT(path.corners.back(), IsNear(place, 0.01f));
    EXPECT_FALSE(Physics::SphereCast({Spawn + Axis::Up, place - Spawn}, 0.8f, glm::distance(place, Spawn), everything));
  }
  EXPECT_EQ(Physics::Raycast({Spawn + Axis::Up, -Axis::Up}, 2, everything).collider->material->Name(), "Stage_Stone");

  const Vec3 behindTheHouses[] = {{-40, 0, 0}, {40, 0, -8}, {40, 0, 80}, {-40, 0, 150}, {40, 0, 150}};
  for (const Vec3& place : behindTheHouses) {
    // Each place is an offset from Spawn: {40, 0, -8} means -60, 0, -378. The path must stay
    // partial, since a complete one would be a way out.
    EXPECT_TRUE(Await(Navigation::FindPath(Spawn, Spawn + place, 8192)).isPartial) << place.x << ", " << place.z;
  }
}

}  // namespace
}  // namespace Qel
