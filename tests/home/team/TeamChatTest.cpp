#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/VirtualList.h"
#include "home/team/TeamChat.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/team/VoiceChatManager.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

class TeamChatTest : public HomeScreenTest {
 protected:
  TeamChatTest() {
    Await(team->Setup());
    Await(team->CreateTeam());
    Await(ParamAllCatalog::I()->Load(/*useCache=*/false));
    const auto registering = UIManagerExtension::Register<TeamChatPresenter>(Home, HomeUI::TEAM_CHAT, nullptr);
    Await(registering);
    Await(registering.Result()->Run());
    view = registering.Result()->View();
  }
  void Hear(const std::string& message) {
    Receive([&](::Push& push) {
      push.mutable_teamchatreceived()->set_teamid(team->TeamId());
      push.mutable_teamchatreceived()->mutable_chat()->set_username("Ann");
      push.mutable_teamchatreceived()->mutable_chat()->set_message(message);
    });
  }
  bool IsShown(std::string_view text) const {
    const std::vector<Ref<Text>> texts = view->object->GetAllInChildren<Text>();
    return std::ranges::any_of(texts, [text](const Ref<Text>& shown) { return shown->GetText() == text; });
  }

  Ref<VoiceChatManager> voices = SceneObject::Create("VoiceChatManager")->Add<VoiceChatManager>();
  Ref<TeamChatView> view;
};

TEST_F(TeamChatTest, EnterSendsALineAndTheNextCanFollowAtOnce) {
  Play(R"(tap "ChatInputField"; type "Hello"; key Enter; wait 0.3)");
  EXPECT_EQ(view->chatInputField->GetText(), "");
  server->Inject({.on = "sendTeamChat", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  Play(R"(type "again"; key Enter; wait 0.3)");
  EXPECT_EQ(view->chatInputField->GetText(), "again") << "it was refused";
  ASSERT_EQ(team->TeamChatList().size(), 1u);
  EXPECT_EQ(team->TeamChatList()[0].message(), "Hello");
}

TEST_F(TeamChatTest, TheLogFollowsTheNewestEntryUnlessThePlayerReadsOlderOnes) {
  for (int i = 0; i < 60; ++i) Hear(fmt::format("line {}", i));
  Play(R"(tap "LogButton"; wait 0.5)");
  EXPECT_TRUE(IsShown("line 59"));
  Hear("<b>newest");
  Play("wait 0.1");
  EXPECT_TRUE(IsShown("<b>newest"));
  Play(R"(fling 0.5,0.4 0.5,0.2; wait 1.5)");
  EXPECT_FALSE(IsShown("<b>newest"));
  const double place = FindObjectOfType<VirtualList>()->Offset(1);
  Hear("later");
  Play("wait 0.1");
  EXPECT_FALSE(IsShown("later"));
  EXPECT_LT(FindObjectOfType<VirtualList>()->Offset(1), place) << "the oldest has made room";
  Play(R"(key Escape; gone "ChatLog")");
}

TEST_F(TeamChatTest, APhraseIsSaidFromItsSlotAndOnePanelIsOpenAtMost) {
  Play(R"(tap "LogButton"; wait 0.3; tap "BattleChatButton"; gone "ChatLog"; tap "Phrase1"; wait 0.3)");
  ASSERT_EQ(team->TeamChatList().size(), 1u);
  EXPECT_TRUE(team->TeamChatList()[0].has_battlechatid());
  Play(R"(tap "BattleChatButton"; gone "Shortcuts")");
}

}  // namespace
}  // namespace Qel
