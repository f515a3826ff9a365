#include <gmock/gmock.h>

#include "tests/support/EngineTest.h"
#include "tests/tools/homeserver/Device.h"
#include "tools/homeserver/Matches.h"
#include "tools/homeserver/Service.h"

namespace Qel::Serving {
namespace {

class MatchesTest : public testing::Test {
 protected:
  static constexpr int StageId = 103;

  MatchesTest() {
    Restart();
    userId = device.Join();
    match = SeatPlayers(service->Storage(), service->Place(), std::array{Seat{userId}}, StageId);
  }

  void Restart() { service.emplace(Options{.database = folder.path / "accounts.sqlite"}, "http://here", nullptr); }

  int Report(const std::string& secret, int place, int dollars, bool hasStayed = true) {
    ::Battle::ScoreReport report;
    report.set_gamesessionid(match.initInfo.battleid());
    report.set_secret(secret);
    auto& score = *report.add_score();
    score.set_userid(userId);
    score.set_rank(place);
    score.set_dollar(dollars);
    score.set_status(hasStayed ? ::Battle::PlayerScore::SUCCESS : ::Battle::PlayerScore::EXIT);
    return service->Respond({"PUT", ScoresPath, {}, report.SerializeAsString()}).status;
  }

  ::Home::Response AskForResult() {
    return device.Send(fmt::format("getBattleResult {{ gameSessionId: '{}' }}", match.initInfo.battleid()));
  }

  ::common::User User() { return service->Storage().Load<::common::User>(userId); }

  const TemporaryFolder folder;
  std::optional<Service> service;
  Device device{[this](const Question& question) { return service->Respond(question); }};
  int64_t userId = 0;
  Match match;
};

TEST_F(MatchesTest, ARewardIsBookedOnceHoweverOftenItIsReportedOrAskedFor) {
  const ::common::User before = User();
  Restart();
  ASSERT_EQ(Report(match.secrets.secret(), 1, 30'000), Answer::Ok);
  const auto result = AskForResult().getbattleresult();
  const auto& receipt = result.rewarddollar();
  EXPECT_EQ(receipt.winningdoller(), 30'000);
  EXPECT_EQ(receipt.totaldollar(),
            std::min(receipt.winningdoller() + receipt.rankeddollar(), receipt.availabledollar()));
  EXPECT_GT(User().battlerank().point(), before.battlerank().point());
  EXPECT_GT(User().exp(), before.exp());
  EXPECT_EQ(User().exp(), result.accountexp());

  Restart();
  EXPECT_EQ(Report(match.secrets.secret(), 1, 90'000), Answer::Ok);
  EXPECT_EQ(AskForResult().getbattleresult().SerializeAsString(), result.SerializeAsString());
  EXPECT_EQ(User().dollar(), before.dollar() + result.rewarddollar().totaldollar());
  EXPECT_EQ(User().dollar(), result.rewarddollar().dollaroverrite());
}

TEST_F(MatchesTest, ADayEarnsNoMoreThanItsLimit) {
  ::common::User user = User();
  user.mutable_battledollar()->set_dailydollar(9'990'000);
  service->Storage().Save(userId, user);
  ASSERT_EQ(Report(match.secrets.secret(), 1, 30'000), Answer::Ok);
  EXPECT_EQ(AskForResult().getbattleresult().rewarddollar().totaldollar(), 10'000);
  EXPECT_EQ(User().dollar(), user.dollar() + 10'000);
}

TEST_F(MatchesTest, AMatchAddsToWhatThePlayerHas) {
  ::common::User user = User();
  user.set_exp(5000);
  user.mutable_battlerank()->set_bestrankid(109);
  user.mutable_battledollar()->set_vaultdollar(50'000);      // of 60,000
  user.mutable_battledollar()->set_dailydollar(10'000'000);  // as many as a day may bring, but of another day
  user.mutable_profile()->set_lastactivedate(1);
  service->Storage().Save(userId, user);
  ASSERT_EQ(Report(match.secrets.secret(), 36, 30'000), Answer::Ok);
  EXPECT_EQ(AskForResult().getbattleresult().rewardvault().vaultid_size(), 1);
  EXPECT_EQ(User().battledollar().vaultdollar(), 20'000);
  EXPECT_GT(User().exp(), 5000);
  EXPECT_EQ(User().battlerank().bestrankid(), 109);
}

TEST_F(MatchesTest, AnInvitationInMidMatchCostsNoReward) {
  SeatPlayers(service->Storage(), service->Place(), std::array{Seat{userId}}, StageId);
  EXPECT_EQ(Report(match.secrets.secret(), 1, 30'000), Answer::Ok);
  EXPECT_EQ(AskForResult().getbattleresult().rewarddollar().winningdoller(), 30'000);
}

TEST_F(MatchesTest, OnlyTheMatchesOwnServerIsBelieved) {
  const int64_t dollars = User().dollar();
  for (const std::string& guess : {std::string(), match.secrets.seat(0).playersessionid(), match.initInfo.battleid()}) {
    EXPECT_EQ(Report(guess, 1, 30'000), Answer::Forbidden);
  }
  EXPECT_FALSE(AskForResult().has_getbattleresult());
  EXPECT_EQ(User().dollar(), dollars);
}

TEST_F(MatchesTest, WhatABotWinsForAPlayerWhoHasLeftEarnsNothing) {
  const int64_t dollars = User().dollar();
  ASSERT_EQ(Report(match.secrets.secret(), 1, 30'000, false), Answer::Ok);
  EXPECT_EQ(User().dollar(), dollars);
  EXPECT_EQ(User().battlerank().point(), 0);
}

}  // namespace
}  // namespace Qel::Serving
