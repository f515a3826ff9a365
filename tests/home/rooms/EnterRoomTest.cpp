#include "engine/ui/graphics/Text.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomBattleRoom.h"
#include "home/team/TeamPresenter.h"
#include "online/net/HomeWebSocket.h"
#include "proto/home_push.pb.h"
#include "tests/game/GameTest.h"
#include "tests/game/OpenScreen.h"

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
  Play(R"(tap "Window/OK"; gone "Window/OK"; await "NumberPad"; wait 0.6; key Escape)");
  PlayUntil([&] { return joining.IsDone(); });
}

TEST_F(EnterRoomTest, ATeamComesIntoItsRoomAndOutOfItTogether) {
  LaunchAs("Joe");
  PlayUntil(IsOpen<TeamPresenter>);
  const auto receive = [](auto edit) {
    ::Push push;
    edit(push);
    HomeWebSocket::I()->Push().Handle(push);
  };
  receive([](::Push& push) {
    auto& room = *push.mutable_teamcustomroomstarted()->mutable_customroom();
    room.set_roomid("7");
    room.add_member()->set_playername("Mika");
  });
  Play(R"(await "Mika"; wait 0.5)");
  receive([](::Push& push) { push.mutable_teamcustomroomcanceled(); });
  Play(R"(gone "Mika")");
  EXPECT_EQ(TimesSeen("leaveCustomRoom"), 0);
}

}  // namespace
}  // namespace Qel
