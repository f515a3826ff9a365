/*
 * Drives the battle map, the bus route lines, the way to a pin and the enemy radar in a running
 * trial battle, and checks what the scene then shows. The fixture starts the trial for each test,
 * and its accessors look up the live cockpit and parts on each call, so nothing goes stale between
 * steps. A test changes something by a tap, a direct call or a packet, mostly lets frames run so
 * that the client follows, and reads transforms and active flags. Only the segment test needs no
 * battle.
 */
#include "battle/cockpit/CockpitBattle.h"
#include "battle/drones/DroneClient.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/hud/match/UIBattleMapIcon.h"
#include "battle/hud/match/UIBusRouteLine.h"
#include "battle/pad/UIBattleVirtualPadEnemyRadar.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/protocol/records/Notices.h"
#include "engine/app/Screen.h"
#include "engine/scene/Search.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "render/indicators/FxNavigationLine.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

TEST(MapRulesTest, SegmentsCrossOnlyBetweenTheirEnds) {
  // The crossing at x = 1 lies within both segments. At x = 5 the second one passes beyond the end
  // at 4, and the last pair is parallel, so both give an empty result.
  EXPECT_EQ(UIBattleMap::LineSegmentsIntersection({0, 0}, {4, 0}, {1, -1}, {1, 1}), Vec2(1, 0));
  EXPECT_FALSE(UIBattleMap::LineSegmentsIntersection({0, 0}, {4, 0}, {5, -1}, {5, 1}));
  EXPECT_FALSE(UIBattleMap::LineSegmentsIntersection({0, 0}, {4, 0}, {0, 1}, {4, 1}));
}

// The map and the radar, in the trial.
class MapTest : public BattleTest {
 protected:
  MapTest() {
    StartTrial();
    RunFor(0.5f);
  }

  static CockpitBattle& Viewer() { return *TheBattle().cockpit.As<CockpitBattle>(); }
  static UIBattleMap& Map() { return *Viewer().uiBattleMap; }
  static SceneObject& Part(std::string_view name) { return *Map().object->FindDeepChild(name); }
  Ref<PlayerClient> AddRivalAt(const Vec3& offset) {
    return TheBattle().battleClient->GetPlayer(AddDummy(Local().GetOwnerPosition() + offset)->GetObjectId());
  }
  // A mate from the lobby, since a solo player sees none on the map.
  Ref<PlayerClient> AddMateAt(const Vec3& offset) {
    // Only the client's objects are edited from here on; the server's dummy keeps its own team.
    const Ref<PlayerClient> mate = AddRivalAt(offset);
    mate->teamId = Local().teamId;
    Local().isSolo = false;
    return mate;
  }
};

TEST_F(MapTest, ATapZoomsOnlyTheSmallMapWhichKeepsAFarFriendAtItsEdge) {
  AddMateAt({0, 0, 70});
  Play(R"(tap "Small/Map"; wait 1)");
  EXPECT_TRUE(Map().IsZoom());
  // The friend stands 70 m ahead, too far for the small map, so its icon should stop about half
  // the window's height above the player's marker.
  const Vec3 way = FindObjectOfType<UIBattleMapFriendIcon>()->object->LocalPosition() - Part("Player").LocalPosition();
  EXPECT_NEAR(way.y, RectTransform::Of(Part("Window")).Size().y / 2, 20);

  Map().SetState(UIBattleMap::State::Large);
  Play(R"(wait 1; tap "Big/Map")");
  EXPECT_FALSE(Map().IsZoom());
  // The scale is 900 units divided by the stage's size for each metre, so 10 m in x give 9000 /
  // size. The height of 5 must not shift x.
  EXPECT_NEAR(Map().Project({10, 5, 0}).x - Map().Project({}).x, 9000 / TheBattle().stageSettings->size, 0.01f);
  Screen::I()->Reshape({960, 540}, {0, 0, 960, 540});
  // No frame runs after the reshape, so the large map has to adapt at once.
  EXPECT_FLOAT_EQ(Part("Big").LocalScale().x, 2.0f / 3);
  Map().SetState(UIBattleMap::State::Mini);
  RunFrames();
  // Nobody has tapped the small map again, so its zoom must have outlived the large map.
  EXPECT_TRUE(Map().IsZoom());
}

TEST_F(MapTest, WithoutAFixedDirectionOnlyTheSmallMapTurnsWithTheCamera) {
  AddMateAt({10, 0, 0});
  // DeltaAngle folds the angle into a signed one, so that 359.95 degrees reads as -0.05 and can be
  // compared with 0.
  const auto angleOf = [](const SceneObject& part) { return DeltaAngle(0, ToEuler(part.Rotation()).z); };
  Viewer().lookPointEulerAngles = {0, 90};
  RunFor(0.7f);
  EXPECT_NEAR(angleOf(Part("Picture")), 0, 0.1f);

  AccountManager::I()->config.ui.mapFixedDirection = false;
  RunFor(0.7f);
  const SceneObject& icon = *FindObjectOfType<UIBattleMapFriendIcon>()->object;
  EXPECT_NEAR(angleOf(Part("Picture")), 90, 3);
  EXPECT_NEAR(angleOf(icon), 0, 0.1f);
  // The camera looks along +x, where the mate stands, so on the turned map he is straight ahead. A
  // y above 0.95 allows about 18 degrees of error.
  EXPECT_GT(Normalized(icon.Position() - Part("Window").Position()).y, 0.95f);

  Map().SetState(UIBattleMap::State::Large);
  RunFor(0.7f);
  EXPECT_NEAR(angleOf(Part("Picture")), 0, 0.1f);
}

TEST_F(MapTest, ThePictureIsThatOfTheAreaEnteredLast) {
  TheBattle().stageSettings->areaMinimaps = {
      {.areaName = "Street"}, {.areaName = "Hall"}, {.areaName = "Vault", .forceZoom = true}};
  const int32_t id = Local().GetObjectId();
  Map().OnPlayerEnterMinimapSwitchingArea(id, "Hall");
  Map().OnPlayerEnterMinimapSwitchingArea(id, "Vault");
  // Another player's entry must change nothing: the forced zoom of "Vault" stays, and leaving it
  // leads back to "Hall". With both left, the first entry, "Street", serves though nobody entered
  // it.
  Map().OnPlayerEnterMinimapSwitchingArea(id + 1, "Hall");
  RunFrames();
  EXPECT_TRUE(Map().IsZoom());
  Map().OnPlayerExitMinimapSwitchingArea(id, "Vault");
  EXPECT_EQ(Map().CurrentAreaMinimap()->areaName, "Hall");
  Map().OnPlayerExitMinimapSwitchingArea(id, "Hall");
  EXPECT_EQ(Map().CurrentAreaMinimap()->areaName, "Street");
}

TEST_F(MapTest, ARouteFillsByItsLengthAndItsBusTurnsRoundGoingDown) {
  UIBusRouteLine& routes = *Part("Routes").Get<UIBusRouteLine>();
  const std::vector<Vec3> path{{0, 0, 0}, {15, 0, 0}, {15, 9, -5}};
  routes.AddMainPathLines(1, path, 2, {1, 0}, "");
  routes.AddSubPathLines(99, path, "");
  routes.SetVisible(true);
  routes.SetMainProgress(0.5f, 3);
  const auto lines = routes.object->GetAllInChildren<UIProgressLine>();
  const auto fillOf = [&](size_t i) {
    return lines[i]->object->FindChild("Front")->Get<FillableGraphic>()->FillAmount();
  };
  ASSERT_EQ(lines.size(), 2u);
  // Length is measured on the ground: 15 + 5 = 20, without the climb of 9. Half of that is 10,
  // which fills 10 / 15 of the first line and none of the second.
  EXPECT_FLOAT_EQ(fillOf(0), 2.0f / 3);
  EXPECT_EQ(fillOf(1), 0);
  // The bus is 10 along the path, and the offset of 1 and the scale of 2 give (10 + 1) * 2 = 22.
  EXPECT_EQ(Part("BusB").LocalPosition(), Vec3(22, 0, 0));
  EXPECT_FALSE(Part("BusA").IsActive());

  routes.SetMainProgress(1, 0);
  routes.SetMainProgress(0, 0);
  // After a fall from 1 to 0 the bus waits at the path's far end, (15 + 1) * 2 = 32 and (-5 + 0) *
  // 2 = -10, mirrored by its x scale.
  EXPECT_EQ(Part("BusB").LocalPosition(), Vec3(32, -10, 0));
  EXPECT_EQ(Part("BusB").FindChild("Bus")->LocalScale().x, -1);
}

TEST_F(MapTest, APinLeadsTheWayUntilItIsReachedOrCleared) {
  const Vec3 goal = Local().GetOwnerPosition() + Vec3(0, 0, 12);
  const auto receivePin = [&] {
    const Packet::MapPinSync pin{.objectId = Local().GetObjectId(), .position = Packet::Pack(goal)};
    TheBattle().battleServer->Link().Send(*Server().connectionId, pin);
    // A line with a single corner shows no way yet, so the wait asks for at least two.
    return RunUntil([] { return Viewer().fxNavigationLine && Viewer().fxNavigationLine->Corners().size() > 1; }, 2);
  };
  ASSERT_TRUE(receivePin());
  EXPECT_TRUE(Part("Pin").IsActive());
  Play(R"(tap "ClearPin"; wait 0.1)");
  EXPECT_FALSE(Part("Pin").IsActive());
  EXPECT_FALSE(Viewer().fxNavigationLine->object->IsActive());

  ASSERT_TRUE(receivePin());
  // Standing 4 m short of the goal already counts as an arrival. The Japanese text below says that
  // the destination has been reached.
  Place(goal - Vec3(0, 0, 4));
  EXPECT_FALSE(Viewer().fxNavigationLine->object->IsActive());
  EXPECT_THAT(ShownText(), ::testing::HasSubstr("目的地に到着しました"));
}

TEST_F(MapTest, AnEnemysIconFlashesWhenItFires) {
  DroneClient& drone = *TheBattle().battleClient->drones.at(0);
  Part("Enemy").Get<UIBattleMapEnemyIcon>()->Setup(drone);
  drone.onAttack();
  // The flash's own flag is read, so the check does not depend on whether a parent is switched on.
  EXPECT_TRUE(Part("Enemy").FindChild("Flash")->IsActiveSelf());
}

TEST_F(MapTest, TheRadarPointsAtRivalsAheadButOnlyOutlinesDrones) {
  const Ref<PlayerClient> ahead = AddRivalAt({2, 0, 8});
  const Ref<PlayerClient> behind = AddRivalAt({0, 0, -7});
  const auto arrowOf = [](const AimTarget& target) -> Ref<SceneObject> {
    for (const auto& item : FindObjectsOfType<UIBattleVirtualPadEnemyRadar>()) {
      if (item->aimTarget.Get() == &target) return item->object;
    }
    return nullptr;
  };
  RunFor(0.5f);
  ASSERT_TRUE(arrowOf(*ahead));
  // A rival to the right, here about 14 degrees, turns the arrow clockwise, which is a negative z
  // angle.
  EXPECT_LT(DeltaAngle(0, ToEuler(arrowOf(*ahead)->LocalRotation()).z), -3);
  EXPECT_FALSE(arrowOf(*behind));
  const Ref<PlayerClient> left = AddRivalAt({-2, 0, 8});
  Screen::I()->Reshape({1280, 720}, Rect::MinMax({}, {1280, 720}));
  RunFor(0.5f);
  ASSERT_TRUE(arrowOf(*left));
  EXPECT_GT(DeltaAngle(0, ToEuler(arrowOf(*left)->LocalRotation()).z), 3) << "though the ring is farther left";

  for (const float x : {-1.0f, 0.0f, 1.0f}) AddRivalAt({x, 0, 5});
  RunFor(0.5f);
  int shown = 0;
  for (const auto& item : FindObjectsOfType<UIBattleVirtualPadEnemyRadar>()) shown += bool(item->aimTarget);
  // Five rivals are now ahead, three of them at about 5 m and two at about 8.2 m. With room for
  // four arrows, one of the far two must lose its own.
  EXPECT_EQ(shown, 4);
  EXPECT_FALSE(arrowOf(*ahead) && arrowOf(*left)) << "of many rivals it shows the nearest";

  const DroneClient& drone = *TheBattle().battleClient->drones.at(0);
  Place(drone.GetOwnerPosition() + Vec3(0, 0, -2));
  EXPECT_TRUE(Viewer().GetOrAddOutlineDisplayInfo(drone.GetObjectId()).isInRadarSight);
  EXPECT_FALSE(arrowOf(drone));
}

}  // namespace
}  // namespace Qel
