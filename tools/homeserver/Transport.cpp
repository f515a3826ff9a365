/*
 * Serves HTTP and WebSocket connections on the loopback address, with one thread running one
 * io_context. Each connection is a coroutine that reads a request, has the Service answer it and
 * writes the answer in the form that it names. A connection that becomes a push channel is
 * registered under its user until it is replaced, ended or lost. The channels have no lock, so
 * once the server has started, other threads must reach them through Run. Put is the client's
 * side: one blocking request on a connection of its own.
 */
#include "tools/homeserver/Transport.h"

#include <atomic>
#include <deque>
#include <future>
#include <map>
#include <thread>

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/dispatch.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "tools/homeserver/HomeServer.h"
#include "tools/homeserver/Service.h"

namespace Qel::Serving {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using asio::awaitable;
using asio::use_awaitable;
using asio::ip::tcp;
using Request = http::request<http::string_body>;
using Response = http::response<http::string_body>;

// 1 MiB, for the body of a request as well as for a message on a WebSocket.
constexpr size_t LargestRequest = 1 << 20;
constexpr int HttpVersion = 11;
constexpr std::chrono::milliseconds PauseAfterFailedAccept{100};
constexpr std::chrono::milliseconds TimetableInterval{250};

tcp::endpoint Loopback(uint16_t port) { return {asio::ip::address_v4::loopback(), port}; }

Question ToQuestion(const Request& request) {
  const std::string target = request.target();
  // The query is cut off: "/a?b=1" gives the path "/a". Without a question mark, find returns npos
  // and the whole target remains.
  Question question{.method = request.method_string(),
                    .path = target.substr(0, target.find('?')),
                    .body = request.body(),
                    .wantsWebSocket = websocket::is_upgrade(request)};
  // HTTP field names ignore case, so they are stored in lower case and must be looked up that way.
  for (const auto& field : request) {
    question.headers.emplace(boost::to_lower_copy(std::string(field.name_string())), field.value());
  }
  return question;
}

Response ToResponse(Answer answer, const Request& request) {
  Response response;
  response.result(answer.status);
  response.keep_alive(request.keep_alive());
  // insert adds a header line for each cookie, where set would replace the one before.
  for (const std::string& cookie : answer.cookies) response.insert(http::field::set_cookie, cookie);
  response.body() = std::move(answer.body);
  // Taken after the body has moved in. On a connection that stays open, the length tells the
  // client where the answer ends.
  response.content_length(response.body().size());
  return response;
}

awaitable<void> Pause(std::chrono::milliseconds time) {
  asio::steady_timer timer(co_await asio::this_coro::executor, time);
  co_await timer.async_wait(use_awaitable);
}

// Reads and discards until the peer disconnects, which throws.
awaitable<void> KeepSilent(tcp::socket& socket) {
  for (std::array<char, 512> ignored;;) co_await socket.async_read_some(asio::buffer(ignored), use_awaitable);
}

// The WebSocket of one user, kept alive by its reader and its writer. It allows one write at a time, hence the queue.
class PushChannel : public std::enable_shared_from_this<PushChannel> {
 public:
  explicit PushChannel(tcp::socket socket) : stream(std::move(socket)) {
    stream.binary(true);
    stream.read_message_max(LargestRequest);
  }

  awaitable<void> Accept(const Request& request) {
    co_await stream.async_accept(request, use_awaitable);
    StartWriting();
  }

  awaitable<std::string> Receive() {
    beast::flat_buffer message;
    co_await stream.async_read(message, use_awaitable);
    co_return beast::buffers_to_string(message.data());
  }

  void Send(Outgoing outgoing) {
    // While a WriteQueue is running it will reach the new item by itself; starting a second one
    // would make two writes overlap.
    queue.push_back(std::move(outgoing));
    if (!writing) StartWriting();
  }

 private:
  void StartWriting() {
    writing = true;
    // The coroutine shares ownership of the channel, so a closing message is still written after
    // the channel has left the map. The channel must therefore be made with make_shared.
    asio::co_spawn(stream.get_executor(), WriteQueue(shared_from_this()), asio::detached);
  }

  static awaitable<void> WriteQueue(std::shared_ptr<PushChannel> self) {
    // An item is removed after its write, since the write refers to the item's bytes. Adding to
    // the end of a deque meanwhile doesn't move the items in it.
    for (; !self->queue.empty(); self->queue.pop_front()) co_await self->Write(self->queue.front());
    self->writing = false;
  }

  awaitable<void> Write(const Outgoing& outgoing) {
    const auto bytes = asio::buffer(outgoing.bytes);
    switch (outgoing.kind) {
      case Outgoing::Kind::Message: co_await stream.async_write(bytes, use_awaitable); break;
      // Goes to the TCP socket directly, without WebSocket framing.
      case Outgoing::Kind::Stream: co_await asio::async_write(stream.next_layer(), bytes, use_awaitable); break;
      case Outgoing::Kind::Close: {
        websocket::close_reason reason(websocket::close_code::normal);
        // A close frame has room for 123 bytes of reason, so a longer text is cut.
        reason.reason = outgoing.bytes.substr(0, reason.reason.max_size()).c_str();
        co_await stream.async_close(reason, use_awaitable);
        break;
      }
      // Closes the TCP connection without the closing handshake.
      case Outgoing::Kind::Drop: stream.next_layer().close(); break;
    }
  }

  websocket::stream<tcp::socket, false> stream;
  std::deque<Outgoing> queue;
  bool writing = true;  // nothing may be sent before the handshake's answer
};

}  // namespace

// A connection's coroutine ends with the exception of a failed read or write. That is normal, so it is not logged.
class Transport::Sockets {
 public:
  // Binding here rather than in the thread lets the caller of the constructor catch a taken port.
  // For port 0 the system picks a free one, so the port is read back from the acceptor.
  Sockets(uint16_t wantedPort, std::chrono::milliseconds requestTimeLimit) : requestTimeLimit(requestTimeLimit) {
    acceptor.open(tcp::v4());
    acceptor.set_option(tcp::acceptor::reuse_address(true));
    beast::error_code error;
    acceptor.bind(Loopback(wantedPort), error);
    if (!error) acceptor.listen(tcp::acceptor::max_listen_connections, error);
    if (error == asio::error::address_in_use) throw HomeServer::PortTaken(fmt::format("port {} is taken", wantedPort));
    if (error) throw beast::system_error(error, fmt::format("cannot listen on port {}", wantedPort));
    port = acceptor.local_endpoint().port();
  }

  awaitable<void> AcceptAll(Service& service) {
    for (;;) {
      beast::error_code error;
      tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
      if (error) {
        Log::Warning("home server: cannot accept a connection: {}", error.message());
        // An error such as too many open files would come back at once, and without the pause the
        // loop would spin and flood the log.
        co_await Pause(PauseAfterFailedAccept);
      } else {
        asio::co_spawn(context, Serve(std::move(socket), service), asio::detached);
      }
    }
  }

  awaitable<void> KeepTimetable(Service& service) {
    // The first run comes at once, and the interval counts from the end of a run. It shares the
    // thread with the requests, so a long run delays them.
    for (;; co_await Pause(TimetableInterval)) service.RunTimetable();
  }

  // Declared before the channels and the acceptor: their sockets belong to it and must be
  // destroyed first.
  asio::io_context context{1};
  uint16_t port = 0;
  std::map<int64_t, std::shared_ptr<PushChannel>> channels;
  std::thread thread;
  // Atomic because WithheldCount reads it without going through Run.
  std::atomic<size_t> withheldCount = 0;

 private:
  awaitable<void> Withhold(awaitable<void> pause) {
    ++withheldCount;
    // Counts down on an exception too, which is how KeepSilent ends.
    const Finally done([this] { --withheldCount; });
    co_await std::move(pause);
  }

  awaitable<void> Serve(tcp::socket socket, Service& service) {
    socket.set_option(tcp::no_delay(true));
    // Kept across requests, because a read may already take in the start of the next one.
    beast::flat_buffer buffer;
    for (bool again = true; again;) {
      const Request request = co_await ReadRequest(socket, buffer);
      Answer answer = service.Respond(ToQuestion(request));
      if (answer.delay.count() > 0) co_await Withhold(Pause(answer.delay));

      // The other forms take over the socket or write raw bytes, so no further request can follow
      // them.
      again = answer.form == Answer::Form::Http && request.keep_alive();
      // Taken out before the answer is moved into the response. It runs once the writing is over,
      // even if that failed, which is why errors are redirected rather than thrown.
      const auto afterwards = std::exchange(answer.afterwards, nullptr);
      beast::error_code error;
      if (answer.form == Answer::Form::Http) {
        const Response response = ToResponse(std::move(answer), request);
        co_await http::async_write(socket, response, asio::redirect_error(use_awaitable, error));
      } else if (answer.form == Answer::Form::PushChannel) {
        co_await ServePushes(std::move(socket), request, answer.userId, service);
      } else {
        co_await asio::async_write(socket, asio::buffer(answer.body), asio::redirect_error(use_awaitable, error));
      }
      if (afterwards) afterwards();
      if (error) co_return;
      if (answer.form == Answer::Form::StreamAndSilence) co_await Withhold(KeepSilent(socket));
      // A connection may be idle between requests for any length of time.
      if (again && buffer.size() == 0) co_await socket.async_wait(tcp::socket::wait_read, use_awaitable);
    }
  }

  awaitable<Request> ReadRequest(tcp::socket& socket, beast::flat_buffer& buffer) {
    // The timer's handler may run after this coroutine has ended, so it holds the socket weakly.
    const auto reading = std::make_shared<tcp::socket*>(&socket);
    // The limit covers header and body together. Closing the socket makes the read below fail, and
    // that ends the connection.
    asio::steady_timer limit(context, requestTimeLimit);
    // Destroying the timer calls the handler too, but by then the shared pointer is gone, so a
    // request that came in time keeps its socket.
    limit.async_wait([weak = std::weak_ptr(reading)](beast::error_code) {
      if (const auto late = weak.lock()) (*late)->close();
    });
    http::request_parser<http::string_body> parser;
    parser.body_limit(LargestRequest);
    co_await http::async_read(socket, buffer, parser, use_awaitable);
    co_return parser.release();
  }

  awaitable<void> ServePushes(tcp::socket socket, const Request& request, int64_t userId, Service& service) {
    const auto channel = std::make_shared<PushChannel>(std::move(socket));
    // The new channel is in the map before the older one is told to close, so pushes already go to
    // the new one.
    if (const auto older = std::exchange(channels[userId], channel)) {
      older->Send({Outgoing::Kind::Close, "MULTIPLE_LOGIN"});
    }
    // What is sent to the user from here on waits in the channel's queue until Accept has answered
    // the handshake.
    service.Connect(userId);
    try {
      co_await channel->Accept(request);
      for (;;) {
        const std::string report = co_await channel->Receive();
        if (auto reply = service.Hear(userId, report)) channel->Send({Outgoing::Kind::Message, std::move(*reply)});
      }
    } catch (const beast::system_error&) {
      // Compares channels, not users. If user 7 connects twice, the end of the first connection
      // finds the second in the map, erases nothing and doesn't report the user as disconnected.
      std::erase_if(channels, [&](const auto& entry) { return entry.second == channel; });
      if (!channels.contains(userId)) service.Disconnect(userId);
    }
  }

  const std::chrono::milliseconds requestTimeLimit;
  tcp::acceptor acceptor{context};
};

Transport::Transport(uint16_t port, std::chrono::milliseconds requestTimeLimit)
    : sockets(std::make_unique<Sockets>(port, requestTimeLimit)) {}

Transport::~Transport() = default;

uint16_t Transport::Port() const { return sockets->port; }

std::string Transport::Address() const { return fmt::format("127.0.0.1:{}", Port()); }

// Call it once. The coroutines keep a reference to the service, so it must live until Stop has
// returned.
void Transport::Start(Service& service) {
  asio::co_spawn(sockets->context, sockets->AcceptAll(service), asio::detached);
  asio::co_spawn(sockets->context, sockets->KeepTimetable(service), asio::detached);
  sockets->thread = std::thread([this] { sockets->context.run(); });
}

// Waits for the handler that is running, not for open connections. On the server's own thread,
// join would wait for itself.
void Transport::Stop() {
  sockets->context.stop();
  sockets->thread.join();
}

// Blocks until the work is done and rethrows what it throws. On the server's own thread, dispatch
// runs it immediately, where a queued task would wait forever. It needs a running context, so call
// it between Start and Stop.
void Transport::Run(const std::function<void()>& work) {
  std::packaged_task<void()> task(work);
  std::future<void> done = task.get_future();
  asio::dispatch(sockets->context, [task = std::move(task)]() mutable { task(); });
  done.get();
}

size_t Transport::WithheldCount() const { return sockets->withheldCount; }

std::vector<int64_t> Transport::Listeners() const {
  std::vector<int64_t> users;
  for (const auto& [userId, channel] : sockets->channels) users.push_back(userId);
  return users;
}

void Transport::Send(int64_t listener, Outgoing outgoing) {
  const bool ends = outgoing.kind == Outgoing::Kind::Close || outgoing.kind == Outgoing::Kind::Drop;
  // Throws std::out_of_range if the listener has no channel.
  sockets->channels.at(listener)->Send(std::move(outgoing));
  // Leaves the map at once, so Listeners no longer names the user while the closing is still under
  // way.
  if (ends) sockets->channels.erase(listener);
}

// Don't call it on the thread of the server that it addresses, which couldn't answer while blocked
// here. An HTTP error status is returned, whereas a failed connection or transfer throws.
Answer Put(uint16_t port, const std::string& path, std::string body) {
  asio::io_context context;
  tcp::socket socket(context);
  beast::error_code error;
  socket.connect(Loopback(port), error);
  if (error) throw std::runtime_error(fmt::format("no server on port {}: {}", port, error.message()));

  Request request(http::verb::put, path, HttpVersion, std::move(body));
  request.prepare_payload();
  http::write(socket, request);
  beast::flat_buffer buffer;
  Response response;
  http::read(socket, buffer, response);
  return {.status = static_cast<int>(response.result_int()), .body = std::move(response.body())};
}

}  // namespace Qel::Serving
