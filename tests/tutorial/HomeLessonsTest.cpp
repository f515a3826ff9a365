// The lessons in the lobby, played by finger.

#include "online/net/HomeRequest.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "tests/game/GameTest.h"
#include "tutorial/TutorialManager.h"

namespace Qel {
namespace {

class HomeLessonsTest : public GameTest {
 protected:
  // A player who comes from the tutorial's battle, with its reward.
  HomeLessonsTest() {
    LaunchAs("Joe");
    const auto finishing = HomeRequest::I()->Send<::Home::FinishBattleTutorial>({});
    PlayUntil([&] { return finishing.IsDone(); });
    hasTutorial = true;
    Launch();
  }
};

TEST_F(HomeLessonsTest, ALessonThatWasCutOffComesAgainAndAFinishedOneNever) {
  AwaitText("アジト");
  Launch();
  AwaitText("アジト");
  Play(R"(tap "TapCatcher"; gone "TapCatcher")");
  PlayUntil([] { return TutorialManager::I()->IsClearedTutorial(::enm::TUTORIAL_ID_SEQ_HOME_TOPMENU); });
  Launch();
  AwaitDoor();
  RunFor(2);
  EXPECT_EQ(ShownText().find("アジト"), std::string::npos);
}

}  // namespace
}  // namespace Qel
