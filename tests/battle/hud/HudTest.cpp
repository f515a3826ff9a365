/*
 * Checks the battle HUD at two levels: plain rules for damage numbers and marks at the screen's
 * edge, and a trial in which scripted keys and fingers go through the pad, the deck and the
 * auto-aim. The trial tests place dummies around the local player, let frames pass so that the
 * client catches up with the server, then act and read the cockpit. Where a team mate is needed,
 * the team is changed in the client's copy alone. Held keys last from one script to the next until
 * they are released.
 */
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

// With a last argument of 0 the number is cut to the life left, so 40.5 gives 40. With 0.5, life
// is held at half of 1000: from 800 only 300 can go, and 400 shows as 300. At 500 that hold no
// longer applies, and the full 400 shows.
TEST(HudRulesTest, ANumberShowsNoMoreThanTheLifeThatCanBeLost) {
  EXPECT_EQ(DamageToShow(100, 800, 1000, 0), 100);
  EXPECT_EQ(DamageToShow(100, 40.5f, 1000, 0), 40);
  EXPECT_EQ(DamageToShow(400, 800, 1000, 0.5f), 300);
  EXPECT_EQ(DamageToShow(400, 500, 1000, 0.5f), 400);
}

// The area spans x 50 to 950 and y 100 to 1800, and z is the depth. In front, x -300 is clamped to
// 50. Behind, x 300 is mirrored in the width of 1000 to 700 and the mark drops to the lower edge;
// Side pushes it on to 950. The angle flips likewise, from -90 to 90.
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

// From (940, 700) the right edge is nearest, 60 away, but 1000 lies outside the area, so the mark
// goes up 100 to 800. From (940, 60) right and down both leave the area, and 240 to the left beats
// 740 up.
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
    // Hidden children are left out, so floats that wait for reuse don't count.
    return Viewer().uiFloatRoot->object->GetAllInChildren<T>().size();
  }
  // The offset runs along the world's axes, not the player's view; at yaw 0 positive z is ahead.
  // The second of frames gives the client its copy, which tests fetch by the same object id.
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
  // One rival is straight ahead at 8, the other some 27 degrees aside at about 4.5, so the two
  // rankings must disagree. The huge limit keeps the reticle's size from ruling out either.
  constexpr float WholeScreen = 5000;
  aim.UpdateAutoAimCandidates(view, WholeScreen);
  EXPECT_EQ(ObjectIdOf(aim.GetHighestPriorityAutoAimTarget({})->aimTarget), ahead->GetObjectId());
  EXPECT_EQ(ObjectIdOf(aim.GetNearestAutoAimTarget({})->aimTarget), near->GetObjectId());
  EXPECT_EQ(aim.GetNearestAutoAimTarget({.includePlayer = false, .includeEnemy = false, .includeDrone = false})->kind,
            AutoAim::Kind::TreasureChest);
}

TEST_F(HudTest, ATargetThatVanishesWhileItIsAimedAtDrawsNoMoreShots) {
  // Turned round, the viewer has the rival at z -4 in front and, after its move to z 20, behind.
  Viewer().Warp(Local().GetOwnerPosition(), FromEuler({0, 180, 0}));
  const Ref<PlayerServer> rival = AddRivalAt({0, 0, -4});
  Play("hold MouseRight; wait 0.6");
  ASSERT_EQ(HeldId(), rival->GetObjectId());

  rival->SetStartPosition(Local().GetOwnerPosition() + Vec3(0, 0, 20));
  RunFor(0.5f);
  int shots = 0;
  Local().onAttack.Add(&Viewer(), [&shots] { ++shots; });
  RunFor(1);
  // The handler refers to the local count, so it has to go before the test returns.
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
      // Multiples of 90 are even and give -40, the yaws between them are odd and give 40, so the
      // eight turns cover both pitches.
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
    // A finger on the middle of the plate must reach a pad beneath it, whichever that is in this
    // layout. ReleaseAll keeps the finger from lasting into the next screen shape.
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
  // The notice is started by hand and its place is hidden while it plays. When the place shows
  // again the object is active, but it must not go on from alpha 1.
  notice.Get<TweenSet>()->Play();
  RunFrames(2);
  EXPECT_EQ(alpha(), 1);
  Play("release MouseRight; wait 0.5; hold MouseRight; wait 0.3");
  EXPECT_TRUE(notice.IsActive());
  EXPECT_EQ(alpha(), 0);
}

TEST_F(HudTest, TheStatusesOfTeamMatesWhoStandTogetherDoNotOverlap) {
  // Two mates 0.8 apart at a distance of 8 would have plates on top of each other. With stacking,
  // after the sort by y, the top of the lower plate must meet the bottom of the upper one within a
  // pixel.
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
  // Both ways end a press without the finger being lifted. The frame between off and on lets the
  // deck run once while it is disabled.
  const std::function<void()> interruptions[] = {
      [] { Input::I()->ReleaseAll(); },
      [this] {
        Viewer().uiBattleDeck->SetEnable(false, UI::DisableFlag::Tutorial);
        RunFrames();
        Viewer().uiBattleDeck->SetEnable(true, UI::DisableFlag::Tutorial);
      },
  };
  // Stamina and skill power are filled so that a press that went through would have an effect. The
  // checks at the end find the card and the power unspent.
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

TEST_F(HudTest, TenFingersAllOverTheScreenLeaveNothingBehind) {
  std::string down, up;
  for (int finger = 0; finger < 10; ++finger) {
    down += fmt::format("down {0} {1},{2}; move {0} ~0.03,0.05 0.05; ", finger, 0.1 + 0.2 * (finger % 5),
                        0.07 + 0.2 * (finger / 5));
    // As 3 and 10 share no factor, each finger is named once, in the order 0, 3, 6, 9, 2 and so
    // on, which is not the order in which they came down.
    up += fmt::format("up {}; ", finger * 3 % 10);
  }
  Play(down + up + "wait 3");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Idle);
  EXPECT_FALSE(Viewer().uiBattleVirtualPad->IsPressCameraPad());
  Play("down 0 0.5,0.12; move 0 ~0,0.06 0.05; wait 0.2");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Walk);
}

TEST_F(HudTest, ARivalAtArmsLengthDoesNotSpinTheCamera) {
  // The rival stands about 16 degrees to the side, so a turn of less than 30 is enough, though
  // this near a small step changes the angle a lot. DeltaAngle makes 350 count as -10.
  const Ref<PlayerServer> rival = AddRivalAt({0.2f, 0, 0.7f});
  Play("hold MouseRight; wait 1");
  ASSERT_EQ(HeldId(), rival->GetObjectId());
  EXPECT_LT(std::abs(DeltaAngle(0, Viewer().lookPointEulerAngles.y)), 30);
  EXPECT_LT(Viewer().lookPointEulerAngles.x, 24);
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

  // The order matters: the side changes and is announced while the renderer is off, so the new
  // colour has to be in place when the body returns.
  shown->actor->SetRendererEnable(false, /*includeWeapon=*/true);  // as a giant's own body is
  shown->teamId = Local().teamId;
  shown->OnChangeCockpitTargetPlayer();
  shown->actor->SetRendererEnable(true, /*includeWeapon=*/true);
  RunFrames(2);
  EXPECT_EQ(outlineColor(), BattleParams().common.outlineColorFriend);
}

TEST_F(HudTest, ATeamMateUnderTheReticleIsShotAtButNeverHeld) {
  const Ref<PlayerServer> mate = AddRivalAt({0, 0, 7});
  TheBattle().battleClient->GetPlayer(mate->GetObjectId())->teamId = Local().teamId;
  AimView view = *Viewer().uiBattleHud->View();
  view.ray.direction = Normalized(mate->GetAimTargetPosition() - view.ray.origin);
  ReticleTargets targets;
  targets.Search(view);
  EXPECT_EQ(ObjectIdOf(targets.AttackTarget()), mate->GetObjectId());
  Play("hold MouseRight; wait 0.6");
  EXPECT_NE(HeldId(), mate->GetObjectId());
}

TEST_F(HudTest, WithoutAutoAimNothingIsHeldAndAWallHidesATarget) {
  AddRivalAt({-1.5f, 0, 7});
  Config::Input& settings = AccountManager::I()->config.input;
  settings.isAllowAutoAim = settings.isAllowStartingAutoAim = false;
  Play("hold MouseRight; wait 0.6");
  EXPECT_EQ(HeldId(), -1);

  Play("release MouseRight; wait 0.5");
  // Auto-aim goes back on, so that only the wall can keep the rival from being held. The wall at z
  // 4 stands before the rival at z 7, and a target without an aimTarget is the wall itself.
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
  // The cap must hold in both rounds. Counted with the hidden ones, the floats still number no
  // more than the cap afterwards, so the second round took up those of the first.
  for (int round = 0; round < 2; ++round) {
    Viewer().ShowDamageNumbers(rival, pellets, 300);
    EXPECT_EQ(CountShown<UIFloatDamage>(), UIFloatDamage::MaxConcurrentCount);
    RunFor(1);
    EXPECT_EQ(CountShown<UIFloatDamage>(), 0u);
  }
  EXPECT_EQ(Viewer().uiFloatRoot->object->GetAllInChildren<UIFloatDamage>(Inactive::Include).size(),
            UIFloatDamage::MaxConcurrentCount);

  // Real time is measured here, since a loop over some two billion hits would hold up the frame.
  const auto start = std::chrono::steady_clock::now();
  Viewer().ShowDamageNumbers(rival, {.ownerObjectId = viewer, .hitNum = std::numeric_limits<int32_t>::max()}, 0);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1)) << "a broken server holds up the client";
}

TEST_F(HudTest, ACardIsUsedByATapUnlessTheDelayOfAnotherRuns) {
  const auto isInUse = [](int32_t slot) { return Server().GetCard(slot)->state.Value() == CardState::InUse; };
  Play(R"(drag "Card1" ~0,0.12; wait 0.3)");
  EXPECT_FALSE(isInUse(0)) << "the finger has left the card";

  // Digit1 starts a delay during which Digit2 is dropped. Names count from 1 and slots from 0, so
  // Card4 is slot 3.
  Play("hold MouseRight; wait 0.5; key Digit1; key Digit2; wait 0.3");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Aim);
  EXPECT_TRUE(isInUse(0));
  EXPECT_FALSE(isInUse(1));

  ASSERT_TRUE(RunUntil([] { return !Viewer().uiBattleDeck->IsDelay(); }));
  Play(R"(wait 0.1; tap "Card4"; wait 0.3)");
  EXPECT_TRUE(isInUse(3));
}

TEST_F(HudTest, TheCallerAnnouncesOnlyTheLowestMarkThatWasPassedInTime) {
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
  // Each case goes back to 200 to put the marks ahead again. The drop to 25 says 30秒 and not 2分,
  // which it passed as well; at 10 the mark of 30 lies 20 seconds back, too long to be said.
  for (const auto& [to, words] : {std::pair(25.0f, "30秒"), std::pair(10.0f, ""), std::pair(119.5f, "2分")}) {
    announce.ApplyTimeOfRobberyPhase(200);
    announce.ApplyTimeOfRobberyPhase(to);
    EXPECT_EQ(said(), words);
  }
  announce.ApplyLivingGangNum(11);
  announce.ApplyLivingGangNum(4);
  EXPECT_EQ(said(), "5");
}

}  // namespace
}  // namespace Qel
