#include "engine/ui/controls/Button.h"
#include "minigame/MiniGameBody.h"
#include "minigame/UIMiniGame.h"
#include "proto/enumeration.pb.h"
#include "tests/ui/framework/ScreensTest.h"

namespace Qel {
namespace {

using namespace testing;

// Notes in its physics steps which buttons have just gone down or up.
struct TestGame : MiniGameBase {
  void OnPhysicsStep(float) override {
    for (const auto& [key, name] : {std::pair(MiniGame::A, 'A'), std::pair(MiniGame::B, 'B')}) {
      if (body->IsKeyOnTrig(key)) heard += name;
      if (body->IsKeyOffTrig(key)) heard += char(name - 'A' + 'a');
    }
  }
  std::string heard;
};

const Registered<TestGame> registered;

class MiniGameTest : public ScreensTest {
 protected:
  Ref<UIMiniGame> OpenLoading() {
    manager->OpenMiniGame([](IMiniGameWindow& window) { static_cast<UIMiniGame&>(window).OpenLoading(); });
    RunUntil([] { return bool(FindObjectOfType<UIMiniGame>()); });
    return FindObjectOfType<UIMiniGame>();
  }
};

TEST_F(MiniGameTest, TheConsoleHandsEachPressToItsGameOnce) {
  const Ref<UIMiniGame> window = OpenLoading();
  window->object->SetActive(false);
  const Ref<TestGame> game = SceneObject::Create("Game")->Add<TestGame>();
  game->object->SetParent(window->object->FindDeepChild("Display"), Keep::LocalPose);
  window->object->SetActive(true);
  Play(R"(press "ButtonA" 0.3; press "ButtonB" 0.3; wait 0.2)");
  EXPECT_EQ(game->heard, "AaBb");
}

TEST_F(MiniGameTest, TheWindowShowsOnlyWhatItHasAndKeepsTheBackKey) {
  const Ref<UIMiniGame> window = OpenLoading();
  const auto isShown = [&](const char* part) { return window->object->FindDeepChild(part)->IsActive(); };
  EXPECT_TRUE(isShown("Loading") && !isShown("Profile") && !isShown("Footer"));

  int cancelled = 0;
  Source<> leaving(listener.Get());
  window->Open({}, ::enm::BattleMode(9), [&] { return ++cancelled, leaving.Answer(); });
  EXPECT_TRUE(!isShown("Loading") && !isShown("Profile") && isShown("Footer"));
  Play(R"(key Escape; tap "Cancel"; wait 0.5)");
  window->object->FindDeepChild("Cancel")->Get<Button>()->Click();
  EXPECT_EQ(cancelled, 1) << "a second click has to wait";
  leaving.Set();
  Play(R"(wait 0.1; tap "Cancel")");
  EXPECT_EQ(cancelled, 2);
  manager->CloseMiniGame();
  RunFrames(2);
  EXPECT_FALSE(window);
}

}  // namespace
}  // namespace Qel
