#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleChat.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using ChatTest = BattleTest;

TEST_F(ChatTest, ShowsWhileThePlayerIsOnFootAndSendsPhrasesAndEmotions) {
  StartBattle({.rule = Battle::Rule::TeamSurvival, .stageId = 102});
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
  cockpit.OnChat(Local().GetObjectId(), 9999);
  cockpit.OnChat(9999, 1);
  ASSERT_EQ(TheBattle().messageLogs.size(), 2u);
  EXPECT_EQ(TheBattle().messageLogs[1].message, TheBattle().battleUserData.greetingChat.at(2).text);
  EXPECT_EQ(cockpit.uiFloatRoot->object->GetAllInChildren<UIFloatChatBalloon>().size(), 1u);

  choose("Emotion2");
  EXPECT_EQ(Local().GetState(), PlayerStateId::Emotion);
  EXPECT_FALSE(chat.IsEnable());
  EXPECT_TRUE(RunUntil([&] { return chat.IsEnable(); }, 10, 20));
}

}  // namespace
}  // namespace Qel
