#include "engine/ui/controls/Button.h"
#include "home/team/MatchingPresenter.h"
#include "minigame/UIMiniGame.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

class MatchingTest : public HomeScreenTest {
 protected:
  // Alone unless there is a team's ticket.
  void Open(std::string ticket = {}) {
    const auto adding = UIManagerExtension::Add<MatchingPresenter>(Home, HomeUI::MATCHING, nullptr);
    Await(adding);
    matching = adding.Result();
    MatchingHandler handler;
    handler.CompletedMatching = [this](const ::MatchingCompleted& match) { ends += match.matchingticket() + " "; };
    handler.CanceledMatching = [this] { ends += "canceled "; };
    handler.OnClosed = [this] {
      ends += "closed";
      UIManagerExtension::Release(matching);
    };
    running = matching->SetParameter({.battleMode = ::enm::BATTLE_MODE_RANK, .matchingTicket = std::move(ticket)})
                  .SetHandler(std::move(handler))
                  .Run();
  }
  void AwaitEnd() {
    RunUntil([this] { return !matching && !FindObjectOfType<UIMiniGame>(); });
  }
  static void Complete() {
    Receive([](::Push& push) { push.mutable_matchingcompleted()->set_matchingticket("match"); });
  }

  Ref<MatchingPresenter> matching;
  Task<> running;
  std::string ends;
};

TEST_F(MatchingTest, ACancelWithinTheFirstSecondsAsksTheServerNothing) {
  Open();
  Play(R"(tap "Footer/Cancel")");
  AwaitEnd();
  EXPECT_EQ(ends, "canceled closed");
  Play("wait 3.2");
  EXPECT_EQ(TimesSeen("startMatching") + TimesSeen("stopMatching"), 0);
}

TEST_F(MatchingTest, ASearchThatTheServerBeginsAfterTheCancelIsStopped) {
  ::Home::Response answer;
  answer.mutable_header()->set_result(::enm::SUCCESS);
  answer.mutable_startmatching()->set_matchingticket("7");
  server->Inject({.on = "startMatching",
                  .delay = std::chrono::milliseconds(300),
                  .action = Fault::Body{answer.SerializeAsString()}});
  Open();
  RunUntil([this] { return TimesSeen("startMatching") == 1; });
  UIManager::I()->FindMiniGame().As<UIMiniGame>()->object->FindDeepChild("Cancel")->Get<Button>()->Click();
  RunUntil([this] { return TimesSeen("stopMatching") == 1; });
  AwaitEnd();
  EXPECT_EQ(ends, "canceled closed");
}

TEST_F(MatchingTest, ASearchThatBeginsWithoutAPushChannelEnds) {
  Answer("startMatching", [](::Home::Response& answer) { answer.mutable_startmatching()->set_matchingticket("7"); });
  Answer("stopMatching", [](::Home::Response& answer) { answer.mutable_stopmatching(); });
  Await(HomeWebSocket::I()->Close(/*clearUserId=*/true));
  Open();
  Play(R"(await "マッチングがキャンセルされました。"; tap "Window/OK"; gone "Window/OK")");
  AwaitEnd();
  EXPECT_EQ(ends, "closed");
  EXPECT_EQ(TimesSeen("stopMatching"), 1);
}

TEST_F(MatchingTest, AMatchThatIsFoundWhileATeamsScreenOpensIsEnteredOnce) {
  Open("7");
  Complete();
  Complete();
  AwaitEnd();
  EXPECT_EQ(ends, "match closed");
  EXPECT_EQ(TimesSeen("startMatching"), 0);
}

TEST_F(MatchingTest, AMatchThatTheServerOffersBeforeTheSearchBeginsIsTaken) {
  Open();
  Play(R"(await "Footer/Cancel")");
  Receive([](::Push& push) { push.mutable_teammatchingstarted()->set_matchingticket("match"); });
  Play("wait 4");
  EXPECT_EQ(TimesSeen("startMatching"), 0);
  Complete();
  AwaitEnd();
  EXPECT_EQ(ends, "match closed");
}

TEST_F(MatchingTest, ACancelThatComesTooLateLeavesTheMatchToThePushes) {
  server->Inject({.on = "stopMatching", .action = Fault::Result{::enm::ERROR_MATCHING_INVALID_OPERATION}});
  Open("7");
  Play(R"(tap "Footer/Cancel"; wait 0.3; tap "Footer/Cancel"; wait 0.3)");
  EXPECT_EQ(TimesSeen("stopMatching"), 1);
  Receive([](::Push& push) { push.mutable_matchingsucceeded(); });
  Play(R"(gone "Footer/Cancel"; key Escape)");
  EXPECT_EQ(ends, "");
  Complete();
  AwaitEnd();
  EXPECT_EQ(ends, "match closed");
}

TEST_F(MatchingTest, ThePlayerIsToldWhyThereIsNoMatch) {
  Open("7");
  Play(R"(await "Footer/Cancel")");
  Receive([](::Push& push) { push.mutable_matchingfailed(); });
  Play(R"(await "バトルを開始できませんでした。"; tap "Window/OK")");
  AwaitEnd();
  EXPECT_EQ(std::exchange(ends, ""), "canceled closed");

  Open("8");
  Play(R"(await "Footer/Cancel")");
  HomeWebSocket::I()->OnConnect(false);
  HomeWebSocket::I()->OnConnect(false);
  Play(R"(await "マッチングがキャンセルされました。"; tap "Window/OK"; gone "Window/OK")");
  AwaitEnd();
  EXPECT_EQ(ends, "closed");
}

}  // namespace
}  // namespace Qel
