/*
 * Runs the engine's HTTP client against scripted servers on the loopback address and checks
 * answers, kinds of failure and how many connections have ended. A script blocks on its server's
 * thread while the test runs frames, so tests use RunUntil to wait for what the other side does.
 * Long time limits are passed by frames of many engine seconds, not by real waiting. A server
 * takes one connection after the other, so a kept connection has to end before the next one is
 * served.
 */
#include <atomic>

#include "engine/net/Http.h"
#include "engine/net/NameLookup.h"
#include "engine/net/Reachability.h"
#include "engine/net/Trust.h"
#include "engine/net/detail/HttpReader.h"
#include "tests/engine/net/NetTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Sends each request back as the body of its answer, so that a test can read what was really sent.
// The loop ends when ReadRequest or Answer throws Gone.
void Echo(Peer& peer) {
  for (;;) peer.Answer(peer.ReadRequest());
}

ScriptedServer::Script Says(std::string bytes) {
  return [bytes](Peer& peer) {
    // The request is read first, because closing a socket with unread bytes may reset the
    // connection and lose the answer.
    peer.ReadRequest();
    peer.Write(bytes);
  };
}

ScriptedServer::Script RedirectsTo(std::string location) {
  // The script ends after this one answer and the server closes, so the answer announces it and
  // the client doesn't keep the connection.
  return Says("HTTP/1.1 302 Found\r\nConnection: close\r\nContent-Length: 0\r\nLocation: " + location + "\r\n\r\n");
}

class HttpTest : public NetTest {
 protected:
  static std::string UrlOf(const ScriptedServer& server) { return "http://" + server.Address(); }
  std::string Fetch(HttpRequest request) { return std::string(Await(SendHttp(std::move(request))).Text()); }
};

TEST_F(HttpTest, SendsOnlyWhatItWasGiven) {
  ScriptedServer server(&Echo);
  // The whole request is compared, so a header that the client added on its own would show. Host
  // and Content-Length are the only ones expected beyond those given, and equal names stay
  // separate and in order.
  EXPECT_EQ(Fetch({.method = HttpMethod::Post,
                   .url = UrlOf(server) + "/a?b",
                   .headers = {{{"Cookie", "one"}, {"Cookie", "two"}}},
                   .body = ToBytes("body")}),
            "POST /a?b HTTP/1.1\r\nHost: " + server.Address() +
                "\r\nCookie: one\r\nCookie: two\r\nContent-Length: 4\r\n\r\nbody");
  // A line break within a value would begin another header, so the request is refused.
  EXPECT_EQ(FailureOf(SendHttp({.url = UrlOf(server), .headers = {{{"A", "b\r\nC: d"}}}})), Kind::BadRequest);
  EXPECT_EQ(FailureOf(SendHttp({.url = "file:///etc/passwd"})), Kind::BadRequest);
}

TEST_F(HttpTest, ReadsEveryFormOfAnswer) {
  // The three answers mark the end of the body by a length, by closing the connection and by
  // chunks. The last also comes after an interim answer and has a trailer whose cookie must not
  // appear among the headers.
  for (const char* answer : {
           "HTTP/1.1 404 Gone away\r\nset-cookie: a\r\nSet-Cookie: b\r\nContent-Length: 5\r\n\r\nhello",
           "HTTP/1.0 404 Gone away\r\nset-cookie: a\r\nSet-Cookie: b\r\n\r\nhello",
           "HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 404 Gone away\r\nSet-Cookie: a\r\nSet-Cookie: b\r\n"
           "Transfer-Encoding: chunked\r\n\r\n2\r\nhe\r\n3\r\nllo\r\n0\r\nSet-Cookie: trailer\r\n\r\n",
       }) {
    const ScriptedServer server(Says(answer));
    const HttpResponse response = Await(SendHttp({.url = UrlOf(server)}));
    EXPECT_EQ(response.status, 404);
    EXPECT_EQ(response.reason, "Gone away");
    EXPECT_THAT(response.headers.All("SET-COOKIE"), ElementsAre("a", "b"));
    EXPECT_EQ(response.Text(), "hello");
  }
  EXPECT_EQ(HttpStatusName(500), "InternalServerError");
  EXPECT_EQ(HttpStatusName(598), "598");
}

TEST(HttpReader, TakesAnAnswerByteByByte) {
  // The second body is itself "0" and a line break, just like the start of the closing chunk. Only
  // counting the 3 announced bytes tells them apart.
  for (const auto& [chunks, body] : {std::pair("", ""), {"3\r\n0\r\n\r\n", "0\r\n"}}) {
    HttpReader reader(100);
    for (const char byte : fmt::format("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n{}0\r\n\r\n", chunks)) {
      // Single bytes put a cut at every possible place, also between the two characters of a line
      // break.
      reader.Add(AsBytes({&byte, 1}));
    }
    EXPECT_TRUE(reader.KeepsConnection());
    EXPECT_EQ(reader.Response().Text(), body);
  }
}

TEST_F(HttpTest, TellsHowAnAnswerIsBad) {
  const std::string ok = "HTTP/1.1 200 OK\r\n";
  const std::string chunked = ok + "Transfer-Encoding: chunked\r\n\r\n";
  // 1073741824 and hexadecimal 40000000 are both 2^30. No such body follows, so these answers have
  // to be refused by the announced size alone, or they would count as interrupted.
  const std::pair<std::string, Kind> cases[] = {
      {"", Kind::NoAnswer},
      {ok, Kind::Interrupted},
      {ok + "Content-Length: 9\r\n\r\nhalf", Kind::Interrupted},
      {chunked + "2\r\nhe\r\n", Kind::Interrupted},
      {"SSH-2.0-OpenSSH\r\n\r\n", Kind::Malformed},
      {ok + "Content-Length: -1\r\n\r\n", Kind::Malformed},
      {ok + "Content-Length: 1073741824\r\n\r\n", Kind::TooLarge},
      {chunked + "40000000\r\n", Kind::TooLarge},
      {chunked + "1;" + std::string(100'000, 'x'), Kind::TooLarge},
      {ok + "\r\n" + std::string(1001, 'x'), Kind::TooLarge},
      {ok + "Long: " + std::string(100'000, 'x'), Kind::TooLarge},
  };
  for (const auto& [answer, kind] : cases) {
    const ScriptedServer server(Says(answer));
    EXPECT_EQ(FailureOf(SendHttp({.url = UrlOf(server), .maxBodySize = 1000})), kind) << answer.substr(0, 80);
  }
}

TEST_F(HttpTest, TellsThatNobodyListens) {
  // Port 1 on the loopback address is expected to have no listener, so the connection is refused
  // at once.
  EXPECT_EQ(FailureOf(SendHttp({.url = "http://127.0.0.1:1"})), Kind::CannotConnect);
}

TEST_F(HttpTest, KeepsAConnectionUntilTheServerClosesIt) {
  // The count starts anew with each connection, so an answer shows whether the request came over a
  // kept connection or a new one.
  ScriptedServer server([](Peer& peer) {
    for (const char* count : {"1", "2"}) {
      peer.ReadRequest();
      peer.Answer(count);
    }
  });
  const HttpRequest post{.method = HttpMethod::Post, .url = UrlOf(server)};
  EXPECT_EQ(Fetch(post), "1");
  EXPECT_EQ(Fetch(post), "2");
  // The client must not send into a connection that is just closing: a POST isn't repeated, and
  // the next request would fail.
  RunUntil([&] { return server.ConnectionsEnded() == 1; });
  EXPECT_EQ(Fetch(post), "1");
}

TEST_F(HttpTest, RepeatsOnlyAGetWhenAKeptConnectionDies) {
  // Each connection answers one request, reads another and closes without a word.
  const ScriptedServer server([](Peer& peer) {
    peer.Answer(peer.ReadRequest());
    peer.ReadRequest();
  });
  Fetch({.url = UrlOf(server)});
  // This goes over the kept connection, which dies, and is repeated over a new one that answers.
  // That one is then kept for the POST below, which gets no second try because the server may
  // already have acted on it.
  EXPECT_EQ(FailureOf(SendHttp({.url = UrlOf(server)})), std::nullopt);
  EXPECT_EQ(FailureOf(SendHttp({.method = HttpMethod::Post, .url = UrlOf(server)})), Kind::NoAnswer);
}

TEST_F(HttpTest, LimitsTheHeadersAndTheWholeByTheEnginesClock) {
  ScriptedServer server([](Peer& peer) {
    if (peer.ReadRequest().starts_with("GET /stall")) peer.Write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
    peer.KeepSilent();
  });
  Task<HttpResponse> asking = SendHttp({.url = UrlOf(server), .headerSeconds = 60, .totalSeconds = 80});
  // A single frame of 59 engine seconds stays below the 60 for the headers, and one second more
  // reaches them.
  RunFrames(1, 59);
  EXPECT_FALSE(asking.IsDone());
  RunFrames(1, 1);
  EXPECT_TRUE(asking.IsDone());
  EXPECT_EQ(FailureOf(asking), Kind::TimedOut);

  HttpProgress progress;
  asking = SendHttp(
      {.url = UrlOf(server) + "/stall", .headerSeconds = 600, .totalSeconds = 800, .onProgress = [&](HttpProgress now) {
         progress = now;
       }});
  // "half" is 4 of the 9 announced bytes. Their arrival proves that the headers are in, so the
  // limit of 600 for these no longer counts.
  RunUntil([&] { return progress.received == 4; });
  EXPECT_EQ(progress.total, 9);
  // 700 is past the limit for the headers but not past the 800 for the whole.
  RunFrames(1, 700);
  EXPECT_FALSE(asking.IsDone());
  RunFrames(1, 100);
  EXPECT_EQ(FailureOf(asking), Kind::TimedOut);
  // KeepSilent returns only by noticing that the client has left, so two ended connections show
  // that both timeouts closed theirs.
  RunUntil([&] { return server.ConnectionsEnded() == 2; });
}

TEST_F(HttpTest, ASlowAnswerMayTakeAnyTimeButASilentOneIsGivenUp) {
  // Both counters stand before the server, so they outlive its thread, which the server's
  // destructor joins.
  uint64_t received = 0;
  std::atomic<uint64_t> allowed = 0;
  const ScriptedServer server([&](Peer& peer) {
    peer.ReadRequest();
    peer.Write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n");
    for (uint64_t sent = 0; sent < 3; ++sent) {
      // Blocks while `allowed` equals `sent`, so each byte waits for the test to raise the count.
      allowed.wait(sent);
      peer.Write("x");
    }
    peer.KeepSilent();
  });
  const Task<HttpResponse> asking = SendHttp(
      {.url = UrlOf(server), .silenceSeconds = 600, .onProgress = [&](HttpProgress now) { received = now.received; }});
  while (allowed < 3) {
    ++allowed;
    allowed.notify_one();
    // Waiting for the byte to arrive puts the long frame after it. The second condition keeps a
    // failed request from being waited for in vain.
    RunUntil([&] { return received == allowed || asking.IsDone(); });
    // Three bytes with 500 seconds after each make 1500 in all, but no silence reaches 600.
    RunFrames(1, 500);
  }
  EXPECT_FALSE(asking.IsDone());
  // With the 500 seconds since the last byte this makes 601 of silence.
  RunFrames(1, 101);
  EXPECT_EQ(FailureOf(asking), Kind::TimedOut);
}

TEST_F(HttpTest, CancellingClosesTheConnection) {
  std::atomic<bool> asked = false;
  ScriptedServer server([&](Peer& peer) {
    peer.ReadRequest();
    asked = true;
    peer.KeepSilent();
  });
  const Task<HttpResponse> asking = SendHttp({.url = UrlOf(server), .totalSeconds = 600});
  // Cancelling waits until the server has read the request, so there is an open connection to
  // close.
  RunUntil([&] { return asked.load(); });
  asking.Cancel();
  EXPECT_THROW(asking.Result(), Cancelled);
  RunUntil([&] { return server.ConnectionsEnded() == 1; });

  SendHttp({.url = UrlOf(server)}).Ignore();  // and the shutdown cancels this one
  RunFrames(2);
}

TEST_F(HttpTest, AServerThatNeverPausesDoesNotHoldUpTheFrame) {
  const ScriptedServer server([](Peer& peer) {
    peer.ReadRequest();
    // The flood is at least 1 MiB of interim answers, and no final answer ever comes. A client
    // that read on for as long as bytes were there would never get back to its frame to notice the
    // limit of 0.02 seconds.
    std::string flood;
    while (flood.size() < 1 << 20) flood += "HTTP/1.1 100 Continue\r\n\r\n";
    for (;;) peer.Write(flood);
  });
  const Task<HttpResponse> asking = SendHttp({.url = UrlOf(server), .totalSeconds = 0.02});
  EXPECT_EQ(FailureOf(asking), Kind::TimedOut);
}

TEST_F(HttpTest, AGetFollowsRedirectsAndLeavesItsCookiesBehind) {
  const ScriptedServer target(&Echo);
  const ScriptedServer moved(RedirectsTo(UrlOf(target) + "/new"));
  // The target differs from the first server only in its port, yet the cookie must stay behind, in
  // whatever case its name is written. The other header goes along.
  const std::string arrived = Fetch({.url = UrlOf(moved), .headers = {{{"cookie", "secret"}, {"Pragma", "no-cache"}}}});
  EXPECT_THAT(arrived, AllOf(HasSubstr("GET /new "), HasSubstr("no-cache"), Not(HasSubstr("secret"))));
  // A POST isn't sent on. The caller gets the redirect itself as the answer.
  EXPECT_EQ(Await(SendHttp({.method = HttpMethod::Post, .url = UrlOf(moved)})).status, 302);

  for (const char* location : {"again", "file:///etc/passwd"}) {
    // The server gives the same redirect to each request, so a client that followed "again" would
    // be sent round in circles.
    const ScriptedServer server(RedirectsTo(location));
    EXPECT_EQ(FailureOf(SendHttp({.url = UrlOf(server)})), Kind::BadRedirect);
  }
}

TEST_F(HttpTest, TrustsOnlyAKnownRootForTheRightName) {
  const TestCertificate ours("DNS:localhost");
  const ScriptedServer server(&Echo, &ours);
  const HttpRequest byName{.url = fmt::format("https://localhost:{}", server.port)};
  // The certificate is self-signed and not yet known as a root.
  EXPECT_EQ(FailureOf(SendHttp(byName)), Kind::Untrusted);

  SetExtraRoot(ours.Pem());
  // The root is known now, but the certificate names localhost and not the address 127.0.0.1.
  EXPECT_EQ(FailureOf(SendHttp({.url = "https://" + server.Address()})), Kind::Untrusted);
  EXPECT_THAT(Fetch(byName), HasSubstr("GET / "));
  EXPECT_THAT(Fetch(byName), HasSubstr("GET / "));

  const TestCertificate somebodyElses("DNS:example.org");
  const ScriptedServer impostor(&Echo, &somebodyElses);
  SetExtraRoot(somebodyElses.Pem());
  // Here the root is known too, but its certificate is for example.org, so the name alone makes
  // the difference.
  EXPECT_EQ(FailureOf(SendHttp({.url = fmt::format("https://localhost:{}", impostor.port)})), Kind::Untrusted);
  // The new root replaced the first one. A connection kept from the fetches above must not get
  // round that.
  EXPECT_EQ(FailureOf(SendHttp(byName)), Kind::Untrusted);
}

TEST_F(HttpTest, NobodyCanCutOrDowngradeASecureAnswer) {
  const TestCertificate certificate("IP:127.0.0.1");
  SetExtraRoot(certificate.Pem());
  const ScriptedServer cut(Says("HTTP/1.1 200 OK\r\n\r\nno goodbye follows"), &certificate);
  // The body has no length and ends with the connection. Over TLS such an end must be announced,
  // as otherwise a cut answer would pass for a whole one, and Peer closes without announcing it.
  EXPECT_EQ(FailureOf(SendHttp({.url = "https://" + cut.Address()})), Kind::Interrupted);
  const ScriptedServer downgrading(RedirectsTo("http://127.0.0.1:1/"), &certificate);
  // Nothing listens at the target, so BadRedirect instead of CannotConnect shows that it wasn't
  // even tried.
  EXPECT_EQ(FailureOf(SendHttp({.url = "https://" + downgrading.Address()})), Kind::BadRedirect);
}

TEST_F(HttpTest, LooksUpNames) {
  // An address in numbers needs no lookup, so the task is done at once.
  EXPECT_TRUE(LookUpHost("::1").IsDone());
  EXPECT_EQ(Await(LookUpHost("localhost")).front(), "127.0.0.1");
  EXPECT_EQ(FailureOf(LookUpHost("")), Kind::NameNotFound);
}

TEST_F(HttpTest, AnOverriddenReachabilityEndsWithTheEngine) {
  // Noted before the override, since it depends on the machine the test runs on.
  const NetworkReachability real = Reachability();
  OverrideReachability(NetworkReachability::ViaCarrierDataNetwork);
  RunFrames(2);
  EXPECT_EQ(Reachability(), NetworkReachability::ViaCarrierDataNetwork);
  Restart();
  EXPECT_EQ(Reachability(), real);
}

}  // namespace
}  // namespace Qel
