// The lessons in the lobby, played by finger.

#include "engine/app/Screen.h"
#include "engine/input/InputScript.h"
#include "engine/scene/NameSearch.h"
#include "home/collection/BulletBoostWindow.h"
#include "home/gacha/StateGachaBullet.h"
#include "home/lobby/BattleMenu.h"
#include "home/phone/PhoneMenu.h"
#include "online/net/HomeRequest.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "tests/game/GameTest.h"
#include "tutorial/TutorialManager.h"
#include "tutorial/TutorialSaveData.h"
#include "tutorial/ui/UITutorial.h"
#include "ui/framework/widgets/CardLift.h"

namespace Qel {
namespace {

class HomeLessonsTest : public GameTest {
 protected:
  // A player who comes from the tutorial's battle, with its reward.
  HomeLessonsTest() {
    // The request must be done before the restart, because the next launch is to find the battle
    // tutorial finished.
    LaunchAs("Joe");
    const auto finishing = HomeRequest::I()->Send<::Home::FinishBattleTutorial>({});
    PlayUntil([&] { return finishing.IsDone(); });
    hasTutorial = true;
    StartAgain();
  }

  void StartAgain(std::vector<std::string> links = {}) {
    Launch(std::move(links));
    AwaitDoor();
  }

  template <class View>
  static bool HasOpened() {
    const Ref<View> view = FindObjectOfType<View>();
    return view && view->State() == BaseView::ViewState::OPENED;
  }
  static bool IsCleared(int32_t lesson) { return TutorialManager::I()->IsClearedTutorial(lesson); }
  // Saves the lessons as cleared without playing them and starts the game again, so that a test
  // begins at the first lesson that is not in the list.
  void LeaveOut(std::vector<int32_t> lessons) {
    const Task<> saving = TutorialManager::I()->SaveTutorialProgress(std::move(lessons));
    PlayUntil([&] { return saving.IsDone(); });
    StartAgain();
  }

  // For a script, which would wait for a named object until it can be touched.
  static std::string PlaceOf(const RectTransform& target) {
    // The centre as a share of the screen: a target in the middle gives "0.5000,0.5000", whatever
    // the size of the screen.
    const Vec2 point = target.LocalToScreen(target.LocalRect().Center()) / Vec2(Screen::I()->Size());
    return fmt::format("{:.4f},{:.4f}", point.x, point.y);
  }

  // Does what a player would do who only follows the hand.
  void FollowTheHand() {
    // Each call makes one step. It waits until there is something to act on and then asks in a
    // fixed order: a message first, then the two results of a draw, and the hand last.
    const auto see = [](const char* name) { return bool(FindObjectNamed(name)); };
    PlayUntil([&] {
      // The end of the last lesson also ends the wait, since nothing to touch need come after it.
      return see("TapCatcher") || see("Hand/Picture") || see("Draw/DrawnCard") || see("GangDraw(Clone)") ||
             IsCleared(::enm::TUTORIAL_ID_SEQ_HOME_END);
    });
    if (IsCleared(::enm::TUTORIAL_ID_SEQ_HOME_END)) return;
    if (see("TapCatcher")) return Play(R"(tap "TapCatcher"; wait 0.5)");
    if (see("Draw/DrawnCard")) return Play(R"(tap "Tap"; wait 1)");
    if (see("GangDraw(Clone)")) return Play(R"(tap "GangDraw(Clone)/OK"; wait 1)");
    const RectTransform& target = *FindObjectOfType<UITutorial>()->TargetRect();
    const std::string place = PlaceOf(target);
    // A card that can be lifted is dragged, unless it already lies in Slot1. There it is pressed
    // like a button.
    const bool isToBeDragged = target.object->Get<CardLift>() && target.object->Parent()->name != "Slot1";
    if (isToBeDragged) {
      Play(fmt::format(R"(down 1 {}; wait 0.4; move 1 "Slot4" 0.3; wait 0.2; up 1; wait 0.5)", place));
    } else {
      // The boost button is held for a whole second, other targets for a tenth.
      Play(fmt::format("press {} {}; wait 0.5", place, target.object->Get<BulletBoostButton>() ? 1 : 0.1));
    }
  }
};

TEST_F(HomeLessonsTest, TheHandLeadsFromTheVaultToTheNewGangAndARestartAnywhereLosesNothing) {
  const int64_t dollars = UserManager::I()->User().dollar();
  // Each round makes one step more than the one before, so the restarts come after 2, 5, 9 and 14
  // steps and cut the lessons at different places. The growth also gets a long lesson done if a
  // restart sends it back to its start.
  for (int steps = 2; !IsCleared(::enm::TUTORIAL_ID_SEQ_HOME_END); ++steps) {
    for (int i = 0; i < steps && !IsCleared(::enm::TUTORIAL_ID_SEQ_HOME_END); ++i) FollowTheHand();
    // Every restart brings the invitation along, so its question could come up during any of the
    // lessons.
    StartAgain({"jyrn://invite?Type=InviteTeam&TeamId=7"});
  }
  AwaitText("このチームに参加しますか？");  // no sooner: it would lie over the hand
  Play(R"(tap "Cancel")");
  const int32_t card = TutorialBulletGachaSaveData::Load().gachaResult;
  // Entries count from 0, so entry 3 is the fourth, which the drag to Slot4 has filled.
  EXPECT_EQ(UserManager::I()->GetMainBulletIdList().at(3), card);
  EXPECT_EQ(UserManager::I()->GetMainCharacter().id(), TutorialGangGachaSaveData::Load().gachaResult);
  EXPECT_LT(UserManager::I()->User().dollar(), dollars) << "a level costs dollars";
  EXPECT_EQ(UserData::I()->Vault->List().size(), 1u);

  // No lesson comes again.
  RunFor(2);
  EXPECT_FALSE(TutorialManager::I()->IsInTutorial());
  Play(R"(tap "Toggles/Battle")");
  PlayUntil([] { return HasOpened<BattleMenuView>(); });
  Play(R"(key Escape; wait 1)");
  EXPECT_TRUE(HasOpened<BattleMenuView>()) << "the lesson needs the menu, also while it loads";
  // Tapped by place, because the lesson keeps touches from this button and a tap by name would
  // wait for it.
  Play(fmt::format("tap {}; wait 1", PlaceOf(*FindObjectNamed("CustomMatch")->Get<RectTransform>())));
  EXPECT_FALSE(IsCleared(::enm::TUTORIAL_ID_HOME_BATTLEMENU)) << "a press beside the lesson's button does nothing";
  Play(R"(tap "RankMatch"; await "Window/Cancel")");
  EXPECT_TRUE(IsCleared(::enm::TUTORIAL_ID_HOME_BATTLEMENU));
}

TEST_F(HomeLessonsTest, ALessonWhoseScreenGoesLetsThePlayerGoAndComesAgain) {
  LeaveOut({::enm::TUTORIAL_ID_SEQ_HOME_TOPMENU});
  FollowTheHand();
  PlayUntil([] { return bool(FindObjectNamed("TapCatcher")); });
  // The screen goes while the lesson's message is still up, so the lesson loses what it would
  // point at next.
  Destroy(FindObjectOfType<PhoneMenuView>()->object);
  Play(R"(tap "TapCatcher")");
  PlayUntil([] { return !TutorialManager::I()->IsInTutorial(); });
  // This tap gets through only if the lesson has given up its hold on the input.
  Play(R"(tap "Settings")");
  EXPECT_FALSE(IsCleared(::enm::TUTORIAL_ID_SEQ_HOME_PHONEMENUVAULT));
  // The lesson was not counted as cleared, so after a restart the hand leads into it again.
  StartAgain();
  FollowTheHand();
  Play(R"(await "BackToGameButton")");
}

TEST_F(HomeLessonsTest, AVaultThatCannotBeOpenedEndsItsLessonAtOnce) {
  LeaveOut({::enm::TUTORIAL_ID_SEQ_HOME_TOPMENU});
  server->Inject({.on = "openVault", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  while (TimesSeen("openVault") == 0) FollowTheHand();
  // The script gets to its end only if the back button can be touched, which a lesson still
  // waiting for the vault would prevent.
  Play(R"(tap "Buttons/Cancel"; patience 5; tap "BackToGameButton"; gone "BackToGameButton")");
}

TEST_F(HomeLessonsTest, ADrawOnASlowMachineDoesNotEndItsLesson) {
  constexpr double SlowFrameSeconds = 0.3;
  LeaveOut({::enm::TUTORIAL_ID_SEQ_HOME_TOPMENU, ::enm::TUTORIAL_ID_SEQ_HOME_PHONEMENUVAULT});
  FollowTheHand();
  // Started but not awaited, so that the slow frames below carry it along: 60 frames of 0.3
  // seconds make 18 seconds of play.
  const Task<> draw = InputScript::Play(R"(tap "Bullets/無料")");
  RunFrames(60, SlowFrameSeconds);
  EXPECT_TRUE(IsIn<StateGachaBullet>());
  EXPECT_TRUE(TutorialManager::I()->IsInTutorial());
}

TEST_F(HomeLessonsTest, ADrawThatIsRefusedEndsItsLesson) {
  LeaveOut({::enm::TUTORIAL_ID_SEQ_HOME_TOPMENU, ::enm::TUTORIAL_ID_SEQ_HOME_PHONEMENUVAULT});
  server->Inject({.on = "playBulletGacha", .action = Fault::Result{::enm::ERROR_PASSED_DATE}});
  while (TimesSeen("playBulletGacha") == 0) FollowTheHand();
  Play(R"(tap "Window/OK")");
  // The lesson must end by itself once the refusal is confirmed. The tab can then be tapped,
  // though the lesson stays uncleared.
  PlayUntil([] { return !TutorialManager::I()->IsInTutorial(); });
  Play(R"(tap "GangTab")");
  EXPECT_FALSE(IsCleared(::enm::TUTORIAL_ID_SEQ_HOME_GACHAMENUBULLET));
}

}  // namespace
}  // namespace Qel
