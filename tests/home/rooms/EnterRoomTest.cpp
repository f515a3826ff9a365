#include "engine/ui/graphics/Text.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomBattleRoom.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

class EnterRoomTest : public GameTest {};

TEST_F(EnterRoomTest, ARoomIsOpenedAndAWrongNumberAskedForAgain) {
  LaunchAs("Joe");
  const Ref<StateHomeOnline> home = StateHomeOnline::Running();
  home->ProcessCreateCustomBattle().Ignore();
  Play(R"(tap "Stage"; tap "Window/Watch"; await "Players"; wait 0.5)");
  EXPECT_EQ(FindObjectOfType<CustomBattleRoomPresenter>()->View()->audienceNumText->GetText(), "1");
  Play(R"(tap "Window/Close"; gone "Players")");
  EXPECT_EQ(TimesSeen("leaveCustomRoom"), 1);

  const Task<> joining = home->ProcessJoinCustomBattle(77);
  Play(R"(tap "Window/Play")");
  AwaitText("ルームが見つかりませんでした。");
  Play(R"(tap "Window/OK"; gone "Window/OK"; await "NumberPad"; key Escape)");
  PlayUntil([&] { return joining.IsDone(); });
}

}  // namespace
}  // namespace Qel
