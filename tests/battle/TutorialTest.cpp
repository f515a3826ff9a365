// A new player's first ten minutes, played by touches alone.

#include "battle/cockpit/Cockpit.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/result/screens/UIBattleResultGetItem.h"
#include "battle/rules/StateBattleTutorial.h"
#include "engine/base/Random.h"
#include "engine/frame/Time.h"
#include "engine/input/InputScript.h"
#include "engine/scene/NameSearch.h"
#include "engine/ui/controls/Button.h"
#include "engine/video/VideoPlayer.h"
#include "online/platform/UIOPMovie.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/enumeration.pb.h"
#include "tests/game/BattleTest.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

class TutorialTest : public BattleTest {
 protected:
  static constexpr int64_t Reward = 120000;
  static constexpr const char* Ring = "0.5,0.18";

  TutorialTest() {
    hasTutorial = true;
    serverOptions.database = folder.path / "accounts.sqlite";
    StartServer();
    Launch();
    Play(R"(tap "Start"; tap "Later")");
    SubmitName("Joe");
    ReadGuide();
    Play(R"(await "SkipTutorial")");
  }

  // At a frame rate at which gestures can be told apart.
  void Touch(const std::string& steps) {
    const Task<> script = InputScript::Play(steps);
    ASSERT_TRUE(RunUntil([&] { return script.IsDone(); }, 60, 30));
    script.Result();
  }

  static bool IsAt(const std::string& stage) {
    return bool(FindObjectNamed("BattleTutorialStage" + stage + "(Clone)"));
  }
  static bool IsBeforeHurdles() {
    return Local().GetOwnerPosition().z < FindObjectNamed("TutorialObstacles")->Position().z;
  }
  static bool IsFightOver() { return TheBattle().IsResultStarted(); }

  // In degrees to the right of where the camera looks.
  static float BearingOf(const Vec3& place) {
    const Vec3 way = place - Local().GetOwnerPosition();
    return DeltaAngle(TheBattle().cockpit->lookPointEulerAngles.y, glm::degrees(std::atan2(way.x, way.z)));
  }

  void WalkTowards(const Vec3& place) {
    const float bearing = glm::radians(BearingOf(place));
    Touch(fmt::format("down 1 {}; move 1 ~{:.3f},{:.3f} 0.05; wait 0.5; up 1; wait 0.3", Ring,
                      0.16f * std::sin(bearing), 0.09f * std::cos(bearing)));
  }

  void ShootAt(const Vec3& place) {
    const float distance = glm::distance(place, Local().GetOwnerPosition());
    if (distance > 22 || (distance > 8 && ++shotCount % 3 == 0)) return WalkTowards(place);
    if (const float bearing = BearingOf(place); std::abs(bearing) > 4) {
      Touch(fmt::format("drag 0.5,0.6 ~{:.3f},0 0.2", std::clamp(bearing / 300, -0.4f, 0.4f)));
    }
    Touch(fmt::format("press {} 1.5; wait 0.4", Ring));
  }

  // Shoots what still stands, and then fetches the gold.
  void Rob() {
    // An occasional step aside gets the player around whatever blocks the way or the shots.
    if (++robCount % 10 == 0) {
      const float angle = Random::Shared().Range(0.0f, 2 * Pi);
      for (int step = 0; step < 2; ++step)
        WalkTowards(Local().GetOwnerPosition() + Vec3(std::sin(angle), 0, std::cos(angle)));
      return;
    }
    const BattleServer& world = *TheBattle().battleServer;
    for (const Ref<PlayerServer>& player : world.players) {
      if (player->IsEnemy() && player->IsValidAimTarget()) return ShootAt(player->GetOwnerPosition());
    }
    for (const Ref<TreasureChestServer>& chest : world.treasureChests) {
      if (!chest->IsUnlocked()) return ShootAt(chest->GetOwnerPosition());
    }
    for (const Ref<ItemServer>& item : world.items) {
      if (item->GetState() == ItemState::CanGet) return WalkTowards(item->object->Position());
    }
    Touch("wait 0.3");
  }

  // Does what the lessons ask for.
  void LearnUntil(const std::function<bool()>& isDone) {
    const double limit = Time::Real() + 600;
    while (!isDone()) {
      ASSERT_LT(Time::Real(), limit) << "at x " << Local().GetOwnerPosition().x << ", z "
                                     << Local().GetOwnerPosition().z << ": " << ShownText();
      const Vec3 ahead{-100, 0, Local().GetOwnerPosition().z + 10};
      if (FindObjectNamed("TapCatcher")) {
        Touch("tap 0.5,0.5; wait 0.2");
      } else if (IsAt("01_01_Move") || IsAt("01_03_AttackRange") || IsAt("03_00_Approach")) {
        WalkTowards(ahead);
      } else if (IsAt("01_02_Aim")) {
        Touch(fmt::format("press {} 0.6; wait 0.4", Ring));
      } else if (IsAt("02_01_Dash") || IsAt("02_02_Obstacles") || (IsAt("03_Etc_End") && IsBeforeHurdles())) {
        Touch(fmt::format("tap {0}; down 1 {0}; move 1 ~{1:.3f},0.09 0.05; wait 1.5; up 1; wait 0.5", Ring,
                          std::clamp(BearingOf(ahead) / 400, -0.1f, 0.1f)));
      } else if (IsAt("03_01_Bullet")) {
        Touch(R"(tap "Card2"; wait 0.5)");
      } else if (IsAt("03_00_DamageWait")) {
        Touch("wait 0.2");
      } else {
        Rob();
      }
    }
  }

  // The lobby's lessons have tests of their own.
  void TakeRewardAndSkipMovie() {
    TutorialManager::I()->SaveTutorialProgress({::enm::TUTORIAL_ID_SEQ_HOME_END}).Ignore();
    PlayUntil([] { return FindObjectOfType<UIOPMovie>() || FindObjectNamed("TapCatcher") || FindObjectNamed("Next"); });
    if (!TutorialManager::I()->IsClearedTutorial(100)) Play(R"(tap "TapCatcher")");
    PlayUntil([] {
      const auto reward = FindObjectOfType<UIBattleResultGetItem>();
      return !reward || reward->IsEnableNext();
    });
    Play(R"(tap "Next")");
    PlayUntil([] { return FindObjectOfType<UIOPMovie>() && !UIManager::I()->uiTransitionFade->IsOpen(); });
    EXPECT_TRUE(FindObjectOfType<VideoPlayer>()->IsPlaying());
    Play(R"(tap 0.5,0.5; tap "Skip")");
    EXPECT_EQ(AwaitDoor(), "Joe");
  }

  static int64_t Dollars() { return UserManager::I()->User().dollar(); }

 private:
  int shotCount = 0;
  int robCount = 0;
};

TEST_F(TutorialTest, ANewPlayerLearnsEachDeedAndReachesTheDoorWithTheReward) {
  const int64_t before = Dollars();
  const double start = Time::Real();
  ASSERT_NO_FATAL_FAILURE(LearnUntil([] { return IsAt("01_01_Move"); }));
  RunFor(20, 10);
  EXPECT_TRUE(IsAt("01_01_Move")) << "time alone ends no goal";

  ASSERT_NO_FATAL_FAILURE(LearnUntil(&IsFightOver));
  TakeRewardAndSkipMovie();
  EXPECT_LT(Time::Real() - start, 600);
  EXPECT_EQ(Dollars(), before + Reward);

  Launch();
  EXPECT_EQ(AwaitDoor(), "Joe");
  EXPECT_EQ(Dollars(), before + Reward);
}

TEST_F(TutorialTest, ItGoesOnFromTheLastLessonAfterARestartAtAnyOfThem) {
  const auto restartAt = [this](const std::string& stage) {
    Launch();
    Play(R"(await "SkipTutorial"; tap "TapCatcher")");
    EXPECT_TRUE(RunUntil([&] { return IsAt(stage); })) << stage;
  };
  struct Restart {
    int32_t lesson;  // the last one that was saved
    const char* stage;
  };
  constexpr Restart Restarts[] = {
      {10, "02_01_Dash"},   {20, "03_00_Approach"}, {30, "03_01_Bullet"},
      {40, "03_01_Bullet"}, {50, "03_01_Bullet"},   {60, "03_01_Bullet"},
  };
  for (const auto& [lesson, stage] : Restarts) {
    const Task<> saving = TutorialManager::I()->SaveTutorialProgress({lesson});
    PlayUntil([&] { return saving.IsDone(); });
    restartAt(stage);
  }
  for (const int32_t lesson : {70, 80}) {
    ASSERT_NO_FATAL_FAILURE(LearnUntil([&] { return TutorialManager::I()->IsClearedTutorial(lesson); }));
    restartAt("03_01_Bullet");
  }
  LearnUntil(&IsFightOver);
}

TEST_F(TutorialTest, NoLessonWaitsForAChestThatIsBrokenAlready) {
  for (const char* stage : {"01_01_Move", "02_01_Dash", "03_00_Approach"}) {
    ASSERT_NO_FATAL_FAILURE(LearnUntil([&] { return IsAt(stage); }));
    for (const Ref<TreasureChestServer>& chest : TheBattle().battleServer->treasureChests) {
      chest->ApplyAttacked({.ownerObjectId = Local().GetObjectId(), .power = 100000});
    }
  }
  LearnUntil(&IsFightOver);
}

TEST_F(TutorialTest, ALessonThatEndsWhileTheServerIsGoneIsSavedWhenItIsBack) {
  ASSERT_NO_FATAL_FAILURE(LearnUntil([] { return IsAt("01_05_GatherMoney"); }));
  server.reset();
  ASSERT_NO_FATAL_FAILURE(LearnUntil([] { return TutorialManager::I()->IsClearedTutorial(10); }));
  Play(R"(tap "Retry"; wait 1; await "Retry")");
  StartServer();
  Play(R"(tap "Retry")");
  PlayUntil([] { return bool(FindObjectNamed("SecondAtm")); });

  Launch();
  Play(R"(await "SkipTutorial"; tap "TapCatcher")");
  EXPECT_TRUE(RunUntil([] { return IsAt("02_01_Dash"); }));
}

TEST_F(TutorialTest, AMovieThatCantBeFetchedDoesNotHoldThePlayerUp) {
  Play(R"(await "TapCatcher"; tap "SkipTutorial"; await "Next")");
  server->Inject({.on = "content", .action = Fault::Status{404}});
  const ptrdiff_t fetched = TimesSeen("content");
  PlayUntil([] { return FindObjectOfType<UIBattleResultGetItem>()->IsEnableNext(); });
  Play(R"(tap "Next")");
  PlayUntil([] {
    const Ref<VideoPlayer> film = FindObjectOfType<VideoPlayer>();
    EXPECT_FALSE(film && film->IsPlaying());
    return bool(FindObjectNamed("PlayerName")) && !FindObjectOfType<StateBattleTutorial>();
  });
  EXPECT_EQ(AwaitDoor(), "Joe");
  EXPECT_GT(TimesSeen("content"), fetched);
}

TEST_F(TutorialTest, ASkipEarnsTheRewardAndAReplayDoesNot) {
  const int64_t before = Dollars();
  Play(R"(await "TapCatcher"; tap "SkipTutorial")");
  TakeRewardAndSkipMovie();
  EXPECT_EQ(Dollars(), before + Reward);

  Play(R"(tap "Settings"; wait 1)");
  FindObjectNamed("BattleTutorial")->GetInChildren<Button>()->Click();
  Play(R"(await "SkipTutorial")");
  ASSERT_NO_FATAL_FAILURE(LearnUntil([] { return IsAt("01_01_Move"); }));
  Play(R"(tap "SkipTutorial")");
  EXPECT_EQ(AwaitDoor(), "Joe");
  EXPECT_EQ(TimesSeen("finishBattleTutorial"), 1);
  EXPECT_FALSE(TutorialManager::I()->IsReplay());
}

}  // namespace
}  // namespace Qel
