/*
 * Checks the present box from opening to closing, including partial receipts, refusals, a screen
 * that goes away during a request, and the choice of tomorrow's bonus. Open scripts the box's
 * content and shows it; Grant scripts what the next receipt yields, so it has to come before the
 * tap. The account's dollars and the titles left on the screen show whether an answer was applied.
 */
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

// The answers to the box's calls are the test's.
class PresentBoxTest : public HomeScreenTest {
 protected:
  void Open(int presentCount) {
    Answer("getPresent", [&](::Home::Response& answer) {
      for (int id = 1; id <= presentCount; ++id) {
        auto& present = *answer.mutable_getpresent()->add_present();
        present.set_id(id);
        present.set_title(fmt::format("Present {}", id));
        present.mutable_reward()->set_dollar(100 * id);
        // One day, one hour, one minute and one second ahead: 86400 + 3600 + 60 + 1.
        present.set_limitdate(ServerDateTime::I()->NowUnixTime() + 90061);
      }
      if (!hasBonus) return;
      auto& bonus = *answer.mutable_getpresent()->mutable_dailyloginbonus();
      bonus.set_dailyloginbonusid(7);
      bonus.set_changeabledate(ServerDateTime::I()->NowUnixTime() + 3600);
      for (const int dollars : {10, 20, 30}) bonus.add_nextdayreward()->set_dollar(dollars);
    });
    showing = UIManagerExtension::ShowUntilClosed(Modal, HomeUI::PRESENT, nullptr);
    Play(R"(await "ReceiveAll"; wait 0.5)");
  }
  void Grant(std::vector<int64_t> ids, int64_t dollars) {
    Answer("openPresent", [&](::Home::Response& answer) {
      // The ids decide which presents leave the list. They are independent of what was asked for,
      // so a test can grant fewer than the box holds.
      answer.mutable_openpresent()->mutable_receivedid()->Assign(ids.begin(), ids.end());
      answer.mutable_openpresent()->mutable_reward()->set_dollar(dollars);
    });
  }
  std::vector<std::string> Titles() const {
    std::vector<std::string> titles;
    for (const Ref<Text>& text : FindObjectsOfType<Text>()) {
      if (text->GetText().starts_with("Present ")) titles.push_back(text->GetText());
    }
    // Sorted as text, so this tells what is listed but not in which order. With ten or more
    // presents, "Present 10" would come before "Present 2".
    std::ranges::sort(titles);
    return titles;
  }

  // Read while Open builds its answer, so it must be set before that call.
  bool hasBonus = false;
  Task<> showing;
};

TEST_F(PresentBoxTest, WhatTheServerGrantsLeavesTheListAndCounts) {
  Open(3);
  EXPECT_THAT(Titles(), ElementsAre("Present 1", "Present 2", "Present 3"));
  // All three are asked for and two are granted, which leads to the message about the rest and
  // leaves Present 2 in the list.
  Grant({1, 3}, 5000);
  Play(R"(tap "ReceiveAll"; await "一部のプレゼントは受け取れませんでした。"; tap "Window/OK"; wait 0.5)");
  EXPECT_THAT(Titles(), ElementsAre("Present 2"));
  EXPECT_EQ(account->User().dollar(), 5000);

  // Touching the message is enough to set it, so the client gets a history that is present but
  // empty.
  const auto noHistory = [](::Home::Response& answer) { answer.mutable_getpresenthistory(); };
  Answer("getPresentHistory", noHistory);
  Play(R"(tap "Received"; await "まだ何も受け取っていません。"; gone "ReceiveAll"; tap "Waiting")");
  Grant({2}, 6000);
  Answer("getPresentHistory", noHistory);
  Play(
      R"(tap "受け取る"; await "プレゼントを受け取りました。"; tap "Window/OK"; await "今はプレゼントがありません。"; tap "Received")");
  // The receipt in between has made the first history stale, so the second visit to the tab must
  // ask again.
  RunUntil([&] { return TimesSeen("getPresentHistory") == 2; });
  Play(R"(tap "Close")");
  Await(showing);
  // Two receipts, but one badge request.
  EXPECT_EQ(TimesSeen("getBadge"), 1);
}

TEST_F(PresentBoxTest, ARewardIsBookedThoughTheBoxGoesWhileTheServerIsAsked) {
  Open(1);
  Grant({1}, 5000);
  // The delay holds the answer back long enough for the back key, and then the cancellation, to
  // come while the request is under way.
  server->Inject({.on = "openPresent", .delay = std::chrono::milliseconds(50)});
  Play(R"(tap "受け取る"; key Escape)");
  EXPECT_FALSE(showing.IsDone()) << "the back key waits for the answer";
  // Takes the screen away by force. The reward must be booked all the same, so booking it cannot
  // depend on the presenter still being there.
  showing.Cancel();
  RunUntil([&] { return account->User().dollar() == 5000; });
  EXPECT_FALSE(FindObjectOfType<Presenter>());
}

TEST_F(PresentBoxTest, ARefusalOrAFailedOpeningLeavesNoDeadButton) {
  server->Inject({.on = "getPresent", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  const Task<> refused = UIManagerExtension::ShowUntilClosed(Modal, HomeUI::PRESENT, nullptr);
  Play(R"(tap "Window/Cancel")");
  Await(refused);
  Open(1);
  server->Inject({.on = "openPresent", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  // After the refusal the same button is tapped again, which works only if the failed request has
  // released it.
  Play(R"(tap "受け取る"; tap "Window/Cancel"; gone "Window/Cancel")");
  Grant({1}, 5000);
  Play(R"(tap "受け取る"; tap "Window/OK")");
  EXPECT_EQ(account->User().dollar(), 5000);
}

TEST_F(PresentBoxTest, TomorrowsBonusChangesOnlyIfAnotherIsChosen) {
  hasBonus = true;
  Open(0);
  // Deciding without picking another bonus, and leaving with the back key, both close the choice
  // without a request.
  Play(
      R"(await "明日のログインボーナス"; tap "変更する"; tap "Decide"; gone "Decide"; tap "変更する"; key Escape; gone "Decide")");
  EXPECT_EQ(TimesSeen("setNextDayLoginBonus"), 0);
  Answer("setNextDayLoginBonus", [](::Home::Response& answer) { answer.mutable_setnextdayloginbonus(); });
  // The second of the rewards 10, 20 and 30 is chosen, so the box must now show 20.
  Play(R"(tap "変更する"; tap "Second"; tap "Decide"; await "＄20")");
  EXPECT_EQ(TimesSeen("setNextDayLoginBonus"), 1);
  Play(R"(tap "変更する"; await "Decide")");
  EXPECT_FALSE(manager->object->FindDeepChild("Third")->Get<Button>()->IsInteractable()) << "it is for members";
}

}  // namespace
}  // namespace Qel
