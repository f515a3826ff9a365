/*
 * Bakes a walkable mesh from a floor with one wall, puts a navigation line on it and follows where
 * the line ends. The icon at its end serves as the measure, since it has to arrive at the goal.
 * The goal is first a single target, then the best of several banks, and at last one that can't be
 * reached.
 */
#include "engine/navigation/PathMesh.h"
#include "render/indicators/FxNavigationLine.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using NavigationLineTest = EngineTest;

TEST_F(NavigationLineTest, ItLeadsAroundAWallToTheBankWithTheShortestWalk) {
  const auto yard = ParseTemplate(R"({"children": [
    {"components": {"BoxCollider": {"center": [0, -0.5, 0], "size": [30, 1, 30]}}},
    {"components": {"BoxCollider": {"center": [0, 2, 2], "size": [16, 4, 1]}}}]})");
  // The scene below refers to this asset by name, so it must be added first.
  AddAsset("Yard.paths", AsText(BakePathMesh(yard->Root(), {})));
  const Ref<SceneObject> scene = Instantiate(ParseTemplate(R"({
    "components": {"PathSurface": {"mesh": "@Yard.paths"}, "LineRenderer": {},
                   "FxNavigationLine": {"lineRenderer": ".", "iconStart": "Start", "iconEnd": "End"}},
    "children": [{"name": "Start"}, {"name": "End"}, {"name": "BehindTheWall", "position": [0, 0, 5]},
                 {"name": "InTheOpen", "position": [0, 0, -9]}, {"name": "Nowhere", "position": [0, 50, 0]}]})"));
  FxNavigationLine& line = *scene->Get<FxNavigationLine>();
  const Ref<SceneObject> endIcon = scene->FindChild("End");
  const auto awaitEndAt = [&](const char* goal) {
    // A path isn't there at once after a change of goal, and the old one may still be shown, so
    // both its existence and its end are awaited.
    RunUntil([&] {
      return line.PathExists() && glm::distance(endIcon->Position(), scene->FindChild(goal)->Position()) < 0.5f;
    });
  };
  KeepPaceWithTheOutside();

  line.target = scene->FindChild("BehindTheWall");
  awaitEndAt("BehindTheWall");
  // The wall spans x from -8 to 8 between the start and the goal, so a true detour has a corner
  // beyond one of its ends.
  EXPECT_TRUE(std::ranges::any_of(line.Corners(), [](const Vec3& corner) { return std::abs(corner.x) > 8; }));

  // By air the bank behind the wall is nearer, 5 m against 9 m, but the way round the wall is more
  // than 16 m long.
  line.banks = {scene->FindChild("Nowhere"), scene->FindChild("BehindTheWall"), scene->FindChild("InTheOpen")};
  line.ChangeState(FxNavigationLine::State::Bank);
  awaitEndAt("InTheOpen");

  // Only the place 50 m up in the air is left, and no path leads there.
  line.banks.resize(1);
  RunUntil([&] { return !line.PathExists(); });
  EXPECT_FALSE(endIcon->IsActive());
}

}  // namespace
}  // namespace Qel
