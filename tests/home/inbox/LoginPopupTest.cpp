/*
 * Drives the popups that greet a player in the lobby against a scripted server. Publish loads the
 * news into the client, Greet scripts the popup answer and starts the presenter, Play works the
 * dialogs, and Await(showing) checks that the whole sequence has ended. What has been shown is
 * remembered between the Greet calls of a test, so their order and the server's clock decide what
 * may appear again.
 */
#include "engine/ui/graphics/Text.h"
#include "home/inbox/AnnounceSaveData.h"
#include "home/inbox/LoginPopup.h"
#include "home/inbox/VipStatusSaveData.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

constexpr int64_t Day = 86400;
// In seconds, like Day. Added to a Unix time before dividing by Day, it makes the days change at
// midnight in Japan instead of midnight UTC.
constexpr int64_t JapanIsAhead = 9 * 3600;

// The answers to the greetings' calls are the test's.
class LoginPopupTest : public HomeScreenTest {
 protected:
  // Begins a day in Japan, so that none ends during a test.
  LoginPopupTest() {
    const int64_t now = ServerDateTime::I()->NowUnixTime();
    // Goes to the next midnight in Japan. If 82400 seconds of the Japanese day have passed, it
    // advances 4000; exactly at midnight it advances a full day, since the remainder is then 0.
    server->Advance(std::chrono::seconds(Day - (now + JapanIsAhead) % Day));
    Call<::Home::HealthCheck>();
  }

  void Greet(std::function<void(::Home::GetPopup::Res&)> edit = [](auto&) {}) {
    Answer("getPopup", [&](::Home::Response& answer) { edit(*answer.mutable_getpopup()); });
    // Takes the battle result as it is now, so a test must fill `result`, or set it to null,
    // before it calls Greet.
    showing = LoginPopupPresenter::Show(nullptr, result);
  }
  void Publish(std::vector<int> newsIds) {
    Answer("getInformation", [&](::Home::Response& answer) {
      for (const int id : newsIds) {
        auto& news = *answer.mutable_getinformation()->add_news();
        news.set_id(id);
        news.set_popup(true);
        news.set_title(fmt::format("News {}", id));
      }
    });
    Await(data->LoadInformation(/*forceReload=*/true));
  }

  std::shared_ptr<::Home::GetBattleResult_Res> result = std::make_shared<::Home::GetBattleResult_Res>();
  Task<> showing;
};

TEST_F(LoginPopupTest, TheGreetingsFollowOneAnotherAndThoseOfTheDayComeOnce) {
  Publish({1});
  result->add_accountreward()->set_level(12);
  result->mutable_rewardvault()->add_overflowvaultid(1);
  Greet([](::Home::GetPopup::Res& popups) {
    auto& daily = *popups.mutable_dailyloginbonus();
    const int64_t now = ServerDateTime::I()->NowUnixTime();
    // The number of the current day in Japan: a time of 1700000000 gives 1700032400 / 86400, which
    // is 19676.
    daily.set_dailyloginbonusid(int((now + JapanIsAhead) / Day));  // as the server has it
    daily.set_changeabledate(now + 60);
    for (const int dollars : {10, 20, 30}) daily.add_nextdayreward()->set_dollar(dollars);
    popups.add_sevendaysloginbonus()->add_reward()->set_dollar(70);
  });
  // The greetings come one at a time: tomorrow's bonus, the seven days' bonus, the news, the new
  // level and then the full vault.
  Play(R"(await "Tomorrow"; tap "Second"; tap "Window/OK"; wait 0.3; tap ~0,0)");  // a double tap closes only one
  Play(R"(await "Day1"; wait 1; key Escape; await "News 1"; wait 0.3; key Escape; tap "BackToGame")");
  Play(R"(await "Lv.12"; tap "Window/OK"; await "金庫を見る"; tap "Window/Cancel")");
  Await(showing);
  EXPECT_EQ(TimesSeen("setNextDayLoginBonus"), 1);

  // News 2 is new, yet this Greet ends without any input, because the day's greetings have already
  // been given. It appears after the 24 hours below, and News 1 does not come back with it.
  Publish({1, 2});
  result = nullptr;
  Greet();
  Await(showing);
  server->Advance(std::chrono::hours(24));
  Await(HomeRequest::I()->Send<::Home::HealthCheck>({}));
  Greet();
  Play(R"(await "News 2"; wait 0.6; key Escape)");
  Await(showing);
  EXPECT_THAT(AnnounceSaveData::Load().displayedNewsIds, UnorderedElementsAre(1, 2));
}

TEST_F(LoginPopupTest, WhatFailsKeepsNobodyOutOfTheLobby) {
  server->Inject({.on = "getPopup", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  showing = LoginPopupPresenter::Show(nullptr, nullptr);
  Play(R"(tap "Window/Cancel")");
  Await(showing);

  result->mutable_rankbattleresult()->mutable_battlerankoverrite()->set_rankid(999);
  result->mutable_rewardvault()->add_overflowvaultid(1);
  // Index 99 points past the end of the bonus's empty reward list. The vault's question must still
  // be reached and the task must still end.
  Greet([](::Home::GetPopup::Res& popups) { popups.add_sevendaysloginbonus()->set_todayrewardindex(99); });
  Play(R"(tap "Window/OK"; await "金庫を見る"; tap "Window/Cancel")");
  Await(showing);
}

TEST_F(LoginPopupTest, TheEndOfAMembershipIsToldOnceBeforeAndOnceAfter) {
  const auto answerProducts = [this] {
    Answer("getProduct", [](::Home::Response& answer) {
      auto& product = *answer.mutable_getproduct()->add_product();
      product.set_id(1);
      product.set_type(::Home::GetProduct::Product::TYPE_VIP);
    });
  };
  ::common::VipLicense& license = *account->User().mutable_vip();
  const int64_t now = ServerDateTime::I()->NowUnixTime();
  license.set_startdate(now - 28 * Day);
  license.set_enddate(now + 2 * Day);
  answerProducts();
  result->mutable_rewardvault()->add_overflowvaultid(1);
  Greet();
  Play(R"(tap "金庫を見る"; await "VIPライセンスの期限が\n近づいています。\n延長しますか？"; tap "Window/Cancel")");
  Await(showing);
  // The screen behind the vault's button is dealt with after the greetings' task has ended; the
  // membership's question came first.
  Play(R"(await "BackToGameButton"; wait 0.5; key Escape; gone "BackToGameButton")");
  result = nullptr;
  Greet();
  Await(showing);

  // One second past the end is enough for the second message, which differs from the warning given
  // two days ahead.
  license.set_enddate(now - 1);
  answerProducts();
  Greet();
  Play(R"(await "VIPライセンスの期限が切れました。\nもう一度購入しますか？"; wait 0.5; key Escape)");
  Await(showing);
  Greet();
  Await(showing);
  // Four greetings, two product requests: one for the warning and one for the expiry. The repeated
  // Greet after each finds nothing left to tell.
  EXPECT_EQ(TimesSeen("getProduct"), 2);
}

}  // namespace
}  // namespace Qel
