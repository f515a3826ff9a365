/*
 * Checks how the footer and the battle menu work together. The footer's handler opens the menu,
 * whose own handler reports into `reported`, so the tests can compare the order of events as one
 * string. Closing either side must put the other right, and the team's state decides which button
 * stands in the battle button's place.
 */
#include "engine/ui/controls/Button.h"
#include "home/lobby/BattleMenu.h"
#include "tests/home/HomeScreenTest.h"
#include "ui/framework/widgets/ButtonToggle.h"

namespace Qel {
namespace {

using namespace testing;

// The footer with the battle menu. What either reports goes into `reported`.
class BattleMenuTest : public HomeScreenTest {
 protected:
  // The handler is set before Run is awaited, so that the footer has its callbacks when it starts.
  BattleMenuTest() {
    Await(data->LoadCurrentMatch(/*forceReload=*/true));

    const auto registering = UIManagerExtension::Register<FooterPresenter>(Modal, HomeUI::FOOTER, nullptr);
    Await(registering);
    footer = registering.Result()->View();
    FooterHandler handler;
    handler.LoadAssetBundle = [this] { return Answer(hasData); };
    BattleMenuHandler choices;
    choices.StartRankMatch = [this](const auto&) { reported += "rank;"; };
    choices.OnClosed = [this] { reported += "closed;"; };
    // Copies the menu's handler into the callback, since each tap on the toggle opens a new menu
    // and needs it again.
    handler.GoBattle = [choices] { return OpenMenu(choices); };
    handler.TeamBattleReady = [this] {
      reported += "ready;";
      return Task<>();
    };
    registering.Result()->SetHandler(std::move(handler));
    Await(registering.Result()->Run());
  }

  // Hides the fixture's Answer, which scripts the server. A test of this class that wants that one
  // must write HomeScreenTest::Answer.
  static Task<bool> Answer(bool value) { co_return value; }
  // Takes the handler by value, so that the coroutine's frame keeps it over the first co_await.
  static Task<> OpenMenu(BattleMenuHandler choices) {
    const auto menu = co_await UIManagerExtension::Add<BattleMenuPresenter>(Modal, HomeUI::BATTLE_MENU, nullptr);
    menu->SetHandler(std::move(choices));
    co_await menu->Run();
  }

  Ref<FooterView> footer;
  bool hasData = true;
  std::string reported;
};

TEST_F(BattleMenuTest, AMenuClosesWithItsToggleAndTheToggleWithItsMenu) {
  Play(R"(tap "Toggles/Battle"; await "RankMatch"; wait 0.5)");
  EXPECT_TRUE(LiesOn(footer->object, Modal) && LiesOn(FindObjectOfType<BattleMenuView>()->object, Modal))
      << "the footer stays beside the menu";
  Play(R"(tap "HomeTop"; gone "RankMatch")");
  Play(R"(tap "Toggles/Battle"; await "RankMatch"; wait 0.5; key Escape; gone "RankMatch")");
  EXPECT_TRUE(footer->buttonHomeTop->IsOn() && !footer->buttonBattle->IsOn());
  // One closing by the HomeTop toggle and one by the back key, each reported once.
  EXPECT_EQ(reported, "closed;closed;");
  EXPECT_FLOAT_EQ(Blur(), 0);

  // Without its data the menu must not open: the selection falls back to HomeTop and the footer
  // can be used again.
  hasData = false;
  Play(R"(tap "Toggles/Battle"; wait 0.2)");
  EXPECT_TRUE(footer->buttonHomeTop->IsOn() && footer->Interactable());
}

TEST_F(BattleMenuTest, AChoiceIsReportedWhenTheMenuHasClosed) {
  Play(R"(tap "Toggles/Battle"; tap "RankMatch"; gone "RankMatch")");
  // The choice comes after the closing, so whatever it starts doesn't find the menu still open.
  EXPECT_EQ(reported, "closed;rank;");
  EXPECT_TRUE(footer->Interactable());
}

TEST_F(BattleMenuTest, AMemberGetsReadyWhereTheHostOpensTheMenu) {
  Play(R"(tap "Toggles/Battle"; await "RankMatch"; wait 0.5)");
  footer->SetTeamStatus(true, false, false);
  Play(R"(tap "TeamReady"; gone "RankMatch")");
  // The opposite order to a choice in the menu: getting ready is reported first, and the menu
  // closes because of it.
  EXPECT_EQ(reported, "ready;closed;");
  footer->SetTeamStatus(true, true, false);
  EXPECT_TRUE(footer->buttonTeamWaiting->object->IsActive() && !footer->buttonTeamReady->object->IsActive());
  footer->SetTeamStatus(true, false, true);
  EXPECT_TRUE(footer->buttonBattle->object->IsActive());
}

TEST_F(BattleMenuTest, TheFooterFollowsTheTeam) {
  constexpr int64_t Host = 2'000'001;
  const int64_t self = account->UserId();
  // Joins the names of all active buttons, so two shown at once would give "BattleTeamReady" and
  // fail the comparison.
  const auto shown = [this] {
    std::string buttons;
    for (const Ref<SceneObject>& button :
         {footer->buttonBattle->object, footer->buttonTeamReady->object, footer->buttonTeamWaiting->object}) {
      if (button->IsActive()) buttons += button->name;
    }
    return buttons;
  };
  Await(team->Setup());
  HomeScreenTest::Answer("joinTeam", [self](::Home::Response& answer) {
    ::common::HomeTeam& record = *answer.mutable_jointeam()->mutable_team();
    record.set_teamid(42);
    record.set_hostid(Host);
    // The player joins as a plain member beside another host, hence the ready button and not the
    // battle button.
    for (const int64_t member : {Host, self}) record.add_member()->set_userid(member);
  });
  Await(team->JoinTeamByInputId(42));
  EXPECT_EQ(shown(), "TeamReady");
  Receive([self](::Push& push) {
    push.mutable_teammemberstatechanged()->set_sourceuserid(self);
    push.mutable_teammemberstatechanged()->mutable_data()->set_preparation(true);
  });
  EXPECT_EQ(shown(), "TeamWaiting");
  Receive([self](::Push& push) {
    push.mutable_teammemberleft()->set_teamid(42);
    push.mutable_teammemberleft()->set_leavemember(Host);
    // The player was ready as a member. Becoming host must replace the waiting button, although no
    // push has taken the readiness back.
    push.mutable_teammemberleft()->set_newhostuserid(self);
  });
  EXPECT_EQ(shown(), "Battle") << "the new host has decided nothing yet";
}

}  // namespace
}  // namespace Qel
