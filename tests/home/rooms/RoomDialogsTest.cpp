#include "engine/ui/controls/Button.h"
#include "home/rooms/CustomBattleInvitationDialog.h"
#include "home/rooms/MatchingIdInputDialog.h"
#include "home/rooms/RegulationConfirmationDialog.h"
#include "home/rooms/RegulationSettingDialog.h"
#include "home/rooms/StageSelect.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "proto/tables/BattleRule.pb.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

class RoomDialogsTest : public HomeScreenTest {
 protected:
  template <class P>
  auto Show(HomeUI id, const std::string& script, typename P::Input input = {}) {
    const auto answer = UIManagerExtension::Show<P>(Modal, id, nullptr, std::move(input));
    Play(script);
    return Await(answer).result;
  }
  std::string Rules(const std::string& script) {
    std::string rules;
    const auto setting = Show<RegulationSettingDialogPresenter>(HomeUI::RULE_CONFIRMATION_DIALOG, script);
    if (!setting) return "none";
    for (const auto& rule : setting->rules) rules += fmt::format("{}={} ", rule.ruleid(), rule.value());
    return rules + (setting->isAudience ? "watches" : "plays");
  }
};

TEST_F(RoomDialogsTest, AStageIsChosenOrNone) {
  EXPECT_EQ(Show<StageSelectPresenter>(HomeUI::STAGE_SELECT, R"(tap "ダウンタウン（少人数）")"), 102);
  EXPECT_EQ(Show<StageSelectPresenter>(HomeUI::STAGE_SELECT, R"(await "Stage"; wait 0.6; key Escape)"), 0);
}

TEST_F(RoomDialogsTest, OnlyTheRulesThatAreOnMakeTheRoom) {
  EXPECT_EQ(Rules(R"(tap "Play")"), "plays");
  EXPECT_EQ(
      Rules(
          R"(tap "同じバレット禁止"; tap "バレットレベル上限"; tap "Rule/Previous"; tap "Rule/Previous"; tap "Watch")"),
      "1=30 2=0 watches");
  EXPECT_EQ(Rules(R"(tap "同じバレット禁止"; tap "同じバレット禁止"; tap "Play")"), "plays");
  EXPECT_EQ(Rules(R"(await "Play"; wait 0.6; key Escape)"), "none");
}

TEST_F(RoomDialogsTest, TheGangsStandBelowTheRuleThatBansThemUnlessItIsSwitchedOff) {
  const auto answer =
      UIManagerExtension::Show<RegulationSettingDialogPresenter>(Modal, HomeUI::RULE_CONFIRMATION_DIALOG, nullptr);
  RegulationPanel& panel = *Shown<RegulationSettingDialogPresenter>()[0]->View()->regulationPanel;
  const auto placeOfGangs = [&panel] {
    const auto& rows = panel.Data().Items();
    return std::ranges::find(rows, RegulationRow::GangRestriction, [](const auto& row) { return row.value.kind; }) -
           rows.begin();
  };
  const auto place = placeOfGangs();
  EXPECT_EQ(panel.Data()[int(place) - 1].value.rule->id(), int(IdBattle::RuleBanGang));
  panel.ScrollTo(int(place) - 2);
  Play(R"(tap "ギャング禁止")");
  EXPECT_EQ(placeOfGangs(), place);
  Play(R"(tap "ギャング禁止")");
  EXPECT_EQ(placeOfGangs(), panel.Data().Count());
  Play("key Escape");
  Await(answer);
}

TEST_F(RoomDialogsTest, ANumberIsTypedOrComesFromAnInvitation) {
  constexpr HomeUI Id = HomeUI::RULE_CONFIRMATION_MATCHING_DIALOG;
  const auto typed = Show<MatchingIdInputDialogPresenter>(Id, R"(tap "Key4"; tap "Key2"; tap "Window/Watch")");
  EXPECT_EQ(std::pair(typed->matchingId, typed->isAudience), std::pair(42, true));
  const auto invited = Show<MatchingIdInputDialogPresenter>(Id, R"(tap "Window/Play")", 1234);
  EXPECT_EQ(std::pair(invited->matchingId, invited->isAudience), std::pair(1234, false));
  EXPECT_FALSE(Show<MatchingIdInputDialogPresenter>(Id, R"(tap "Clear"; key Escape)", 1234));
}

TEST_F(RoomDialogsTest, AnInvitationIsPostedAndARefusedOneStays) {
  server->Inject({.on = "postTweet", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  Answer("postTweet", [](::Home::Response& answer) { answer.mutable_posttweet(); });
  Show<CustomBattleInvitationDialogPresenter>(
      HomeUI::RULE_CONFIRMATION_TIMELINE_DIALOG,
      R"(tap "Post"; tap "Window/Cancel"; gone "Window/Cancel"; tap "Post"; await "タイムラインに募集を投稿しました。"; tap "Window/OK")",
      7);
  EXPECT_EQ(TimesSeen("postTweet"), 2);
}

}  // namespace
}  // namespace Qel
