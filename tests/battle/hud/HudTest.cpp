#include "battle/cockpit/Cockpit.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/hud/floats/UIFloatPlayerStatus.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/status/Card.h"
#include "engine/scene/Search.h"
#include "engine/ui/graphics/Text.h"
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
  EXPECT_EQ(FollowTransform3DTo2D::FitToEdge({-300, 900, 5}, 1000, area, FollowTransform3DTo2D::Edge::Nearest), Vec2(50, 900));
  EXPECT_EQ(FollowTransform3DTo2D::FitToEdge({300, 900, -5}, 1000, area, FollowTransform3DTo2D::Edge::Nearest), Vec2(700, 100));
  EXPECT_EQ(FollowTransform3DTo2D::FitToEdge({300, 900, -5}, 1000, area, FollowTransform3DTo2D::Edge::Side), Vec2(950, 100));
  EXPECT_NEAR(UIBattleDamageDirection::AngleBetween({0, 0, 3}, {10, 0, 5}), -90, 0.01f);
  EXPECT_NEAR(UIBattleDamageDirection::AngleBetween({0, 0, 3}, {10, 0, -5}), 90, 0.01f);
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
}

TEST_F(HudTest, ARivalAtArmsLengthDoesNotSpinTheCamera) {
  const Ref<PlayerServer> rival = AddRivalAt({0.2f, 0, 0.7f});
  Play("hold MouseRight; wait 1");
  ASSERT_EQ(HeldId(), rival->GetObjectId());
  EXPECT_LT(std::abs(DeltaAngle(0, Viewer().lookPointEulerAngles.y)), 30);
  EXPECT_LT(Viewer().lookPointEulerAngles.x, 20);
}

TEST_F(HudTest, AimingAtTheFirstChestShootsItAndShowsItsMark) {
  const size_t marks = CountShown<UIFloatTreasureChest>();
  Play("hold MouseRight");
  EXPECT_TRUE(RunUntil([&] { return CountShown<UIFloatTreasureChest>() > marks; }, 2));
  EXPECT_GT(CountShown<UIFloatDamage>(), 0u);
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
  const AttackParam pellets{.ownerObjectId = 999, .hitNum = 30, .finalPower = 300};
  for (int round = 0; round < 2; ++round) {
    Viewer().ShowDamageNumbers(Local(), pellets, 300);
    EXPECT_EQ(CountShown<UIFloatDamage>(), UIFloatDamage::MaxConcurrentCount);
    RunFor(1);
    EXPECT_EQ(CountShown<UIFloatDamage>(), 0u);
  }
  EXPECT_EQ(Viewer().uiFloatRoot->object->GetAllInChildren<UIFloatDamage>(Inactive::Include).size(),
            UIFloatDamage::MaxConcurrentCount);
}

TEST_F(HudTest, ACardIsUsedByKeyAndBySlideButNotDuringTheDelayOrWhenDraggedAway) {
  const auto isInUse = [](int32_t slot) { return Server().GetCard(slot)->state.Value() == CardState::InUse; };
  Play(R"(drag "Card1" ~-0.3,0; wait 0.3)");
  EXPECT_FALSE(isInUse(0));

  Play("key Digit1; wait 0.1; key Digit4; wait 0.3");
  EXPECT_TRUE(isInUse(0));
  EXPECT_FALSE(isInUse(3));

  ASSERT_TRUE(RunUntil([] { return !Viewer().uiBattleDeck->IsDelay(); }));
  Play(R"(wait 0.1; drag "Card4" ~0,0.12; wait 0.3)");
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
