// The operator changes the tables after players have chosen from them. What is gone disappears, and nothing else does.

#include <fstream>

#include "actor/Actor.h"
#include "battle/rules/team/BotRoster.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "tests/game/BattleTest.h"
#include "ui/settings/UIConfigChat.h"

namespace Qel {
namespace {

class ChangedTablesTest : public BattleTest {
 protected:
  ChangedTablesTest() {
    // The tests delete rows, so they work on a copy and leave the tables of the other tests alone.
    std::filesystem::copy(serverOptions.masterData, folder.path / "masterdata");
    serverOptions.masterData = folder.path / "masterdata";
    // The base class already runs a server on the original tables. It has to stop before another
    // starts with the copied folder.
    server.reset();
    StartServer();
  }

  // Each row stands in a line of its own.
  void RemoveRows(const std::string& table, const std::string& text) const {
    // The file is read to its end before it is opened again for writing, because opening it that
    // way empties it.
    const std::filesystem::path file = serverOptions.masterData / (table + ".json");
    std::ifstream before(file);
    std::string rows;
    for (std::string line; std::getline(before, line);) {
      if (line.find(text) == std::string::npos) rows += line + '\n';
    }
    std::ofstream(file) << rows;
  }
};

TEST_F(ChangedTablesTest, WhoHasChosenWhatIsGoneStillFightsAgainstBots) {
  // The first launch happens with complete tables. Only the second one, after the rows are gone,
  // meets the shortened ones.
  LaunchAs("Tester");
  // The comma belongs to the search text: without it, id 1 would also match 10, 11 and 12.
  RemoveRows("BattleChat", R"("id": 1,)");
  RemoveRows("BattleEmotion", R"("type": 1,)");
  RemoveRows("GangData", R"("id": 1,)");
  RemoveRows("GangPartsData", R"("gangId": 1,)");
  RemoveRows("GangPartsData", R"("gangId": 2,)");  // so no bot can have this gang
  Launch();
  AwaitDoor();
  UserManager::I()->User().mutable_mainbullet(0)->set_bulletid(999);

  StartBattle(SmallMatch, Game::CharacterId{1}, Battle::DrawBotRoster());
  EXPECT_TRUE(Local().actor->MergedSkinnedMeshRenderer->mesh);
  EXPECT_EQ(TheBattle().battleUserData.greetingChat.size(), 3u);
  EXPECT_EQ(TheBattle().battleUserData.emotion.size(), 1u);
  LeaveBattle();

  const Task<> editor = UIConfigChat::Show(GameManager::I()->currentGameState);
  Play(R"(tap "UIConfigChat/Close")");
  PlayUntil([&] { return editor.IsDone(); });
  EXPECT_EQ(UserData::I()->GetBattleChatList().value().size(), 4u) << "it can't be saved with what is gone";
}

}  // namespace
}  // namespace Qel
