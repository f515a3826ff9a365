/*
 * Tests the console window for mini games and the running game inside it. The fixture opens the
 * window in its loading state and waits until it is in the scene; the tests then press the
 * console's buttons by script or directly and read the game's objects or its saved ranking. One
 * test swaps in a tiny game that records key changes, and another steers the real game frame by
 * frame.
 */
#include "engine/input/Input.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/layout/RectTransform.h"
#include "minigame/MiniGameBody.h"
#include "minigame/MinigameGC.h"
#include "minigame/UIMiniGame.h"
#include "proto/enumeration.pb.h"
#include "tests/ui/framework/ScreensTest.h"

namespace Qel {
namespace {

using namespace testing;

// Notes in its physics steps which buttons have just gone down or up.
struct TestGame : MiniGameBase {
  // A change of a key has to be visible in exactly one physics step. If it lasted for two steps a
  // letter would double, and if it fell between steps the letter would be lacking.
  void OnPhysicsStep(float) override {
    for (const auto& [key, name] : {std::pair(MiniGame::A, 'A'), std::pair(MiniGame::B, 'B')}) {
      if (body->IsKeyOnTrig(key)) heard += name;
      // The release is noted in lower case: 'B' - 'A' + 'a' gives 'b'.
      if (body->IsKeyOffTrig(key)) heard += char(name - 'A' + 'a');
    }
  }
  std::string heard;
};

const Registered<TestGame> registered;

class MiniGameTest : public ScreensTest {
 protected:
  Ref<UIMiniGame> OpenLoading() {
    // The callback is handed the interface, though the window is a UIMiniGame, hence the cast. The
    // window may take some frames to appear, so the search is repeated until it succeeds.
    manager->OpenMiniGame([](IMiniGameWindow& window) { static_cast<UIMiniGame&>(window).OpenLoading(); });
    RunUntil([] { return bool(FindObjectOfType<UIMiniGame>()); });
    return FindObjectOfType<UIMiniGame>();
  }
};

TEST_F(MiniGameTest, TheConsoleHandsEachPressToItsGameOnce) {
  const Ref<UIMiniGame> window = OpenLoading();
  // The window is switched off while its own game is removed and the test's game is hung into the
  // display, so that it only wakes up when the exchange is complete.
  window->object->SetActive(false);
  DestroyNow(window->object->FindDeepChild("GangConnection"));
  const Ref<TestGame> game = SceneObject::Create("Game")->Add<TestGame>();
  game->object->SetParent(window->object->FindDeepChild("Display"), Keep::LocalPose);
  window->object->SetActive(true);
  // A is held for 0.3 seconds, which spans many steps, and must still count as one press and one
  // release.
  Play(R"(press "ButtonA" 0.3; tap "ButtonB"; wait 0.2)");
  EXPECT_EQ(game->heard, "AaBb");
}

TEST_F(MiniGameTest, TheWindowShowsOnlyWhatItHasAndKeepsTheBackKey) {
  const Ref<UIMiniGame> window = OpenLoading();
  const auto isShown = [&](const char* part) { return window->object->FindDeepChild(part)->IsActive(); };
  EXPECT_TRUE(isShown("Loading") && !isShown("Profile") && !isShown("Footer"));

  int cancelled = 0;
  Source<> leaving(listener.Get());
  // The callback counts first and then returns a task that stays open until leaving.Set(), so the
  // test decides how long the cancelling takes.
  window->Open({}, ::enm::BattleMode(9), [&] { return ++cancelled, leaving.Answer(); });
  EXPECT_TRUE(!isShown("Loading") && !isShown("Profile") && isShown("Footer"));
  window->object->FindDeepChild("Cancel")->Get<Button>()->Click();
  EXPECT_EQ(cancelled, 0) << "a hasty tap on what lay there before";
  // Escape and the tap together bring the count to one, and the click after them adds nothing
  // because the first cancelling is still unanswered.
  Play(R"(key Escape; tap "Cancel"; wait 0.5)");
  window->object->FindDeepChild("Cancel")->Get<Button>()->Click();
  EXPECT_EQ(cancelled, 1) << "a second click has to wait";
  // Once the answer is there, the button works again, and the count rises to two.
  leaving.Set();
  Play(R"(wait 0.1; tap "Cancel")");
  EXPECT_EQ(cancelled, 2);
  manager->CloseMiniGame();
  RunFrames(2);
  EXPECT_FALSE(window);
}

TEST(MinigameGCRankingTest, KeepsTheFiveBestAndPutsAnEqualScoreBelow) {
  MinigameGCRankingSaveData ranking;
  // A score of zero does not enter: the empty places hold zeros, and an equal score goes below
  // them, out of the table.
  EXPECT_EQ(ranking.Enter(0), std::nullopt);
  for (const int score : {12, 5, 20}) ranking.Enter(score);
  // The result is the place counted from zero. Before this call the table is 20, 12, 5, 0, 0; the
  // new 12 goes below the old one, to index 2.
  EXPECT_EQ(ranking.Enter(12), 2);
  EXPECT_THAT(ranking.ranks, ElementsAre(20, 12, 12, 5, 0));
  ranking.Enter(30);
  EXPECT_THAT(ranking.ranks, ElementsAre(30, 20, 12, 12, 5));
  // The last place already holds 5, so another 5 would be sixth and is refused.
  EXPECT_EQ(ranking.Enter(5), std::nullopt);
}

TEST_F(MiniGameTest, ARunStopsWhileTheWindowIsHiddenAndEndsInTheRankingWithAFall) {
  const Ref<UIMiniGame> window = OpenLoading();
  Play(R"(await "PushStart"; press "ButtonA" 0.1; await "Player"; wait 1)");
  const Ref<SceneObject> road = window->object->FindDeepChild("Road1");
  const Vec3 before = road->LocalPosition();
  window->object->SetActive(false);
  RunFrames(30);
  window->object->SetActive(true);
  // Compared for exact equality: no frame runs between showing the window and this line, so any
  // difference would have arisen during the 30 hidden frames.
  EXPECT_EQ(road->LocalPosition(), before);

  Play(R"(patience 30; await "GameOver"; await "Ranking")");
  // Loaded afresh from the saved data and then compared with the first row on the screen, so
  // saving and showing are checked against each other.
  const auto best = MinigameGCRankingSaveData::Load().ranks;
  EXPECT_GT(best[0], 2);
  EXPECT_EQ(window->object->FindDeepChild("Row1")->FindChild("Score")->Get<MinigameGCNumber>()->Value(), best[0]);
  // A button leads from the ranking back to the title, and there B starts a run just as A does in
  // the other tests.
  Play(R"(wait 3.1; tap "ButtonA"; gone "Ranking"; await "PushStart"; tap "ButtonB"; await "Player")");
}

TEST_F(MiniGameTest, SelectAndStartPutTheGameInAnew) {
  Input::I()->multiTouchEnabled = false;  // as in the lobby
  const Ref<UIMiniGame> window = OpenLoading();
  // Two fingers hold Select and Start at the same time, which has to work although multi-touch is
  // switched off.
  Play(R"(await "PushStart"; tap "ButtonA"; await "Player"; down 1 "Select"; down 2 "Start"; wait 0.1; up 1; up 2)");
  // The game has been taken out entirely, not merely reset; the title only comes back with the new
  // one.
  EXPECT_FALSE(window->object->GetInChildren<MinigameGC>());
  Play(R"(await "PushStart"; tap "ButtonA"; await "Player")");
}

// Jumps at the last moment, and boosts over the gaps that are too wide for that.
TEST_F(MiniGameTest, EveryGapCanBeCrossed) {
  const Ref<UIMiniGame> window = OpenLoading();
  Play(R"(await "PushStart"; press "ButtonA" 0.1; await "Player")");
  const Ref<SceneObject> player = window->object->FindDeepChild("Player");
  // Calls the pointer handlers directly in every frame, also when the state has not changed, so
  // the buttons have to bear repeated presses and releases.
  const auto hold = [&](const char* name, bool isHeld) {
    const Ref<Selectable> button = window->object->FindDeepChild(name)->Get<Selectable>();
    isHeld ? button->OnPointerDown({}) : button->OnPointerUp({});
  };
  // Converts a point on a road into the player's coordinates, where 0 is the player, positive is
  // ahead and negative is behind.
  const auto xOf = [&](float x, const SceneObject& road) {
    return player->PointToLocal(road.PointToWorld({x, 0, 0})).x;
  };
  float flown = 0;
  // 1800 frames of a sixtieth of a second make 30 seconds of play.
  for (int frame = 0; frame < 60 * 30; ++frame) {
    // end is the farthest right edge among the roads that begin at or behind the player, and next
    // is the nearest left edge ahead, or 2000 if no road lies ahead. With roads from -300 to 10
    // and from 200 on, end is 10 and next is 200.
    float end = 0;
    float next = 2000;
    for (const Ref<MinigameGCRoad>& road : window->object->GetAllInChildren<MinigameGCRoad>()) {
      const float left = xOf(0, *road->object);
      if (left <= 0) end = std::max(end, xOf(road->RightPos() - road->LeftPos(), *road->object));
      if (left > 0) next = std::min(next, left);
    }
    const bool isInAir = RectTransform::Of(*player).AnchoredPosition().y > 122;
    flown = isInAir ? flown + 1.0f / 60 : 0;
    // Jumps when less than 15 units of road are left, and lets go in the air so that the next jump
    // is a new press.
    hold("ButtonA", end < 15 && !isInAir);
    // Boosts only after a fifth of a second in the air, and only while the next road is still more
    // than 130 units away.
    hold("ButtonB", flown > 0.2f && next > 130);
    RunFrames(1, 1.0 / 60);
    ASSERT_TRUE(player->IsActive()) << "fell after " << frame / 60 << " seconds, " << end << " " << next;
  }
}

}  // namespace
}  // namespace Qel
