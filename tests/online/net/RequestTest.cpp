/*
 * Checks the queue of requests to the home server: order, retries, resending, cancellation, error
 * dialogs, reboots, cookies and the loading overlay. A test usually injects a fault into the
 * server, sends getGang through Ask and reads the outcome from the task, while RecordedDialogs
 * answers the dialogs and notes their content. The server's list of requests starts before the
 * test body, so it includes those of LogIn.
 */
#include "engine/frame/Time.h"
#include "online/net/IMaintenanceHandler.h"
#include "shell/GameState.h"
#include "tests/engine/net/ScriptedServer.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using namespace std::string_literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using Option = HomeRequestOption;
using Delivery = IMaintenanceHandler::Delivery;

// A game state whose way of receiving the maintenance can be changed while it is current.
class StateOfItsOwn : public GameState, public IMaintenanceHandler {
 public:
  Delivery MaintenanceDelivery() const override { return delivery; }
  Delivery delivery = Delivery::Response;
};

// Serializes an answer in which just the fields that `fill` touches are present, so a case can
// leave out the header or the body.
std::string AnswerWith(const std::function<void(::Home::Response&)>& fill) {
  ::Home::Response response;
  fill(response);
  return response.SerializeAsString();
}

class RequestTest : public HomeTest {
 protected:
  RequestTest() {
    LogIn();
    home->DoReboot.Add(listener.Get(), [this] { ++reboots; });
  }

  auto Ask(Option option = {}) { return home->Send<::Home::GetGang>(std::move(option), {}); }
  void FailWith(::enm::Result result, int times = 1) {
    server->Inject({.times = times, .action = Fault::Result{result}});
  }
  template <class T>
  std::optional<::enm::Result> Thrown(Task<T> task) {
    // Empty means that the task ended without throwing. Exceptions of other types pass through and
    // fail the test.
    try {
      Await(task);
      return std::nullopt;
    } catch (const HomeResponseException& failure) {
      return failure.Result();
    }
  }
  // Lets the time run out, once the server has had the request `count` times.
  void OutwaitServer(int count, double seconds = 8) {
    // The server must have the request before one long frame moves the clock, or the time would
    // run out on an attempt that was not yet made.
    RunUntil([&] { return TimesSeen("getGang") == count; });
    RunFrames(1, seconds);
  }

  const Ref<HomeRequest> home = HomeRequest::I();
  int reboots = 0;
};

TEST_F(RequestTest, RunsOneAtATimeInOrderWithAGap) {
  const auto first = Ask();
  EXPECT_FALSE(home->IsEmpty());
  const auto second = home->Send<::Home::GetBullet>({});
  const auto third = home->Send<::Home::HealthCheck>({});

  EXPECT_GT(Await(first).Body().ByteSizeLong(), 0);
  EXPECT_EQ(home->LastRequestTime(), Time::Real());
  // Nine frames of 0.001 seconds make 9 ms, which is still within the gap between two requests.
  RunFrames(9, 0.001);
  EXPECT_EQ(TimesSeen("getBullet"), 0);

  EXPECT_TRUE(Await(third).HasBody());
  // Requests run in order, so the end of the third means that the second has its result as well.
  EXPECT_TRUE(second.Result().Succeeded());
  EXPECT_THAT(server->Seen(),
              ElementsAre("serverSource", "register", "login", "push", "getGang", "getBullet", "healthCheck"));
  EXPECT_TRUE(home->IsEmpty());
  EXPECT_FALSE(dialogs->loading);
}

TEST_F(RequestTest, RunsToItsEndWhenItsCallerIsCancelled) {
  const auto abandoned = Ask();
  RunUntil([&] { return dialogs->loading; });
  // This cancels the caller's task alone; the request stays in the queue, and the server sees both
  // getGang calls in the end.
  abandoned.Cancel();
  EXPECT_FALSE(home->IsEmpty());
  EXPECT_TRUE(Await(Ask()).Succeeded());
  EXPECT_EQ(TimesSeen("getGang"), 2);
}

TEST_F(RequestTest, RetriesAsOftenAsThePlayerWantsAndHoldsTheQueueMeanwhile) {
  // Four failures meet the first attempt and three retries. The fourth dialog finds no retry left
  // and closes, which makes four requests and four dialogs.
  FailWith(::enm::ERROR_FOLLOW_LIMIT, 4);
  dialogs->retries = 3;
  const auto failing = Ask(Option::Cancellation());
  const auto behind = home->Send<::Home::HealthCheck>({});

  // The request behind gets its turn after the failing one has ended, so the result of `failing`
  // can be read without waiting.
  EXPECT_TRUE(Await(behind).Succeeded());
  EXPECT_EQ(failing.Result().Result(), ::enm::ERROR_FOLLOW_LIMIT);
  EXPECT_EQ(failing.Result().Status(), HomeResponseStatus::SERVER_ERROR);
  EXPECT_THROW(failing.Result().Body(), AbsentRecord);
  EXPECT_EQ(TimesSeen("getGang"), 4);
  ASSERT_THAT(dialogs->shown, SizeIs(4));
  EXPECT_EQ(dialogs->shown[0].buttonMode, NetworkButtonMode::RETRY_AND_CANCEL);
  EXPECT_EQ(dialogs->shown[0].hostName, "local-001");
  EXPECT_EQ(reboots, 0);
}

TEST_F(RequestTest, IgnoredFailuresShowNothingAndThrowNothing) {
  home->throwException = true;
  // One failure for each of the three requests below.
  FailWith(::enm::ERROR_FOLLOW_LIMIT, 3);
  EXPECT_TRUE(Await(Ask(Option::Pass())).Failed());
  EXPECT_TRUE(Await(Ask(Option().AddIgnoreError(::enm::ERROR_FOLLOW_LIMIT))).Failed());
  EXPECT_THAT(dialogs->shown, IsEmpty());
  // Ignoring a different error does not help: this one is still thrown.
  EXPECT_EQ(Thrown(Ask(Option().AddIgnoreError(::enm::ERROR_HTTP))), ::enm::ERROR_FOLLOW_LIMIT);
}

TEST_F(RequestTest, AnExceptionCancelsThoseQueuedBehindIt) {
  home->throwException = true;
  FailWith(::enm::ERROR_FOLLOW_LIMIT);
  const std::array requests{Ask(), Ask(), Ask()};
  EXPECT_EQ(Thrown(requests[0]), ::enm::ERROR_FOLLOW_LIMIT);
  EXPECT_TRUE(Await(Ask()).Succeeded());
  // Those queued behind the exception end as cancelled, unsent: the server saw the first request
  // and the one asked afterwards.
  EXPECT_EQ(requests[1].Result().Status(), HomeResponseStatus::CANCELLED);
  EXPECT_EQ(requests[2].Result().Result(), ::enm::ERROR_UNKOWN_CLIENT);
  EXPECT_EQ(TimesSeen("getGang"), 2);
}

TEST_F(RequestTest, OnlyALostSessionEndsThoseQueuedBehindAFailure) {
  const std::pair<decltype(Fault::action), HomeResponseStatus> cases[] = {
      {Fault::Drop{}, HomeResponseStatus::SUCCESS},
      {Fault::Result{::enm::ERROR_INVALID_SESSION}, HomeResponseStatus::CANCELLED},
  };
  for (const auto& [loss, othersEnd] : cases) {
    dialogs->shown.clear();
    server->Inject({.action = loss});
    const std::array requests{Ask(Option::Cancellation()), Ask(Option::Cancellation()), Ask(Option::Cancellation())};
    EXPECT_TRUE(Await(requests[0]).Failed());
    EXPECT_EQ(Await(requests[1]).Status(), othersEnd);
    EXPECT_EQ(Await(requests[2]).Status(), othersEnd);
    // The requests behind add no dialog, whether they succeed or are cancelled.
    EXPECT_THAT(dialogs->shown, SizeIs(1));
  }
}

TEST_F(RequestTest, NothingIsSentAfterARebootThatAFailureLeadsTo) {
  server->Inject({.action = Fault::Drop{}});
  const auto failing = Ask(Option::Cancellation());
  const auto behind = Ask(Option::Cancellation());
  EXPECT_TRUE(Await(failing).Failed());
  // After the failure the gap still holds `behind` back, so the reboot finds it unsent and cancels
  // it.
  Await(home->PrepareReboot());
  EXPECT_EQ(Await(behind).Status(), HomeResponseStatus::CANCELLED);
  EXPECT_EQ(TimesSeen("getGang"), 1);
}

TEST_F(RequestTest, WhatIsAskedDuringABackgroundRequestShowsThatItWaitsAndOutlivesItsFailure) {
  server->Inject({.action = Fault::Drop{}});
  dialogs->staysOpen = true;
  const auto background = Ask({.dontShowLoading = true});
  EXPECT_FALSE(dialogs->loading);
  // The overlay appears although this request has not been sent: it stands behind one that was
  // told not to show it.
  const auto change = home->Send<::Home::HealthCheck>(Option::Cancellation(), {});
  EXPECT_TRUE(dialogs->loading);

  RunUntil([&] { return !dialogs->shown.empty(); });
  EXPECT_FALSE(dialogs->loading) << "nothing goes on while the player is asked";
  dialogs->staysOpen = false;
  RunUntil([&] { return background.IsDone(); });
  // The background request is over, and the overlay is back for the one that waited behind it.
  EXPECT_TRUE(dialogs->loading);
  EXPECT_TRUE(Await(change).Succeeded());
  EXPECT_FALSE(dialogs->loading);
}

TEST_F(RequestTest, SpecialResultsRebootWhateverTheOptionSays) {
  struct Case {
    ::enm::Result sent;
    ::enm::Result returned;
    const char* message;
  };
  for (const Case& one :
       {Case{::enm::ERROR_VERSION_APP, ::enm::ERROR_REBOOT_REQUIRED, "version error"},
        Case{::enm::ERROR_INVALID_SESSION, ::enm::ERROR_REBOOT_REQUIRED, "authentication error"},
        Case{::enm::ERROR_UNDER_HOME_MAINTENANCE, ::enm::ERROR_UNDER_HOME_MAINTENANCE, "under maintenance"}}) {
    reboots = 0;
    // One failure for the round that throws and one for the round that returns.
    FailWith(one.sent, 2);
    home->throwException = true;
    // The exception carries the server's own result and leaves the reboot to whoever catches it;
    // without exceptions the queue reboots by itself, even under Pass.
    EXPECT_EQ(Thrown(Ask(Option::Pass())), one.sent);
    EXPECT_EQ(reboots, 0);

    home->throwException = false;
    const auto response = Await(Ask(Option::Pass()));
    EXPECT_EQ(response.Result(), one.returned);
    EXPECT_EQ(response.ErrorMessage(), one.message);
    EXPECT_EQ(reboots, 1);
  }
  // Three cases with two rounds each make six notices: two updates for the version error and four
  // dialogs for the others.
  EXPECT_EQ(dialogs->updatesShown, 2);
  ASSERT_THAT(dialogs->shown, SizeIs(4));
  for (const auto& content : dialogs->shown) EXPECT_EQ(content.buttonMode, NetworkButtonMode::CLOSE);
}

TEST_F(RequestTest, ARebootClosesTheChannelForgetsTheUserAndAllowsANewLogin) {
  // ForgetUser comes between the closing of the channel and DoReboot, so listeners can drop the
  // user's data before the restart begins.
  home->ForgetUser.Add(listener.Get(), [&] {
    EXPECT_FALSE(HomeWebSocket::I()->IsOpen());
    EXPECT_EQ(reboots, 0);
    user.Clear();
  });
  server->EndSessions();
  EXPECT_EQ(Await(Ask()).Result(), ::enm::ERROR_REBOOT_REQUIRED);
  EXPECT_FALSE(user.has_profile());

  home->Init();
  // `userCode` is still set, so this logs in the same account and does not register another.
  LogIn();
  EXPECT_TRUE(Await(Ask()).Succeeded());
}

TEST_F(RequestTest, ARebootEndsWhatTheOldSessionStillAsksFor) {
  Task<HomeResponse<::Home::GetGang::Res>> next;
  // Asked from inside the reboot, this still belongs to the old session and is cancelled before it
  // reaches the server.
  home->DoReboot.Add(listener.Get(), [&] { next = Ask(); });
  server->EndSessions();
  dialogs->staysOpen = true;
  const auto first = Ask();
  RunUntil([&] { return !dialogs->shown.empty(); });
  // This dialog waits behind the open one. The reboot answers it with false, and it is not shown.
  const Task<bool> waiting = home->ShowNetworkDialog(NetworkButtonMode::CLOSE, ::enm::ERROR_UNDER_MAINTENANCE, "");
  dialogs->staysOpen = false;

  EXPECT_TRUE(Await(first).Failed());
  EXPECT_EQ(Await(next).Status(), HomeResponseStatus::CANCELLED);
  EXPECT_FALSE(Await(waiting));
  EXPECT_THAT(dialogs->shown, SizeIs(1));
  EXPECT_EQ(TimesSeen("getGang"), 1);
  EXPECT_EQ(reboots, 1);
}

TEST_F(RequestTest, AFailureThatComesAfterTheRebootLeavesTheNextLoginAlone) {
  // The delay lets the answer arrive after the reboot and the new login, where its invalid session
  // must not end the new one.
  server->Inject({.on = "getGang", .delay = 300ms, .action = Fault::Result{::enm::ERROR_INVALID_SESSION}});
  const auto late = Ask();
  RunUntil([&] { return TimesSeen("getGang") == 1; });
  Await(home->PrepareReboot());
  home->Init();
  LogIn();
  EXPECT_TRUE(Await(late).Failed());
  EXPECT_THAT(dialogs->shown, IsEmpty());
  // The one reboot is that of PrepareReboot; the late failure adds none.
  EXPECT_EQ(reboots, 1);
}

TEST_F(RequestTest, AStateMayDealWithTheMaintenanceItself) {
  const Ref<GameManager> manager = SceneObject::Create("GameManager")->Add<GameManager>();
  DestroyNow(manager->currentGameState);
  const Ref<StateOfItsOwn> state = manager->Enter<StateOfItsOwn>();
  server->StartMaintenance("Back at noon\xff");

  EXPECT_EQ(Await(Ask()).Result(), ::enm::ERROR_UNDER_MAINTENANCE);
  // The byte that is not UTF-8 arrives as the replacement character.
  EXPECT_EQ(home->MaintenanceText(), "Back at noon\uFFFD");
  EXPECT_EQ(reboots, 1);

  // With this delivery the returned result is a client exception, while a thrown one below still
  // names the maintenance.
  state->delivery = Delivery::Exception;
  EXPECT_EQ(Await(Ask()).Result(), ::enm::ERROR_CLIENT_EXCEPTION);
  EXPECT_EQ(reboots, 2);
  home->throwException = true;
  EXPECT_EQ(Thrown(Ask()), ::enm::ERROR_UNDER_MAINTENANCE);
  EXPECT_THAT(dialogs->shown, IsEmpty());
}

TEST_F(RequestTest, ResendsOnceForEachRequestNotForEachRetry) {
  // Three silent answers are for the first attempt, its automatic resend and the player's retry.
  // The retry is not resent again, so there are two dialogs.
  server->Inject({.times = 3, .action = Fault::Stream{.staysOpen = true}});
  dialogs->retries = 1;
  const auto asking = Ask();
  for (int count : {1, 2, 3}) OutwaitServer(count, 6);
  EXPECT_EQ(Await(asking).Result(), ::enm::ERROR_TIMEOUT);
  // The number stays 4, following serverSource, register and login, although this request went out
  // three times.
  EXPECT_THAT(asking.Result().ErrorMessage(), AllOf(HasSubstr(server->Address()), HasSubstr("getGang, request 4")));
  EXPECT_THAT(dialogs->shown, SizeIs(2));

  // A body that stalls counts the same.
  server->Inject({.action = Fault::Stream{"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf", true}});
  const auto stalled = Ask();
  // The fourth getGang is the one whose body stalls; when its time is up, the automatic resend
  // gets a proper answer.
  OutwaitServer(4);
  EXPECT_TRUE(Await(stalled).Succeeded());
}

TEST_F(RequestTest, BadAnswersEndAsTheirErrorsAndLeaveTheQueueFree) {
  // A missing header or unreadable bytes end as ERROR_SERIALIZE, trouble below that as ERROR_HTTP.
  // The announced 1073741824 bytes must be refused by their length alone, because waiting for them
  // would end in a timeout.
  const std::pair<decltype(Fault::action), ::enm::Result> cases[] = {
      {Fault::Body{""}, ::enm::ERROR_SERIALIZE},
      {Fault::Body{"\xff\xff\xff"}, ::enm::ERROR_SERIALIZE},
      {Fault::Body{AnswerWith([](auto& answer) { answer.mutable_getgang(); })}, ::enm::ERROR_SERIALIZE},
      {Fault::Body{"\x0a\x03\x22\x01\xff"}, ::enm::ERROR_SERIALIZE},  // a version that is not UTF-8
      {Fault::Stream{"HTTP/1.1 200 OK\r\nContent-Length: 1073741824\r\n\r\n", true}, ::enm::ERROR_HTTP},
      {Fault::Stream{"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf"}, ::enm::ERROR_HTTP},
      {Fault::Stream{"no HTTP\r\n\r\n", true}, ::enm::ERROR_HTTP},
      {Fault::Drop{}, ::enm::ERROR_HTTP},
      {Fault::Status{500}, ::enm::ERROR_HTTP},
  };
  for (const auto& [action, result] : cases) {
    server->Inject({.action = action});
    const auto response = Await(Ask());
    EXPECT_EQ(response.Result(), result) << response.ErrorMessage();
    EXPECT_FALSE(response.HasBody());
    // The version that is not UTF-8 must not replace the one known from before.
    EXPECT_EQ(home->ServerVersion(), "local");
    EXPECT_TRUE(Await(Ask()).Succeeded());
  }
  // The last dialog belongs to the last case, status 500.
  EXPECT_EQ(dialogs->shown.back().dbgMessage, "InternalServerError:Internal Server Error");
}

TEST_F(RequestTest, AnotherCallsAnswerIsNoRecordOfZeros) {
  const int64_t serverTime = home->ServerTime.Value();
  server->Inject({.action = Fault::Body{AnswerWith([](auto& answer) {
                    answer.mutable_header();
                    answer.mutable_getbullet();
                  })}});
  // The answer holds the body of a different call, so asking for this one's body throws and does
  // not yield an empty record.
  EXPECT_THROW(Await(Ask()).Body(), AbsentRecord);
  // The empty header carries no time and must not set the clock to zero.
  EXPECT_EQ(home->ServerTime.Value(), serverTime);
  EXPECT_TRUE(Await(Ask()).HasBody());
}

TEST_F(RequestTest, KeepsCookiesWholeAndOnlyFromSuccessfulAnswers) {
  // The date contains a comma, so a cookie header split at commas would break here.
  const std::string session = "qel.cookie=s; Expires=Wed, 21 Oct 2099 07:28:00 GMT";
  const ScriptedServer other([&](Peer& peer) {
    peer.ReadRequest();
    peer.Answer("", "200 OK",
                "set-cookie: " + session + "\r\nSet-Cookie: AWSALB=a\r\nSet-Cookie: AWSALBCORS=b; Secure\r\n");
    // Each later request is sent back as the body of a 503, which makes it readable through
    // MaintenanceText. The cookie that comes with it must not be kept.
    for (;;) peer.Answer(peer.ReadRequest(), "503 Busy", "Set-Cookie: qel.cookie=lost\r\n");
  });
  NetworkConfig::I()->OverrideStagingHost(other.Address(), {});
  home->Init();
  Await(Ask());
  Await(Ask());
  EXPECT_THAT(home->MaintenanceText(), HasSubstr("Cookie: " + session + "\r\nCookie: AWSALBCORS=b; Secure\r\n"));
  EXPECT_EQ(home->GetCookies(), "AWSALBCORS=b; qel.cookie=s");

  home->ClearSession();
  // Clearing the session removes its own cookie and keeps the other.
  EXPECT_EQ(home->GetCookies(), "AWSALBCORS=b");
  Await(Ask());
  EXPECT_THAT(home->MaintenanceText(), Not(HasSubstr("qel.cookie")));
}

TEST_F(RequestTest, TrustsTheTestRootOnlyForATestServer) {
  const TestCertificate certificate("IP:127.0.0.1");
  const ScriptedServer secure(
      [](Peer& peer) {
        peer.ReadRequest();
        peer.Answer("\x0a\x00"s);
      },
      &certificate);
  NetworkConfig::I()->testRootCertificate = certificate.Pem();
  // The root certificate is set in both rounds, so `selfSigned` alone decides whether the
  // connection succeeds.
  for (const bool selfSigned : {false, true}) {
    NetworkConfig::I()->OverrideStagingHost(secure.Address(), {.ssl = true, .selfSigned = selfSigned});
    home->Init();
    EXPECT_EQ(Await(Ask()).Result(), selfSigned ? ::enm::SUCCESS : ::enm::ERROR_HTTP);
  }
}

TEST_F(RequestTest, NothingOfARequestOrAnAnswerReachesTheLog) {
  server->Inject({.action = Fault::Body{AnswerWith([](auto& answer) {
                    answer.mutable_header()->set_result(::enm::ERROR_CRYPT);
                    answer.mutable_header()->set_errormessage("a secret");
                  })}});
  const auto response = Await(Ask(Option::Cancellation()));
  EXPECT_EQ(response.Cause().Message(), "a secret");
  // The text of what() is logged on purpose: it names the result but must leave out the server's
  // message.
  Log::Warning("{}", response.Cause().what());
  EXPECT_THAT(LogText(), HasSubstr("ERROR_CRYPT"));
  // Eleven characters are the length of `qel.cookie=`, so the search is for twelve characters of
  // the cookie's value.
  for (const std::string& secret : {"a secret"s, userCode, home->CookieQEL().substr(11, 12)}) {
    EXPECT_THAT(LogText(), Not(HasSubstr(secret)));
  }
}

TEST_F(RequestTest, AFailureFromElsewhereWaitsForTheDialog) {
  dialogs->staysOpen = true;
  dialogs->retries = 1;
  const Task<bool> first = home->ShowNetworkDialog(NetworkButtonMode::RETRY, "first");
  const Task<bool> second = home->ShowNetworkDialog(NetworkButtonMode::CLOSE, ::enm::ERROR_MASTER_DATA_REQUEST, "");
  RunFrames(3);
  ASSERT_THAT(dialogs->shown, SizeIs(1));
  EXPECT_EQ(dialogs->shown[0].result, ::enm::ERROR_CLIENT_EXCEPTION);
  dialogs->staysOpen = false;
  // The second dialog opens after the first has closed, so the first has its result by now. The
  // single retry went to the first, which leaves the second to be closed.
  EXPECT_FALSE(Await(second));
  EXPECT_TRUE(first.Result());
}

TEST_F(RequestTest, ADialogThatCannotBeShownEndsTheRequest) {
  struct Missing : RecordedDialogs {
    Task<bool> RunNetworkDialog(NetworkDialogContent) override { throw std::runtime_error("no template"); }
  };
  dialogs = MakeOwn<Missing>();
  // The assignment above destroyed the old dialogs, so the pointer held by the queue has to be
  // renewed.
  home->dialogs = dialogs.Get();
  FailWith(::enm::ERROR_CRYPT, 2);
  // The second round shows that a dialog that threw does not block the next one.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Await(Ask()).ErrorMessage(), "no template");
  EXPECT_TRUE(Await(Ask()).Succeeded());
}

TEST_F(RequestTest, TheOverlayIsCounted) {
  // A hide without a show must not count below zero, or the show after it would bring no overlay.
  home->HideNetworkLoading();
  home->ShowNetworkLoading();
  Await(Ask());
  // The request shows and hides the overlay for itself, and the earlier show still holds it open.
  EXPECT_TRUE(dialogs->loading);
  home->HideNetworkLoading();
  const auto quiet = Ask({.dontShowLoading = true});
  RunUntil([&] { return dialogs->loading || quiet.IsDone(); });
  EXPECT_FALSE(dialogs->loading);
}

TEST(Results, AreNamedAndClassified) {
  std::vector<int> rebooting;
  // The range goes past the defined results at both ends, so codes without a meaning must not
  // count as reboot errors either.
  for (int code = -1; code < 1000; ++code) {
    if (ProtocolEx::IsRebootError(static_cast<::enm::Result>(code))) rebooting.push_back(code);
  }
  EXPECT_THAT(rebooting, ElementsAre(16, 17, 18, 106, 109, 117, 118, 119, 121, 127, 159));
  EXPECT_EQ(ProtocolEx::OriginalName(static_cast<::enm::Result>(5)), "ERROR_UNKOWN");
}

}  // namespace
}  // namespace Qel
