/*
 * Checks the pieces of a stage that steer play: the table of tactical positions, the areas that
 * draw gold, a trigger's list of hits, the wall normal for a gimmick and the ride of a bus.
 * MakeChecker supplies the trigger for the two tests that need one. The test of the trigger's list
 * runs physics steps after each change and the bus test runs frames, while the others ask right
 * after setting things up.
 */
#include "battle/stage/BusController.h"
#include "battle/stage/CollisionChecker.h"
#include "battle/stage/SpawnAreas.h"
#include "battle/stage/StageGimmicks.h"
#include "battle/stage/StageSettings.h"
#include "core/game/Layers.h"
#include "engine/animation/Spline.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

class StageTest : public PhysicsTest {
 protected:
  static Ref<CollisionChecker> MakeChecker(int layer, std::string checkedLayer) {
    const Ref<BoxCollider> trigger = Make<BoxCollider>({}, "Trigger");
    trigger->SetSize({4, 2, 4});
    trigger->SetTrigger(true);
    trigger->object->SetLayer(layer);
    const Ref<CollisionChecker> checker = trigger->object->Add<CollisionChecker>();
    checker->checkLayerNames = {std::move(checkedLayer)};
    // The names are replaced after the component was added, so they have to be applied by hand.
    checker->ApplyCheckLayer();
    return checker;
  }
};

// The table has 4 x 4 cells of 5 m, counted from the corner (-10, -10). Index 1 * 4 + 2 is one
// cell along x and two along z, hence (-5, 0), and it holds a place on each of two floors 3 m
// apart.
TEST_F(StageTest, TheBestTacticalPositionIsTheSafestWithinRangeOnTheSameFloor) {
  const AssetRef<StageSettings> settings = MakeAsset<StageSettings>();
  settings->size = 20;
  settings->tpBaseLayer.resize(16);
  settings->tpUnderLayer.resize(16);
  settings->tpBaseLayer[0] = {{-10, 0, -10}, 0, 9};
  settings->tpBaseLayer[1 * 4 + 2] = {{-5, 3, 0}, 0, 5};
  settings->tpUnderLayer[1 * 4 + 2] = {{-5, 0, 0}, 0, 2};
  // The lower place is exactly 5 m away, so the range includes its limit. The upper one has the
  // higher score but lies 3 m above.
  EXPECT_EQ(settings->GetBestTacticalPosition({0, 0, 0}, 5).score, 2);
  EXPECT_EQ(settings->GetBestTacticalPosition({0, 3.4f, 0}, 5).score, 5);
  EXPECT_EQ(settings->GetBestTacticalPosition({-9, 0, -9}, 100).score, 9);
  EXPECT_EQ(settings->GetBestTacticalPosition({0, 0, 0}, 4.9f), StageSettings::invalidPosition);
  // Half a metre above the lower place is already off its floor, while the 0.4 m above the upper
  // place in the second query still counts.
  EXPECT_EQ(settings->GetBestTacticalPosition({0, 0.5f, 0}, 10), StageSettings::invalidPosition);
}

TEST_F(StageTest, AnAreaDrawsItsGoldOnceAndItsPlacesWithinItsTurnedBox) {
  const Ref<ItemSpawnArea> area = Make<ItemSpawnArea>({10, 1, 0});
  area->object->SetRotation(FromEuler({0, 90, 0}));
  area->object->SetLocalScale({8, 9, 2});
  area->minSpawnNum = 3;
  const int gold = area->GoldValue();
  EXPECT_EQ(gold % 50, 0);
  for (int i = 0; i < 50; ++i) {
    // The quarter turn lays the x scale of 8 along z, which gives half sizes of 1 and 4. The y
    // scale of 9 must have no effect on the height. The extra 0.001 allows for rounding.
    EXPECT_TRUE((Bounds{{10, 1, 0}, {1.001f, 0.001f, 4.001f}}).Contains(area->DrawPose().position));
    EXPECT_EQ(area->GoldValue(), gold);
    EXPECT_EQ(area->DrawSpawnNum(), 3);
  }
}

TEST_F(StageTest, AnItemSearchTriggerListsGoldOnceEvenIfItWasSwitchedOffInside) {
  const Ref<CollisionChecker> checker = MakeChecker(Game::LayerItemSearch, "Item");
  const Ref<SphereCollider> gold = Make<SphereCollider>({}, "Gold");
  gold->object->SetLayer(Game::LayerItem);
  // This one stays inside throughout. If its layer counted, IsEnter would stay true while the gold
  // is off.
  Make<SphereCollider>({}, "Player")->object->SetLayer(Game::LayerPlayer);
  for (const bool isOn : {true, false, true}) {
    gold->SetEnabled(isOn);
    RunSteps(2);
    EXPECT_EQ(checker->IsEnter(), isOn);
  }
  EXPECT_EQ(checker->HitColliders().size(), 1u);
  gold->object->SetPosition({9, 0, 0});
  RunSteps(2);
  EXPECT_FALSE(checker->IsEnter());
}

TEST_F(StageTest, AGimmickIsApproachedFromBothSidesButOnlyHeadOn) {
  const Ref<CollisionChecker> checker = MakeChecker(Game::LayerBattleArea, "Player");
  const Ref<StageGimmickGetOverLong> gimmick = checker->object->Add<StageGimmickGetOverLong>();
  gimmick->collision = checker;
  const Ref<SphereCollider> player = Make<SphereCollider>({});
  const auto normalFor = [&](float z, float yaw) {
    player->object->SetPose({0, 0, z}, FromEuler({0, yaw, 0}));
    return gimmick->ApproachedWallNormal(*player, player->object->Forward());
  };
  // The normal points back at the player from either side. A yaw of 30 is accepted, and 190 is
  // only 10 degrees off the way back, but 46 is too oblique. In the last case the player looks
  // away from the wall.
  EXPECT_THAT(normalFor(-1, 30), testing::Optional(IsNear(-Axis::Forward, 1e-3f)));
  EXPECT_THAT(normalFor(1, 190), testing::Optional(IsNear(Axis::Forward, 1e-3f)));
  EXPECT_FALSE(normalFor(-1, 46));
  EXPECT_FALSE(normalFor(1, 0));
}

TEST_F(StageTest, ABusBrakesForACornerAndIsAtTheSamePlaceAtEveryFrameRateAndInAReplay) {
  const Ref<Spline> route = SceneObject::Create("Route")->Add<Spline>();
  route->SetPoints({{0, 0, 0}, {0, 0, 25}, {0, 0, 30}, {7, 0, 37}, {12, 0, 37}, {100, 0, 37}});
  for (const int rate : {15, 60, 144}) {
    const Ref<BusController> bus = SceneObject::Create("Bus")->Add<BusController>();
    bus->spline = route;
    bus->maxSpeedKPH = 54;
    bus->changeSpeed = true;
    RunFrames(5 * rate, 1.0f / rate);
    // 54 km/h are 15 m/s, or 75 m in five seconds, so at least 2 m must be lost on the way.
    EXPECT_LT(bus->CurDistance(), 15 * 5 - 2);
    EXPECT_NEAR(bus->GetDistanceByTime(5), bus->CurDistance(), 1.5f) << rate;
    // A minute is far more than this route needs, so the bus must stop at the last point instead
    // of running past it.
    bus->SetProgressByTime(60);
    EXPECT_THAT(bus->object->Position(), IsNear(Vec3(100, 0, 37), 0.01f));
  }
}

}  // namespace
}  // namespace Qel
