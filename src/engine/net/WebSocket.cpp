/*
 * Speaks the client side of the WebSocket protocol with Beast, on top of a Connection. Connect
 * opens the connection and shakes hands; Receive, Send and Close rely on the Protocol made there.
 * Each hands Beast an Operation as its completion handler and awaits the result, which arrives
 * when the network context is polled. Operations share the Protocol, so the stream and its buffers
 * can outlive the WebSocket, while the connection itself can't.
 */
#include "engine/net/WebSocket.h"

#include <boost/asio/post.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <fmt/format.h>

#include "engine/net/detail/Connection.h"
#include "engine/net/detail/Network.h"
#include "engine/net/detail/Operation.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using beast::error_code;

// Adapts a Connection to Beast. One type serves plain and secure connections, so Beast is compiled only once.
struct Stream {
  using executor_type = asio::io_context::executor_type;
  executor_type get_executor() const { return Network::Context().get_executor(); }

  template <class Buffers, class Handler>
  void async_read_some(const Buffers& buffers, Handler&& handler) {
    // A partial read is allowed, so filling only the first buffer is enough: Beast asks again for
    // the rest.
    const asio::mutable_buffer buffer = beast::buffers_front(buffers);
    Connection::Done done = Copyable(std::move(handler));
    if (!connection) return Abort(std::move(done));
    connection->StartRead({static_cast<uint8_t*>(buffer.data()), buffer.size()}, std::move(done));
  }

  template <class Buffers, class Handler>
  void async_write_some(const Buffers& buffers, Handler&& handler) {
    // Joins the pieces of the sequence into one block that StartWrite can own. StartWrite sends
    // all of it, so on success the reported size is the full size.
    Bytes bytes(asio::buffer_size(buffers));
    asio::buffer_copy(asio::buffer(bytes), buffers);
    Connection::Done done = Copyable(std::move(handler));
    if (!connection) return Abort(std::move(done));
    connection->StartWrite(std::move(bytes), std::move(done));
  }

  // Done is a std::function, which needs a copyable target, but Beast's handlers can only be
  // moved. Copies of the lambda share one handler.
  template <class Handler>
  static Connection::Done Copyable(Handler handler) {
    return
        [held = std::make_shared<Handler>(std::move(handler))](error_code error, size_t size) { (*held)(error, size); };
  }

  // Posts the result, because an Asio handler must not run within the call that starts its
  // operation.
  void Abort(Connection::Done done) const {
    asio::post(get_executor(), [done = std::move(done)] { done(asio::error::operation_aborted, 0); });
  }

  // Becomes empty when the WebSocket lets go of the connection, while Beast may still have steps
  // to run.
  Ref<Connection> connection;
};

// Beast calls these two to end the connection, which is left to the WebSocket's owner.
template <class Handler>
void async_teardown(beast::role_type, Stream& stream, Handler&& handler) {
  asio::post(stream.get_executor(), beast::bind_front_handler(std::move(handler), error_code()));
}
void beast_close_socket(Stream&) {}

NetError Failure(error_code error) {
  using Kind = NetError::Kind;
  // The two conditions each match a group of Beast's codes. What matches nothing here, such as a
  // reset connection, is Interrupted.
  const Kind kind = error == websocket::error::message_too_big          ? Kind::TooLarge
                    : error == websocket::condition::protocol_violation ? Kind::Malformed
                    : error == websocket::condition::handshake_failed   ? Kind::Malformed
                                                                        : Kind::Interrupted;
  return {kind, "WebSocket: " + error.message()};
}

// Takes the operation by value, so the coroutine holds its own copy, which shares the result with
// Beast's copy.
Task<> Succeeded(Operation operation) {
  const error_code error = (co_await operation.Finished()).error;
  if (error) throw Failure(error);
}

}  // namespace

struct WebSocket::Protocol {
  explicit Protocol(Ref<Connection> connection) : stream(Stream{connection}) {}

  // `false` leaves out support for compressed messages.
  websocket::stream<Stream, false> stream;
  beast::flat_buffer incoming;
  // Beast doesn't copy what it sends, so the message stays here until it is written.
  Bytes outgoing;
};

Task<Own<WebSocket>> WebSocket::Connect(Options options) {
  Own<WebSocket> socket = MakeOwn<WebSocket>();
  co_await socket->Handshake(std::move(options));
  co_return socket;
}

Task<> WebSocket::Handshake(Options options) {
  // Counts as an owed answer until this coroutine ends, whether the handshake succeeds or throws.
  const Network::OwedAnswer owed;
  const Url url = Url::Parse(options.url);
  if (url.scheme != "ws" && url.scheme != "wss") {
    throw NetError(NetError::Kind::BadRequest, "the address is neither ws nor wss");
  }
  options.headers.CheckSendable();
  connection = co_await Connection::Open(url);

  protocol = std::make_shared<Protocol>(connection.Get());
  auto& stream = protocol->stream;
  stream.binary(true);
  stream.auto_fragment(false);
  // A longer message fails with message_too_big, which Failure turns into TooLarge. The default,
  // 16 << 20, is 16,777,216 bytes.
  stream.read_message_max(options.maxMessageSize);
  // `insert` keeps earlier lines of the same name, so a repeated header is sent repeatedly.
  stream.set_option(websocket::stream_base::decorator([headers = options.headers](websocket::request_type& request) {
    for (const auto& [name, value] : headers.lines) request.insert(name, value);
  }));

  const Operation greeting(this, protocol);
  stream.async_handshake(url.Authority(), url.target, greeting);
  co_await Succeeded(greeting);
  if (options.pingSeconds > 0) KeepPinging(options.pingSeconds).EndWith(this).Ignore();
}

Task<WebSocket::Message> WebSocket::Receive() {
  const Operation reading(this, protocol);
  // async_read appends to the buffer, so the previous message has to go first. Messages already
  // returned are copies and stay intact.
  protocol->incoming.clear();
  protocol->stream.async_read(protocol->incoming, reading);
  const auto [error, size] = co_await reading.Finished();

  // A server that has sent its close reason may disconnect before we reply.
  const websocket::close_reason& goodbye = protocol->stream.reason();
  // `closed` means that the closing handshake is complete. After another error, `goodbye` is true
  // only if it holds a close code; otherwise the error is thrown.
  if (error == websocket::error::closed || (error && goodbye)) {
    co_return Message{Message::Kind::Close, ToBytes(std::string_view(goodbye.reason.data(), goodbye.reason.size()))};
  }
  if (error) throw Failure(error);
  const ByteView bytes(static_cast<const uint8_t*>(protocol->incoming.data().data()), size);
  co_return Message{protocol->stream.got_text() ? Message::Kind::Text : Message::Kind::Binary, ToBytes(bytes)};
}

Task<> WebSocket::Send(Bytes bytes) {
  Gate::Pass pass = co_await sending.Enter();
  // The socket may have been destroyed during the wait at the gate.
  if (!IsAlive()) throw Cancelled();
  // A partly sent message can't be taken back, so the gate stays held until it is sent, even if the sender has
  // cancelled.
  struct Outgoing {
    Gate::Pass pass;
    std::shared_ptr<Protocol> protocol;
  };
  // The pass is released when the last copy of `writing` is gone, Beast's included. Until then no
  // other Send can replace `outgoing`, which Beast is still reading.
  const Operation writing(this, std::make_shared<Outgoing>(std::move(pass), protocol));
  protocol->outgoing = std::move(bytes);
  protocol->stream.async_write(asio::buffer(protocol->outgoing), writing);
  co_await Succeeded(writing);
}

Task<> WebSocket::Close(std::string reason) {
  // The flag is set even if the stream is no longer open. A second call returns at once, without
  // waiting for the first.
  if (std::exchange(saidGoodbye, true) || !protocol->stream.is_open()) co_return;
  const Operation closing(this, protocol);
  protocol->stream.async_close({websocket::close_code::normal, reason}, closing);
  co_await Succeeded(closing);
}

// Waits before each ping and for its completion, so pings never overlap: with 20 seconds, the
// first leaves 20 seconds after the handshake.
Task<> WebSocket::KeepPinging(double seconds) {
  for (;;) {
    co_await Delay(seconds);
    const Operation pinging(this, protocol);
    protocol->stream.async_ping({}, pinging);
    if ((co_await pinging.Finished()).error) co_return;  // the receive loop reports the error
  }
}

// Emptying the stream's Ref makes Beast's further reads and writes end with operation_aborted. The
// Protocol stays until the operations let go of it.
void WebSocket::OnDestroy() { connection.Reset(); }

}  // namespace Qel
