#include "battle/cockpit/CameraEffect.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "core/helpers/Vectors.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "render/cameras/VirtualCameraController.h"
#include "render/scene/SeeThrough.h"
#include "shell/settings/AccountManager.h"
#include "tests/battle/kits/OpponentMoves.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

// The trial, played through the real pad.
class CockpitControlsTest : public BattleTest {
 protected:
  CockpitControlsTest() {
    StartTrial();
    RunFor(1);
  }

  static const SceneObject& View() { return *GameManager::I()->mainCamera->object; }
  static std::string ShownCamera() { return GameManager::I()->cameraBrain->ActiveCamera()->object->name; }
  static Vec2 LookAngles() {
    const Vec2 angles = TheBattle().cockpit->lookPointEulerAngles;
    return {angles.x, DeltaAngle(0, angles.y)};
  }
};

TEST_F(CockpitControlsTest, KeysDriveThePlayerFromTheirOwnFrameOnAndEachStateBlendsToItsCamera) {
  Input::I()->Feed(KeyEvent{Key::W});
  RunFrames();
  EXPECT_EQ(Local().GetState(), PlayerStateId::Walk);

  Play("hold Shift; wait 0.15");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Dash);
  EXPECT_EQ(ShownCamera(), "DashVirtualCamera");
  EXPECT_TRUE(GameManager::I()->cameraBrain->IsBlending());

  Play("release Shift; release W; hold MouseRight; wait 0.6");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Aim);
  EXPECT_EQ(ShownCamera(), "AimingVirtualCamera");

  Play("key Space; wait 0.1");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Dodge);
  Input::I()->ReleaseAll();
  RunFor(1.5f);
  EXPECT_EQ(Local().GetState(), PlayerStateId::Idle);
}

TEST_F(CockpitControlsTest, WhoIsHitOutOfEachDodgeCanDodgeAgain) {
  constexpr int FlickInterval = 15;  // frames
  int dodges = 0;
  Local().onStateChanged.Add(&Local(),
                             [&](PlayerStateId next, PlayerStateId) { dodges += next == PlayerStateId::Dodge; });
  for (int frame = 0; frame < 20 * FlickInterval; ++frame) {
    if (frame % FlickInterval < 2) Input::I()->Feed(KeyEvent{Key::Space, frame % FlickInterval == 0});
    RunFrames();
    if (Server().GetState() == PlayerStateId::Dodge && Server().CurrentState()->actionTimer > 0.1f)
      Server().ApplyAttacked({.ownerObjectId = -1, .power = 0.01f, .damageReaction = AttackReaction::KnockBack});
  }
  EXPECT_GE(dodges, 7);
  EXPECT_EQ(Server().result.dodgeCount, dodges);

  RunFor(2);
  dodges = Server().result.dodgeCount = 0;
  Play("key Space; wait 2");
  EXPECT_EQ(dodges, 1);
  EXPECT_EQ(Server().result.dodgeCount, 1);
}

TEST_F(CockpitControlsTest, AHeldAimGoesOnAfterALandingAndAFallEvenWhileTheKeysStrafe) {
  Play("hold MouseRight; wait 0.4; hold D; wait 0.1");
  for (const PlayerStateId interruption : {PlayerStateId::Landing, PlayerStateId::KnockBack}) {
    Local().SetState(interruption);
    EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Aim; }, 3));
  }
}

TEST_F(CockpitControlsTest, ADashGoesStraightWhereTheKeysPointWhateverTheCameraSettings) {
  const std::pair<std::string, float> dashes[] = {
      {"hold S; hold Shift", 180},
      {"hold Shift; hold A", -90},
      {"hold S; hold D; hold Shift", 135},
      {"hold W; hold Shift; wait 0.2; hold S; release W", 180},
      {"hold D; hold Shift; wait 0.2; hold W; wait 0.1; release D", 90},
  };
  const Vec3 start = Local().GetOwnerPosition();
  Config::Camera& settings = AccountManager::I()->config.camera;
  for (const auto& [keys, yaw] : dashes) {
    Local().SetStartPosition(start);
    TheBattle().cockpit->Warp(start, {});
    RunFor(0.2f);
    Play(keys + "; wait 0.4");
    EXPECT_EQ(Local().GetState(), PlayerStateId::Dash) << keys;
    const Vec3 way = Local().motion.MoveDirection();
    EXPECT_NEAR(DeltaAngle(yaw, Degrees(std::atan2(way.x, way.z))), 0, 5) << keys;
    EXPECT_NEAR(DeltaAngle(yaw, LookAngles().y), 0, 5) << keys;
    Input::I()->ReleaseAll();
    RunFor(0.5f);
    settings.isInverseRotationYaw = !settings.isInverseRotationYaw;
    settings.rotationSensitivityLevelV1 *= 0.7f;
  }
}

TEST_F(CockpitControlsTest, ADashGlancesOffTheEndOfAParkedCar) {
  const Vec3 car(20, 0, -38);
  const Quat alongIt = FromEuler({0, 80, 0});
  Local().SetStartPosition(car + alongIt * Vec3(-0.1f, 0, -5));
  TheBattle().cockpit->Warp(Local().GetOwnerPosition(), alongIt);
  Play("wait 0.3; hold W; hold Shift; wait 1.8");
  EXPECT_GT(Local().GetOwnerPosition().x, car.x + 2);
  EXPECT_NEAR(DeltaAngle(LookAngles().y, Local().States().dash.moveDirectionYaw), 0, 1) << "it goes on straight ahead";
}

TEST_F(CockpitControlsTest, AimingStartsLevelHoweverThePointerCameToItsClick) {
  AccountManager::I()->config.input.isAllowAutoAim = AccountManager::I()->config.input.isAllowStartingAutoAim = false;
  Input::I()->Feed(MouseEvent{{100, 100}, {0, -90}});
  Input::I()->Feed(KeyEvent{Key::MouseRight});
  RunFor(0.8f);
  EXPECT_EQ(Local().GetState(), PlayerStateId::Aim);
  EXPECT_NEAR(View().Forward().y, 0, 0.05);
}

TEST_F(CockpitControlsTest, LettingGoOfTheAimStrikesARivalInReach) {
  const Vec3 place = Local().GetOwnerPosition();
  AddDummy(place + Vec3(0, 0, 1.5f));
  TheBattle().cockpit->Warp(place, Quat());
  Play("hold MouseRight; wait 0.5; release MouseRight");
  EXPECT_TRUE(RunUntil([] { return Server().result.meleeAttackCount == 1; }, 1));
}

TEST_F(CockpitControlsTest, TheViewFollowsTheFingerInTheSameFrameAsTheSettingsSay) {
  Play("down 0 0.3,0.6; move 0 ~0.05,0; wait 0.5");
  const Vec3 before = View().Forward();
  Input::I()->Feed(FingerEvent{0, TouchPhase::Moved, Input::I()->FindTouch(0)->position + Vec2(60, 40)});
  RunFrames();
  EXPECT_GT(View().Forward().x, before.x + 0.05f);
  EXPECT_GT(View().Forward().y, before.y + 0.05f);

  Config::Camera& settings = AccountManager::I()->config.camera;
  settings.isInverseRotationYaw = true;
  settings.isAllowPitch = false;
  const Vec2 angles = LookAngles();
  Play("move 0 0.7,0.8");
  EXPECT_LT(LookAngles().y, angles.y - 5);
  EXPECT_EQ(LookAngles().x, angles.x);
}

TEST_F(CockpitControlsTest, OnlyAThumbThatWalksToASideTurnsTheView) {
  Play("hold D; wait 2; release D; wait 0.5");
  EXPECT_NEAR(LookAngles().y, 0, 0.1) << "keys leave that to the mouse";
  Play("down 0 0.5,0.12; move 0 ~0.15,0 0.05; wait 1");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Walk);
  EXPECT_GT(LookAngles().y, 15);
}

TEST_F(CockpitControlsTest, TheCameraGlidesEvenlyAndADashSteersAlikeAtEveryFrameRate) {
  const Vec3 start = Local().GetOwnerPosition();
  for (const int rate : {30, 60, 144}) {
    Local().SetStartPosition(start);
    TheBattle().cockpit->Warp(start, {});
    RunFor(2.5f);
    Input::I()->Feed(KeyEvent{Key::W});
    RunFor(0.7f, rate);
    for (int frame = 0; frame < rate / 4; ++frame) {
      const float before = View().Position().z;
      RunFrames(1, 1.0 / rate);
      ASSERT_NEAR((View().Position().z - before) * float(rate), Local().motion.MoveSpeed(), 0.5) << rate;
    }
    Input::I()->Feed(KeyEvent{Key::Shift});
    RunFor(0.3f, rate);
    EXPECT_NEAR(LookAngles().y, 0, 0.1) << rate;
    Input::I()->Feed(KeyEvent{Key::D});
    RunFor(0.8f, rate);
    EXPECT_NEAR(LookAngles().y, 58, 10) << rate;
    Input::I()->ReleaseAll();
    RunFor(1);
  }
}

TEST_F(CockpitControlsTest, AWallAtThePlayersBackDoesNotDrawTheCameraIntoTheHead) {
  AccountManager::I()->config.input.isAllowAutoAim = AccountManager::I()->config.input.isAllowStartingAutoAim = false;
  const Vec3 place = Local().GetOwnerPosition() + Vec3(0, 4, -4.6f);
  Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [40, 8, 8]}}})")->Root(), place, {});
  for (const char* keys : {"wait 0", "hold MouseRight; wait 0.6"}) {
    Play(keys);
    for (int yaw = 0; yaw < 360; yaw += 24) {
      TheBattle().cockpit->lookPointEulerAngles = {0, yaw};
      RunFor(0.5f);
      EXPECT_GT(glm::distance(View().Position(), TheBattle().lookPoint->Position()), 2.5f) << keys << " at " << yaw;
    }
  }
}

TEST_F(CockpitControlsTest, ASkillsCloseUpShowsNothingElseAndAnAnnouncementWaitsForItsEnd) {
  const Camera& camera = *GameManager::I()->mainCamera;
  Local().SetState(PlayerStateId::GangSkill);
  TheBattle().cockpit->uiBattleAnnounce->Play(UIBattleAnnounce::Type::CauseOfDeath, UIBattleAnnounce::Attr::None,
                                              "Ann knocked out Bob");
  RunFor(0.3f);
  EXPECT_EQ(camera.isolated, Local().object);
  EXPECT_THAT(ShownText(), testing::Not(testing::HasSubstr("knocked out")));
  Local().SetState(PlayerStateId::Idle);
  Local().SetState(PlayerStateId::GangSkill);
  RunFor(0.45f);
  EXPECT_TRUE(camera.isolated);
  EXPECT_THAT(ShownText(), testing::Not(testing::HasSubstr("knocked out"))) << "only the first close-up has ended";
  RunFor(0.5f);
  EXPECT_FALSE(camera.isolated);
  EXPECT_THAT(ShownText(), testing::HasSubstr("knocked out"));
}

TEST_F(CockpitControlsTest, AHitShakesTheCameraForAMoment) {
  const Vec3 rest = View().Position();
  Local().onDamageFromEnemy(Local(), nullptr);
  RunFrames();
  EXPECT_GT(glm::distance(View().Position(), rest), 0.03f);
  RunFor(0.5f);
  EXPECT_LT(glm::distance(View().Position(), rest), 0.01f);
}

TEST_F(CockpitControlsTest, AKickRaisesTheViewAndComesBackWithoutTakingThePitchFromThePlayer) {
  Play("hold MouseRight; wait 0.4");
  Cockpit& cockpit = *TheBattle().cockpit;
  const Ref<VirtualCameraController> aiming = VirtualCameraController::Named("Aiming");
  cockpit.cameraEffect->SetAttackEffect({.useRecoil = true, .recoilDegree = 2}, aiming, &cockpit);
  AccountManager::I()->config.input.isAllowAutoAim = AccountManager::I()->config.input.isAutoAttack = false;
  AccountManager::I()->config.quality.level = Config::Quality::Level::Lv5;
  cockpit.lookPointEulerAngles = {0, 180};
  RunFor(1);
  cockpit.SetLookPointPitch(0);
  cockpit.cameraEffect->RequestAttack();
  RunFrames(3);
  EXPECT_LT(LookAngles().x, -1);
  cockpit.lookPointEulerAngles.x += 10;
  RunFor(0.4f);
  EXPECT_NEAR(LookAngles().x, 10, 0.01);
}

}  // namespace
}  // namespace Qel
