/*
 * Checks when the chat can be used in a match, what a chosen phrase or emotion leaves behind, and
 * how a single row of the log ends. Phrases reach the battle's shared message log through the
 * buttons, the cockpit or the client's link. The first test follows the size of that log from step
 * to step, so its steps can't be reordered.
 */
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleChat.h"
#include "battle/hud/UIBattleChatMessageItem.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "battle/settings/ChatSettings.h"
#include "tests/game/BattleTest.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

using ChatTest = BattleTest;

TEST_F(ChatTest, ShowsWhileThePlayerIsOnFootAndSendsPhrasesAndEmotions) {
  StartBattle(SmallMatch);
  CockpitBattle& cockpit = *TheBattle().cockpit.As<CockpitBattle>();
  const UIBattleChat& chat = *cockpit.uiBattleChat;
  const auto choose = [&](const std::string& button) {
    Play(R"(tap "Chat")");
    RunFor(0.3f);
    EXPECT_TRUE(chat.IsOpen());
    Play("tap \"" + button + "\"");
    RunFor(0.3f);
    EXPECT_FALSE(chat.IsOpen());
  };

  EXPECT_TRUE(chat.IsEnable());
  ASSERT_TRUE(RunUntil([] { return TheBattle().rule->TeamProgress() == TeamSurvivalProgress::StartEvent; }, 20, 20));
  EXPECT_FALSE(chat.IsEnable());
  Play(R"(await "Jump"; wait 3)");
  EXPECT_FALSE(chat.IsEnable());
  Play("key Space");
  ASSERT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Idle; }, 20, 20));

  choose("Phrase1");
  choose("Phrase3");
  // Neither an unknown phrase nor an unknown sender may add a line, so the log stays at the two
  // chosen phrases. Buttons count from 1, so Phrase3 is index 2, and only one balloon is left for
  // both.
  cockpit.OnChat(Local().GetObjectId(), 9999);
  cockpit.OnChat(9999, 1);
  ASSERT_EQ(TheBattle().messageLogs.size(), 2u);
  EXPECT_EQ(TheBattle().messageLogs[1].message, TheBattle().battleUserData.greetingChat.at(2).text);
  EXPECT_EQ(cockpit.uiFloatRoot->object->GetAllInChildren<UIFloatChatBalloon>().size(), 1u);

  choose("Emotion2");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Emotion);
  EXPECT_FALSE(chat.IsEnable());
  EXPECT_TRUE(RunUntil([&] { return chat.IsEnable(); }, 10, 20));

  // A line that has stalled brings several at once. A flood is cut off.
  const Packet::ChatRequest request{Local().GetObjectId(), 1};
  for (int count = 0; count < 50; ++count) TheBattle().battleClient->Link().Send(request);
  RunFor(0.05f);
  // The log held two lines before the emotion, so at most ten of the fifty requests got in.
  EXPECT_EQ(TheBattle().messageLogs.size(), 12u);
}

TEST_F(ChatTest, ARowOfALogNamesItsSenderAndEndsByItself) {
  StartTrial();
  const auto adding = UIManager::I()->AddAsync<UIBattleChatMessageItem>(UI::Canvas::Battle,
                                                                        "UI/Battle/Hud/ChatMessageItem", &TheBattle());
  PlayUntil([&] { return adding.IsDone(); });
  // With no sender given, the row is headed お知らせ, a notice.
  adding.Result()->Setup(TheBattle(), {.message = "Hello"}, nullptr);
  EXPECT_THAT(ShownText(), ::testing::HasSubstr("お知らせ\nHello"));
  RunFor(5.2f, 10);
  // The result is a reference that turns null once the row has destroyed itself.
  EXPECT_FALSE(adding.Result());

  const ChatSettings& stock = *GameManager::I()->Settings<ChatSettings>();
  EXPECT_EQ(stock.GetData(1)->type, Game::Chat::Type::Greeting);
  EXPECT_EQ(stock.GetData(5)->type, Game::Chat::Type::Emotion);
  EXPECT_FALSE(stock.GetData(77));
}

}  // namespace
}  // namespace Qel
