/*
 * Starts a real server on a loopback port and talks to it as a game client, as a push listener and
 * as someone giving commands. Device sends its requests through Exchange, which opens a new
 * connection for each, while Write leaves the connection open for tests that look at raw bytes or
 * at a server that ends meanwhile. Tests with other settings change the options and put a new
 * server in place of the old one. The device keeps working then, because the port is looked up for
 * each connection.
 */
#include <fstream>
#include <thread>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <gmock/gmock.h>

#include "proto/home_push.pb.h"
#include "tests/support/EngineTest.h"
#include "tests/tools/homeserver/Device.h"
#include "tools/homeserver/Control.h"
#include "tools/homeserver/HomeServer.h"
#include "tools/homeserver/Store.h"

namespace Qel::Serving {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
using testing::ElementsAre;
using namespace std::literals;
using WebSocket = beast::websocket::stream<tcp::socket, false>;

class HomeServerTest : public testing::Test {
 protected:
  tcp::socket Connect() {
    tcp::socket socket(context);
    socket.connect({asio::ip::address_v4::loopback(), server->Port()});
    return socket;
  }

  // Returns without waiting for an answer, so that a test can watch how the connection ends.
  tcp::socket Write(const Question& question) {
    tcp::socket socket = Connect();
    http::request<http::string_body> request(http::string_to_verb(question.method), question.path, 11, question.body);
    // Inserting keeps earlier fields of the same name, which several cookies need.
    for (const auto& [name, value] : question.headers) request.insert(name, value);
    request.prepare_payload();
    http::write(socket, request);
    return socket;
  }

  Answer Exchange(const Question& question) {
    tcp::socket socket = Write(question);
    beast::flat_buffer buffer;
    http::response<http::string_body> response;
    http::read(socket, buffer, response);
    Answer answer{.status = static_cast<int>(response.result_int()), .body = response.body()};
    // Each cookie comes in a field of its own, and a lookup by name would find only the first.
    for (const auto& field : response) {
      if (field.name() == http::field::set_cookie) answer.cookies.emplace_back(field.value());
    }
    return answer;
  }

  // An orderly end and a reset look the same here; what arrived before is kept. The socket is
  // taken over and closed on return.
  static std::string ReadToEnd(tcp::socket socket) {
    std::string bytes;
    beast::error_code end;
    asio::read(socket, asio::dynamic_buffer(bytes), end);
    return bytes;
  }

  WebSocket Listen(const Device& listener, int64_t userId) {
    WebSocket socket(Connect());
    socket.set_option(beast::websocket::stream_base::decorator([=](beast::websocket::request_type& request) {
      request.set("userId", std::to_string(userId));
      // The cookies are put into one header in reverse order, so the server can't rely on their
      // order.
      request.set("Cookie", listener.cookies.at(1) + "," + listener.cookies.at(0));
    }));
    socket.handshake("127.0.0.1", "/public/push/");
    socket.binary(true);
    return socket;
  }

  // The next message, or how the channel ended.
  static std::string Receive(WebSocket& socket) {
    beast::flat_buffer message;
    beast::error_code error;
    socket.read(message, error);
    // Only a proper closing handshake counts as closed. Any other error means that the connection
    // broke.
    if (error == beast::websocket::error::closed) return "closed: "s + socket.reason().reason.c_str();
    return error ? "dropped" : beast::buffers_to_string(message.data());
  }

  Answer Tell(const std::string& command) { return SendCommand(server->Port(), options.secretFile, command); }

  const std::string heartbeat = "\x52\x03\x08\xAC\x02";
  // The suffix keeps the zero byte at the end, where a plain literal would stop.
  const std::string heartbeatAnswer = "\xD2\x05\x00"s;
  const std::string badgeEvent = "\xE2\x03\x00"s;

  asio::io_context context;
  // The order of these members matters: the options need the folder and the server needs the
  // options. They are destroyed in reverse, so the server ends before its folder goes.
  const TemporaryFolder folder;
  Options options{.secretFile = folder.path / "secret"};
  std::optional<HomeServer> server{options};
  Device device{[this](const Question& question) { return Exchange(question); }};
};

TEST_F(HomeServerTest, AnswersHeartbeatsAndPushesToTheRightUser) {
  const int64_t userId = device.Join();
  Device other(device.carrier);
  const int64_t otherId = other.Join();
  WebSocket channel = Listen(device, userId);
  WebSocket otherChannel = Listen(other, otherId);

  EXPECT_EQ(Tell(fmt::format(R"(push {} {{"badgeEvent": {{}}}})", userId)).body, "push channels reached: 1");
  EXPECT_EQ(server->PushMessage(HomeServer::Everybody, "all"), 2);
  // The other channel gets "all" as its first message, which shows that the event went to one user
  // only.
  EXPECT_EQ(Receive(channel), badgeEvent);
  EXPECT_EQ(Receive(channel), "all");
  EXPECT_EQ(Receive(otherChannel), "all");

  // An unreadable message must not end the channel. The heartbeat goes last, so once it is
  // answered the two messages before it have been handled, and the report can be checked without
  // waiting.
  channel.write(asio::buffer("\xFF not a report"s));
  channel.write(asio::buffer("\xA2\x01\x04\x12\x02hi"s));
  channel.write(asio::buffer(heartbeat));
  EXPECT_EQ(Receive(channel), heartbeatAnswer);
  EXPECT_THAT(server->BugReports(), ElementsAre("hi"));
}

TEST_F(HomeServerTest, OpensAPushChannelOnlyForTheUserOfTheSession) {
  const int64_t userId = device.Join();
  EXPECT_THROW(Listen(device, userId + 1), beast::system_error);
  // The new session has no user yet, so neither the old id nor 0 may open a channel with it.
  device.Boot();
  EXPECT_THROW(Listen(device, userId), beast::system_error);
  EXPECT_THROW(Listen(device, 0), beast::system_error);
  EXPECT_THAT(server->Listeners(), ElementsAre());
}

TEST_F(HomeServerTest, ASecondLoginEndsTheFirst) {
  const int64_t userId = device.Join();
  WebSocket first = Listen(device, userId);
  // The copy knows the same user code but starts a session of its own.
  Device elsewhere = device;
  elsewhere.Boot();
  elsewhere.LogIn();
  WebSocket second = Listen(elsewhere, userId);

  EXPECT_EQ(Receive(first), "closed: MULTIPLE_LOGIN");
  EXPECT_EQ(device.ResultOf("getGang {}"), ::enm::ERROR_INVALID_SESSION);
  // The message reaches one channel, so the closed one is no longer counted.
  EXPECT_EQ(server->PushMessage(userId, "still here"), 1);
  EXPECT_EQ(Receive(second), "still here");
}

TEST_F(HomeServerTest, EndsPushChannelsAsTold) {
  const int64_t userId = device.Join();
  WebSocket closed = Listen(device, userId);
  server->ClosePush(userId, "bye");
  EXPECT_EQ(Receive(closed), "closed: bye");

  WebSocket cut = Listen(device, userId);
  // The channel is cut in the middle of a message, which the listener must not take for a whole
  // one.
  server->PushStream(userId, "\x82\x09half");
  server->DropPush(userId);
  EXPECT_EQ(Receive(cut), "dropped");
  EXPECT_EQ(server->PushMessage(userId, "nobody"), 0);
}

TEST_F(HomeServerTest, DelaysDropsAndSendsRawBytesAsTold) {
  device.Boot();
  // The drop and the stream each use up one call, in the order given, while the delay stays. So
  // the first call gets nothing, the second the two raw bytes "HT", and the third a late but
  // normal answer.
  for (const char* command : {"delay call always 60", "drop healthCheck 1", "stream healthCheck 1 4854"}) {
    EXPECT_EQ(Tell(command).body, "done");
  }
  EXPECT_EQ(ReadToEnd(Write(device.Ask("healthCheck {}"))), "");
  EXPECT_EQ(ReadToEnd(Write(device.Ask("healthCheck {}"))), "HT");
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(device.ResultOf("healthCheck {}"), ::enm::SUCCESS);
  EXPECT_GE(std::chrono::steady_clock::now() - start, 60ms);
  // Calls that got no proper answer are listed too.
  EXPECT_THAT(server->Seen(), ElementsAre("serverSource", "healthCheck", "healthCheck", "healthCheck"));
}

TEST_F(HomeServerTest, HostsAMatchForWhoeverAsks) {
  device.Join();
  EXPECT_EQ(device.ResultOf("startMatching { battleMode: BATTLE_MODE_RANK }"), ::enm::ERROR_MATCHING_INVALID_OPERATION)
      << "it has no battle server";

  options.battleServer = folder.path / "battle-server";
  std::ofstream(options.battleServer) << "#!/bin/sh\nexec sleep 60\n";
  std::filesystem::permissions(options.battleServer, std::filesystem::perms::owner_all);
  server.reset();
  server.emplace(options);
  WebSocket channel = Listen(device, device.Join());
  const ::Home::Response answer = device.Send("startMatching { battleMode: BATTLE_MODE_RANK }");
  ::Push push;
  ASSERT_TRUE(push.ParseFromString(Receive(channel)));
  // The push has to carry the ticket from the answer, or the client couldn't tell which search
  // succeeded.
  EXPECT_EQ(push.matchingsucceeded().matchingticket(), answer.startmatching().matchingticket());
}

TEST_F(HomeServerTest, RefusesCommandsThatAreWrongOrLackTheSecret) {
  // The cases cover a misspelt call, a field that is no call, a missing count, a negative delay,
  // an impossible status, a body that isn't hex, broken JSON and a user that is no number.
  for (const char* command : {"", "dance", "drop logn 1", "drop header 1", "drop login", "delay call 1 -5",
                              "http call 1 1000", "body call 1 xyz", "push all {", "push me {}"}) {
    EXPECT_EQ(Tell(command).status, Answer::BadRequest) << command;
  }
  // The secret belongs on the first line and the command after it. Here it is missing, empty or
  // wrong.
  for (const char* body : {"maintenance", "\nmaintenance", "guess\nmaintenance"}) {
    EXPECT_EQ(Exchange({"PUT", "/control", {}, body}).status, Answer::Forbidden);
  }
  // A normal start shows that no maintenance was switched on by the refused commands.
  device.Boot();
}

TEST_F(HomeServerTest, HangsUpOnAHugeRequest) {
  tcp::socket socket = Connect();
  // Only the header is sent, so the server has to judge by the announced length instead of waiting
  // for the body.
  asio::write(socket, asio::buffer("POST /public/protocol/ HTTP/1.1\r\nContent-Length: 1000000000\r\n\r\n"sv));
  EXPECT_EQ(ReadToEnd(std::move(socket)), "");
  device.Boot();
}

TEST_F(HomeServerTest, EndsAmidOpenConnectionsAndFreesItsPort) {
  const uint16_t port = server->Port();
  EXPECT_THROW(HomeServer({.port = port}), HomeServer::PortTaken);
  WebSocket channel = Listen(device, device.Join());
  // The request below would be answered in an hour, and the end of the server must not wait for
  // that.
  server->Inject({.delay = 1h});
  tcp::socket waiting = Write(device.Ask("healthCheck {}"));

  server.reset();
  EXPECT_EQ(Receive(channel), "dropped");
  EXPECT_EQ(ReadToEnd(std::move(waiting)), "");
  // The same port has to be free at once, although connections on it have only just ended.
  server.emplace(Options{.port = port});
  device.Boot();
}

TEST_F(HomeServerTest, AStrangersServerIsNoticed) {
  const HomeServer stranger({.secretFile = folder.path / "theirs"});
  // Another server has another secret, so the command must fail rather than pass on the stranger's
  // answer.
  EXPECT_THROW(SendCommand(stranger.Port(), options.secretFile, "status"), std::runtime_error);
}

TEST_F(HomeServerTest, HangsUpOnHalfARequest) {
  options.requestTimeLimit = 20ms;
  server.emplace(options);
  tcp::socket socket = Connect();
  // The empty line that ends the header never comes, so only the time limit can end this
  // connection.
  asio::write(socket, asio::buffer("POST /public/protocol/ HTTP/1.1\r\n"sv));
  EXPECT_EQ(ReadToEnd(std::move(socket)), "");
}

TEST_F(HomeServerTest, ANewAccountIsInThePrivateDatabaseFileBeforeTheAnswer) {
  using std::filesystem::perms;
  options.database = folder.path / "accounts.sqlite";
  server.emplace(options);
  const int64_t userId = device.Join();
  for (const std::filesystem::path& file : {options.database, options.secretFile}) {
    EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);
  }
  // The copy lacks the journal, as the disk may after a power cut.
  const std::filesystem::path copy = folder.path / "copy.sqlite";
  // The server is still running, so nothing written at its end can help: the account has to be in
  // the main file by the time Join has returned.
  std::filesystem::copy_file(options.database, copy);
  EXPECT_EQ(Store(copy, Clock()).FindAccount(KeyKind::UserCode, device.userCode), userId);
}

TEST_F(HomeServerTest, ADamagedDatabaseIsNamedWithARemedy) {
  options.database = folder.Write("accounts.sqlite", std::string(4096, 'x'));
  // The message has to name the file and say what to do with it, as the server doesn't start.
  EXPECT_THAT([&] { server.emplace(options); },
              testing::ThrowsMessage<DatabaseError>(testing::ContainsRegex("accounts.sqlite.*move it away")));
}

}  // namespace
}  // namespace Qel::Serving
