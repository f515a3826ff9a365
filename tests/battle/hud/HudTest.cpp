#include "actor/Actor.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/aim/UIBattleReticle.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/hud/floats/UIFloatPlayerStatus.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/loot/TreasureChest.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "battle/status/StatusKinds.h"
#include "battle/weapons/Weapon.h"
#include "engine/app/Screen.h"
#include "engine/input/Input.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "render/outline/OutlineController.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

TEST(HudRulesTest, ANumberShowsNoMoreThanTheLifeThatCanBeLost) {
  EXPECT_EQ(DamageToShow(100, 800, 1000, 0), 100);
  EXPECT_EQ(DamageToShow(100, 40.5f, 1000, 0), 40);
  EXPECT_EQ(DamageToShow(400, 800, 1000, 0.5f), 300);
  EXPECT_EQ(DamageToShow(400, 500, 1000, 0.5f), 400);
}

TEST(HudRulesTest, WhatIsBehindTheCameraIsMirrored) {
  const Rect area{50, 100, 900, 1700};
  EXPECT_EQ(FollowTransform3DTo2D::FitToEdge({-300, 900, 5}, 1000, area, FollowTransform3DTo2D::Edge::Nearest),
            Vec2(50, 900));
  EXPECT_EQ(FollowTransform3DTo2D::FitToEdge({300, 900, -5}, 1000, area, FollowTransform3DTo2D::Edge::Nearest),
            Vec2(700, 100));
  EXPECT_EQ(FollowTransform3DTo2D::FitToEdge({300, 900, -5}, 1000, area, FollowTransform3DTo2D::Edge::Side),
            Vec2(950, 100));
  EXPECT_NEAR(UIBattleDamageDirection::AngleBetween({0, 0, 3}, {10, 0, 5}), -90, 0.01f);
  EXPECT_NEAR(UIBattleDamageDirection::AngleBetween({0, 0, 3}, {10, 0, -5}), 90, 0.01f);
}

TEST(HudRulesTest, AMarkLeavesAControlByTheShortestWayThatStaysOnTheScreen) {
  const Rect area{50, 50, 900, 1800};
  const std::array covered{Rect{700, 0, 300, 800}, Rect{800, 850, 200, 100}};
  EXPECT_EQ(FollowTransform3DTo2D::StepOutOf(covered, {940, 700}, area), Vec2(940, 800));
  EXPECT_EQ(FollowTransform3DTo2D::StepOutOf(covered, {940, 60}, area), Vec2(700, 60));
  EXPECT_EQ(FollowTransform3DTo2D::StepOutOf(covered, {400, 60}, area), Vec2(400, 60));
  EXPECT_EQ(FollowTransform3DTo2D::StepOutOf(covered, {890, 900}, area), Vec2(890, 850)) << "equal ways lead down";
}

// The trial, played through the real pad and deck.
class HudTest : public BattleTest {
 protected:
  HudTest() {
    StartTrial();
    RunFor(1);
  }

  static Cockpit& Viewer() { return *TheBattle().cockpit; }
  static int32_t HeldId() { return ObjectIdOf(Viewer().uiBattleHud->GetAutoAim().Current()); }
  template <class T>
  static size_t CountShown() {
    return Viewer().uiFloatRoot->object->GetAllInChildren<T>().size();
  }
  Ref<PlayerServer> AddRivalAt(const Vec3& offset) {
    const Ref<PlayerServer> rival = AddDummy(Local().GetOwnerPosition() + offset);
    RunFor(1);
    return rival;
  }
};

TEST_F(HudTest, TheAutoAimTurnsToARivalBesideTheReticleAndLetsGoOnceItFalls) {
  const Ref<PlayerServer> rival = AddRivalAt({-1.5f, 0, 7});
  EXPECT_EQ(CountShown<UIFloatPlayerStatus>(), 1u) << "a rival's status shows only after a hit";

  Play("hold MouseRight; wait 0.4");
  EXPECT_EQ(HeldId(), rival->GetObjectId());
  ASSERT_TRUE(RunUntil([] { return CountShown<UIFloatDamage>() > 0; }, 2));
  RunFrames();
  EXPECT_EQ(CountShown<UIFloatPlayerStatus>(), 1u) << "the rival's shows, and the own is beside the reticle";

  ASSERT_TRUE(RunUntil([&] { return rival->IsKnockOut(); }, 30));
  RunFor(0.3f);
  EXPECT_NE(HeldId(), rival->GetObjectId());
  EXPECT_TRUE(Viewer().uiBattleHud->object->FindDeepChild("Kill")->IsActive());
}

TEST_F(HudTest, CandidatesAreChosenByCostOrByDistanceAmongTheKindsAskedFor) {
  const Ref<PlayerServer> ahead = AddRivalAt({0, 0, 8});
  const Ref<PlayerServer> near = AddRivalAt({-2, 0, 4});
  const AimView view = *Viewer().uiBattleHud->View();
  AutoAim aim;
  aim.UpdateAutoAimCandidates(view, std::nullopt);
  EXPECT_EQ(ObjectIdOf(aim.GetHighestPriorityAutoAimTarget({})->aimTarget), ahead->GetObjectId());
  EXPECT_EQ(ObjectIdOf(aim.GetNearestAutoAimTarget({})->aimTarget), near->GetObjectId());
  EXPECT_EQ(aim.GetNearestAutoAimTarget({.includePlayer = false, .includeEnemy = false, .includeDrone = false})->kind,
            AutoAim::Kind::TreasureChest);
}

TEST_F(HudTest, ATargetThatVanishesWhileItIsAimedAtDrawsNoMoreShots) {
  Viewer().Warp(Local().GetOwnerPosition(), FromEuler({0, 180, 0}));
  const Ref<PlayerServer> rival = AddRivalAt({0, 0, -4});
  Play("hold MouseRight; wait 0.6");
  ASSERT_EQ(HeldId(), rival->GetObjectId());

  rival->SetStartPosition(Local().GetOwnerPosition() + Vec3(0, 0, 20));
  RunFor(0.5f);
  int shots = 0;
  Local().onAttack.Add(&Viewer(), [&shots] { ++shots; });
  RunFor(1);
  Local().onAttack.Remove(&Viewer());
  EXPECT_EQ(HeldId(), -1);
  EXPECT_EQ(shots, 0);
  Play("release MouseRight; wait 0.5; hold W; wait 0.3");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Walk);
}

TEST_F(HudTest, NoFloatTakesAFingerAndNoneIsLeftUnderAControl) {
  for (const Vec2& screen : {Vec2(540, 960), Vec2(960, 540)}) {
    Screen::I()->Reshape(screen, {0, 0, screen.x, screen.y});
    for (int yaw = 0; yaw < 360; yaw += 45) {
      Viewer().lookPointEulerAngles = {yaw % 2 == 0 ? -40 : 40, yaw};
      RunFrames(12);
      std::vector<Vec2> marks;
      ForEachEnabled<UIFloatTreasureChest>([&](const UIFloatTreasureChest& mark) {
        if (mark.object->Get<FollowTransform3DTo2D>()->IsScreenOut())
          marks.push_back(mark.Rectangle().ScreenBounds().Center());
      });
      if (marks.size() == 2) EXPECT_GT(glm::distance(marks[0], marks[1]), 60) << "at " << yaw;
      for (const auto& follower : Viewer().uiFloatRoot->object->GetAllInChildren<FollowTransform3DTo2D>()) {
        if (!follower->IsVisible() || !follower->isFittingScreenEdge) continue;
        const Vec2 middle = follower->Rectangle().ScreenBounds().Center();
        ForEachEnabled<FloatKeepOut>([&](const FloatKeepOut& keepOut) {
          if (keepOut.object->Get<FollowTransform3DTo2D>()) return;  // no control, but the great chest's mark
          EXPECT_FALSE(keepOut.Rectangle().ContainsScreenPoint(middle)) << follower->object->name << " at " << yaw;
        });
      }
    }
    const Vec2 plate =
        Viewer().uiFloatRoot->object->GetInChildren<UIFloatPlayerStatus>()->Rectangle().ScreenBounds().Center();
    Input::I()->Feed(FingerEvent{0, TouchPhase::Began, plate});
    RunFrames();
    EXPECT_TRUE(Viewer().uiBattleVirtualPad->IsPressActorPad() || Viewer().uiBattleVirtualPad->IsPressCameraPad());
    Input::I()->ReleaseAll();
  }
}

TEST_F(HudTest, ANoticeThatWasHiddenIsOverOnceItsPlaceShowsAgain) {
  const SceneObject& notice = *Viewer().uiBattleHud->object->FindDeepChild("OwnStatus")->FindChild("Break");
  const auto alpha = [&] { return notice.Get<CanvasGroup>()->Alpha(); };
  Play("hold MouseRight; wait 0.3");
  notice.Get<TweenSet>()->Play();
  RunFrames(2);
  EXPECT_EQ(alpha(), 1);
  Play("release MouseRight; wait 0.5; hold MouseRight; wait 0.3");
  EXPECT_TRUE(notice.IsActive());
  EXPECT_EQ(alpha(), 0);
}

TEST_F(HudTest, TheStatusesOfTeamMatesWhoStandTogetherDoNotOverlap) {
  for (const float x : {-0.4f, 0.4f}) {
    TheBattle().battleClient->GetPlayer(AddRivalAt({x, 0, 8})->GetObjectId())->teamId = Local().teamId;
  }
  RunFor(0.5f);
  std::vector<Rect> plates;
  for (const auto& follower : Viewer().uiFloatRoot->object->GetAllInChildren<FollowTransform3DTo2D>()) {
    if (follower->isStacking && follower->IsVisible()) plates.push_back(follower->Rectangle().ScreenBounds());
  }
  ASSERT_EQ(plates.size(), 2u);
  std::ranges::sort(plates, {}, &Rect::y);
  EXPECT_NEAR(plates[1].Min().y, plates[0].Max().y, 1);
}

TEST_F(HudTest, PressesThatAreTakenAwayUseNothingAndLeaveThePadAlive) {
  const std::function<void()> interruptions[] = {
      [] { Input::I()->ReleaseAll(); },
      [this] {
        Viewer().uiBattleDeck->SetEnable(false, UI::DisableFlag::Tutorial);
        RunFrames();
        Viewer().uiBattleDeck->SetEnable(true, UI::DisableFlag::Tutorial);
      },
  };
  Server().status.stamina.SetValue(float(Server().status.maxStamina.Value()));
  Server().ChargeGangSkill(Server().status.gangSkillPowerMax);
  RunFor(0.3f);
  for (const auto& interrupt : interruptions) {
    for (const char* name : {"Card1", "UIBattleDeck/GangAction", "GangSkill"}) {
      Play(fmt::format(R"(down 0 "{}"; wait 0.5)", name));
      interrupt();
      Play("wait 0.1; up 0; wait 0.3");
      EXPECT_EQ(Server().GetState(), PlayerStateId::Idle) << name;
      EXPECT_FALSE(Viewer().uiBattleVirtualPad->IsPressActorPad()) << name;
    }
  }
  EXPECT_EQ(Server().GetCard(0)->state.Value(), CardState::Standby);
  EXPECT_GE(Server().status.GangSkillPowerRate(), 1);
}

TEST_F(HudTest, TheActionIsExplainedUntilItHasBeenUsedTwiceAndWhatChargesTheSkillSomeTimesMore) {
  const auto isTold = [] { return Viewer().uiBattleDeck->object->FindDeepChild("Tip")->Child(0)->IsActiveSelf(); };
  const auto setCharge = [](float power) { Server().status.gangSkillPower.SetValue(power); };
  RunFor(14);  // the introduction ends
  EXPECT_FALSE(isTold());
  const auto isTellingWhileItStandsStill = [&] {
    setCharge(500);
    return isTold();
  };
  EXPECT_TRUE(RunUntil(isTellingWhileItStandsStill, 6));
  RunFor(1);
  EXPECT_FALSE(isTold()) << "it rises again";

  for (const bool isNew : {true, true, false}) {
    Server().status.stamina.SetValue(float(Server().status.maxStamina.Value()));
    Play(R"(down 0 "UIBattleDeck/GangAction"; wait 0.6)");
    EXPECT_EQ(isTold(), isNew);
    Input::I()->ReleaseAll();
    RunFor(3);
    EXPECT_FALSE(isTold());
  }
  Play(R"(down 0 "UIBattleDeck/GangAction"; wait 0.05; up 0; wait 0.1)");
  EXPECT_TRUE(isTold()) << "that it must be held";
  RunFor(4);
  for (int press = 0; press < 6; ++press) {
    setCharge(0);
    RunFor(0.3f);
    Play(R"(down 0 "GangSkill"; wait 0.2; up 0)");
    EXPECT_EQ(isTold(), press < 5) << press;
    RunFor(4);
    EXPECT_FALSE(isTold());
  }
}

TEST_F(HudTest, TenFingersAllOverTheScreenLeaveNothingBehind) {
  std::string down, up;
  for (int finger = 0; finger < 10; ++finger) {
    down += fmt::format("down {0} {1},{2}; move {0} ~0.03,0.05 0.05; ", finger, 0.1 + 0.2 * (finger % 5),
                        0.07 + 0.2 * (finger / 5));
    up += fmt::format("up {}; ", finger * 3 % 10);
  }
  Play(down + up + "wait 3");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Idle);
  EXPECT_FALSE(Viewer().uiBattleVirtualPad->IsPressCameraPad());
  Play("down 0 0.5,0.12; move 0 ~0,0.06 0.05; wait 0.2");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Walk);
}

TEST_F(HudTest, ARivalAtArmsLengthDoesNotSpinTheCamera) {
  const Ref<PlayerServer> rival = AddRivalAt({0.2f, 0, 0.7f});
  Play("hold MouseRight; wait 1");
  ASSERT_EQ(HeldId(), rival->GetObjectId());
  EXPECT_LT(std::abs(DeltaAngle(0, Viewer().lookPointEulerAngles.y)), 30);
  EXPECT_LT(Viewer().lookPointEulerAngles.x, 24);
}

TEST_F(HudTest, OnlyTheGreatChestAndTheNearestOneAreMarkedAndAimingShootsTheNearest) {
  EXPECT_EQ(CountShown<UIFloatTreasureChest>(), 2u);
  ASSERT_TRUE(Viewer().nearbyChest);
  const int32_t nearest = Viewer().nearbyChest->GetObjectId();
  const auto shows = [&](const char* sign) {
    RunFrames(2);
    bool isShown = false;
    ForEachEnabled<UIFloatTreasureChest>([&](const UIFloatTreasureChest& mark) {
      if (mark.TargetId() == nearest) isShown = mark.object->FindChild(sign)->IsActiveSelf();
    });
    return isShown;
  };
  EXPECT_FALSE(shows("Upper"));
  SceneObject& chest = *Viewer().nearbyChest->object;
  const Vec3 place = chest.Position();
  chest.SetPosition(place + Vec3(0, 4, 0));
  EXPECT_TRUE(shows("Upper")) << "it lies on a roof";
  chest.SetPosition(place);
  EXPECT_FALSE(shows("Behind"));
  Viewer().Warp(TheBattle().lookPoint->Position(), FromEuler({0, 180, 0}));
  EXPECT_TRUE(shows("Behind"));
  const auto marks = Viewer().uiFloatRoot->object->GetAllInChildren<UIFloatTreasureChest>();
  EXPECT_EQ(marks.size(), 2u);
  EXPECT_EQ(
      std::ranges::count_if(marks, [](const auto& mark) { return mark->object->FindChild("Behind")->IsActiveSelf(); }),
      1);
  Viewer().Warp(TheBattle().lookPoint->Position(), {});

  AimView view = *Viewer().uiBattleHud->View();
  view.ray.direction = Normalized(place + Vec3(0, 0.5f, 0) + Viewer().nearbyChest->GetBadgeOffset() - view.ray.origin);
  EXPECT_FALSE(view.IsCovered(Viewer().nearbyChest));
  const Ref<SceneObject> wall = Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [3, 9, 3]}}})"));
  wall->SetPosition(Lerp(Local().GetOwnerPosition(), place, 0.5f));
  RunFrames(2);
  EXPECT_TRUE(view.IsCovered(Viewer().nearbyChest)) << "the reticle is on its mark, but a wall stands between";
  const Vec3 low = place + Vec3(0, 0.2f, -0.6f);
  EXPECT_FALSE(view.PointToShootAt(Viewer().nearbyChest, low));
  wall->SetPosition(place + Vec3(0, -3.5f, -2.6f));
  RunFrames(2);
  EXPECT_FALSE(view.IsCovered(Viewer().nearbyChest));
  EXPECT_GT(view.PointToShootAt(Viewer().nearbyChest, low).value_or(Vec3()).y, 1) << "above the wall";
  Destroy(wall);

  Play("hold MouseRight");
  EXPECT_TRUE(RunUntil([&] { return CountShown<UIFloatDamage>() > 0; }, 2));
  EXPECT_EQ(HeldId(), nearest);
  Play("release MouseRight");

  for (const Ref<TreasureChestClient>& each : TheBattle().battleClient->treasureChests) {
    if (!each->IsGreatTreasureChest()) each->object->SetPosition(each->object->Position() + Vec3(0, 0, 100));
  }
  RunFrames(2);
  EXPECT_FALSE(Viewer().nearbyChest);
  TheBattle().battleServer->GetGreatTreasureChest()->hp = 0;
  EXPECT_TRUE(RunUntil([] { return bool(Viewer().nearbyChest); }, 1)) << "without the great chest it shows the way";
}

TEST_F(HudTest, ARivalAtArmsLengthTakesTheAimFromAChest) {
  Play("down 0 0.5,0.2; wait 1");
  const int32_t chest = HeldId();
  ASSERT_NE(chest, -1);
  const Ref<PlayerServer> rival = AddRivalAt({-0.9f, 0, 1.6f});
  EXPECT_EQ(HeldId(), rival->GetObjectId());
}

TEST_F(HudTest, ARivalWhoShootsFromTheEdgeOfTheScreenTakesTheFirstAimFromAChest) {
  const Ref<PlayerServer> rival = AddRivalAt({-5, 0, 20});
  const auto first = [] { return ObjectIdOf(Viewer().uiBattleHud->ChooseFirstTarget()); };
  const int32_t chest = first();
  ASSERT_NE(chest, rival->GetObjectId());
  Viewer().GetOrAddOutlineDisplayInfo(rival->GetObjectId()).forceVisibleDuration = 3;
  EXPECT_EQ(first(), rival->GetObjectId());
}

TEST_F(HudTest, AnAimThatIsHeldThroughAGangActionKeepsItsTargetUnlessThePlayerTurnsToAnother) {
  AccountManager::I()->config.input.isAutoAttack = false;
  const Vec3 start = Local().GetOwnerPosition();
  const auto heldByNewAim = [&] {
    Play("release MouseRight; wait 0.3");
    Local().SetStartPosition(start);
    Viewer().Warp(start, {});
    Play("wait 0.3; hold MouseRight; wait 0.4");
    return HeldId();
  };
  const auto heldAfterAction = [&](const std::string& charge) {
    Server().status.stamina.SetValue(float(Server().status.maxStamina.Value()));
    Play("hold Q; " + charge + "; release Q; wait 0.1");
    EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Aim; }, 4));
    RunFrames(3);
    return HeldId();
  };
  const int32_t rival = AddRivalAt({-5, 0, 20})->GetObjectId();
  const int32_t chest = heldByNewAim();
  ASSERT_TRUE(chest != -1 && chest != rival);
  Viewer().GetOrAddOutlineDisplayInfo(rival).forceVisibleDuration = 30;
  EXPECT_EQ(heldAfterAction("wait 0.2"), chest) << "too short a charge";
  EXPECT_EQ(heldAfterAction("wait 0.8"), chest);
  EXPECT_EQ(heldByNewAim(), rival);
  const int32_t other = AddRivalAt({2, 0, 20})->GetObjectId();
  EXPECT_EQ(heldAfterAction("wait 0.2"), rival);
  EXPECT_EQ(heldAfterAction("wait 0.1; mouse 90 0 0.1"), other);
}

TEST_F(HudTest, WhoChangesSidesWhileTheirBodyIsHiddenComesBackWithTheFriendsOutline) {
  const Ref<PlayerServer> rival = AddRivalAt({0, 0, 7});
  const Ref<PlayerClient> shown = TheBattle().battleClient->GetPlayer(rival->GetObjectId());
  const auto outlineColor = [&] {
    const OutlineRenderInfo* outline =
        TheBattle().outlineController->GetRenderInfo(shown->actor->MergedSkinnedMeshRenderer);
    return outline ? outline->color : Color();
  };
  Viewer().GetOrAddOutlineDisplayInfo(rival->GetObjectId()).forceVisibleDuration = 3;
  RunFrames(2);
  ASSERT_EQ(outlineColor(), BattleParams().common.outlineColorOtherTeam);

  shown->actor->SetRendererEnable(false, /*includeWeapon=*/true);  // as a giant's own body is
  shown->teamId = Local().teamId;
  shown->OnChangeCockpitTargetPlayer();
  shown->actor->SetRendererEnable(true, /*includeWeapon=*/true);
  RunFrames(2);
  EXPECT_EQ(outlineColor(), BattleParams().common.outlineColorFriend);
}

TEST_F(HudTest, ARivalWhomOnlyTheCameraSeesIsCoveredButNotOneWhoLooksOverAWall) {
  const Ref<PlayerServer> rival = AddRivalAt({0, 0, 7});
  const Vec3 feet = rival->GetOwnerPosition();
  const auto isCovered = [&] {
    AimView view = *Viewer().uiBattleHud->View();
    view.ray.direction = Normalized(feet + Vec3(0, 1.5f, 0) - view.ray.origin);
    ReticleTargets targets;
    targets.Search(view);
    return targets.IsCovered();
  };
  EXPECT_FALSE(isCovered());
  const Ref<SceneObject> wall =
      Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [12, 2.8, 0.2]}}})"));
  wall->SetPosition(feet + Vec3(0, 0.2f, -5));
  RunFrames(2);
  EXPECT_TRUE(isCovered());
  int32_t& team = TheBattle().battleClient->GetPlayer(rival->GetObjectId())->teamId;
  const int32_t own = std::exchange(team, Local().teamId);
  EXPECT_FALSE(isCovered()) << "nobody means to shoot at a team mate";
  team = own;
  wall->SetPosition(feet + Vec3(0, 2, -0.6f));
  RunFrames(2);
  EXPECT_FALSE(isCovered()) << "the wall hides him from the camera as well";
  wall->SetPosition(feet - Vec3(0, 0, 0.6f));
  RunFrames(2);
  EXPECT_FALSE(isCovered()) << "his head can be hit";
}

TEST_F(HudTest, ATeamMateInTheLineOfFireHoldsIt) {
  const Ref<PlayerServer> rival = AddRivalAt({0, 0, 9});
  const Ref<PlayerServer> mate = AddRivalAt({-5, 0, 9});
  const Ref<PlayerClient> shownMate = TheBattle().battleClient->GetPlayer(mate->GetObjectId());
  shownMate->teamId = Local().teamId;
  ReticleTargets targets;
  const auto lookAt = [&](const PlayerServer& target) {
    AimView view = *Viewer().uiBattleHud->View();
    view.ray.direction = Normalized(target.GetAimTargetPosition() - view.ray.origin);
    targets.Search(view);
    return targets.AttackTarget();
  };
  EXPECT_EQ(ObjectIdOf(lookAt(*rival)), rival->GetObjectId());
  EXPECT_FALSE(lookAt(*mate));
  EXPECT_FALSE(targets.IsCovered());
  mate->SetStartPosition(Local().GetOwnerPosition() + Vec3(0, 0, 5));
  RunFor(1);
  EXPECT_FALSE(lookAt(*rival));
  EXPECT_TRUE(targets.IsCovered());
}

TEST_F(HudTest, TheReticleTellsHowFarARivalStandsBeyondTheRange) {
  const Ref<PlayerServer> rival = AddRivalAt({-5, 0, 12});
  const auto beyondRange = [&] {
    RunFrames(2);
    AimView view = *Viewer().uiBattleHud->View();
    view.ray.direction = Normalized(rival->GetAimTargetPosition() - view.ray.origin);
    return view.MetresBeyondRange();
  };
  EXPECT_EQ(beyondRange(), 0);
  const float range = Local().status.CurrentWeapon()->Range();
  rival->SetStartPosition(Local().GetOwnerPosition() + Vec3(-5, 0, range + 12));
  RunFor(1);
  EXPECT_NEAR(beyondRange(), 12, 1);
  Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [12, 9, 0.2]}}})"))
      ->SetPosition(rival->GetOwnerPosition() - Vec3(0, 0, 1));
  EXPECT_EQ(beyondRange(), 0) << "a wall hides him";
}

TEST_F(HudTest, ALampPostHidesNobodyFromTheCameraButCoversHimFromThePlayer) {
  const Ref<PlayerServer> rival = AddRivalAt({0, 0, 7});
  const Vec3 chest = rival->GetAimTargetPosition();
  const Ref<SceneObject> post =
      Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [0.2, 9, 0.2]}}})"));
  const auto look = [&] {
    AimView view = *Viewer().uiBattleHud->View();
    view.ray.direction = Normalized(chest - view.ray.origin);
    return view;
  };
  post->SetPosition(Lerp(look().ray.origin, chest, 0.2f));
  RunFrames(2);
  ReticleTargets targets;
  targets.Search(look());
  ASSERT_TRUE(targets.Nearest());
  EXPECT_EQ(ObjectIdOf(targets.Nearest()->aimTarget), rival->GetObjectId());

  const auto isCovered = [&] {
    AutoAim aim;
    aim.Step(look(), {.isAllowAutoAim = true}, 0.1f);
    return aim.MissesCoveredRival();
  };
  EXPECT_FALSE(isCovered());
  post->SetPosition(Lerp(Local().HeadPosition(), chest, 0.5f));
  RunFrames(2);
  EXPECT_TRUE(isCovered());
}

TEST_F(HudTest, TheMarkForACoveredTargetDoesNotFlashAsTheReticleSweepsOverOne) {
  Play("hold MouseRight; wait 0.4");
  const Ref<UIBattleReticle> reticle = Viewer().uiBattleHud->object->GetInChildren<UIBattleReticle>();
  const auto isMarked = [&](bool isCovered) {
    reticle->ShowMarks(false, 0, isCovered, 0.15f);
    return reticle->object->FindDeepChild("Covered")->IsActiveSelf();
  };
  EXPECT_FALSE(isMarked(true));
  EXPECT_FALSE(isMarked(false));
  EXPECT_FALSE(isMarked(true));
  EXPECT_TRUE(isMarked(true));
  EXPECT_FALSE(isMarked(false));
}

TEST_F(HudTest, WithoutAutoAimNothingIsHeldAndAWallHidesATarget) {
  AddRivalAt({-1.5f, 0, 7});
  Config::Input& settings = AccountManager::I()->config.input;
  settings.isAllowAutoAim = settings.isAllowStartingAutoAim = false;
  Play("hold MouseRight; wait 0.6");
  EXPECT_EQ(HeldId(), -1);

  Play("release MouseRight; wait 0.5");
  settings.isAllowAutoAim = settings.isAllowStartingAutoAim = true;
  Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [12, 8, 0.4]}}})"))
      ->SetPosition(Local().GetOwnerPosition() + Vec3(0, 0, 4));
  Play("hold MouseRight; wait 0.6");
  EXPECT_EQ(HeldId(), -1);
  const ReticleTarget* nearest = Viewer().uiBattleHud->GetNearestReticleAttackTargetOrWall();
  ASSERT_TRUE(nearest);
  EXPECT_FALSE(nearest->aimTarget);
}

TEST_F(HudTest, NumbersAreLimitedAndReused) {
  const int32_t viewer = Local().GetObjectId();
  const PlayerClient& rival = *TheBattle().battleClient->GetPlayer(AddRivalAt({0, 0, 7})->GetObjectId());
  const AttackParam pellets{.ownerObjectId = viewer, .hitNum = 30, .finalPower = 300};
  for (int round = 0; round < 2; ++round) {
    Viewer().ShowDamageNumbers(rival, pellets, 300);
    EXPECT_EQ(CountShown<UIFloatDamage>(), UIFloatDamage::MaxConcurrentCount);
    RunFor(1);
    EXPECT_EQ(CountShown<UIFloatDamage>(), 0u);
  }
  EXPECT_EQ(Viewer().uiFloatRoot->object->GetAllInChildren<UIFloatDamage>(Inactive::Include).size(),
            UIFloatDamage::MaxConcurrentCount);

  for (int hit = 0; hit < 20; ++hit) {
    Viewer().ShowDamageNumbers(rival, {.ownerObjectId = viewer, .finalPower = 10}, 10);
    RunFor(0.05f);
  }
  EXPECT_LE(CountShown<UIFloatDamage>(), 6u) << "a stream of hits must not bury its victim";
  RunFor(1);

  for (int hit = 0; hit < 4; ++hit) {
    Viewer().ShowDamageNumbers(Local(), {.ownerObjectId = 999, .hitNum = 3, .finalPower = 30}, 30);
    RunFor(0.1f);
  }
  const auto own = Viewer().uiFloatRoot->object->GetAllInChildren<UIFloatDamage>();
  ASSERT_EQ(own.size(), 1u) << "what the viewer takes adds up";
  EXPECT_EQ(own.front()->object->GetInChildren<Text>()->GetText(), "120");
}

TEST_F(HudTest, OnlyTheArrowToWhoeverHurtsMostIsLarge) {
  const Ref<SceneObject> one = AddRivalAt({-3, 0, 8})->object, other = AddRivalAt({3, 0, 8})->object;
  const auto hit = [this](const Ref<SceneObject>& attacker, int32_t damage) {
    UIBattleDamageDirection::Spawn(*Viewer().uiFloatRoot, attacker, Local().object, damage);
    RunFrames(2);
    std::vector<float> sizes;
    for (const auto& arrow : Viewer().uiFloatRoot->object->GetAllInChildren<UIBattleDamageDirection>())
      sizes.push_back(arrow->object->FindDeepChild("Arrow")->LocalScale().x);
    return sizes;  // the last hit comes last
  };
  hit(one, 20);
  auto sizes = hit(other, 25);
  ASSERT_EQ(sizes.size(), 2u);
  EXPECT_GT(sizes[0], sizes[1]) << "nearly equal attackers must not take turns";
  sizes = hit(other, 25);
  ASSERT_EQ(sizes.size(), 2u);
  EXPECT_LT(sizes[0], sizes[1]);
}

TEST_F(HudTest, ACardIsUsedByKeyAndBySlideButNotWhenDraggedAway) {
  const auto isInUse = [](int32_t slot) { return Server().GetCard(slot)->state.Value() == CardState::InUse; };
  Play(R"(drag "Card1" ~-0.3,0; wait 0.3)");
  EXPECT_FALSE(isInUse(0));

  Play("key Digit1; wait 0.3");
  EXPECT_TRUE(isInUse(0));

  ASSERT_TRUE(RunUntil([] { return !Viewer().uiBattleDeck->IsDelay(); }));
  Play(R"(wait 0.1; drag "Card4" ~0,0.12; wait 0.3)");
  EXPECT_TRUE(isInUse(3));

  Play("wait 1; hold Digit2; release Digit2; hold Digit3; release Digit3; wait 1");
  EXPECT_TRUE(isInUse(1) && isInUse(2)) << "one right after the other";
}

TEST_F(HudTest, CardsAndTheActionWorkWhileThePlayerAimsAndPressesThatComeALittleEarlyWait) {
  const auto wasUsed = [](int32_t slot) { return Server().GetCard(slot)->state.Value() != CardState::Standby; };
  Play("hold MouseRight; wait 1; hold Digit1; hold Digit3; wait 0.05; release Digit1; release Digit3; wait 1");
  EXPECT_TRUE(wasUsed(0) && wasUsed(2)) << "two quick presses that overlap";
  EXPECT_EQ(Local().GetState(), PlayerStateId::Aim);
  ASSERT_TRUE(RunUntil([] { return !Viewer().uiBattleDeck->IsDelay(); }));

  const auto pressWhileLockedFor = [this](float seconds, const std::string& keys) {
    Server().flag.isCanAttack.SetValue(false);
    RunFor(0.3f);
    Play(keys);
    RunFor(seconds);
    Server().flag.isCanAttack.SetValue(true);
    RunFor(0.3f);
  };
  pressWhileLockedFor(0.8f, "key Digit4");
  EXPECT_FALSE(wasUsed(3)) << "the press has lapsed";
  pressWhileLockedFor(0.2f, "hold Digit4; release Digit4; hold Digit2; release Digit2");
  RunFor(1);
  EXPECT_TRUE(wasUsed(3) && wasUsed(1)) << "one waits for the other's delay";

  Play("wait 1; hold Q; wait 0.5");
  EXPECT_EQ(Local().GetState(), PlayerStateId::GangActionCharging);
}

TEST_F(HudTest, AfterTheLandingThePadSaysThatNobodyCanFireYetAndAHeldAimBeginsOnceTheyCan) {
  const auto isSaid = [] { return Viewer().uiBattleVirtualPad->object->FindDeepChild("NotYet")->IsActive(); };
  EXPECT_FALSE(isSaid());
  Local().takeOffTime = TheBattle().Time();
  Server().flag.isCanAttack.SetValue(false);
  Play("hold MouseRight; wait 1");
  EXPECT_TRUE(isSaid());
  EXPECT_NE(Local().GetState(), PlayerStateId::Aim);

  Server().flag.isCanAttack.SetValue(true);
  RunFor(0.3f);
  EXPECT_FALSE(isSaid());
  EXPECT_EQ(Local().GetState(), PlayerStateId::Aim);
}

TEST_F(HudTest, TheCallerAnnouncesOnlyTheLowestMarkThatWasPassedInTimeAndNothingOutdated) {
  UIBattleAnnounce& announce = *Viewer().uiBattleAnnounce;
  const auto said = [&] {
    RunFrames(2);
    const Ref<SceneObject> caller = announce.object->FindChild("Caller");
    std::string words;
    for (const Ref<Text>& text : caller->GetAllInChildren<Text>())
      words += text->object->name == "Line" ? text->GetText() : "";
    announce.Clear(UIBattleAnnounce::Type::LiveGang);
    return words;
  };
  for (const auto& [to, words] : {std::pair(25.0f, "30秒"), std::pair(10.0f, ""), std::pair(119.5f, "2分")}) {
    announce.ApplyTimeOfRobberyPhase(200);
    announce.ApplyTimeOfRobberyPhase(to);
    EXPECT_EQ(said(), words);
  }
  announce.ApplyLivingGangNum(11);
  announce.ApplyLivingGangNum(4);
  EXPECT_EQ(said(), "5");

  announce.Explain(TextUIBattle::EXPLAIN_DRONES);
  announce.RequestMessageGreatTreasureChestDamage();
  RunFor(2);
  announce.ApplyLivingGangNum(3);
  announce.ApplyLivingGangNum(2);
  RunFor(1.2f);
  EXPECT_EQ(said(), "2") << "a number waits for no explanation, and the older one is dropped";

  announce.ApplyTimeOfRobberyPhase(20);
  announce.Explain(TextUIBattle::EXPLAIN_DRONES);
  announce.ApplyTimeOfRobberyPhase(10);
  announce.ApplyLivingGangNum(1);
  RunFrames(2);
  EXPECT_FALSE(announce.IsShowing(UIBattleAnnounce::Type::LiveGang)) << "the end of a match is no time for lessons";

  announce.ApplyTimeOfRobberyPhase(200);
  announce.Explain(TextUIBattle::EXPLAIN_DRONES);
  EXPECT_EQ(said(), TextOf(TextUIBattle::EXPLAIN_DRONES)) << "it was cut short and put off, so it is still to be told";

  Server().statusEffects.Add(Battle::MakeStatusEffect(Server(), Game::Skill::Id::Diarrhea, 6, {0, 0.02f, 1}));
  RunFor(0.5f);
  EXPECT_EQ(said(), TextOf(TextUIBattle::EXPLAIN_LEAK));
}

}  // namespace
}  // namespace Qel
